import * as v from 'valibot';
import { artifactVersionsFromMessage, detailFromMessage, listPageFromMessage } from '../../common/memory-files.ts';
import {
  MemoryDataArtifactVersion,
  type MemoryDataMemoryArtifactVersions,
  type MemoryDataMemoryAssetPreview,
  type MemoryDataMemoryFile,
  MemoryDataMemoryFileCard,
  type MemoryDataMemoryFileDelete,
  type MemoryDataMemoryFileDetail,
  type MemoryDataMemoryFileList,
  MemoryDataTopicPill,
} from '../../common/services/memory/files.ts';
import { Memory, MemoryError } from '../../common/services/memory/memory.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, optionalText, requiredText, text } from '../input.ts';
import { now } from '../store.ts';
import { sourceOf } from './file-source.ts';
import type { StoredFile, StoredVersion } from './files.ts';
import { listedFile, listFiles } from './list.ts';
import { FILE_SORTS, FILE_TABS, isCursor, type ListedName, listedNameOf } from './listed-files.ts';
import { NO_FILE } from './share.ts';

/** The memory's list of files and the page of each, for both lines to the service. */

const MAX_LIMIT = 200;
const VERSIONS_LIMIT = 20;

const limit = v.pipe(integer, v.minValue(1, '"%s" is too small'), v.maxValue(MAX_LIMIT, '"%s" is too large'));

const ListRequest = v.object({
  tab: v.optional(v.picklist(FILE_TABS, '"%s" is no tab'), 'recent'),
  query: v.optional(text, ''),
  sort: v.optional(v.picklist(FILE_SORTS, '"%s" is no order'), 'updated_at_desc'),
  cursor: v.pipe(
    optionalText,
    v.check((cursor) => !cursor || isCursor(cursor), '"%s" is no cursor'),
  ),
  limit: v.optional(limit, 50),
});
const DetailRequest = v.object({ file_id: requiredText, include: v.optional(v.array(text), ['preview', 'source', 'topics', 'versions']) });
const VersionsRequest = v.object({
  artifact_id: requiredText,
  cursor: v.pipe(
    optionalText,
    v.check((cursor) => !cursor || /^\d{1,15}$/.test(cursor), '"%s" is no cursor'),
  ),
  limit: v.nullish(v.pipe(integer, v.minValue(1, '"%s" is too small')), VERSIONS_LIMIT),
});
const DeleteRequest = v.object({ file_id: requiredText });

/** The arguments of a request that has none. */
const NOTHING = { fileId: '', include: [], artifactId: '' };

const SUMMARIES: Readonly<Record<StoredVersion['cause'], string>> = {
  initial: 'Initial version',
  user_edit: 'Saved edit',
  accepted_from_draft: 'Saved edit',
  updated: 'Updated',
};

/** What both lines answer. */
export class MemoryFiles {
  readonly #context: ServiceContext;

  constructor(context: ServiceContext) {
    this.#context = context;
  }

