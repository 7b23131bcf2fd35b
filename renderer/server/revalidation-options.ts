import { type InvalidationKeys, invalidationKey as key } from './invalidation.ts';
import type { RevalidationOptions } from './revalidation.ts';

/** Ready-made `revalidate` options: a query with one of these follows the events that concern its data, and a new connection. */

type Matcher = (keys: InvalidationKeys) => boolean;

const anyOf =
  (...wanted: string[]): Matcher =>
  (keys) =>
    wanted.some((key) => keys.has(key));

const following = (...wanted: string[]): RevalidationOptions => ({ onReconnect: true, onInvalidation: anyOf(...wanted) });

export const taskListRevalidation = following(key.taskList);
export const todoListRevalidation = following(key.todoList);
export const topicListRevalidation = following(key.topicList);
export const fileListRevalidation = following(key.fileList);
export const memoryCountsRevalidation = following(key.topicList, key.fileList);
export const listeningRecapListRevalidation = following(key.listeningRecapList);
export const sidekickListRevalidation = following(key.sidekickList);
export const sidekickIdentityRevalidation = following(key.sidekickIdentity);
export const routineUpdatesRevalidation = following(key.sidekickList, key.taskList, key.fileList);

export const routineArtifactsRevalidation = (routineId: string) =>
  following(key.sidekick(routineId), key.taskList, key.taskArtifacts, key.fileList);
export const listeningOutputsRevalidation = (chatId: number) =>
  following(key.listeningChatLifecycle(chatId), key.sidekickList, key.taskList, key.taskArtifacts, key.fileList);
export const resourceDetailRevalidation = (resourceId: string) => following(key.resource(resourceId));
export const captureDetailRevalidation = (captureId: string) => following(key.capture(captureId));
export const fileDetailRevalidation = (fileId: string, resourceId?: string) =>
  following(key.resource(fileId), ...(resourceId ? [key.resource(resourceId)] : []));
export const taskDetailRevalidation = (taskId: string) => following(key.taskDetail(taskId));
export const taskCardRevalidation = (taskId: string) => following(key.taskCard(taskId));

// For pages that put their options together themselves

export const taskCardEventMatches = (taskId: string) => anyOf(key.taskCard(taskId));
export const listeningRecapEventMatches = (chatId: number, recapId?: string) =>
  anyOf(key.listeningChatLifecycle(chatId), key.listeningRecap(chatId, recapId));
export const listeningArtifactEventMatches = (chatId: number) => anyOf(key.listeningChatLifecycle(chatId));
export const terminalListeningRecapEventMatches = (chatId: number) => anyOf(key.listeningTerminal(chatId));
export const listeningSummaryEventMatches = (chatId: number, recapId?: string) => anyOf(key.listeningSummary(chatId, recapId));
export const todoCardEventMatches = (todoIds: readonly string[]) => anyOf(...todoIds.map(key.todoCard));
export const sidekickCardEventMatches = (sidekickId: string) => anyOf(key.sidekick(sidekickId));
