import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { BUDGET } from '../../support/meeting.ts';
import { clickAt, dragFrom, movePointer, pressKeys } from '../../support/mouse.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { onScreen, pillPage, pillShows, prefer, startIsOver } from '../../support/pill.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { prepareSound } from '../../support/sound.ts';
import { speak } from '../../support/text-layout.ts';
import { until } from '../../support/wait.ts';

/** What the user does with the pill while working elsewhere, in one application whose journeys build on each other. */

const sound = prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let main: Page;
let pill: Page;
let other: OtherProgram;

beforeAll(async () => {
  prefer(journey.home, { floatingWindowEnabled: true });
  await storeSession(journey.service, journey.home);
  main = await journey.start({ HOME: journey.home.directory }).page();
  await main.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await startIsOver(main);
  other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
  pill = await pillPage(journey);
  await pillShows(pill);
});

const button = (name: string) => pill.getByRole('button', { name, exact: true });
const click = async (target: Locator) => clickAt(journey.desktop, await onScreen(target));
const press = (name: string) => click(button(name));
const notice = (text: string) => pill.locator('[data-zelu-toast]').filter({ hasText: text });

/** Goes back to the other program, where the pill comes again. */
async function workElsewhere(): Promise<void> {
  await other.activate();
  await pillShows(pill);
}

/** Chooses from the menu that the pointer opens. */
async function add(name: string): Promise<void> {
  const [x, y] = await onScreen(button('Quick capture'));
  // Where the pointer rests already, nothing would move.
  for (const left of [x - 4, x]) movePointer(journey.desktop, [left, y]);
  await press(name);
}

it('becomes a strip of controls that mute, show what is said, and stop', async () => {
  await press('Start listening');
  await button('Stop listening').waitFor();
  await until(() => main.evaluate(async () => (await window.zelu?.listening.getCaptureDiagnostics())?.systemTapActive), 'all sound');
  await press('Mute');
  await button('Unmute').waitFor();
  const { state } = (await main.evaluate(() => window.zelu?.listening.getCaptureMute())) ?? {};
  expect(state).toEqual({ microphone: true, systemAudio: true });
  await press('Unmute');
  await button('Mute').waitFor();

  await press('Show listening timeline');
  await pill.getByRole('group', { name: 'Capture sources' }).waitFor({ state: 'detached' });
  await click(pill.getByRole('tab', { name: 'Transcript' }));
  const speech = sound.server.say('microphone', 'The meeting is on Friday morning');
  // The recogniser loads meanwhile.
  await pill
    .getByRole('tabpanel')
    .getByText(/meeting/i)
    .first()
    .waitFor({ timeout: 60_000 });
  await speech;
  await press('Hide listening timeline');
  await pill.getByRole('tab').first().waitFor({ state: 'detached' });
});

it('shows the texts of its menus whole where they are long', async () => {
  const cut = () =>
    pill
      .locator('[data-pill-menu] span')
      .evaluateAll((texts) => texts.flatMap((text) => (text.scrollWidth > text.clientWidth ? [text.textContent] : [])));
  for (const [action, language] of [
    ['mute', 'fr'],
    ['capture', 'pt-BR'],
  ] as const) {
    const [x, y] = await onScreen(pill.locator(`[data-action=${action}]`));
    for (const left of [x - 4, x]) movePointer(journey.desktop, [left, y]);
    await pill.locator('[data-pill-menu]').waitFor();
    await speak(pill, language);
    expect(await cut()).toEqual([]);
    await speak(pill, 'en');
  }
});

