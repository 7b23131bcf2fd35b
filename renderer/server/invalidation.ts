import type { EventCase, ModuleEvents, ModuleName } from '../../common/agent-events.ts';
import { isTerminalSessionRecapEvent, listeningEventChatId, listeningEventRecapId } from './listening-events.ts';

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

/** Whether a case is one of several. */
const oneOf =
  <M extends ModuleName>(...cases: EventCase<M>[]) =>
  ($case: EventCase<M> | undefined): boolean =>
    cases.some((each) => each === $case);

const changesTaskList = oneOf<'task'>('created', 'statusChanged', 'updated', 'deleted');
const changesTaskBesides = oneOf<'task'>('progress', 'artifactAttached', 'linkAttached', 'activityEvent', 'followUp');
const changesListeningLists = oneOf<'listening'>('sessionStarted', 'sessionClosed', 'statusChanged', 'summaryReady');
const changesListeningRecap = oneOf<'listening'>(
  'sessionStarted',
  'messageReady',
  'summaryReady',
  'finalized',
  'topicCard',
  'sweepContext',
);
const changesSidekickIdentity = oneOf<'sidekick'>('cardUi', 'statusChanged');

/** A set of the keys that apply. */
const keys = (...candidates: (string | false | undefined)[]): InvalidationKeys =>
  new Set(candidates.filter((key) => key !== false && key !== undefined));

/** The object that an event is about, where it names one. */
const idOf = ({ header }: ModuleEvents[ModuleName]) => header?.objectId || undefined;

export function taskInvalidations(event: ModuleEvents['task']): InvalidationKeys {
  const id = idOf(event);
  const $case = event.kind?.$case;
  const changesList = changesTaskList($case);
  const changesDetail = changesList || changesTaskBesides($case);
  return keys(
    changesList && key.taskList,
    $case === 'artifactAttached' && key.taskArtifacts,
    id && changesDetail && key.taskDetail(id),
    id && ((changesDetail && $case !== 'followUp') || $case === 'cardUi') && key.taskCard(id),
  );
}

export function todoInvalidations(event: ModuleEvents['todo']): InvalidationKeys {
  const id = idOf(event);
  return keys(key.todoList, id && key.todoCard(id));
}

export function resourceInvalidations(event: ModuleEvents['resource']): InvalidationKeys {
  const id = idOf(event);
  return keys(key.fileList, key.listeningRecapList, id && key.resource(id));
}

export function editorInvalidations({ kind }: ModuleEvents['editor']): InvalidationKeys {
  return kind?.$case === 'versionActivated' ? keys(key.fileList, key.resource(kind.versionActivated.resourceId)) : keys();
}

export function captureInvalidations({ kind }: ModuleEvents['capture']): InvalidationKeys {
  if (kind?.$case === 'created') return keys(key.fileList);
  return keys(kind?.$case === 'updated' && kind.updated.captureId !== '' && key.capture(kind.updated.captureId));
}

export function insightInvalidations({ kind }: ModuleEvents['insight']): InvalidationKeys {
  return keys(kind?.$case === 'generated' && key.fileList);
}

export function cardInvalidations({ kind }: ModuleEvents['card']): InvalidationKeys {
  return keys(kind?.$case === 'emitted' && kind.emitted.cardType === 'TopicCard' && key.topicList);
}

export const topicInvalidations = (): InvalidationKeys => keys(key.topicList);

export function sidekickInvalidations(event: ModuleEvents['sidekick']): InvalidationKeys {
  const id = idOf(event);
  return keys(key.sidekickList, changesSidekickIdentity(event.kind?.$case) && key.sidekickIdentity, id && key.sidekick(id));
}

export function listeningInvalidations(event: ModuleEvents['listening']): InvalidationKeys {
  const $case = event.kind?.$case;
  const changesLists = changesListeningLists($case);
  const lists = [changesLists && key.fileList, (changesLists || $case === 'recapItem') && key.listeningRecapList];
  const chatId = listeningEventChatId(event);
  if (chatId === null) return keys(...lists);
  const recapId = listeningEventRecapId(event);
  return keys(
    ...lists,
    ($case === 'statusChanged' || $case === 'sessionClosed') && key.listeningChatLifecycle(chatId),
    isTerminalSessionRecapEvent(event) && key.listeningTerminal(chatId),
    changesListeningRecap($case) && key.listeningRecap(chatId, recapId),
    $case === 'summaryReady' && key.listeningSummary(chatId, recapId),
  );
}
