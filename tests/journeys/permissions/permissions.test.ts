import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { PageCard } from '../../../common/permissions.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { openSystemSettings, systemSettings } from '../../support/system-settings.ts';
import { until } from '../../support/wait.ts';

/** What the system lets Zelu do, here and where it behaves like macOS. The journeys build on each other. */

prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/**
 * Restarts on the given platform and listens from then on. The array lives in the page, so each
 * start begins with an empty one, and the listeners have to be added again.
 */
async function startOn(platform: string): Promise<void> {
  page = await (await journey.restart({ ZELU_DEV_PLATFORM: platform })).page();
  await waitForUser(page);
  await page.evaluate(() => {
    const told: object[] = [];
    Object.assign(window, { told });
    window.zelu?.permissions.onGuideEvent((event) => told.push(event));
    window.zelu?.permissions.onCardEvent((event) => told.push(event));
  });
}

// Stored before the first start, since `startOn` waits for the signed-in user.
beforeAll(() => storeSession(journey.service, journey.home));

/** What the page has heard since `forget`. */
const told = () => page.evaluate(() => (window as unknown as { told: object[] }).told);
/**
 * Empties the array in place, because the listeners hold on to that same array: a new one on the
 * window would stay empty. `void` keeps the removed events from being sent back.
 */
const forget = () => page.evaluate(() => void (window as unknown as { told: object[] }).told.splice(0));
const microphone = () => page.evaluate(() => window.zelu?.permissions.getMicrophone());
/**
 * The panel is passed as an argument because the function runs in the page, where variables of the
 * test don't exist.
 */
const startGuide = (panel: 'accessibility' | 'screenRecording') =>
  page.evaluate((panel) => window.zelu?.permissions.startGuide({ panel, sourceFrame: { x: 10, y: 20, width: 30, height: 40 } }), panel);

it('leaves all to the system where that keeps nothing from applications', async () => {
  await startOn('linux');
  expect(await microphone()).toEqual({ id: 'microphone', status: 'systemManaged', canRequest: false });
  expect(await page.evaluate(() => window.zelu?.permissions.openMicrophoneSettings())).toEqual({
    ok: false,
    message: 'Microphone settings are not openable on this platform.',
  });
  expect(await startGuide('accessibility')).toEqual({ ok: false, message: 'Permission guides need macOS.' });
  const snapshot = await page.evaluate(() => window.zelu?.permissions.getOnboarding());
  // A missing snapshot would give an empty list and fail here, so the five values must really be
  // there and true.
  expect(Object.values(snapshot ?? {})).toEqual([true, true, true, true, true]);
});

