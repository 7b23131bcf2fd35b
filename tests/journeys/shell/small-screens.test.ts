import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { createLogger } from '../../../common/logger.ts';
import { ask, XConnection } from '../../../platform/desktop/x11/connection.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { startDesktop } from '../../support/desktop.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { managerIsDone } from '../../support/mouse.ts';

/** Zelu where a screen has little room: small ones, large scales, and one that becomes smaller meanwhile. */

const journey = prepareJourneys({ withDesktop: false, withService: true });

/** What the package also knows of screens. */
interface Screens {
  GetScreenResourcesCurrent(root: number, answer: Answer<{ outputs: number[]; crtcs: number[]; config_timestamp: number }>): void;
  CreateMode(root: number, mode: { width: number; height: number; name: string }, answer: Answer<number>): void;
  AddOutputMode(output: number, mode: number): void;
  SetCrtcConfig(
    ...[crtc, time, configTime, x, y, mode, rotation, outputs, answer]: [
      ...numbers: [number, number, number, number, number, number, number],
      outputs: number[],
      answer: Answer<unknown>,
    ]
  ): void;
  SetScreenSize(root: number, width: number, height: number, widthMm: number, heightMm: number): void;
}
type Answer<T> = (failure: Error | null, value: T) => void;

async function openScreen(width: number, height: number, scale = 1): Promise<XConnection> {
  journey.desktop = await startDesktop({ width, height });
  journey.endsWith(() => journey.desktop.close());
  const connection = await XConnection.open(journey.desktop.display, createLogger('test'));
  journey.endsWith(() => connection.client.terminate());
  const STRING = 31;
  const resources = Buffer.from(`Xft.dpi:\t${scale * 96}\n`);
  connection.client.ChangeProperty(0, connection.root, connection.atoms.RESOURCE_MANAGER, STRING, 8, resources);
  return connection;
}

/** Gives the only display another size, as when a larger one is unplugged. */
async function shrinkScreen({ client, root }: XConnection, width: number, height: number): Promise<void> {
  const screens = (await ask((answer) => client.require('randr', answer))) as unknown as Screens;
  const read = () =>
    ask<{ outputs: number[]; crtcs: number[]; config_timestamp: number }>((answer) => screens.GetScreenResourcesCurrent(root, answer));
  const { outputs, crtcs, config_timestamp: time } = await read();
  const [output = 0, crtc = 0] = [outputs[0], crtcs[0]];
  const mode = await ask<number>((answer) => screens.CreateMode(root, { width, height, name: `${width}x${height}` }, answer));
  screens.AddOutputMode(output, mode);
  await ask((answer) => screens.SetCrtcConfig(crtc, 0, time, 0, 0, 0, 1, [], answer));
  screens.SetScreenSize(root, width, height, width, height);
  const { config_timestamp: now } = await read();
  await ask((answer) => screens.SetCrtcConfig(crtc, 0, now, 0, 0, mode, 1, [output], answer));
}

async function start(): Promise<Page> {
  const application = await journey.restart();
  const page = await application.page();
  await application.waitForOutput('first main window shown');
  return page;
}

/** Whether the page lies within the screen. Only the line that the window manager draws around it may be outside. */
const isOnScreen = (page: Page) =>
  expect
    .poll(() =>
      page.evaluate(() => {
        const { availWidth, availHeight } = screen;
        return Math.max(-screenX, -screenY, screenX + innerWidth - availWidth, screenY + innerHeight - availHeight);
      }),
    )
    .toBeLessThan(2);

/** The controls that no scrolling brings into the window. */
const unreachable = (page: Page) =>
  page.evaluate(() => {
    const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll';
    const isReachable = (control: Element) => {
      let { left, right, top, bottom } = control.getBoundingClientRect();
      const [width, height] = [Math.min(right - left, 20), Math.min(bottom - top, 20)];
      for (let each = control.parentElement; each; each = each.parentElement) {
        const { overflowX, overflowY } = getComputedStyle(each);
        const box = each.getBoundingClientRect();
        // What scrolls can bring its content anywhere in it.
        if (overflowX !== 'visible')
          [left, right] = scrolls(overflowX) ? [box.left, box.right] : [Math.max(left, box.left), Math.min(right, box.right)];
        if (overflowY !== 'visible')
          [top, bottom] = scrolls(overflowY) ? [box.top, box.bottom] : [Math.max(top, box.top), Math.min(bottom, box.bottom)];
      }
      return Math.min(right, innerWidth) - Math.max(left, 0) >= width - 1 && Math.min(bottom, innerHeight) - Math.max(top, 0) >= height - 1;
    };
    return [...document.querySelectorAll('button, a[href], input, textarea, [role^=menuitem]')]
      .filter((control) => control.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      .filter((control) => !control.closest('[inert], [aria-hidden=true]') && !isReachable(control))
      .map((control) => control.ariaLabel ?? control.textContent);
  });
const allIsInReach = (page: Page) => expect.poll(() => unreachable(page)).toEqual([]);

it('leads a new user to the workspace on a laptop’s screen at 200 %', async () => {
  await openScreen(1366, 768, 2);
  let page = await start();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  await isOnScreen(page);
  await allIsInReach(page);
  await journey.application.stop();

  await journey.service.control('switch', { onboarded: false });
  await storeSession(journey.service, journey.home);
  page = await start();
  await page.getByRole('textbox', { name: 'Your name' }).fill('Ada');
  await isOnScreen(page);
  await allIsInReach(page);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Connect — Outlook' }).waitFor();
  await allIsInReach(page);
  await journey.application.stop();

  await journey.service.control('switch', { onboarded: true });
  await storeSession(journey.service, journey.home, 'bo@example.com');
  page = await start();
  await page.locator('[data-home-feed]').waitFor();
  await isOnScreen(page);
  await allIsInReach(page);
  await page.keyboard.press('Control+,');
  await page.getByRole('dialog').getByRole('button', { name: 'General' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Test' }).waitFor();
  await allIsInReach(page);
});

it('moves and shrinks into what is left of a screen that becomes smaller', async () => {
  const screen = await openScreen(1440, 900);
  await storeSession(journey.service, journey.home);
  const page = await start();
  await waitForUser(page);
  expect(await page.evaluate(() => [innerWidth, innerHeight])).toEqual([1280, 840]);
  await shrinkScreen(screen, 960, 540);
  await expect.poll(() => page.evaluate(() => innerHeight)).toBeLessThan(540);
  await managerIsDone(journey.desktop);
  await isOnScreen(page);
});
