import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { isFading } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';

/** A user writes in their files. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;
let note: string;

const NOTE = `---
author: Ann
---

# Workshop

The ferry leaves at *seven*. **中文。**文字

* [ ] Tickets for [[Ferry times]] and [the map][map]
* [x] $C_{total}$

[map]: https://a.example/map
> [!WARNING]
> Wind
`;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  for (const each of [page, other]) await button(each, 'Account menu').waitFor();
  note = await store('Workshop.md', NOTE);
});

const store = (fileName: string, text: string | Uint8Array) => storeText(page, fileName, text);
const open = (page: Page, file: string) => openLink(page, `zelu://resource?id=${file}`);
const main = (page: Page) => page.getByRole('main');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const text = (page: Page) => page.getByRole('textbox', { name: 'Edit text' });
const notice = (page: Page, words: string) => page.locator('[data-zelu-toast]').getByText(words);
const question = (page: Page) => page.getByRole('alertdialog');

/** What the service holds. */
const stored = (file: string) =>
  page.evaluate(async (resourceId) => {
    const answer = await window.zelu?.resource.readBytes({ resourceId });
    return answer?.ok ? new TextDecoder().decode(answer.value.data) : answer?.message;
  }, file);

const versionsOf = (file: string) =>
  page.evaluate(async (resourceId) => {
    const answer = await window.zelu?.resource.versions({ resourceId });
    return answer?.ok ? answer.value.versions.length : 0;
  }, file);

const openMenu = (page: Page) => page.getByRole('region', { name: 'Workbench' }).getByRole('button', { name: 'More' }).click();

async function chooseVersion(page: Page, name: string | RegExp): Promise<void> {
  await openMenu(page);
  await page.getByRole('menuitem', { name: 'Versions' }).hover();
  await page.getByRole('menuitem', { name }).click();
}

it('saves the last letter typed, and changes nothing else', async () => {
  for (const each of [page, other]) {
    await open(each, note);
    await main(each).getByText('The ferry leaves at seven.').waitFor();
  }
  await shoot(page, 'read');
  await button(page, 'Edit').click();
  await text(page).getByText('The ferry leaves at').click();
  await page.keyboard.press('End');
  await shoot(page, 'editing');
  await page.keyboard.type(' Hurry!');
  await button(page, 'Save').click();
  await notice(page, 'Changes saved').waitFor();
  for (const each of [page, other]) await main(each).getByText('Hurry!').waitFor();
  expect(await stored(note)).toBe(NOTE.replace('文字', '文字 Hurry!'));
});

it('goes back to an older version, in all windows', async () => {
  await chooseVersion(page, /^v1 /);
  for (const each of [page, other]) await main(each).getByText('Hurry!').waitFor({ state: 'detached' });
  expect(await stored(note)).toBe(NOTE);
});

it('keeps what is typed while the user looks at many other pages, and asks before it is lost', async () => {
  await button(page, 'Edit').click();
  await text(page).getByText('The ferry leaves at').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Or eight');
  for (let each = 1; each <= 20; each++) {
    await openLink(page, `zelu://resource?id=missing${each}`);
    await expect.poll(() => page.getByText("Couldn't load this resource.").filter({ visible: true }).count()).toBe(1);
  }
  await open(page, note);
  await text(page).getByText('Or eight').waitFor();
  await page.keyboard.type('!');
  await text(page).getByText('Or eight!').waitFor();
  await button(page, 'Account menu').click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await question(page).getByText('Discard unsaved changes?').waitFor();
  await question(page).getByRole('button', { name: 'Cancel' }).click();
  while (await button(page, 'Undo').isEnabled()) await button(page, 'Undo').click();
  await button(page, 'Cancel').click();
  await button(page, 'Edit').waitFor();
  expect([await question(page).count(), await stored(note)]).toEqual([0, NOTE]);
});

