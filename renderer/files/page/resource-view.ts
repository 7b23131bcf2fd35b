import { fileTypeOf } from '../../../common/file-types.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { lookUp } from '../../../common/loose-values.ts';
import type { FetchResourceVersionsResponse, ResourceRecord } from '../../../common/services/resource/resource.ts';
import type { CorrectionTarget } from '../../../common/text-correction.ts';
import { type FilePreviewKind, titleExtension } from '../../ui/files/artwork-kind.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { fileFormatLabel, fileOriginLabel, formatFileSize, previewModeLabel } from '../file-labels.ts';
import { fileEditFormat, fileInlineMediaKind, filePreviewMode, parseImageMetadata } from '../file-preview.ts';
import type { FileDetailView, FileHeader, FilePreview, FileVersionsView } from '../file-view.ts';
import { filePreviewKind } from '../preview-kind.ts';
import { resourceRevisionKey } from '../revision-key.ts';

/** What the page of a stored file shows, read from its record. */

/** Larger contents are loaded when the user asks for them. */
export const MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES = 50 * 1024 * 1024;

/** These say more than the name. */
const DECIDING_TYPES = ['pdf', 'md', 'txt', 'html', 'png', 'jpg', 'doc', 'docx', 'pptx', 'xlsx'];

export const resourcePreviewKind = (type: string, extension: string): FilePreviewKind =>
  filePreviewKind({ fileType: DECIDING_TYPES.includes(type.toLowerCase()) ? type : extension });

/** "other" is the type of a file that has none. */
const knownType = (type: string) => (type.trim().toLowerCase() === 'other' ? '' : type.trim().toLowerCase());

function kindOf({ name, resType }: ResourceRecord): { extension: string; kind: FilePreviewKind } {
  const wholeName = fileTypeOf(name) ? name.trim().toLowerCase() : '';
  const extension = titleExtension(name) ?? (knownType(resType) || wholeName);
  return { extension, kind: resourcePreviewKind(resType.trim(), extension) };
}

export function resourceOriginToken(origin: string): string {
  if (origin.startsWith('artifacts')) return 'zelu_generated';
  return origin.startsWith('uploads') ? 'user_created' : origin;
}

export function mapResourcePreview(record: ResourceRecord): FilePreview {
  const { resourceId, resSize, imageMetadata } = record;
  const { extension, kind } = kindOf(record);
  const mode = filePreviewMode('', kind);
  const media = fileInlineMediaKind(mode, kind, extension);
  const autoLoad = !(resSize > MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES);
  return {
    mode,
    modeLabel: previewModeLabel(mode),
    resourceId,
    ...(mode === 'image' && { imageMetadata: parseImageMetadata(imageMetadata) }),
    highlights: [],
    renderable: false,
    ...(media && { media: { ...media, resourceId, revisionKey: resourceRevisionKey(record), autoLoad } }),
  };
}

export interface ReadingPlace {
  readonly locale: string | undefined;
  readonly now: number;
}

/** For a text such as "Added yesterday". */
export function timeInSentence(timestamp: number, { locale, now }: ReadingPlace): string {
  const time = formatRelativeTime(timestamp, locale, now);
  const beginsSentences = time === i18n.t('common.justNow') || time === i18n.t('common.yesterday');
  return beginsSentences ? time.charAt(0).toLocaleLowerCase(locale) + time.slice(1) : time;
}

export function mapResourceHeader(record: ResourceRecord, deleted: boolean, place: ReadingPlace): FileHeader {
  const { name, resType, resSize, resFrom, createAt, updateAt } = record;
  const resourceId = record.resourceId.trim() || 'resource';
  const title = name.trim() || resourceId;
  const { kind } = kindOf(record);
  return {
    id: resourceId,
    resourceId,
    title,
    previewKind: kind,
    typeLabel: fileFormatLabel(title, knownType(resType), '', '', kind),
    sizeLabel: formatFileSize(resSize, place.locale),
    originLabel: fileOriginLabel(resourceOriginToken(resFrom)),
    updated: timeInSentence(updateAt, place),
    created: timeInSentence(createAt, place),
    deleted,
  };
}

export function mapResourceDetail(
  record: ResourceRecord,
  versions: FileVersionsView,
  deleted: boolean,
  place: ReadingPlace,
): FileDetailView {
  const header = mapResourceHeader(record, deleted, place);
  const preview = mapResourcePreview(record);
  const editFormat = fileEditFormat(preview.media);
  return {
    status: 'ready',
    header,
    preview,
    topics: [],
    versions,
    resourceActions: {
      resourceId: record.resourceId,
      fileName: header.title,
      canEditText: editFormat !== undefined,
      editFormat,
      canPreviewAudio: header.previewKind === 'audio',
    },
    ...(Number.isFinite(record.activeVersion) && { activeVersion: record.activeVersion }),
  };
}

const CAUSE_KEYS = {
  initial: 'memory.files.versions.cause.initial',
  accepted_from_draft: 'memory.files.versions.cause.saved',
  user_edit: 'memory.files.versions.cause.saved',
  active_snapshot: 'memory.files.versions.cause.snapshot',
} as const;

/** What has made a version. */
export function versionCauseLabel(cause: string): string | undefined {
  const word = cause.trim();
  if (!word) return undefined;
  return i18n.t(lookUp(CAUSE_KEYS, word) ?? 'memory.files.versions.updated');
}

type Versions = Pick<FetchResourceVersionsResponse, 'resourceId' | 'activeVersion' | 'versions'>;

/** `answer` is missing while there is none, or when it couldn't be had. */
export function mapResourceVersions(answer: Versions | undefined, hasFailed: boolean, { locale, now }: ReadingPlace): FileVersionsView {
  if (!answer) return { status: hasFailed ? 'error' : 'loading', versions: [] };
  if (answer.versions.length === 0) return { status: 'unavailable', versions: [] };
  const versions = answer.versions.map(({ version, cause, createdAt }) => ({
    id: `${answer.resourceId}-v${version}`,
    versionNo: version,
    current: version === answer.activeVersion,
    changeSummary: versionCauseLabel(cause),
    time: formatRelativeTime(createdAt, locale, now),
  }));
  return { status: 'available', versions };
}

/** What a correction in the text of the file is sent for. */
export const resourceCorrectionTarget = (resourceId: string, activeVersion: number | undefined): CorrectionTarget => ({
  kind: 'markdownResource',
  resourceId,
  contentState: 'active',
  ...(activeVersion && activeVersion > 0 && { expectedActiveVersion: activeVersion }),
});
