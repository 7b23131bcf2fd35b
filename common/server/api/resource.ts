import { area, args, fields, optionalRequest, post, postForm, request } from '../area.ts';
import { type FileArgument, formOf } from '../forms.ts';
import { pathSegment } from '../url.ts';

/** The path of a stored resource: pages name it in their texts by this, and it is loaded from there. */
export const resourcePath = (id: string): string => `/agent/resource/${pathSegment(id)}`;

export interface ResourceUpload {
  readonly file: FileArgument;
  readonly res_name: string;
  readonly res_type: string;
  readonly res_from: string;
  readonly res_from_id: number;
  readonly res_tag?: string | null;
}

const uploadForm = ({ file, res_name, res_type, res_from, res_from_id, res_tag }: ResourceUpload) =>
  formOf(
    ['file', file, res_name],
    ['res_name', res_name],
    ['res_type', res_type],
    ['res_from', res_from],
    ['res_from_id', res_from_id],
    ['res_tag', res_tag],
  );

export interface ListeningChunk {
  readonly seq: number;
  readonly duration_ms: number;
  readonly start_at: unknown;
  readonly end_at: unknown;
  readonly blob: Blob;
}

/** The older form of `chat.listeningUploadChunks`. */
const listeningForm = (chatId: number, chunks: readonly ListeningChunk[]) =>
  formOf(
    ['chat_id', chatId],
    ['manifest', JSON.stringify(chunks.map(({ seq, duration_ms: duration, start_at, end_at }) => ({ seq, duration, start_at, end_at })))],
    ['audio_format', 'm4a'],
    ...chunks.map(({ blob, seq }) => ['files', blob, `listening_${chatId}_${seq}.m4a`] as const),
  );

const byId = fields<[idStr: string]>('id_str');
const byResource = fields<[resIdStr: string]>('res_id_str');

/** Stored files with their versions and drafts, on the agent server. */
export class ResourceApi extends area({
  upload: postForm('/agent/resource-upload', args(1, uploadForm)),
  list: post('/agent/resource-list', optionalRequest()),
  detail: post('/agent/resource-detail', byId),
  updateDesc: post('/agent/resource-update-desc', fields<[idStr: string, desc: string]>('id_str', 'desc')),
  updateSemanticName: post('/agent/resource-update-sem-name', fields<[idStr: string, semName: string]>('id_str', 'sem_name')),
  delete: post('/agent/resource-delete', byId),
  uploadListeningBatch: postForm('/agent/chat-listening-upload', args(2, listeningForm)),
  versions: post(
    '/agent/resource-versions',
    args(2, (res_id_str: string, request: object = {}) => ({ res_id_str, ...request })),
  ),
  versionDiff: post('/agent/resource-version-diff', request({ context_lines: 3 })),
  activateVersion: post('/agent/resource-activate-version', fields<[resIdStr: string, version: number]>('res_id_str', 'version')),
  editStart: post(
    '/agent/resource-edit-start',
    args(2, (res_id_str: string, owner_chat_id_str: string | null = null) => ({ res_id_str, owner_chat_id_str })),
  ),
  editCommit: post('/agent/resource-edit-commit', byResource),
  editDiscard: post('/agent/resource-edit-discard', byResource),
  draftStatus: post('/agent/resource-draft-status', byResource),
  draftDiff: post('/agent/resource-draft-diff', byResource),
  draftRevertToTurn: post('/agent/resource-draft-revert-to-turn', fields<[resIdStr: string, turnSeq: number]>('res_id_str', 'turn_seq')),
  updateContent: post('/agent/resource-update-content', fields<[resIdStr: string, content: string]>('res_id_str', 'content')),
}) {
  /** The whole address, for callers outside the pages. */
  resourceUrl(idStr: string): string {
    return this.http.url(resourcePath(idStr));
  }
}
