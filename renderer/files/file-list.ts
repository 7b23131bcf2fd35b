import { textOf } from '../../common/loose-values.ts';
import { isRecord } from '../../common/server/answers.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import type { RouteDetailTarget } from '../workspace/navigation/targets.ts';

/** The files that the assistant knows, as lists show them. */

export interface FileListRequest {
  readonly tab: string;
  readonly query: string;
  readonly sort: string;
  /** Null for the first page. */
  readonly cursor: string | null;
  readonly limit: number;
}

export const fileListQuery = defineZeluQueryOperation(
  'memory.files',
  (request: FileListRequest): Promise<unknown> => zeluServerSdk.memory.fileList(request),
);

export interface FileListItem {
  readonly id: string;
  /** What the file stands for, where it isn't only a file. */
  readonly insightId?: string;
  readonly resourceId?: string;
  readonly taskId?: string;
  readonly recapId?: string;
  readonly listeningChatId?: number;
  /** Empty where the file has none. */
  readonly title: string;
  readonly summary?: string;
}

/** Reads a page of the list. Fields of a wrong type count as absent. */
export function mapFileList(page: unknown): FileListItem[] {
  const files = isRecord(page) && Array.isArray(page.files) ? page.files : [];
  return files.map((file: unknown, index) => mapFileListItem(isRecord(file) ? file : {}, index));
}

function mapFileListItem(card: Readonly<Record<string, unknown>>, index: number): FileListItem {
  const text = (...names: string[]) => names.map((name) => textOf(card[name])).find(Boolean);
  const id = text('file_id', 'id', 'artifact_id') ?? `file-${index}`;
  const chatId = card.listening_chat_id;
  return {
    id,
    insightId: /^insight:(.+)$/.exec(id)?.[1],
    resourceId: text('resource_id'),
    taskId: text('task_id'),
    recapId: text('recap_id'),
    listeningChatId: Number.isSafeInteger(chatId) && Number(chatId) > 0 ? Number(chatId) : undefined,
    title: text('title') ?? '',
    summary: text('summary'),
  };
}

/** A number that only the servers know a task by. No page opens with it. */
const INTERNAL_TASK_ID = /^\d+$/;

interface ListedTask {
  readonly id?: unknown;
  readonly id_str?: unknown;
}

/** Where a row of a file list leads: to the insight, recap or task that the file stands for, or else to the file. */
export function fileListItemOpenTarget(
  { id, insightId, resourceId, taskId, recapId, listeningChatId }: FileListItem,
  tasks: readonly ListedTask[] = [],
): RouteDetailTarget {
  if (insightId) return { routeId: 'insight', insightId, source: 'file' };
  if (listeningChatId) return { routeId: 'recap', listeningChatId, ...(recapId && { recapId }), source: 'file_preview' };
  const file = { routeId: 'memory.file', fileId: id } as const;
  if (!taskId || resourceId) return file;
  const task = tasks.find((task) => task.id_str === taskId || String(task.id) === taskId);
  const pageId = textOf(task?.id_str) || (INTERNAL_TASK_ID.test(taskId) ? '' : taskId);
  return pageId ? { routeId: 'task', taskId: pageId } : file;
}
