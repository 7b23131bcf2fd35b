import { beforeEach, expect, it, vi } from 'vitest';
import { type HomeChatLocation, type HomeChatOpening, HomeRoutineChatNavigation } from './navigation.ts';

const HOME: HomeChatLocation = { key: 1, url: 'zelu://for-you', visible: true, askPanelOpen: false };
const CHAT = { chatId: 7, ready: true };
const opening: HomeChatOpening = { routineId: 'r', chatId: 7 };

const ports = { create: vi.fn(), navigate: vi.fn(), closeAskPanel: vi.fn(), onFailure: vi.fn() };
let navigation: HomeRoutineChatNavigation;
const entry = () => navigation.entry.getSnapshot();
const move = (change: Partial<HomeChatLocation>) => navigation.setLocation({ ...HOME, ...change });
const arrive = (change: Partial<HomeChatLocation> = {}) => move({ key: 2, url: entry()?.destinationUrl ?? '', ...change });
const present = (chat = CHAT, stage = vi.fn()) => {
  const shown = entry();
  return shown !== null && navigation.present(shown, chat, stage);
};

beforeEach(() => {
  vi.resetAllMocks();
  navigation = new HomeRoutineChatNavigation(ports);
  navigation.start();
  move({});
});

it('presents a chat once, as soon as the user sees it', async () => {
  const reference = { title: 'Rain', refer: {} };
  const onPresented = vi.fn(async () => {});
  const stage = vi.fn();
  expect(await navigation.open({ ...opening, reference, onPresented })).toBe('opened');
  expect(ports.navigate).toHaveBeenCalledWith({ routeId: 'chat', chatId: 7, chatType: 'routine_chat' });
  expect(present()).toBe(false);
  arrive({ visible: false });
  expect([present(), entry() !== null]).toEqual([false, true]);
  arrive();
  expect([present({ ...CHAT, ready: false }), present({ ...CHAT, chatId: 8 }), present(CHAT, stage), present(CHAT, stage)]).toEqual([
    ...[false, false, true, false],
  ]);
  expect(stage.mock.calls).toEqual([[reference]]);
  expect(onPresented).toHaveBeenCalledTimes(1);
});

it.each<[string, () => void, boolean]>([
  ['goes elsewhere before the chat is there', () => move({ key: 3 }), false],
  ['opens the settings before that', () => move({ visible: false }), false],
  ['comes to the chat', () => arrive(), true],
  ['opens the settings in it', () => [arrive(), arrive({ visible: false })], true],
  ['goes on from there', () => [arrive(), move({ key: 3 })], false],
  ['opens the same chat on another page', () => [arrive(), arrive({ key: 3 })], false],
  ['goes back', () => [arrive(), move({})], false],
])('knows what was opened when the user %s: %#', async (_, act, isKept) => {
  await navigation.open(opening);
  act();
  expect(entry() !== null).toBe(isKept);
});

it('closes the panel for questions once, and waits until it has gone', async () => {
  move({ askPanelOpen: true });
  await navigation.open(opening);
  await navigation.open(opening);
  expect(ports.closeAskPanel).toHaveBeenCalledTimes(1);
  arrive({ askPanelOpen: true });
  expect(present()).toBe(false);
  arrive();
  expect(present()).toBe(true);
});

it('drops a chat that nobody waits for any more', async () => {
  let resolve = (_chatId: number) => {};
  const promise = new Promise<number>((done) => (resolve = done));
  ports.create.mockReturnValueOnce(promise).mockReturnValueOnce(promise).mockResolvedValueOnce(9);
  const first = navigation.open({ routineId: 'r' });
  const second = navigation.open({ routineId: 'r' });
  move({ key: 3 });
  expect(await navigation.open({ routineId: 'r' })).toBe('opened');
  resolve(8);
  expect([await first, await second, entry()?.chatId]).toEqual(['cancelled', 'cancelled', 9]);
  expect([ports.navigate.mock.calls.length, ports.onFailure.mock.calls.length]).toEqual([1, 0]);
});

it('says when no chat can be had, and when none can be shown', async () => {
  ports.create.mockResolvedValueOnce(Number.NaN).mockRejectedValueOnce(new Error('offline'));
  expect([await navigation.open({ routineId: 'r' }), await navigation.open({ routineId: 'r' }), entry()]).toEqual([
    'failed',
    'failed',
    null,
  ]);
  expect(ports.onFailure).toHaveBeenCalledTimes(2);
  move({ visible: false });
  expect(await navigation.open(opening)).toBe('unavailable');
});

it('lets a receipt arrive after the user has left, but not after the account has', async () => {
  const sent: AbortSignal[] = [];
  let resolve = () => {};
  const promise = new Promise<void>((done) => (resolve = done));
  const send = (signal: AbortSignal) => {
    sent.push(signal);
    return promise;
  };
  await navigation.open(opening);
  arrive();
  const shown = entry();
  if (!shown) throw new Error('Nothing was opened');
  const first = navigation.sendReceipt(shown, send);
  move({ key: 3 });
  expect([sent[0]?.aborted, await navigation.sendReceipt(shown, send)]).toEqual([false, false]);
  resolve();
  expect(await first).toBe(true);

  await navigation.open(opening);
  const last = entry();
  const second = last && navigation.sendReceipt(last, send);
  navigation.stop();
  expect([await second, sent[1]?.aborted]).toEqual([false, true]);
});
