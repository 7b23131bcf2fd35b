import { isRecord } from '../../../common/server/answers.ts';
import { isApiError, type ZeluApiError } from '../../../common/server/errors.ts';

export const STALE_TARGET = 'stale_target';
const STALE_TARGET_ERROR = 'HomeStaleTargetError';

/** For those who find that something isn't any more what the home page has shown of it. */
export const homeStaleTargetError = (): Error => Object.assign(new Error(STALE_TARGET), { name: STALE_TARGET_ERROR });

const hasName = (error: unknown, name: string) => typeof error === 'object' && error !== null && 'name' in error && error.name === name;

export const isHomeAbortError = (error: unknown): boolean => hasName(error, 'AbortError');

/** The server's word for what went wrong. */
export function homeFailureReason(error: unknown): string | undefined {
  if (hasName(error, STALE_TARGET_ERROR)) return STALE_TARGET;
  const data = isApiError(error) ? (error as ZeluApiError).data : undefined;
  if (!isRecord(data)) return undefined;
  // A refusal with a status of its own has the whole body as its data.
  return [data.reason, isRecord(data.data) ? data.data.reason : undefined].find((reason) => typeof reason === 'string');
}
