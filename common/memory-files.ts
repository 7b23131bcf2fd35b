import { type JsonRecord, parseJson, parseRecord, withoutAbsent } from './loose-values.ts';
import type {
  MemoryDataArtifactVersion,
  MemoryDataMemoryArtifactVersions,
  MemoryDataMemoryAssetPreview,
  MemoryDataMemoryFile,
  MemoryDataMemoryFileCard,
  MemoryDataMemoryFileDetail,
  MemoryDataMemoryFileList,
  MemoryDataMemoryFileVersions,
  MemoryDataTopicPill,
} from './services/memory/files.ts';

/** The files of the memory as pages get them. What the service left out has no key, except for a cursor. */

type SnakeCase<Name> = Name extends `${infer First}${infer Rest}`
  ? `${First extends Uppercase<First> ? `_${Lowercase<First>}` : First}${SnakeCase<Rest>}`
  : Name;
/** The same fields under the names that the servers use. */
type InSnakeCase<T> = { readonly [K in keyof T as SnakeCase<K>]: Exclude<T[K], undefined> };

function inSnakeCase<T extends object>(record: T): InSnakeCase<T> {
  const rename = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  return Object.fromEntries(Object.entries(withoutAbsent(record)).map(([name, value]) => [rename(name), value])) as never;
}

export type TopicPill = InSnakeCase<MemoryDataTopicPill>;
export type FileVersion = InSnakeCase<MemoryDataArtifactVersion>;

/** Names where a file came from. */
interface SourceFields {
  readonly source?: JsonRecord;
  readonly source_ref?: JsonRecord;
}

/** A row of the list. */
export type ListedFile = InSnakeCase<Omit<MemoryDataMemoryFile, 'size' | 'topics' | 'sourceJson' | 'sourceRefJson'>> &
  SourceFields & { readonly size_bytes?: number; readonly topics: readonly TopicPill[] };

export interface FileListPage {
  readonly tab: string;
  readonly files: readonly ListedFile[];
  /** Null on the last page, like all cursors. */
  readonly next_cursor: string | null;
}

/** A file by itself, of which more is always known. */
export type FileCard = InSnakeCase<Omit<MemoryDataMemoryFileCard, 'topics' | 'sourceRefJson'>> &
  Pick<SourceFields, 'source_ref'> & { readonly topics: readonly TopicPill[] };

export type FilePreview = InSnakeCase<Omit<MemoryDataMemoryAssetPreview, 'payloadJson' | 'highlightsJson'>> & {
  readonly payload?: string | JsonRecord;
  readonly highlights: readonly (string | JsonRecord)[];
};

export interface FileDetail {
  readonly file: FileCard;
  readonly topics: readonly TopicPill[];
  readonly preview?: FilePreview;
  readonly source?: JsonRecord;
  /** The first page of them. */
  readonly versions?: { readonly items: readonly FileVersion[]; readonly next_cursor: string | null };
}

export interface FileVersionsPage {
  readonly artifact_id: string;
  readonly versions: readonly FileVersion[];
  readonly next_cursor: string | null;
}

const jsonObject = (json = ''): JsonRecord | undefined => {
  const record = parseRecord(json);
  return Array.isArray(record) ? undefined : record;
};

function jsonObjectOrString(json = ''): string | JsonRecord | undefined {
  const value = parseJson(json);
  return typeof value === 'string' ? value : jsonObject(json);
}

const topicPillFromMessage = (pill: MemoryDataTopicPill): TopicPill => inSnakeCase(pill);
const versionFromMessage = (version: MemoryDataArtifactVersion): FileVersion => inSnakeCase(version);

export const fileCardFromMessage = ({ size, topics, sourceJson, sourceRefJson, ...file }: MemoryDataMemoryFile): ListedFile =>
  withoutAbsent({
    ...inSnakeCase(file),
    size_bytes: size,
    topics: topics.map(topicPillFromMessage),
    source: jsonObject(sourceJson),
    source_ref: jsonObject(sourceRefJson),
  }) as ListedFile;

export const listPageFromMessage = ({ tab, files, nextCursor }: MemoryDataMemoryFileList): FileListPage => ({
  tab,
  files: files.map(fileCardFromMessage),
  next_cursor: nextCursor || null,
});

const fileCardFromDetailMessage = ({ topics, sourceRefJson, ...file }: MemoryDataMemoryFileCard): FileCard =>
  withoutAbsent({ ...inSnakeCase(file), topics: topics.map(topicPillFromMessage), source_ref: jsonObject(sourceRefJson) }) as FileCard;

const previewFromMessage = ({ payloadJson, highlightsJson, ...preview }: MemoryDataMemoryAssetPreview): FilePreview =>
  withoutAbsent({
    ...inSnakeCase(preview),
    payload: jsonObjectOrString(payloadJson),
    highlights: highlightsJson.map(jsonObjectOrString).filter((highlight) => highlight !== undefined),
  }) as FilePreview;

const versionsPageFromMessage = ({ items, nextCursor }: MemoryDataMemoryFileVersions) => ({
  items: items.map(versionFromMessage),
  next_cursor: nextCursor || null,
});

/** Nothing where the answer describes no file. */
export function detailFromMessage({ file, preview, topics, sourceJson, versions }: MemoryDataMemoryFileDetail): FileDetail | undefined {
  if (!file) return undefined;
  return withoutAbsent({
    file: fileCardFromDetailMessage(file),
    topics: topics.map(topicPillFromMessage),
    preview: preview && previewFromMessage(preview),
    source: jsonObject(sourceJson),
    versions: versions && versionsPageFromMessage(versions),
  }) as FileDetail;
}

export const artifactVersionsFromMessage = ({ artifactId, versions, nextCursor }: MemoryDataMemoryArtifactVersions): FileVersionsPage => ({
  artifact_id: artifactId,
  versions: versions.map(versionFromMessage),
  next_cursor: nextCursor || null,
});
