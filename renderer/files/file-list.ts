import { typedNoteTitle } from '../../common/derived-title.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { asPositiveNumber, asRecord, type JsonRecord, listOf, textOf } from '../../common/loose-values.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { recapTimeRange } from '../content/cards/model/listening-recap-card.ts';
import { humanize } from '../tasks/task-card-readers.ts';
import { titleExtension } from '../ui/files/artwork-kind.ts';
import type { FileRowRecord } from '../ui/files/file-row.tsx';
import { formatRelativeTime } from '../ui/relative-time.ts';
import type { RouteDetailTarget } from '../workspace/navigation/targets.ts';
import { fileFormatLabel, fileIconLabel } from './file-labels.ts';
import { type FilePreviewLayout, filePreviewLayout, parseImageMetadata } from './file-preview.ts';
import { filePreviewKind } from './preview-kind.ts';
import { loadFileRecapTimes } from './recap-times.ts';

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
  async (request: FileListRequest): Promise<unknown> => loadFileRecapTimes(await zeluServerSdk.memory.fileList(request)),
);

/** A row of the list, with its texts as they are to be read. */
export interface FileListItem extends FileRowRecord {
  readonly id: string;
  /** What the file stands for, where it isn't only a file. */
  readonly insightId?: string;
  readonly artifactId?: string;
  readonly taskId?: string;
  readonly recapId?: string;
  readonly listeningChatId?: number;
  /** A recap that is still being written. */
  readonly recapProcessing?: true;
  /** The form of the preview, before the file is opened. */
  readonly previewLayout: FilePreviewLayout;
  readonly iconLabel?: string;
}

/** Reads a page of the list. Fields of a wrong type count as absent. */
export function mapFileList(page: unknown, locale?: string, now = Date.now()): FileListItem[] {
  return listOf(asRecord(page)?.files).map((file, index) => mapFileListItem(asRecord(file) ?? {}, index, locale, now));
}

export function mapFileListItem(card: JsonRecord, index: number, locale?: string, now = Date.now()): FileListItem {
  const text = (...names: string[]) => names.map((name) => textOf(card[name])).find(Boolean);
  const [fileType = '', artifactType = '', format = '', mimeType = ''] = ['file_type', 'artifact_type', 'format', 'mime_type'].map((name) =>
    text(name),
  );
  const id = text('file_id', 'id', 'artifact_id') ?? `file-${index}`;
  const chatId = card.listening_chat_id;
  const recap = fileType === 'listening_recap' ? (asRecord(card.recap) ?? {}) : undefined;
  const deleted = typeof card.deleted_at === 'number' || text('status') === 'deleted';
  const written = text('title') ?? '';
  const title =
    fileType === 'note'
      ? typedNoteTitle(written, text('summary') ?? '') || i18n.t('memory.files.kind.note')
      : written || i18n.t('memory.files.untitledFile');
  const previewKind = filePreviewKind({ fileType, artifactType, format, mimeType, previewMode: text('preview_mode') ?? '' });
  return {
    id,
    insightId: /^insight:(.+)$/.exec(id)?.[1],
    resourceId: text('resource_id'),
    artifactId: text('artifact_id'),
    taskId: text('task_id'),
    recapId: text('recap_id'),
    listeningChatId: Number.isSafeInteger(chatId) && Number(chatId) > 0 ? Number(chatId) : undefined,
    recapProcessing: (recap?.status === 'processing' && !deleted) || undefined,
    title,
    summary: text('summary'),
    time: recap ? timeOfRecap(recap, locale, now) : timeOfChange(card, locale, now),
    typeLabel: fileFormatLabel(title, fileType, artifactType, format, previewKind),
    previewKind,
    previewLayout: filePreviewLayout(previewKind, titleExtension(title) ?? format, mimeType, parseImageMetadata(card.image_metadata)),
    thumbnailUrl: text('thumbnail'),
    iconLabel: fileIconLabel(title, fileType, format, mimeType) || undefined,
    deleted,
    statusLabel: statusLabelOf(text('status') ?? ''),
    versionCount: Math.floor(asPositiveNumber(card.version_count) ?? 0) || undefined,
  };
}

const timeOfRecap = ({ started_at, end_at }: JsonRecord, locale: string | undefined, now: number) =>
  recapTimeRange(asPositiveNumber(started_at), asPositiveNumber(end_at), locale, new Date(now));

const timeOfChange = ({ updated_at, created_at }: JsonRecord, locale: string | undefined, now: number) =>
  formatRelativeTime(Number(typeof updated_at === 'number' ? updated_at : created_at), locale, now);

/** That a file is there needs no word. */
const statusLabelOf = (status: string) => (['', 'active', 'ready', 'deleted'].includes(status) ? undefined : humanize(status));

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