it('keeps a text that could not be saved, and saves it once', async () => {
  const before = await versionsOf(note);
  await button(page, 'Edit').click();
  await page.getByRole('textbox', { name: 'Enter title here' }).fill('Workshop in C#');
  await journey.service.stop();
  await button(page, 'Save').click();
  await notice(page, "Couldn't save changes.").waitFor();
  expect(await page.getByRole('textbox', { name: 'Enter title here' }).inputValue()).toBe('Workshop in C#');
  await shoot(page, 'not-saved');
  await journey.restartService();
  await page.locator('[data-zelu-toast]').getByRole('button', { name: 'Retry' }).click();
  await notice(page, 'Changes saved').waitFor();
  expect([await versionsOf(note), await stored(note)]).toEqual([before + 1, NOTE.replace('# Workshop', '# Workshop in C#')]);
});

it('edits a plain text with its own line ends, and takes back what was typed', async () => {
  const file = await store('list.txt', 'one\r\ntwo\r\n');
  await open(page, file);
  await main(page).getByText('two').waitFor();
  await shoot(page, 'plain');
  await button(page, 'Edit').click();
  await text(page).press('Control+End');
  await page.keyboard.type('three');
  await shoot(page, 'plain-editing');
  await page.keyboard.press('Control+z');
  expect(await text(page).inputValue()).toBe('one\ntwo\n');
  await page.keyboard.press('Control+Shift+z');
  await button(page, 'Save').click();
  await expect.poll(() => stored(file)).toBe('one\r\ntwo\r\nthree');
});

it('refuses to edit a text that it could not write back', async () => {
  const file = await store('old.txt', Uint8Array.of(0x43, 0x61, 0x66, 0xe9));
  await open(page, file);
  await main(page).getByText('Caf').waitFor();
  await button(page, 'Edit').click();
  await page.getByRole('alert').getByText('Could not open this file.').waitFor();
  await shoot(page, 'refused');
  await button(page, 'Cancel').click();
  await button(page, 'Edit').waitFor();
  expect(await versionsOf(file)).toBe(1);
});

it('begins where the user reads, and moves nothing', async () => {
  const sections = Array.from({ length: 40 }, (_, place) => `## Section ${place}\n\n- One\n- Two`);
  await open(page, await store('long.md', `# Long\n\n${sections.join('\n\n')}`));
  const read = main(page).getByRole('heading', { name: 'Section 22' });
  await read.waitFor();
  // While the page comes in, it is drawn smaller, and so are the distances in it.
  await expect.poll(() => page.evaluate(isFading)).toBe(false);
  await read.evaluate((heading) => heading.scrollIntoView({ block: 'center' }));
  await expect.poll(() => page.evaluate(isFading)).toBe(false);
  const before = await read.boundingBox();
  await button(page, 'Edit').click();
  await text(page).waitFor();
  expect(await read.boundingBox()).toEqual(before);
  await page.keyboard.type('Here: ');
  expect(await text(page).getByText('Here: ').boundingBox()).toMatchObject({ y: expect.toSatisfy((y) => y > 48 && y < 900) });
  await button(page, 'Undo').click();
  await button(page, 'Cancel').click();
  await text(page).waitFor({ state: 'detached' });
  expect(await read.boundingBox()).toEqual(before);
});

it('tells when the file was deleted in another window, but not before the user is done with their text', async () => {
  const file = await store('short-lived.md', '# Short-lived\n\nWords');
  for (const each of [page, other]) {
    await open(each, file);
    await main(each).getByText('Words').waitFor();
  }
  await button(page, 'Edit').click();
  await text(page).getByText('Words').click();
  await page.keyboard.type('My ');
  await openMenu(other);
  await other.getByRole('menuitem', { name: 'Delete file' }).click();
  await question(other).getByRole('button', { name: 'Delete' }).click();
  await question(other).waitFor({ state: 'detached' });
  await button(page, 'Save').click();
  await notice(page, "Couldn't save changes.").waitFor();
  await text(page).getByText('My ').waitFor();
  await button(page, 'Cancel').click();
  await question(page).getByRole('button', { name: 'Discard changes' }).click();
  await main(page).getByText('This resource has been deleted.').waitFor();
});
