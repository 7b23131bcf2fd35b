import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import type { ResourceRecord } from '../../common/services/resource/resource.ts';

export type StoredResource = ResourceRecord;

/** A refusal is final. A service that isn't there looks like a lost connection, so it is asked again. */
class ResourceDetailError extends Error {
  constructor(reason: string, message: string) {
    super(message);
    this.name = reason === 'unavailable' ? 'Error' : 'ZeluApiError';
  }
}

/** Reads what is known of one stored file, for `useZeluQuery`. */
export const resourceDetailQuery = defineZeluQueryOperation('resource.detail', async (resourceId: string): Promise<StoredResource> => {
  const answer = await window.zelu?.resource.detail({ resourceId });
  if (!answer) throw new ResourceDetailError('unavailable', 'There is no connection to the application');
  if (!answer.ok) throw new ResourceDetailError(answer.reason, answer.message);
  return answer.value;
});