  async list(account: number, request: v.InferOutput<typeof ListRequest>): Promise<MemoryDataMemoryFileList> {
    const page = listFiles(this.#context, account, request);
    return { ...page, files: await Promise.all(page.files.map((file) => this.#measured(account, file))) };
  }

  async detail(account: number, { file_id, include }: v.InferOutput<typeof DetailRequest>): Promise<MemoryDataMemoryFileDetail> {
    const name = listedNameOf(file_id);
    const listed = listedFile(this.#context, account, name);
    if (!listed) throw new ApiFailure(NOT_FOUND, NO_FILE);
    const file = await this.#measured(account, listed);
    const { size: sizeBytes, sourceJson: _source, ...card } = file;
    const topics = this.#topics(account, name);
    const has = (section: string) => include.includes(section);
    const source = has('source') ? sourceOf(this.#context, account, name) : undefined;
    return {
      file: MemoryDataMemoryFileCard.create({ ...card, sizeBytes, topics, sourceKind: source?.source_kind, status: 'active' }),
      topics: has('topics') ? topics : [],
      preview: has('preview') ? previewOf(file) : undefined,
      sourceJson: source && JSON.stringify(source),
      versions: has('versions') && name.kind === 'file' ? this.#versions(account, name.ref, VERSIONS_LIMIT) : undefined,
    };
  }

  versions(account: number, { artifact_id, cursor, limit }: v.InferOutput<typeof VersionsRequest>): MemoryDataMemoryArtifactVersions {
    const { items, nextCursor } = this.#versions(account, artifact_id, limit, cursor);
    return { artifactId: artifact_id, versions: items, nextCursor };
  }

  delete(account: number, { file_id }: v.InferOutput<typeof DeleteRequest>): MemoryDataMemoryFileDelete {
    const name = listedNameOf(file_id);
    const topics = this.#topics(account, name).map(({ topicId }) => topicId);
    if (!this.#delete(account, name)) throw new ApiFailure(NOT_FOUND, NO_FILE);
    const removedFrom = { files: true, search: true, injection: true, topics, versions: 'deleted' };
    return { fileId: file_id, assetKind: name.kind, status: 'deleted', deletedAt: now(), removedFrom };
  }

  #delete(account: number, name: ListedName): boolean {
    const { broker, files, listedFiles, timelines } = this.#context;
    const { kind, ref } = name;
    if (kind === 'file') return files.delete(account, ref) !== undefined;
    // It goes with its session only.
    if (kind === 'recap') return false;
    return broker.commit(() => {
      if (kind === 'note') timelines.removeObject(account, 'capture', ref);
      return listedFiles.remove(account, name);
    });
  }

  #topics(account: number, { kind, ref }: ListedName): MemoryDataTopicPill[] {
    if (kind !== 'file') return [];
    const topics = this.#context.topics.ofSource({ account, kind, ref });
    return topics.map(({ id, title }) => MemoryDataTopicPill.create({ topicId: String(id), title, status: 'active' }));
  }

  #versions(account: number, id: string, limit: number, cursor?: string) {
    const file = this.#context.files.find(account, id);
    if (!file) throw new ApiFailure(NOT_FOUND, NO_FILE);
    const versions = this.#context.files.versions(id, limit + 1, cursor ? Number(cursor) : undefined);
    const page = versions.slice(0, limit);
    const last = versions.length > limit ? page.at(-1) : undefined;
    return { items: page.map((version) => toVersion(file, version)), nextCursor: last && String(last.version) };
  }

  /** The place of a picture can have its form before the picture is there. */
  async #measured(account: number, card: MemoryDataMemoryFile): Promise<MemoryDataMemoryFile> {
    const { files } = this.#context;
    const file = card.resourceId ? files.find(account, card.resourceId) : undefined;
    return file ? { ...card, imageMetadata: await files.pictureSize(account, file) } : card;
  }
}

function toVersion(file: StoredFile, { version, cause, created_at }: StoredVersion): MemoryDataArtifactVersion {
  return MemoryDataArtifactVersion.create({
    versionId: `${file.id}-v${version}`,
    versionNo: version,
    changeSummary: SUMMARIES[cause],
    createdAt: created_at,
    isCurrent: version === file.version,
  });
}

/** Pages read the contents of files themselves. All else is a text. */
function previewOf({ resourceId, fileType, summary = '' }: MemoryDataMemoryFile): MemoryDataMemoryAssetPreview {
  if (resourceId) return { mode: '', resourceId, highlightsJson: [] };
  return { mode: fileType === 'link' ? 'markdown' : 'text', payloadJson: JSON.stringify(summary), highlightsJson: [] };
}

export function memoryFiles(context: ServiceContext): void {
  const { agent, native, accountOf } = context;
  const files = new MemoryFiles(context);
  agent
    .on('POST /agent/memory-file-list', ListRequest, async ({ account, body }) => listPageFromMessage(await files.list(account, body)))
    .on('POST /agent/memory-file-detail', DetailRequest, async ({ account, body }) => detailFromMessage(await files.detail(account, body)))
    .on('POST /agent/memory-artifact-versions', VersionsRequest, ({ account, body }) =>
      artifactVersionsFromMessage(files.versions(account, body)),
    )
    .on('POST /agent/memory-file-delete', DeleteRequest, ({ account, body }) => files.delete(account, body));

  /** The same for a native method, whose request has other names. */
  async function answer<Schema extends v.GenericSchema, T>(
    { accessToken }: Caller,
    schema: Schema,
    request: object,
    run: (account: number, request: v.InferOutput<Schema>) => T | Promise<T>,
  ) {
    const account = accountOf(accessToken);
    const { success, output } = v.safeParse(schema, request);
    if (!success) return { error: MemoryError.MEMORY_ERROR_INVALID_INPUT };
    try {
      return { error: MemoryError.MEMORY_ERROR_OK, data: await run(account, output) };
    } catch (failure) {
      if (failure instanceof ApiFailure) return { error: MemoryError.MEMORY_ERROR_REJECTED };
      throw failure;
    }
  }

  native.add(Memory, {
    fetchMemoryFiles: ({ arguments: list = {} }, caller) =>
      answer(caller, ListRequest, list, (account, request) => files.list(account, request)),
    fetchMemoryFileDetail: ({ arguments: { fileId, include } = NOTHING }, caller) =>
      answer(caller, DetailRequest, { file_id: fileId, include }, (account, request) => files.detail(account, request)),
    fetchMemoryArtifactVersions: ({ arguments: { artifactId, ...page } = NOTHING }, caller) =>
      answer(caller, VersionsRequest, { artifact_id: artifactId, ...page }, (account, request) => files.versions(account, request)),
    deleteMemoryFile: ({ arguments: { fileId } = NOTHING }, caller) =>
      answer(caller, DeleteRequest, { file_id: fileId }, (account, request) => files.delete(account, request)),
  });
}
