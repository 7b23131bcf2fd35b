import { endingOfMediaType } from '../../common/file-types.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { localSize } from '../../common/i18n/languages.ts';
import { lookUp } from '../../common/loose-values.ts';
import { humanize } from '../tasks/task-card-readers.ts';
import { type FilePreviewKind, fileTypeIconKindForExtension, titleExtension } from '../ui/files/artwork-kind.ts';
import { type FilePreviewMode, fileCodeLanguage } from './file-preview.ts';

/** What is said of files in a word or two. An empty text where there is nothing to say. */

const normalizedToken = (value: string) =>
  value
    .trim()
    .toLowerCase()
    .replace(/[\s-]+/g, '_');

const MODE_KEYS = {
  image: 'memory.files.kind.image',
  sheet: 'memory.files.kind.sheet',
  text: 'memory.files.kind.text',
  video: 'memory.files.kind.video',
  unknown: 'memory.kind.file',
  unavailable: 'memory.files.preview.unavailable',
} as const;

export const previewModeLabel = (mode: FilePreviewMode): string =>
  mode === 'pdf' || mode === 'html' ? mode.toUpperCase() : i18n.t(MODE_KEYS[mode]);

/** Files that are known by what they are, whatever their format. */
const NAMED_FILE_KIND_KEYS = {
  artifact: 'memory.files.kind.artifact',
  audio: 'memory.files.kind.audio',
  document: 'memory.files.kind.document',
  highlight: 'memory.files.kind.highlight',
  listening_recap: 'memory.files.kind.listeningRecap',
  note: 'memory.files.kind.note',
  recording: 'memory.files.kind.recording',
  slides: 'memory.files.kind.slides',
  spreadsheet: 'memory.files.kind.spreadsheet',
} as const;
type NamedKindKey = (typeof NAMED_FILE_KIND_KEYS)[keyof typeof NAMED_FILE_KIND_KEYS];

const FAMILY_KEYS = {
  text: 'memory.files.kind.text',
  markdown: 'memory.files.kind.text',
  note: 'memory.files.kind.note',
  image: 'memory.files.kind.image',
  audio: 'memory.files.kind.audio',
  video: 'memory.files.kind.video',
  sheet: 'memory.files.kind.sheet',
  slides: 'memory.files.kind.slides',
} as const;

/** Formats that say something to users, besides those that have a drawing or are program texts. */
const OTHER_FORMATS = ['7z', 'eml', 'epub', 'gz', 'heif', 'ics', 'odp', 'ods', 'odt', 'rar', 'tar', 'zip'];

const isFormat = (token: string) =>
  fileTypeIconKindForExtension(token) !== undefined || fileCodeLanguage(token) !== undefined || OTHER_FORMATS.includes(token);

/** The value, where it is the extension of a known format. */
function extensionToken(value: string): string {
  const token = normalizedToken(value).replace(/^\./, '');
  return isFormat(token) ? token : '';
}

/** What kind of file it is, such as "PDF" or "Note". */
export function fileFormatLabel(
  title: string,
  fileType: string,
  artifactType: string,
  format: string,
  previewKind: FilePreviewKind,
): string {
  const named = [fileType, artifactType].map((type) => lookUp<NamedKindKey>(NAMED_FILE_KIND_KEYS, normalizedToken(type))).find(Boolean);
  if (named) return i18n.t(named);
  if (previewKind === 'note') return i18n.t(NAMED_FILE_KIND_KEYS.note);
  const extension = extensionToken(fileType) || extensionToken(format) || extensionToken(titleExtension(title) ?? '');
  if (extension) return extension.toUpperCase();
  if (previewKind === 'pdf' || previewKind === 'html') return previewKind.toUpperCase();
  return previewKind === 'unknown' ? '' : i18n.t(FAMILY_KEYS[previewKind]);
}

/** The few letters that a file's drawing has room for. */
export const fileIconLabel = (title: string, fileType: string, format: string, mimeType: string): string =>
  (titleExtension(title) ?? format.trim()).toUpperCase() ||
  endingOfMediaType(mimeType.toLowerCase())?.toUpperCase() ||
  extensionToken(fileType).toUpperCase();

const SOURCE_KEYS = {
  uploaded_file: 'memory.files.source.uploadedFile',
  upload: 'memory.files.source.uploadedFile',
  artifact: 'memory.kind.artifact',
  file: 'memory.kind.file',
  insight: 'memory.files.kind.insight',
  note: 'memory.files.kind.note',
} as const;

/** Where a file comes from. */
export function fileSourceLabel(value: string): string {
  const key = lookUp<(typeof SOURCE_KEYS)[keyof typeof SOURCE_KEYS]>(SOURCE_KEYS, normalizedToken(value));
  return key ? i18n.t(key) : humanize(value);
}

const ORIGIN_KEYS = {
  zelu_generated: 'memory.files.origin.zeluGenerated',
  user_created: 'memory.files.origin.userCreated',
} as const;

/** Who has made a file. Other words of the service, such as "chat", say nothing of that. */
export function fileOriginLabel(origin: string): string {
  const key = lookUp<(typeof ORIGIN_KEYS)[keyof typeof ORIGIN_KEYS]>(ORIGIN_KEYS, normalizedToken(origin));
  return key ? i18n.t(key) : '';
}

const UNITS = ['B', 'KB', 'MB', 'GB'];

export function formatFileSize(bytes: number, locale: string | undefined): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return '';
  let value = bytes;
  let unit = 0;
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit++;
  }
  const maximumFractionDigits = unit === 0 || value >= 10 ? 0 : 1;
  return localSize(`${new Intl.NumberFormat(locale, { maximumFractionDigits }).format(value)} ${UNITS[unit]}`, locale);
}

const FILE_TABS = ['recent', 'uploads', 'notes', 'recordings', 'links', 'photos'] as const;
export type FileTab = (typeof FILE_TABS)[number];

/** The parts of the list of files, by the words that its request takes. */
export const fileTabs = () => FILE_TABS.map((id) => ({ id, label: i18n.t(`memory.files.tabs.${id}`) }));
