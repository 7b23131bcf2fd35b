import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';

const journey = prepareJourneys();

const menu = (page: Page) => page.getByRole('menu');

/** The rows of the open menu; those that can't be chosen stand in brackets. */
const rows = (page: Page) =>
  page
    .getByRole('menuitem')
    .evaluateAll((all) => all.map((row) => (row.ariaDisabled === 'true' ? `(${row.textContent})` : row.textContent)).join(', '));

const choose = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true }).click();

it('edits the text of a field by mouse and by keys, and never takes the focus from it', async () => {
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Continue with email' }).click();
  const field = page.getByRole('textbox');
  await field.fill('ada@example.com');
  await field.evaluate((input) => input.addEventListener('blur', () => input.setAttribute('data-left', '')));

  await field.click({ button: 'right' });
  expect(await rows(page)).toBe('(Cut), (Copy), Paste, Select All');
  await choose(page, 'Select All');
  await field.press('ContextMenu');
  expect(await rows(page)).toBe('Cut, Copy, Paste, Select All');
  await page.keyboard.press('Enter');
  await expect.poll(() => field.inputValue()).toBe('');
  await field.press('Shift+F10');
  expect(await rows(page)).toBe('(Cut), (Copy), Paste, (Select All)');
  await page.keyboard.press('Enter');
  await expect.poll(() => field.inputValue()).toBe('ada@example.com');

  await field.click({ button: 'right' });
  await page.keyboard.type('x');
  await page.keyboard.press('Escape');
  expect([await menu(page).count(), await field.inputValue()]).toEqual([0, 'ada@example.com']);
  expect(await field.getAttribute('data-left')).toBeNull();
});

it('offers for each kind of text what can be done with it, and the browser offers nothing anywhere', async () => {
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  await page.evaluate(() => {
    const texts = document.createElement('div');
    texts.style.cssText = 'position: fixed; inset: 0; z-index: 9; background: white';
    texts.innerHTML = `
      <p><input id="password" type="password" value="secret"></p>
      <p><input id="fixed" readonly value="fixed"></p>
      <p><textarea id="notes">notes</textarea></p>
      <p id="rich" contenteditable><b>rich</b></p>
      <p id="readable" data-text-selectable="true">readable</p>
      <p id="label">a label</p>`;
    document.body.append(texts);
  });
  const offers: Record<string, string> = {};
  for (const id of ['password', 'fixed', 'notes', 'rich', 'readable', 'label']) {
    await page.locator(`#${id}`).dblclick({ position: { x: 12, y: 8 } });
    await page.locator(`#${id}`).click({ button: 'right', position: { x: 12, y: 8 } });
    offers[id] = await rows(page);
    await page.keyboard.press('Escape');
  }
  expect(offers).toEqual({
    password: '(Cut), (Copy), Paste, Select All',
    fixed: '(Cut), Copy, (Paste), Select All',
    notes: 'Cut, Copy, Paste, Select All',
    rich: 'Cut, Copy, Paste, Select All',
    readable: 'Copy',
    label: '',
  });
  const isCancelled = await page.evaluate(() =>
    [...document.querySelectorAll('#password, #readable, #label, #root')].every(
      (element) => !element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })),
    ),
  );
  expect(isCancelled).toBe(true);
});

it('marks no label when everything is selected', async () => {
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  await page.keyboard.press('Control+a');
  expect(await page.evaluate(() => String(getSelection()))).toBe('');
});