it('guides the user to a permission, and sees within a moment that it is granted', async () => {
  await startOn('darwin');
  expect(await page.evaluate(() => window.zelu?.permissions.watchOnboarding())).toMatchObject({ accessibility: false, systemAudio: false });
  expect(await startGuide('screenRecording')).toEqual({ ok: true, mode: 'guide' });
  await (await systemSettings(page)).getByText('to allow Screen Recording').waitFor();
  // Escape closes the very page that gets the key, so the press may fail although it worked. The
  // error is dropped, and the event below tells whether the guide was dismissed.
  await (await systemSettings(page)).keyboard.press('Escape').catch(() => {});
  await expect.poll(told).toEqual([{ panel: 'screenRecording', kind: 'dismissed' }]);

  await forget();
  await startGuide('accessibility');
  const settings = await systemSettings(page);
  await settings.getByRole('heading', { name: /^Drag .+ to the list above to allow Accessibility$/ }).waitFor();
  await settings.getByRole('switch', { name: 'Accessibility' }).click();
  // The clock starts after the switch has been pressed. The poll looks every 20 ms so that its own
  // waiting adds little to the measured time, which must stay under 2000 ms.
  const granted = Date.now();
  await expect.poll(told, { interval: 20 }).toEqual([{ panel: 'accessibility', kind: 'ended' }]);
  expect(Date.now() - granted).toBeLessThan(2000);
  // Once the permission is granted, the settings have to close by themselves.
  await until(() => !openSystemSettings(page), 'the end of the settings');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('has the system ask for its sound by recording it for a moment', async () => {
  await forget();
  // Must be set before the guide starts: without a listener, Playwright dismisses a dialog at
  // once, which would refuse the recording.
  page.once('dialog', (dialog) => dialog.accept());
  expect(await page.evaluate(() => window.zelu?.permissions.startGuide({ panel: 'systemAudio' }))).toEqual({ ok: true, mode: 'guide' });
  // It comes once for the recording, and may come again for the permission.
  await expect.poll(told).toContainEqual({ panel: 'systemAudio', kind: 'ended' });
  await expect.poll(() => page.evaluate(() => window.zelu?.permissions.getOnboarding())).toMatchObject({ systemAudio: true });
});

it('lays cards over the page, and tells what the user does to them', async () => {
  const slot = { x: 300, y: 200, width: 560, height: 76 };
  const texts = { title: 'Accessibility', detail: 'Read text in your apps.', actionLabel: 'Enable', grantedLabel: 'Enabled' };
  // Sends one card that differs from the usual one just where the argument says so. Sending the
  // same id again changes the card that is there.
  const update = (card: Partial<PageCard> = {}) =>
    page.evaluate((card) => window.zelu?.permissions.updateCards({ cards: [card], visible: true, interactive: true }), {
      id: 'accessibility' as const,
      ...texts,
      granted: false,
      slot,
      ...card,
    });
  // A slot can be reported before it has a size. A card that starts with width 0 must still be
  // usable once the real slot follows.
  await update({ slot: { ...slot, width: 0 } });
  await update();
  await forget();
  // The right end is 300 + 560 - 50 = 810 and the middle 200 + 38 = 238, which lands on the button
  // of the card. The drag below starts at 500, away from the button, so it moves the card instead
  // of pressing it.
  const [right, middle] = [slot.x + slot.width - 50, slot.y + slot.height / 2];
  // Until the cards accept the pointer, a click would miss them.
  await page.locator('zelu-permission-cards[data-interactive]').waitFor({ state: 'attached' });
  await page.mouse.click(right, middle);
  await expect.poll(told).toEqual([{ id: 'accessibility', kind: 'action' }]);
  await forget();
  await page.mouse.move(slot.x + 200, middle);
  await page.mouse.down();
  await page.mouse.move(slot.x + 300, middle + 100, { steps: 3 });
  // The card returns also when the page draws it anew meanwhile.
  await update({ granted: true });
  // The mouse is still down here, so it is the update that docks the card, not the release of the
  // button.
  await expect.poll(told).toEqual([
    { id: 'accessibility', kind: 'undocked' },
    { id: 'accessibility', kind: 'docked' },
  ]);
  await page.mouse.up();
  await page.evaluate(() => window.zelu?.permissions.clearCards());
  await page.locator('zelu-permission-cards').waitFor({ state: 'detached' });
});

it('keeps what the user has decided, and opens the settings where it is changed', async () => {
  await startOn('darwin');
  // Accessibility was granted in an earlier journey and has outlasted the restart. The guide for
  // screen recording was dismissed, so that is still false.
  expect(await page.evaluate(() => window.zelu?.permissions.getOnboarding())).toMatchObject({
    accessibility: true,
    screenRecording: false,
  });
  expect(await microphone()).toMatchObject({ status: 'notDetermined', canRequest: true });
  expect(await page.evaluate(() => window.zelu?.permissions.openMicrophoneSettings())).toEqual({ ok: true });
  const control = (await systemSettings(page)).getByRole('switch', { name: 'Microphone' });
  await control.check();
  // Once decided, either way, the microphone can't be requested again: `canRequest` turns false
  // with the grant and stays so when it is taken back.
  await expect.poll(microphone).toMatchObject({ status: 'granted', canRequest: false });
  await control.uncheck();
  await expect.poll(microphone).toMatchObject({ status: 'denied', canRequest: false });
  // Nobody is asked who has decided already.
  expect(await page.evaluate(() => window.zelu?.permissions.requestMicrophone())).toMatchObject({ status: 'denied' });
});