it('opens upwards at the lower edge of the screen, where its controls stay', async () => {
  const height = async (target: Locator) => (await onScreen(target))[1];
  const capture = button('Quick capture');
  const start = await onScreen(button('Open Zelu'));
  await dragFrom(journey.desktop, start, [0, 899 - start[1]]);
  const menu = pill.getByRole('group', { name: 'Quick capture' });
  await until(async () => {
    movePointer(journey.desktop, await onScreen(button('Stop listening')));
    movePointer(journey.desktop, await onScreen(capture));
    return (await menu.isVisible()) && (await height(menu)) < (await height(capture));
  }, 'the menu above the controls');
  const last = await height(capture);
  expect(last).toBeGreaterThan(850);

  await press('Show listening timeline');
  const tab = pill.getByRole('tab', { name: 'Timeline' });
  await tab.waitFor();
  expect([await height(capture), (await height(tab)) < last - 300]).toEqual([last, true]);
  await press('Hide listening timeline');
  await tab.waitFor({ state: 'detached' });
  await dragFrom(journey.desktop, await onScreen(button('Open Zelu')), [0, -700]);
});

it('brings Zelu forward to write a note, and not again at the next visit', async () => {
  await add('Add notes');
  const note = main.getByRole('dialog');
  await note.getByRole('textbox').fill('Bring an adapter');
  await note.getByRole('button', { name: 'Save' }).click();
  await note.waitFor({ state: 'detached' });
  await pillShows(pill, false);
  await main.keyboard.press('Escape');
  await workElsewhere();
});

it('says so when a chosen file can’t be kept, and tries again when asked', async () => {
  const folder = join(journey.home.directory, 'Papers');
  mkdirSync(folder);
  writeFileSync(join(folder, 'Agenda.txt'), 'First the budget');
  await journey.service.control('switch', { refuseCaptures: true });
  await add('Add files and photos');
  const dialog = await shellWindow(pill);
  await dialog.getByRole('button', { name: 'Papers' }).click();
  await dialog
    .getByRole('button', { name: 'Agenda.txt' })
    .dblclick()
    .catch(() => {});
  await workElsewhere();
  await notice('Couldn’t save this capture.').waitFor();
  await journey.service.control('switch', { refuseCaptures: false });
  await press('Retry');
  await notice('Couldn’t save this capture.').waitFor({ state: 'detached' });
  await press('Show listening timeline');
  await pill.getByText('Agenda.txt').waitFor();
  await press('Hide listening timeline');
});

it('makes a recap of what was said so far, which opens in Zelu', async () => {
  const utterances = BUDGET.map((words, place) => ({ words, startMs: place * 100, endMs: place * 100 + 90, source: 'microphone' }));
  await journey.service.control('utterances', { account: 1, utterances });
  await add('Generate recap');
  await press('Show listening timeline');
  await click(pill.getByText('Budget, money and invoice'));
  await main.getByRole('heading', { name: 'Budget, money and invoice', level: 1 }).waitFor();
  await pillShows(pill, false);
  await workElsewhere();
  await press('Hide listening timeline');
});

it('leaves the newest paragraph in view while more is being said', async () => {
  await press('Show listening timeline');
  await click(pill.getByRole('tab', { name: 'Transcript' }));
  const paragraphs = pill.locator('[data-rows]');
  const height = () => paragraphs.evaluate((list) => list.clientHeight);
  const before = await height();
  const speech = sound.server.say('microphone', 'We could meet again on Friday morning');
  await until(async () => (await height()) < before, 'the words that are being said');
  await until(() => paragraphs.evaluate((list) => list.scrollHeight - list.clientHeight - list.scrollTop < 1), 'the newest paragraph');
  await speech;
  await press('Hide listening timeline');
});

it('gives every control to the keyboard once it has the focus', async () => {
  await press('Mute');
  await button('Unmute').waitFor();
  const names = new Set<string | null>();
  for (let each = 0; each < 30; each++) {
    pressKeys(journey.desktop, 'Tab');
    names.add(await pill.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent ?? null));
  }
  for (const name of ['Open Zelu', 'Show listening timeline', 'Quick capture', 'Add notes', 'Unmute', 'Stop listening', 'Close'])
    expect(names).toContain(name);
});

it('stops', async () => {
  await press('Stop listening');
  await button('Start listening').waitFor();
});
