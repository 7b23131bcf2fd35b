import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { SECRET_HEADER } from '../../../common/gateway.ts';
import { askForCode, storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { Menus } from '../../support/menus.ts';
import { TestService } from '../../support/service.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();

async function openDiagnostics(page: Page): Promise<void> {
  await page.keyboard.press('Control+,');
  await page.getByRole('button', { name: 'General', exact: true }).click({ clickCount: 10 });
  await page.getByRole('heading', { name: 'Diagnostics', exact: true }).waitFor();
}

it('goes to the beta, where nobody has an account, and comes back to all that was there', async () => {
  const { home } = journey;
  const earlier = await TestService.start(home);
  await storeSession(earlier, home);
  await earlier.stop();
  const application = journey.start();
  const page = await application.page();
  await waitForUser(page);
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'Zebras have stripes');

  await openDiagnostics(page);
  await page.getByRole('radio', { name: 'Custom' }).click();
  await page.getByRole('button', { name: 'Follow server' }).scrollIntoViewIfNeeded();
  await shootAll(page, 'diagnostics');
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
  const beta = page.getByRole('radio', { name: 'Beta' });
  await beta.click();
  const question = await shellWindow(page, 'the question');
  await question.getByText('Switch Zelu server?').waitFor();
  await shoot(question, 'question');
  const text = await question.locator('#detail').innerText();
  expect(text).toMatch(/Current: Production\nAPI: http:\/\/127.0.0.1:\d+\/\nAgent: http:.+\n\nTarget: Beta\nAPI: http:.+\nAgent: http:/);
  // After a pause, the Enter key presses "Cancel", and the window goes before the key is released.
  await question.waitForTimeout(1000);
  await question.keyboard.press('Enter').catch(() => {});
  await expect.poll(() => beta.isEnabled()).toBe(true);
  expect(await beta.isChecked()).toBe(false);

  await beta.click();
  await (await shellWindow(page, 'the question')).getByRole('button', { name: 'Switch and Restart' }).click();
  const signIn = await application.relaunchedPage();
  await signIn.getByRole('button', { name: 'Continue with email' }).waitFor();
  expect(await signIn.evaluate(() => window.zelu?.release.getSnapshot())).toMatchObject({
    server: { environment: 'beta', source: 'user-override', hasSavedOverride: true },
  });

  // The search for updates that begins each start keeps the servers as they are.
  await until(() => application.output.split('no update available').length > 2, 'the end of the search for updates');
  await (await Menus.of(signIn)).choose('Help', 'Restore Production Server…');
  await (await shellWindow(signIn, 'the question')).getByRole('button', { name: 'Switch and Restart' }).click();
  const back = await application.relaunchedPage(3);
  const code = await askForCode(back, application, 'ada@example.com');
  await back.keyboard.type(code);
  await waitForUser(back);
  await back.getByRole('button', { name: 'Zebras have stripes' }).waitFor();
});

it('keeps the secret of its service from another program that has taken the place of the beta', async () => {
  const { home } = journey;
  const heard: unknown[] = [];
  const other = createServer(({ headers }, response) => {
    heard.push(headers[SECRET_HEADER]);
    response.writeHead(404).end();
  }).listen(0, '127.0.0.1');
  journey.endsWith(() => other.close());
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  mkdirSync(`${home.serviceData}-beta`);
  writeFileSync(join(`${home.serviceData}-beta`, 'ports.json'), JSON.stringify({ api: port, agent: port - 1 }));
  writeFileSync(home.preferences, JSON.stringify({ serverOverride: 'beta' }));

  const application = journey.start();
  const page = await application.page();
  await application.waitForOutput(`Another program uses port ${port}`);
  await page.getByRole('button', { name: 'Continue with email' }).click();
  await page.getByPlaceholder('name@example.com').fill('ada@example.com');
  await page.keyboard.press('Enter');
  await until(() => heard.length > 0, 'a request');
  expect(new Set(heard)).toEqual(new Set([undefined]));
});
