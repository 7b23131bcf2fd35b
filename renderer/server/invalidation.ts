import type { ModuleEvent } from '../../common/agent-events.ts';
import { isTerminalSessionRecapEvent, listeningEventChatId, listeningEventRecapId, payloadOf } from './listening-events.ts';

/** Which server data an event has changed, as keys that queries compare with what they show. */

export type InvalidationKeys = ReadonlySet<string>;

export const invalidationKey = {
  taskList: 'task:list',
  taskDetail: (id: string) => `task:detail:${id}`,
  taskCard: (id: string) => `task:card:${id}`,
  taskArtifacts: 'task:artifacts',
  todoList: 'todo:list',
  todoCard: (id: string) => `todo:card:${id}`,
  fileList: 'file:list',
  capture: (id: string) => `capture:${id}`,
  resource: (id: string) => `resource:${id}`,
  topicList: 'topic:list',
  listeningRecapList: 'listening-recap:list',
  listeningRecap: (chatId: number, recapId = 'session') => `listening-recap:${chatId}:${recapId}`,
  listeningSummary: (chatId: number, recapId = 'session') => `listening-summary:${chatId}:${recapId}`,
  listeningChatLifecycle: (chatId: number) => `listening-chat:${chatId}:lifecycle`,
  listeningTerminal: (chatId: number) => `listening-chat:${chatId}:terminal`,
  sidekickList: 'sidekick:list',
  sidekickIdentity: 'sidekick:identity',
  sidekick: (id: string) => `sidekick:${id}`,
};
const key = invalidationKey;

const TASK_LIST_CASES = ['created', 'statusChanged', 'updated', 'deleted'];
const TASK_DETAIL_CASES = [...TASK_LIST_CASES, 'progress', 'artifactAttached', 'linkAttached', 'activityEvent', 'followUp'];
const LISTENING_LIST_CASES = ['sessionStarted', 'sessionClosed', 'statusChanged', 'summaryReady'];
const LISTENING_RECAP_CASES = ['sessionStarted', 'messageReady', 'summaryReady', 'finalized', 'topicCard', 'sweepContext'];
const SIDEKICK_IDENTITY_CASES = ['cardUi', 'statusChanged'];

/** A set of the keys that apply. */
const keys = (...candidates: (string | false | undefined)[]): InvalidationKeys =>
  new Set(candidates.filter((key) => key !== false && key !== undefined));

const read = (event: ModuleEvent) => ({
  $case: event.kind?.$case ?? '',
  id: event.header?.objectId || undefined,
  payload: payloadOf(event),
});

export function taskInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case, id } = read(event);
  const changesDetail = TASK_DETAIL_CASES.includes($case);
  return keys(
    TASK_LIST_CASES.includes($case) && key.taskList,
    $case === 'artifactAttached' && key.taskArtifacts,
    id && changesDetail && key.taskDetail(id),
    id && ((changesDetail && $case !== 'followUp') || $case === 'cardUi') && key.taskCard(id),
  );
}

export function todoInvalidations(event: ModuleEvent): InvalidationKeys {
  const { id } = read(event);
  return keys(key.todoList, id && key.todoCard(id));
}

export function resourceInvalidations(event: ModuleEvent): InvalidationKeys {
  const { id } = read(event);
  return keys(key.fileList, key.listeningRecapList, id && key.resource(id));
}

export function editorInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case, payload } = read(event);
  return $case === 'versionActivated' ? keys(key.fileList, key.resource(String(payload.resourceId))) : keys();
}

export function captureInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case, payload } = read(event);
  return keys($case === 'created' && key.fileList, $case === 'updated' && !!payload.captureId && key.capture(String(payload.captureId)));
}

export function insightInvalidations(event: ModuleEvent): InvalidationKeys {
  return keys(read(event).$case === 'generated' && key.fileList);
}

export function cardInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case, payload } = read(event);
  return keys($case === 'emitted' && payload.cardType === 'TopicCard' && key.topicList);
}

export const topicInvalidations = (): InvalidationKeys => keys(key.topicList);

export function sidekickInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case, id } = read(event);
  return keys(key.sidekickList, SIDEKICK_IDENTITY_CASES.includes($case) && key.sidekickIdentity, id && key.sidekick(id));
}

export function listeningInvalidations(event: ModuleEvent): InvalidationKeys {
  const { $case } = read(event);
  const changesList = LISTENING_LIST_CASES.includes($case);
  const lists = [changesList && key.fileList, (changesList || $case === 'recapItem') && key.listeningRecapList];
  const chatId = listeningEventChatId(event);
  if (chatId === null) return keys(...lists);
  const recapId = listeningEventRecapId(event);
  return keys(
    ...lists,
    ($case === 'statusChanged' || $case === 'sessionClosed') && key.listeningChatLifecycle(chatId),
    isTerminalSessionRecapEvent(event) && key.listeningTerminal(chatId),
    LISTENING_RECAP_CASES.includes($case) && key.listeningRecap(chatId, recapId),
    $case === 'summaryReady' && key.listeningSummary(chatId, recapId),
  );
}
