import { typedNoteTitle } from '../../common/derived-title.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { asPositiveNumber, asRecord, type JsonRecord, listOf, textOf } from '../../common/loose-values.ts';
import { recapTimeRange } from '../content/cards/model/listening-recap-card.ts';
import { humanize } from '../tasks/task-card-readers.ts';
import { titleExtension } from '../ui/files/artwork-kind.ts';
import type { FileRowRecord } from '../ui/files/file-row.tsx';
import { isSafeImageSrc } from '../ui/links/url-safety.ts';
import { formatRelativeTime } from '../ui/relative-time.ts';
import type { RouteDetailTarget } from '../workspace/navigation/targets.ts';
import { fileFormatLabel, fileIconLabel } from './file-labels.ts';
import { type FilePreviewLayout, filePreviewLayout, parseImageMetadata } from './file-preview.ts';
import { filePreviewKind } from './preview-kind.ts';

/** The files that the assistant knows, as lists show them. */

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
  /** In seconds; 0 where nobody knows it. */
  readonly changedAt: number;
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
  const changedAt = timeOfChange(card);
  const deleted = typeof card.deleted_at === 'number' || text('status') === 'deleted';
  const thumbnail = text('thumbnail');
  const isLink = fileType === 'link';
  const written = text('title') ?? '';
  const title =
    fileType === 'note'
      ? typedNoteTitle(written, text('summary') ?? '') || i18n.t('memory.files.kind.note')
      : written || i18n.t('memory.files.untitledFile');
  const previewKind = filePreviewKind({ fileType, artifactType, format, mimeType, previewMode: text('preview_mode') ?? '' });
  return {
    id,
    insightId: text('insight_id') ?? /^insight:(.+)$/.exec(id)?.[1],
    resourceId: text('resource_id'),
    artifactId: text('artifact_id'),
    taskId: text('task_id'),
    recapId: text('recap_id'),
    listeningChatId: Number.isSafeInteger(chatId) && Number(chatId) > 0 ? Number(chatId) : undefined,
    recapProcessing: (recap?.status === 'processing' && !deleted) || undefined,
    title,
    summary: text('summary'),
    time: recap ? timeOfRecap(recap, locale, now) : formatRelativeTime(changedAt, locale, now),
    isLink,
    typeLabel: isLink ? '' : fileFormatLabel(title, fileType, artifactType, format, previewKind),
    previewKind,
    previewLayout: filePreviewLayout(previewKind, titleExtension(title) ?? format, mimeType, parseImageMetadata(card.image_metadata)),
    thumbnailUrl: isSafeImageSrc(thumbnail) ? thumbnail : undefined,
    iconLabel: (!isLink && fileIconLabel(title, fileType, format, mimeType)) || undefined,
    deleted,
    statusLabel: statusLabelOf(text('status') ?? ''),
    versionCount: Math.floor(asPositiveNumber(card.version_count) ?? 0) || undefined,
    changedAt,
  };
}

const timeOfRecap = ({ started_at, end_at }: JsonRecord, locale: string | undefined, now: number) =>
  recapTimeRange(asPositiveNumber(started_at), asPositiveNumber(end_at), locale, new Date(now));

const timeOfChange = ({ updated_at, created_at }: JsonRecord) =>
  [updated_at, created_at].find((time): time is number => typeof time === 'number') ?? 0;

/** That a file is there needs no word. */
const statusLabelOf = (status: string) => (['', 'active', 'ready', 'deleted'].includes(status) ? undefined : humanize(status));

/** An id that only the servers know a task by. No page opens with it. */
const INTERNAL_TASK_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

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
