// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../../common/server/runtime.ts';
import { trackEvent } from '../../../analytics/analytics.ts';
import { announceAccountChange } from '../../../store.ts';
import { resolveTaskActionTarget, runTaskAction } from '../../../tasks/task-actions.ts';
import { decisionContentType, startTaskDecision, trackAgentTaskStatusEvent, trackTaskStatusChanged } from '../../../tasks/task-reports.ts';
import { cancelAlert, dismissActiveAlert, getActiveAlert } from '../../../ui/dialogs/alert-queue.ts';
import { type CardSubmission, submitCardAction } from './submit-card-action.ts';

vi.mock('../../../analytics/analytics.ts', async (original) => ({ ...(await original<object>()), trackEvent: vi.fn() }));

let requests: [path: string, body: unknown][];
let refused: string | undefined;
const onSendMessage = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1e12 });
  requests = [];
  refused = undefined;
  configureZeluServerSdk({
    fetch: async (url, init) => {
      const path = new URL(url).pathname.replace('/agent/', '');
      requests.push([path, JSON.parse(String(init?.body))]);
      return path === refused ? new Response('{}', { status: 500 }) : Response.json({ code: 0, data: { status: 'in_progress' } });
    },
  });
});
afterEach(() => {
  announceAccountChange();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const reports = () => vi.mocked(trackEvent).mock.calls.splice(0);
const submit = (submission: Partial<CardSubmission>) =>
  submitCardAction({ cardId: 'c1', button: 'ok', selection: [], ...submission }, { onSendMessage });

it.each([
  [' pause ', { id: '7', action: 'pause' }],
  ['task-retry', { id: '7', action: 'retry' }],
  ['zelu://action/task-accept?id_str=42', { id: '42', action: 'accept' }],
  ['zelu://task/detail?id_str=42', undefined],
  ['task- ', undefined],
  ['  ', undefined],
])('reads the task and the verb of "%s"', (action, target) => {
  expect(resolveTaskActionTarget('7', action)).toEqual(target);
});

it.each([
  ['accept', 'task-accept', { id_str: '7' }],
  ['dismiss', 'task-cancel', { id_str: '7', reason: '' }],
  ['done', 'task-done', { id_str: '7', summary: '' }],
  ['archive', 'task-action', { id_str: '7', action: 'archive', params: {} }],
])('sends "%s" to the server', async (verb, path, body) => {
  expect(await runTaskAction('7', verb)).toEqual({ status: 'in_progress' });
  expect(requests).toEqual([[path, body]]);
});

it('sends the answers before the verb, and no verb when they are refused', async () => {
  const form = { where: ['files'] };
  await runTaskAction('7', 'respond', form);
  expect(requests.splice(0)).toEqual([
    ['task-card-form', { id_str: '7', form }],
    ['task-respond', { id_str: '7' }],
  ]);
  refused = 'task-card-form';
  await expect(runTaskAction('7', 'respond', form)).rejects.toThrow();
  expect(requests).toHaveLength(1);
});

it('asks for the words of an answer, and does nothing without them', async () => {
  const button = 'zelu://action/task-respond?id_str=7';
  const answer = async (text?: string) => {
    const done = submit({ button });
    const alert = getActiveAlert();
    if (alert?.kind !== 'prompt') throw new Error('Nothing was asked');
    if (text === undefined) cancelAlert(alert);
    else alert.resolve(text);
    dismissActiveAlert();
    await done;
  };
  await answer();
  await answer(' ');
  expect(requests).toEqual([]);
  await answer('Porto');
  expect(requests.map(([path]) => path)).toEqual(['task-card-form', 'task-respond']);
  expect(reports()).toMatchObject([
    ['sheet_decision_resolved', { decision: 'edit', task_id: '7', had_form: true, field_count: 1, outcome: 'success' }],
    ['task_status_changed', { from_status: 'unknown', to_status: 'in_progress', trigger_source: 'cta_respond' }],
  ]);
  refused = 'task-respond';
  await expect(submit({ button, form: {} })).rejects.toThrow();
  expect(reports()).toMatchObject([['sheet_decision_resolved', { outcome: 'error' }]]);
});

it('hands a form to the chat of its card, and then sends the message that the button holds', async () => {
  await submit({ chatId: 3, selection: ['a'] });
  await submit({ chatId: 3 });
  const button = 'zelu://action/message?text=Yes&hidden_text=more&chat_id=5';
  await submit({ chatId: 3, button, form: { name: 'Mara' } });
  const card = { chat_id: 3, card_id: 'c1' };
  expect(requests).toEqual([
    ['card-form', { ...card, button: 'ok', form: { selection: ['a'] } }],
    ['card-form', { ...card, button: 'ok', form: {} }],
    ['card-form', { ...card, button, form: { name: 'Mara' } }],
  ]);
  expect(onSendMessage.mock.calls).toEqual([['Yes', { hiddenText: 'more', chatId: 5 }]]);
  refused = 'card-form';
  await expect(submit({ chatId: 3, button })).rejects.toThrow();
  expect(onSendMessage).toHaveBeenCalledTimes(1);
});

it.each([
  ['ok', 'Missing chat id for card form submission'],
  ['zelu://action/sidekick-update-status?status=active', 'Invalid Routine status action'],
  ['zelu://action/sidekick-update-status?id=1&status=flying', 'Invalid Routine status action'],
  ['zelu://action/connect', 'Missing connector toolkit'],
])('refuses "%s" where something is missing', async (button, message) => {
  await expect(submit({ button })).rejects.toThrow(message);
  expect(requests).toEqual([]);
});

it('reports a change of the user once, and what the agent does by itself', () => {
  const event = (fromStatus: string, toStatus: string) =>
    trackAgentTaskStatusEvent({
      header: { objectId: '7' },
      kind: { $case: 'statusChanged', statusChanged: { fromStatus, toStatus } },
    } as never);
  const cancel = { taskId: '7', fromStatus: 'in_progress', toStatus: 'cancelled', triggerSource: 'cta_cancel', source: 'task_detail' };
  trackTaskStatusChanged(cancel);
  event('active', 'cancelled');
  expect(reports()).toHaveLength(1);
  event('', 'cancelled');
  event('need', 'needs_you');
  expect(reports()).toMatchObject([['task_status_changed', { from_status: 'unknown', trigger_source: 'agent_event', is_terminal: true }]]);
  trackTaskStatusChanged(cancel);
  vi.setSystemTime(1e12 + 3_600_000);
  event('active', 'cancelled');
  expect(reports()).toHaveLength(2);
});

it('reports a decision once, and none where nothing is decided', () => {
  const decision = startTaskDecision({ taskId: '7', verb: 'accept', fromStatus: 'suggested', surface: 'task_detail' });
  decision?.settle('error');
  decision?.settle('success');
  expect(reports()).toMatchObject([['sheet_decision_resolved', { decision: 'approve', action: 'task-accept', outcome: 'error' }]]);
  expect(startTaskDecision({ taskId: '7', verb: 'accept', surface: 'zelu_sheet' })).toBeUndefined();
  expect(startTaskDecision({ taskId: '7', verb: 'pause', fromStatus: 'suggested', surface: 'task_detail' })).toBeUndefined();
  const connect = { action: 'zelu://action/connect?toolkit=mail' };
  expect(
    [[connect, { action: 'a', form: {} }], [{ action: 'respond' }, connect], [{ action: 'respond' }], []].map(decisionContentType),
  ).toEqual(['form', 'connect', 'respond_free_text', 'plain_cta']);
});
