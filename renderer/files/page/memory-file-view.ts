import { i18n } from '../../../common/i18n/i18n.ts';
import { asPositiveNumber, asRecord, isRecord, type JsonRecord, listOf, recordOf, textOf } from '../../../common/loose-values.ts';
import { type FilePreviewKind, titleExtension } from '../../ui/files/artwork-kind.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { fileOriginLabel, fileSourceLabel, formatFileSize, previewModeLabel } from '../file-labels.ts';
import { type FileListItem, mapFileListItem } from '../file-list.ts';
import { fileEditFormat, fileInlineMediaKind, fileInlineTextFormat, filePreviewMode, parseImageMetadata } from '../file-preview.ts';
import type {
  FileDetailView,
  FileHeader,
  FilePreview,
  FileSource,
  FileVersion,
  FileVersionsView,
  MediaDescriptor,
  ResourceActions,
} from '../file-view.ts';
import { MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES, type ReadingPlace, timeInSentence } from './resource-view.ts';

/** What the page of a file of the memory shows, read from what the service tells of it. Fields of a wrong type count as absent. */

const firstText = (record: JsonRecord, ...names: string[]): string => names.map((name) => textOf(record[name])).find(Boolean) ?? '';

export function mapFileDetail(answer: unknown, versions: FileVersionsView, place: ReadingPlace): FileDetailView {
  const detail = recordOf(answer);
  const card = recordOf(detail.file);
  const item = mapFileListItem(card, 0, place.locale, place.now);
  const preview = mapPreview(asRecord(detail.preview), item, card);
  const activeVersion = asPositiveNumber(card.active_version);
  return {
    status: 'ready',
    header: mapDetailHeader(item, card, place),
    preview,
    source: mapSource(recordOf(detail.source ?? card.source_ref), place),
    topics: listOf(detail.topics ?? card.topics).flatMap((topic) => textOf(asRecord(topic)?.title) || []),
    versions,
    resourceActions: mapResourceActions(preview, item),
    ...(activeVersion && { activeVersion }),
  };
}

function mapDetailHeader(item: FileListItem, card: JsonRecord, place: ReadingPlace): FileHeader {
  const { id, resourceId, title, previewKind, thumbnailUrl, iconLabel, typeLabel = '', statusLabel, deleted = false } = item;
  const timeOf = (time: unknown) => timeInSentence(asPositiveNumber(time) ?? 0, place);
  return {
    ...{ id, resourceId, title, previewKind, thumbnailUrl, iconLabel, statusLabel, deleted },
    // A note without a title is called by its type already.
    typeLabel: title === typeLabel ? '' : typeLabel,
    sizeLabel: formatFileSize(asPositiveNumber(card.size_bytes) ?? 0, place.locale),
    originLabel: fileOriginLabel(textOf(card.origin)),
    updated: timeOf(card.updated_at),
    created: timeOf(card.created_at),
  };
}

// Preview

function mapPreview(record: JsonRecord | undefined, item: FileListItem, card: JsonRecord): FilePreview {
  const { previewKind, title } = item;
  const mode = record ? filePreviewMode(textOf(record.mode), previewKind) : 'unavailable';
  const { payload, content_digest, highlights } = record ?? {};
  const resourceId = firstText(record ?? {}, 'resource_id') || item.resourceId;
  const contentDigest = textOf(content_digest);
  const { text, isDirect } = previewText(payload, resourceId ? '' : contentDigest);
  const extension = titleExtension(title) ?? textOf(card.format).toLowerCase();
  const isQuickNote = mode === 'text' && previewKind === 'note' && !resourceId;
  const renderable = isQuickNote || (mode === 'text' && text !== '');
  const isMarkdown = isQuickNote || textOf(record?.mode).toLowerCase() === 'markdown';
  const format = isDirect ? textFormatOf(isMarkdown ? 'markdown' : previewKind, extension) : PLAIN;
  const media = fileInlineMediaKind(mode, previewKind, extension, textOf(card.mime_type));
  return {
    mode,
    modeLabel: previewModeLabel(mode),
    resourceId,
    ...(mode === 'image' && { imageMetadata: parseImageMetadata(card.image_metadata) }),
    ...(renderable && { text, ...format }),
    // Whoever types a note ends its lines where they are to end.
    ...(isQuickNote && { keepLineBreaks: true }),
    ...(mode === 'html' && !resourceId && { html: text }),
    highlights: mapHighlights(highlights),
    renderable,
    ...(resourceId && !renderable && media && { media: { ...media, ...mediaSource(resourceId, contentDigest, card) } }),
  };
}

