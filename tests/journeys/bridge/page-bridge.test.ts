import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();

/** Starts Zelu with a second page window beside the main one. */
async function startWithTwoWindows(): Promise<{ main: Page; other: Page }> {
  return (await journey.restart({ ZELU_DEV_PAGE: '/?floating=1' })).bothPages();
}

const themeOf = (page: Page) => page.evaluate(() => document.documentElement.getAttribute('data-zelu-theme'));

it('brings a new theme to every window, and to the first painted frame of the next start', async () => {
  const { main, other } = await startWithTwoWindows();
  expect(await main.evaluate(() => window.zelu?.appearance.setTheme('dark'))).toBe('dark');
  await expect.poll(() => Promise.all([main, other].map(themeOf))).toEqual(['dark', 'dark']);
  expect(await main.evaluate(() => window.zelu?.appearance.setTheme('night' as 'dark'))).toBe('dark');

  const { main: next } = await startWithTwoWindows();
  await next.addInitScript(() => {
    requestAnimationFrame(() => Object.assign(window, { firstTheme: document.documentElement.getAttribute('data-zelu-theme') }));
  });
  await next.reload();
  const firstTheme = () => next.evaluate(() => (window as unknown as { firstTheme?: string }).firstTheme);
  expect(await until(firstTheme, 'the first frame')).toBe('dark');
});

it('tells every window of changed preferences, and closes by them', async () => {
  const { main, other } = await startWithTwoWindows();
  await other.evaluate(() => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    window.zelu?.preferences.onChanged(({ keepRunningOnClose }) => heard.push(keepRunningOnClose));
  });
  const changed = await main.evaluate(() => window.zelu?.preferences.update({ keepRunningOnClose: false }));
  expect(changed).toMatchObject({ keepRunningOnClose: false, captureMicrophoneEnabled: true });
  await expect.poll(() => other.evaluate(() => (window as unknown as { heard: unknown[] }).heard)).toEqual([false]);
  await journey.application.waitForOutput('first main window shown');
  // The page may be gone before it hears the answer.
  main.evaluate(() => window.zelu?.window.close()).catch(() => {});
  expect(await journey.application.ended()).toBe(0);
});

it('answers from the first moment on, refuses with the handler’s own words, and lets nobody change it', async () => {
  const { main } = await startWithTwoWindows();
  const refused = await main.evaluate(async () => {
    const { keepAwake } = window.zelu ?? {};
    const answer = await keepAwake?.setEnabled('yes' as never).catch(({ message }: Error) => message);
    return [answer, await keepAwake?.getEnabled()];
  });
  expect(refused).toEqual(['invalid_keep_awake_state', false]);
  await main.evaluate(() => window.zelu?.window.whenReady());
  expect(journey.application.output).not.toContain('Nothing answers');

  const changes = await main.evaluate(() => {
    const attempt = (change: () => void) => {
      try {
        change();
        return 'changed';
      } catch (failure) {
        return (failure as Error).name;
      }
    };
    const zelu = window.zelu as unknown as Record<string, Record<string, unknown>>;
    return [
      attempt(() => {
        Object.assign(window, { zelu: {} });
      }),
      attempt(() => Object.assign(zelu, { other: 1 })),
      attempt(() => Object.assign(zelu.app as object, { name: 'Other' })),
      attempt(() => Object.assign(zelu.appearance as object, { getTheme: () => 'dark' })),
    ];
  });
  expect(changes).toEqual(Array(4).fill('TypeError'));
});

it('copies a text for a page, from which others can paste it', async () => {
  const { main } = await startWithTwoWindows();
  const refused = await main.evaluate(() => window.zelu?.clipboard?.writeText(5 as never).catch(({ message }: Error) => message));
  expect(refused).toBe('clipboard.writeText expects a string');
  await main.evaluate(() => window.zelu?.clipboard?.writeText('Grüße,\n<b>Ada</b>'));
  // A window that appears only now takes the focus, and the paste would go nowhere.
  const paste = async () => {
    await main.evaluate(() => {
      document.querySelector('textarea')?.remove();
      document.body.appendChild(document.createElement('textarea')).focus();
    });
    await main.keyboard.press('Control+v');
    return main.evaluate(() => document.querySelector('textarea')?.value);
  };
  await expect.poll(paste).toBe('Grüße,\n<b>Ada</b>');
});
