// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { failure } from '../../../common/bridge-result.ts';
import { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { routineEntry, type SidekickTemplate } from '../models.ts';
import { useRoutineTemplateEnable, useSidekickActionsController } from './use-routine-actions.ts';

const template: SidekickTemplate = {
  ...{ id: 't', name: 'Digest', goal: '', tagline: '', icon: '', iconUrl: '', seedMessage: '<seed>', triggerText: '', routineId: null },
  library: { categoryId: 'c', reads: '', enableMode: 'template', samples: [] },
};
const told: unknown[] = [];
const enableTemplate = vi.fn();
const updateStatus = vi.fn();
const list = {
  library: { categories: [], templates: [template] },
  refresh: async () => void told.push('refresh') as undefined,
  applyOptimisticStatus: (id: string, status: string) => void told.push([id, status]),
};

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} }, routine: { enableTemplate, updateStatus } });
  startI18n();
  vi.spyOn(notify, 'error').mockImplementation((text) => told.push(text) as never);
  vi.spyOn(notify, 'success').mockImplementation((text) => told.push(text) as never);
});
beforeEach(() => {
  told.length = 0;
  enableTemplate.mockReset();
});
afterEach(cleanup);

const renderController = () =>
  renderHook(() =>
    useSidekickActionsController({ list, onOpenRoute: () => {}, onSendChatMessage: (...message) => void told.push(message) }),
  ).result;

const ASKED = ['Enable “Digest” for me', { newSession: true, quietWhileQueued: true, hiddenText: '<seed>' }];

it.each([
  ['works', { ok: true, routineId: 'r', status: 'active' }, ['Routine enabled', 'refresh'], false],
  ['is refused', failure('rejected', ''), [ASKED], false],
  ['isn’t understood', failure('invalid', ''), [ASKED], false],
  ['is cut off', failure('unavailable', ''), ['Couldn’t enable routine'], true],
])('when enabling %s, answers %o', async (_, answer, outcome, isRepeated) => {
  enableTemplate.mockResolvedValue(answer);
  const controller = renderController();
  act(() => controller.current.library.onOpenTemplate(template));
  expect(controller.current.library.sheet?.template).toBe(template);
  const press = () => controller.current.library.onEnableTemplate(template);
  await act(async () => void (await Promise.all([press(), press()])));
  expect(told.map((text) => (typeof text === 'string' ? text.replace("'", '’') : text))).toEqual(outcome);
  expect(controller.current.library.sheet).toBeNull();
  await act(async () => press());
  const [first, second] = enableTemplate.mock.calls.map(([{ enableRequestId }]) => enableRequestId);
  expect([enableTemplate.mock.calls.length, first === second]).toEqual([2, isRepeated]);
});

it('asks the assistant where a template needs a conversation', async () => {
  const controller = renderController();
  await act(async () => controller.current.library.onEnableTemplate({ ...template, seedMessage: '', library: undefined as never }));
  expect(told).toEqual([[ASKED[0], { newSession: true, quietWhileQueued: true }]]);
  expect(enableTemplate).not.toHaveBeenCalled();
});

it('turns a template on at once, and repeats the request until that has worked', async () => {
  enableTemplate.mockResolvedValueOnce(failure('rejected', '')).mockResolvedValue({ ok: true });
  const { result } = renderHook(() => useRoutineTemplateEnable(list.refresh));
  for (let time = 0; time < 3; time++) await act(() => result.current.enableTemplate(template));
  const ids = enableTemplate.mock.calls.map(([{ enableRequestId }]) => enableRequestId);
  expect([ids[0] === ids[1], ids[1] === ids[2], told.length]).toEqual([true, false, 3]);
});

it.each([
  ['is stored', { ok: true, routine: RoutineEntry.create({ id: 'r' }) }, []],
  ['is refused', failure('rejected', ''), [['r', 'active'], "Couldn't update this Routine."]],
])('moves a switch at once, back when that fails, and reads the list when the change %s', async (_, answer, notices) => {
  updateStatus.mockResolvedValue(answer);
  const controller = renderController();
  await act(async () =>
    controller.current.sidekicks.onChangeStatus(routineEntry(RoutineEntry.create({ id: 'r', status: 'active' })), false),
  );
  expect(told).toEqual([['r', 'paused'], ...notices, 'refresh']);
});
