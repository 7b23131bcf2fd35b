import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { QuitAnswer } from '../../bridge/contract/shell.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import type { MainWindow } from './main-window.ts';
import { prepareQuitQuestion } from './quit-question.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** One question waits for the other. */
const settled = () => vi.advanceTimersByTimeAsync(0);

function setUp() {
  const desktop = new FakeDesktop();
  const openWindow = () => desktop.openWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  const [window, otherWindow] = [openWindow(), openWindow()];
  const ends = vi.fn<PageDocument['onEnd']>(() => () => {});
  window.document = { onEnd: ends } as Partial<PageDocument> as PageDocument;
  const focus = vi.fn();
  const mayQuit = prepareQuitQuestion(desktop.api, { window, focus, isListening: () => false } as Partial<MainWindow> as MainWindow);
  return {
    window,
    otherWindow,
    focus,
    mayQuit,
    endPage: () => ends.mock.lastCall?.[0](),
    answer: (answer: QuitAnswer, from = window) => desktop.ask('window.answerQuit', answer, from),
  };
}

it('quits at once where the page has nothing to ask', async () => {
  const { mayQuit, answer, window, focus } = setUp();
  const answered = mayQuit(true);
  await settled();
  expect(window.pushes).toEqual([['window.onQuitRequested', { mayAsk: true, isListening: false }]]);
  await answer('yes');
  expect([await answered, focus.mock.calls.length]).toEqual([true, 0]);
});

it('shows the question, and waits for the user however long that takes', async () => {
  const { mayQuit, answer, focus, otherWindow } = setUp();
  const answered = mayQuit(true);
  await settled();
  await answer('asking');
  expect(focus).toHaveBeenCalled();
  await answer('yes', otherWindow);
  vi.advanceTimersByTime(3_600_000);
  await answer('no');
  expect(await answered).toBe(false);
});

it.each<[string, (page: ReturnType<typeof setUp>) => unknown]>([
  ['takes no notice of the question', () => vi.advanceTimersByTime(5000)],
  ['ends while it asks', async ({ answer, endPage }) => [await answer('asking'), endPage()]],
])('doesn’t wait for a page that %s', async (_, happen) => {
  const page = setUp();
  const answered = page.mayQuit(true);
  await settled();
  await happen(page);
  expect(await answered).toBe(true);
});

it('takes a page that says nothing for one with unsaved text where nobody is asked', async () => {
  const { mayQuit } = setUp();
  const answered = mayQuit(false);
  await settled();
  vi.advanceTimersByTime(5000);
  expect(await answered).toBe(false);
});

it('asks a user who wants to quit just when nobody was to be asked', async () => {
  const { mayQuit, answer, window } = setUp();
  const [unasked, asked] = [mayQuit(false), mayQuit(true)];
  await settled();
  await answer('no');
  expect(await unasked).toBe(false);
  await settled();
  await answer('yes');
  expect([await asked, window.pushes.map(([, request]) => request)]).toMatchObject([true, [{ mayAsk: false }, { mayAsk: true }]]);
});