type TextFormat = Pick<FilePreview, 'textFormat' | 'codeLanguage'>;

const PLAIN: TextFormat = { textFormat: 'plain' };

function textFormatOf(kind: FilePreviewKind, extension: string): TextFormat {
  const { format, codeLanguage } = fileInlineTextFormat(kind, extension);
  return { textFormat: format, codeLanguage };
}

/** The text that came with the answer. It isn't direct when it had to be put together. */
function previewText(payload: unknown, contentDigest: string): { readonly text: string; readonly isDirect: boolean } {
  if (typeof payload === 'string') return { text: payload.trim(), isDirect: true };
  const record = recordOf(payload);
  const written = firstText(record, 'text', 'content', 'markdown', 'html');
  if (written) return { text: written, isDirect: true };
  const lines = [firstText(record, 'summary') || contentDigest, ...listOf(record.items).map(lineOfItem)];
  return { text: lines.filter(Boolean).join('\n'), isDirect: false };
}

function lineOfItem(item: unknown): string {
  if (!isRecord(item)) return textOf(item);
  return [firstText(item, 'title'), firstText(item, 'content', 'summary', 'text')].filter(Boolean).join(': ');
}

/** Where the contents are loaded from, with a key that changes exactly when they may have changed. */
function mediaSource(
  resourceId: string,
  contentDigest: string,
  { active_version, updated_at, size_bytes }: JsonRecord,
): Omit<MediaDescriptor, 'kind'> {
  const known = [active_version, updated_at, size_bytes].map((value) => (typeof value === 'number' ? value : 'unknown'));
  return {
    resourceId,
    revisionKey: contentDigest ? `digest:${contentDigest}` : `resource:${known.join(':')}`,
    autoLoad: typeof size_bytes === 'number' && size_bytes <= MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES,
  };
}

const mapHighlights = (highlights: unknown): FilePreview['highlights'] =>
  listOf(highlights).flatMap((highlight, index) => {
    const record = recordOf(highlight);
    const text = textOf(highlight) || firstText(record, 'text', 'content', 'quote', 'title');
    return text ? { id: firstText(record, 'id', 'highlight_id') || `highlight-${index}`, text } : [];
  });

function mapResourceActions({ resourceId, media }: FilePreview, { title, previewKind }: FileListItem): ResourceActions | undefined {
  if (!resourceId) return undefined;
  const editFormat = fileEditFormat(media);
  return { resourceId, fileName: title, canEditText: editFormat !== undefined, editFormat, canPreviewAudio: previewKind === 'audio' };
}

// What stands around it

function mapSource(source: JsonRecord, { locale, now }: ReadingPlace): FileSource | undefined {
  const named = firstText(source, 'label', 'source_kind');
  const title = firstText(source, 'title');
  const quote = firstText(source, 'quote', 'summary');
  const time = formatRelativeTime(asPositiveNumber(source.occurred_at) ?? 0, locale, now);
  if (!named && !title && !quote && !time) return undefined;
  return { label: named ? fileSourceLabel(named) : i18n.t('memory.files.source'), title, quote, time };
}

/** `answer` is missing while there is none, or when it couldn't be had. */
export function mapArtifactVersions(answer: unknown, hasFailed: boolean, { locale, now }: ReadingPlace): FileVersionsView {
  if (answer === undefined) return { status: hasFailed ? 'error' : 'loading', versions: [] };
  const versions = listOf(asRecord(answer)?.versions).map((version, index) => mapVersion(recordOf(version), index, locale, now));
  return { status: versions.length > 0 ? 'available' : 'empty', versions };
}

function mapVersion(version: JsonRecord, index: number, locale: string | undefined, now: number): FileVersion {
  const versionNo = Math.floor(asPositiveNumber(version.version_no) ?? 0) || index + 1;
  return {
    id: firstText(version, 'version_id') || `v${versionNo}-${index}`,
    versionNo,
    current: version.is_current === true,
    changeSummary: firstText(version, 'change_summary'),
    time: formatRelativeTime(asPositiveNumber(version.created_at) ?? 0, locale, now),
  };
}
