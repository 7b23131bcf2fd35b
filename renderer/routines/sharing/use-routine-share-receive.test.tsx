// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { announceAccountChange } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { type EnabledRoutine, type SharedRoutineCopy, SharedRoutineUnavailableError } from './share-clients.ts';
import { requestSharedRoutine } from './shared-routine-request.ts';
import { useRoutineShareReceive } from './use-routine-share-receive.ts';

const copyOf = (name: string, addedSidekickId: string | null = null): SharedRoutineCopy => ({
  ...{ name, tagline: '', icon: '', iconUrl: '', triggerText: '', reads: '', samples: [] },
  addedSidekickId,
});

const open = vi.fn(async (token: string) => copyOf(token));
const enable = vi.fn();
const told: unknown[][] = [];

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
  vi.spyOn(notify, 'error').mockImplementation((text) => `${told.push(['notice', text])}`);
});
beforeEach(() => {
  told.length = 0;
  enable.mockReset();
});
afterEach(cleanup);

const run = (step: () => void) => act(async () => step());
const begin = () =>
  renderHook(() =>
    useRoutineShareReceive({
      api: { open, enable },
      onOpenRoutine: (id) => void told.push(['routine', id]),
      onOpenChat: (...chat) => void told.push(['chat', ...chat]),
      onReturn: () => void told.push(['return']),
    }),
  ).result;

it('takes a link that came before the page, and shows nothing more once it is closed', async () => {
  requestSharedRoutine('Early');
  const sheet = begin();
  await run(() => {});
  expect(sheet.current).toMatchObject({ open: true, state: 'ready', added: false, routine: { name: 'Early' } });
  await run(() => sheet.current.controls.onClose());
  expect(sheet.current.open).toBe(false);
});

it.each<[EnabledRoutine, unknown[]]>([
  [{ kind: 'added', sidekickId: '7' }, ['routine', '7']],
  [{ kind: 'chat', chatId: 5 }, ['chat', 5, 'Lisbon']],
])('goes on to what has become of it: %o', async (enabled, place) => {
  enable.mockResolvedValue(enabled);
  const sheet = begin();
  await run(() => requestSharedRoutine('Lisbon'));
  await run(() => sheet.current.controls.onEnable());
  expect([sheet.current.open, told]).toEqual([false, [place]]);
});

it('takes the next user nowhere', async () => {
  let settle = (_: EnabledRoutine) => {};
  enable.mockReturnValue(new Promise((resolve) => (settle = resolve)));
  const sheet = begin();
  await run(() => requestSharedRoutine('Lisbon'));
  await run(() => sheet.current.controls.onEnable());
  await run(announceAccountChange);
  await run(() => settle({ kind: 'added', sidekickId: '7' }));
  expect(told).toEqual([]);
});

it('leads to the routine that was added before', async () => {
  open.mockResolvedValueOnce(copyOf('Lisbon', '7'));
  const sheet = begin();
  await run(() => requestSharedRoutine('Lisbon'));
  expect(sheet.current.added).toBe(true);
  await run(() => sheet.current.controls.onView());
  expect([sheet.current.open, told]).toEqual([false, [['routine', '7']]]);
});

it('tells a link that is gone from one that could not be opened', async () => {
  const sheet = begin();
  open.mockRejectedValueOnce(new SharedRoutineUnavailableError());
  await run(() => requestSharedRoutine('Gone'));
  expect(sheet.current.state).toBe('unavailable');
  open.mockRejectedValueOnce(new Error('offline'));
  await run(() => requestSharedRoutine('Lost'));
  expect(sheet.current.state).toBe('failed');
  await run(() => sheet.current.controls.onRetry());
  expect(sheet.current).toMatchObject({ state: 'ready', routine: { name: 'Lost' } });
});

it.each([
  ['works', false],
  ['fails', true],
])('shows a second link after the first routine was turned on, when that %s', async (_, fails) => {
  let settle = () => {};
  enable.mockReturnValue(
    new Promise((resolve, reject) => {
      settle = () => (fails ? reject(new Error('no')) : resolve({ kind: 'added', sidekickId: '7' }));
    }),
  );
  const sheet = begin();
  await run(() => requestSharedRoutine('First'));
  await run(() => sheet.current.controls.onEnable());
  await run(() => requestSharedRoutine('Second'));
  expect(sheet.current).toMatchObject({ enabling: true, routine: { name: 'First' } });
  await run(settle);
  expect(sheet.current).toMatchObject({ open: true, enabling: false, routine: { name: 'Second' } });
  expect(told).toEqual(fails ? [] : [['routine', '7'], ['return']]);
});
