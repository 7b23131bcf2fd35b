// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { cancelAlert, dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { FollowUpEntry } from './task-item.ts';
import { fileTitlesOf, topicTitlesOf } from './use-reference-titles.ts';
import { type TaskActionsOptions, useTaskActionsController } from './use-task-actions.ts';
import { useTaskDetailViewModel } from './use-task-detail.ts';

/** What a task's page reads, and what is done on it, against a service that holds two tasks. */

type Fields = Record<string, unknown>;

let tasks: Map<string, Fields>;
let detail: Fields;
let refused: string;
/** Everything that the page did to the outside. */
let told: unknown[];
/** What the list of tasks still shows, where it is behind. */
let listed: Fields[] | undefined;

const VERBS: Readonly<Record<string, string>> = {
  accept: 'in_progress',
  cancel: 'cancelled',
  respond: 'in_progress',
  retry: 'in_progress',
};

function answer(path: string, { id_str, follow_up_id }: Fields): unknown {
  const task = tasks.get(String(id_str));
  switch (path) {
    case 'task-list':
      return { task_list: listed ?? [...tasks.values()] };
    case 'topic-list':
      return { topics: [] };
    case 'task-detail':
      return task && { ...task, ...detail };
    case 'task-card-data':
      return task && { id_str, shell: {}, slots: {} };
    case 'task-follow-up':
      told.push(`follow-up ${follow_up_id}`);
      return { task: { id_str: ' 9 ' } };
    case 'task-delete':
      told.push('delete');
      return { deleted: tasks.delete(String(id_str)) };
    default: {
      told.push(path);
      const status = VERBS[path.replace('task-', '')];
      if (task && status) tasks.set(String(id_str), { ...task, status, updated_at: Number(task.updated_at) + 1 });
      return tasks.get(String(id_str));
    }
  }
}

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
beforeEach(() => {
  const task = {
    status: 'suggested',
    title: 'Fares',
    target: '',
    refer_ids: {},
    refer_context: {},
    create_scene: 'normal',
    updated_at: 100,
  };
  tasks = new Map(['1', '2'].map((id_str) => [id_str, { ...task, id_str }]));
  [detail, refused, told, listed] = [{ chat_id: 5 }, '', [], undefined];
  vi.spyOn(notify, 'error').mockImplementation((title) => told.push(title) as never);
  configureZeluServerSdk({
    async fetch(url, init) {
      const path = String(url).split('/').at(-1) ?? '';
      if (path === refused) return Response.json({ code: 50000, message: 'refused' });
      const data = answer(path, JSON.parse(String(init?.body)));
      return Response.json(data ? { code: 0, data } : { code: 40401, message: 'there is no such task' });
    },
  });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.restoreAllMocks();
});

async function open(taskId: string, chats: Partial<TaskActionsOptions> = {}) {
  const { result } = renderHook(() => {
    const onOpenRoute = (target: unknown) => void told.push(target);
    const list = useTaskDetailViewModel({ enabled: true, locale: 'en', taskId, onOpenRoute });
    return { list, controls: useTaskActionsController({ enabled: true, list, onLeaveDetail: () => void told.push('leave'), ...chats }) };
  });
  const rests = ({ list }: typeof result.current) => list.isGone || (list.selectedTask !== undefined && !list.isDetailLoading);
  await vi.waitFor(() => expect(rests(result.current)).toBe(true));
  const press = (action: string) =>
    act(async () => {
      const { selectedTask } = result.current.list;
      if (selectedTask) result.current.controls.onAction?.(selectedTask, { label: '', kind: 'primary', action });
    });
  const isFree = () => vi.waitFor(() => expect(result.current.controls.busyTaskIds?.size).toBe(0), { timeout: 5000 });
  return { result, press, isFree };
}

it('sends one request for two quick presses, and shows the answer before the list has it', async () => {
  const { result, isFree } = await open('1');
  listed = [...tasks.values()];
  await act(async () => {
    const { list, controls } = result.current;
    for (const _ of [1, 2]) if (list.selectedTask) controls.onAction?.(list.selectedTask, { label: '', kind: 'primary', action: 'accept' });
  });
  await vi.waitFor(() => expect(result.current.list.selectedTask?.status).toBe('active'));
  listed = undefined;
  await act(isFree);
  expect([told, result.current.list.selectedTask?.status]).toEqual([['task-accept'], 'active']);
});

