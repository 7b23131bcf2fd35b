import type { ZeluMethods } from '../../bridge/contract.ts';
import type { BridgeResult } from '../../common/bridge-result.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { NativeBridgeError, requireAnswer } from './native-bridge-error.ts';
import { loadFileRecapTimes } from './recap-times.ts';

/** What pages ask of the files that the assistant knows. */

/** Also a service that isn't there counts as one that refuses: the page says so, where it would else seem to load for ever. */
class MemoryFileError extends NativeBridgeError {
  override readonly name = 'ZeluApiError';
}

async function read<T>(request: Promise<BridgeResult<{ readonly data: T }>> | undefined): Promise<T> {
  const answer = await request;
  if (answer?.ok) return answer.data;
  throw new MemoryFileError(answer?.reason ?? 'unavailable', answer?.message ?? 'There is no connection to the application');
}

export type FileListRequest = Parameters<ZeluMethods['memoryFile']['list']>[0];

export const fileListQuery = defineZeluQueryOperation('memory.files', async (request: FileListRequest) =>
  loadFileRecapTimes(await read(window.zelu?.memoryFile.list(request))),
);

const FILE_DETAIL_INCLUDE = ['preview', 'source', 'topics'];

export const fileDetailQuery = defineZeluQueryOperation('memory.file', (fileId: string) =>
  read(window.zelu?.memoryFile.detail({ fileId, include: FILE_DETAIL_INCLUDE })),
);

const VERSIONS_PAGE_LIMIT = 20;

/** The newest ones: the page of a file lists no more of them. */
export const artifactVersionsQuery = defineZeluQueryOperation('memory.versions', (artifactId: string) =>
  read(window.zelu?.memoryFile.artifactVersions({ artifactId, limit: VERSIONS_PAGE_LIMIT })),
);

export const deleteMemoryFile = (fileId: string) => requireAnswer(window.zelu?.memoryFile.delete({ fileId, surface: 'file_detail' }));
