import type { BridgeResult } from '../../common/bridge-result.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import type { ResourceRecord } from '../../common/services/resource/resource.ts';
import { requireAnswer } from './native-bridge-error.ts';

/** A refusal is final. A service that isn't there looks like a lost connection, so it is asked again. */
class ResourceDetailError extends Error {
  constructor(reason: string, message: string) {
    super(message);
    this.name = reason === 'unavailable' ? 'Error' : 'ZeluApiError';
  }
}

async function read<T>(request: Promise<BridgeResult<{ readonly value: T }>> | undefined): Promise<T> {
  const answer = await request;
  if (!answer) throw new ResourceDetailError('unavailable', 'There is no connection to the application');
  if (!answer.ok) throw new ResourceDetailError(answer.reason, answer.message);
  return answer.value;
}

/** Reads what is known of one stored file, for `useZeluQuery`. */
export const resourceDetailQuery = defineZeluQueryOperation(
  'resource.detail',
  (resourceId: string): Promise<ResourceRecord> => read(window.zelu?.resource.detail({ resourceId })),
);

const VERSIONS_PAGE_LIMIT = 20;

/** Reads what the file was before, the newest first. */
export const resourceVersionsQuery = defineZeluQueryOperation('resource.versions', (resourceId: string) =>
  read(window.zelu?.resource.versions({ resourceId, limit: VERSIONS_PAGE_LIMIT })),
);

export const activateResourceVersion = (resourceId: string, version: number) =>
  requireAnswer(window.zelu?.resource.activateVersion({ resourceId, version }));

export const deleteResource = (resourceId: string) => requireAnswer(window.zelu?.resource.delete({ resourceId }));
