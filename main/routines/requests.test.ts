import { expect, it, vi } from 'vitest';
import { ResourceRecord } from '../../common/services/resource/resource.ts';
import {
  EnableRoutineTemplateResponse,
  FetchRoutineArtifactsResponse,
  ListRoutinesResponse,
  RoutineArtifactTask,
  RoutineEntry,
  UpdateRoutineStatusResponse,
} from '../../common/services/routine/routine.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerRoutineIpc } from './requests.ts';

function setUp(answers: Partial<Record<keyof ZeluClient['routine'], unknown>>) {
  const routine = Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, vi.fn(async () => answer)]));
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerRoutineIpc(requests, { routine: routine as unknown as ZeluClient['routine'] });
  return { routine, ask: async (method: string, payload?: unknown) => handlers.get(`routine.${method}`)?.(payload, {} as PageDocument) };
}

it.each([
  ['enableTemplate', { templateId: 't', enableRequestId: ' ' }],
  ['updateStatus', { id: 'r', status: 'draft' }],
  ['updateStatus', { id: '  ', status: 'paused' }],
  ['updateStatus', null],
  ['fetchArtifacts', { id: ' ' }],
  ['updateSettings', { id: 'r', notifications: null }],
  ['updateSettings', { id: 'r', showOnListeningTimeline: 'yes' }],
  ['updateGoal', { id: 'r', goal: ' ' }],
  ['updateNote', { id: 'r', title: '' }],
  ['fetchDetail', { id: 'r', limit: 20.5, offset: 0, date: '' }],
  ['fetchDetail', { id: 'r', limit: 20, offset: 2 ** 32, date: '' }],
  ['fetchDetail', { id: 'r', limit: 20, offset: 0 }],
  ['fetchDetailV2', { id: 'r', date: '2027-1-13' }],
])('refuses %s of %o without asking the service', async (method, payload) => {
  expect(await setUp({}).ask(method, payload)).toMatchObject({ ok: false, reason: 'invalid' });
});

it.each([
  [0, 'unavailable'],
  [2, 'invalid'],
  [3, 'rejected'],
  [4, 'unavailable'],
  [99, 'unavailable'],
])('tells the outcome %i as "%s"', async (error, reason) => {
  const { ask } = setUp({ listRoutines: ListRoutinesResponse.create({ error }) });
  expect(await ask('list')).toMatchObject({ ok: false, reason });
});

it('hands on what the service answers', async () => {
  const list = ListRoutinesResponse.create({ error: 1, routines: [RoutineEntry.create({ id: 'r' })] });
  const { ask, routine } = setUp({
    listRoutines: list,
    enableRoutineTemplate: EnableRoutineTemplateResponse.create({ error: 1, routineId: 'r', status: 'active' }),
    updateRoutineStatus: UpdateRoutineStatusResponse.create({ error: 1 }),
  });
  expect(await ask('list')).toEqual({ ok: true, list });
  expect(await ask('enableTemplate', { templateId: ' t', enableRequestId: 'e', more: 1 })).toEqual({
    ok: true,
    routineId: 'r',
    status: 'active',
  });
  expect(routine.enableRoutineTemplate).toHaveBeenCalledWith({ templateId: ' t', enableRequestId: 'e' });
  // A change must answer the changed routine.
  expect(await ask('updateStatus', { id: 'r', status: 'paused' })).toMatchObject({ ok: false, reason: 'rejected' });
});

it('changes settings, instructions and notes, and reads what there is of a routine', async () => {
  const { ask, routine } = setUp({
    updateRoutineSettings: { error: 1 },
    updateRoutineGoal: { error: 1, routine: { id: 'r' }, changed: true, chatId: 7 },
    fetchRoutineNote: { error: 1 },
    updateRoutineNote: { error: 1, note: { title: '', content: '', exists: true } },
    fetchRoutineDetail: { error: 3 },
    fetchRoutineDetailV2: { error: 1 },
    fetchRoutineLibrary: { error: 1 },
  });
  expect(await ask('updateSettings', { id: 'r' })).toMatchObject({ ok: false, reason: 'rejected' });
  expect(routine.updateRoutineSettings).toHaveBeenCalledWith({ id: 'r' });
  expect(await ask('updateGoal', { id: 'r', goal: ' Tea ' })).toEqual({ ok: true, routine: { id: 'r' }, changed: true, chatId: 7 });
  expect(routine.updateRoutineGoal).toHaveBeenCalledWith({ id: 'r', goal: ' Tea ' });
  expect(await ask('fetchNote', { id: 'r' })).toEqual({ ok: true, note: { title: '', content: '' } });
  expect(await ask('updateNote', { id: 'r', title: '', content: '' })).toMatchObject({ ok: true, note: { exists: true } });
  expect(await ask('fetchDetail', { id: 'r', limit: 20, offset: 0, date: '' })).toMatchObject({ ok: false, reason: 'rejected' });
  expect(await ask('fetchDetailV2', { id: 'r', date: '2027-13-40' })).toEqual({ ok: true, detail: { error: 1 } });
  expect(await ask('fetchLibrary')).toEqual({ ok: true, library: { error: 1 } });
});

it('hands on whole files and, of each task, what a list shows', async () => {
  const file = ResourceRecord.create({ resourceId: 'f', name: 'Lisbon' });
  const shown = { idStr: '7', title: 'Lisbon', target: 'everything', status: 'done' };
  const task = RoutineArtifactTask.create({ ...shown, doing: 'reading', outputSummary: 'much' });
  const { ask, routine } = setUp({
    fetchRoutineArtifacts: FetchRoutineArtifactsResponse.create({ error: 1, files: [file], tasks: [task] }),
  });
  expect(await ask('fetchArtifacts', { id: ' r ' })).toEqual({ ok: true, artifacts: { files: [file], tasks: [shown] } });
  expect(routine.fetchRoutineArtifacts).toHaveBeenCalledWith({ id: 'r' });
  const refused = setUp({ fetchRoutineArtifacts: FetchRoutineArtifactsResponse.create({ error: 3 }) });
  const message = 'Routine artifacts request failed';
  expect(await refused.ask('fetchArtifacts', { id: 'r' })).toEqual({ ok: false, reason: 'rejected', message });
});

it('tells the service which output was seen, and of a failure nothing but that', async () => {
  const { ask, routine } = setUp({ markRoutineOutputsViewed: { error: 1 } });
  const watermark = { runId: ' ', outputId: 'o' };
  expect(await ask('markViewed', { registrationId: ' r ', watermark: { ...watermark, title: 'a' } })).toEqual({ ok: true });
  expect(routine.markRoutineOutputsViewed).toHaveBeenCalledWith({ registrationId: ' r ', watermark });
  for (const payload of [null, { registrationId: ' ', watermark }, { registrationId: 'r', watermark: { ...watermark, runId: '' } }])
    expect(await ask('markViewed', payload)).toEqual({ ok: false });
  expect(routine.markRoutineOutputsViewed).toHaveBeenCalledTimes(1);
  expect(await setUp({ markRoutineOutputsViewed: { error: 3 } }).ask('markViewed', { registrationId: 'r', watermark })).toEqual({
    ok: false,
  });
  expect(await setUp({}).ask('markViewed', { registrationId: 'r', watermark })).toEqual({ ok: false });
});
