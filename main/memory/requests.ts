import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { artifactVersionsFromMessage, detailFromMessage, listPageFromMessage } from '../../common/memory-files.ts';
import { MemoryError, MemoryReadPolicy } from '../../common/services/memory/memory.ts';
import { answerRequest, guarded } from '../bridge/answers.ts';
import { nonBlankString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' requests for the files of the memory. */

const LIST_MAX_LIMIT = 200;

const cursor = v.nullish(v.string());
const limit = v.pipe(v.number(), v.integer(), v.minValue(1));

const List = v.object({ tab: v.string(), query: v.string(), sort: v.string(), cursor, limit: v.pipe(limit, v.maxValue(LIST_MAX_LIMIT)) });
const Detail = v.object({ fileId: nonBlankString, include: v.array(v.string()) });
const ArtifactVersions = v.object({ artifactId: nonBlankString, cursor, limit: v.optional(limit) });
const Delete = v.object({ fileId: nonBlankString, surface: nonBlankString });

const REASONS: Readonly<Record<number, string>> = {
  [MemoryError.MEMORY_ERROR_UNAVAILABLE]: 'unavailable',
  [MemoryError.MEMORY_ERROR_SIGNED_OUT]: 'signed-out',
  [MemoryError.MEMORY_ERROR_INVALID_INPUT]: 'invalid',
};

/** Nothing for success. An answer that says nothing is a refusal. */
const memoryFailure = (error: number): BridgeFailure | undefined =>
  error === MemoryError.MEMORY_ERROR_OK ? undefined : failure(REASONS[error] ?? 'rejected', '');

/** What the service has answered, unless it has refused, or left out what it was asked for. */
function answered<T>(error: number, data: T | undefined, missing: string) {
  const refusal = memoryFailure(error);
  if (refusal) return refusal;
  return data === undefined ? failure('rejected', `the SDK answered OK without ${missing}`) : { ok: true as const, data };
}

const policy = MemoryReadPolicy.MEMORY_READ_POLICY_NETWORK;

export function registerMemoryFileIpc(requests: RequestRegistry, { memory }: Pick<ZeluClient, 'memory'>): void {
  answerRequest(requests, 'memoryFile.list', List, 'the file list request is malformed', async ({ cursor, ...list }) => {
    const { error, data } = await memory.fetchMemoryFiles({ arguments: { ...list, cursor: cursor || undefined }, policy });
    return answered(error, data && listPageFromMessage(data), 'a page');
  });
  answerRequest(requests, 'memoryFile.detail', Detail, 'the file detail request is malformed', async (detail) => {
    const { error, data } = await memory.fetchMemoryFileDetail({ arguments: detail, policy });
    return answered(error, data && detailFromMessage(data), 'a file card');
  });
  answerRequest(
    requests,
    'memoryFile.artifactVersions',
    ArtifactVersions,
    'the artifact versions request is malformed',
    guarded('memory-artifact-versions', async ({ cursor, ...versions }) => {
      const { error, data } = await memory.fetchMemoryArtifactVersions({ arguments: { ...versions, cursor: cursor || undefined }, policy });
      return answered(error, data && artifactVersionsFromMessage(data), 'a versions page');
    }),
  );
  answerRequest(requests, 'memoryFile.delete', Delete, 'file id is missing', async ({ fileId, surface }) => {
    const clientContextJson = JSON.stringify({ surface, file_id: fileId });
    const { error } = await memory.deleteMemoryFile({ arguments: { fileId, clientContextJson } });
    return memoryFailure(error) ?? { ok: true };
  });
}
