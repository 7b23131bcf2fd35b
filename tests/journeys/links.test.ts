import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TestHome } from '../support/application.ts';
import { startDesktop, type TestDesktop } from '../support/desktop.ts';
import { Kit } from '../support/kit.ts';

/** Links of outside origin on the kit page, in a real window: none may run code, open a window or replace the page. */

let desktop: TestDesktop;
let home: TestHome;
let kit: Kit;
let page: Page;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
  kit = await Kit.open({ desktop, home });
  page = kit.page;
});
afterAll(async () => {
  await kit.close();
  await desktop.close();
  home.remove();
});

it('leads from a card row to its task', async () => {
  await page.getByRole('button', { name: 'Card row of a task' }).click();
  await page.getByText('followed last: detail:task#t1').waitFor();
});

it('draws links that would run code or leave for another host as plain text', async () => {
  const words = await page.locator('#Links a').allTextContents();
  expect(words).toEqual(['a web page', 'a relative page', 'a place on this page', 'a task']);
  expect(await page.title()).not.toBe('hacked');
});