it.each<[string, (page: Awaited<ReturnType<typeof open>>) => Promise<unknown>, unknown[]]>([
  ['a dismissed task leaves at once', ({ press }) => press('dismiss'), ['leave', 'task-cancel']],
  ['a link opens the task that it names', ({ press }) => press('zelu://task/detail?id_str=2'), [{ routeId: 'task', taskId: '2' }]],
  [
    'an answer that the user doesn’t give does nothing',
    async ({ press }) => {
      await press('respond');
      const question = getActiveAlert();
      if (question) cancelAlert(question);
      dismissActiveAlert();
    },
    [],
  ],
])('%s', async (_, use, outcome) => {
  const page = await open('1');
  await use(page);
  await act(page.isFree);
  expect(told).toEqual(outcome);
});

it.each([
  ['accept', 'task-accept', "couldn't update task"],
  ['dismiss', 'task-cancel', "couldn't update task"],
])('says when the service refuses to %s, and shows the task as it is', async (action, path, notice) => {
  refused = path;
  const { result, press, isFree } = await open('1');
  await press(action);
  await act(isFree);
  expect(told.at(-1)).toBe(notice);
  await vi.waitFor(() => expect(result.current.list.selectedTask).toBeDefined());
});

it('tells of no failure when the action has succeeded, and only the page can’t be read again', async () => {
  const { press, isFree } = await open('1');
  refused = 'task-card-data';
  await press('accept');
  await act(isFree);
  expect(told).toEqual(['task-accept']);
});

it('goes on with a follow-up as that wants it', async () => {
  const sent = vi.fn();
  const { result } = await open('1', { onSendChatMessage: sent });
  const follow = (followUp: Partial<FollowUpEntry>) =>
    act(async () => {
      const { list, controls } = result.current;
      const entry: FollowUpEntry = { id: 'f', title: 'More', status: 'suggested', createdTaskId: '', ...followUp };
      if (list.selectedTask) controls.onFollowUp?.(list.selectedTask, entry);
    });
  await follow({ status: 'created', createdTaskId: '7' });
  await follow({ status: 'created' });
  await follow({ action: 'zelu://action/message?text=Remind+me&hidden_text=now' });
  await follow({});
  await vi.waitFor(() => expect(told).toHaveLength(3));
  expect(told).toEqual([{ routeId: 'task', taskId: '7' }, 'follow-up f', { routeId: 'task', taskId: '9' }]);
  expect(sent.mock.calls).toEqual([['Remind me', { hiddenText: 'now', refer: { quoted_text: 'Fares', task_ids: ['1'] } }]]);
});

it.each([
  [5, { session: { chatType: 'task_chat', chatId: 5 } }],
  [0, { sessionRequest: { chatType: 'task_chat', taskId: '1' } }],
  [2.5, { sessionRequest: { chatType: 'task_chat', taskId: '1' } }],
  [2 ** 53, { sessionRequest: { chatType: 'task_chat', taskId: '1' } }],
])('asks in the chat %d', async (chat_id, chat) => {
  detail = { chat_id };
  const onAskZelu = vi.fn();
  const { result } = await open('1', { onAskZelu });
  const { list, controls } = result.current;
  if (list.selectedTask) controls.onEditTask?.(list.selectedTask);
  expect(onAskZelu.mock.calls).toEqual([['', chat]]);
});

it('shows a task that the list lacks, and none that the service doesn’t know', async () => {
  const { result } = await open('3');
  expect([result.current.list.isGone, result.current.list.selectedTask]).toEqual([true, undefined]);
  listed = [];
  cleanup();
  await clearZeluQueryCache();
  const page = await open('2');
  expect(page.result.current.list.selectedTask?.detailTitle).toBe('Fares');
});

it('knows a file by each of its ids, and topics by their titles', () => {
  const file = { title: ' Plan ', file_id: 'f', resource_id: 'r', id: 7 };
  expect([...fileTitlesOf({ file }, 'a')]).toEqual(['a', 'f', 'r'].map((id) => [id, 'Plan']));
  expect(fileTitlesOf({ file: { title: ' ', id: 'f' } }, 'f').size).toBe(0);
  expect([...topicTitlesOf({ topics: [{ topic_id: 't', title: 'Travel' }, { topic_id: 'u' }, null] })]).toEqual([['t', 'Travel']]);
});
