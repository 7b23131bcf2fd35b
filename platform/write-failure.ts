import { describeError } from '../common/describe-error.ts';
import { i18n } from '../common/i18n/i18n.ts';
import { createLogger } from '../common/logger.ts';
import { lookUp } from '../common/loose-values.ts';

const logger = createLogger('files');

/** What the system says of files that it can't write, in words for users. */
const WRITE_FAILURES = {
  ENOSPC: 'desktop.writeFailure.diskFull',
  EDQUOT: 'desktop.writeFailure.diskFull',
  EACCES: 'desktop.writeFailure.forbidden',
  EROFS: 'desktop.writeFailure.forbidden',
  ENOENT: 'desktop.writeFailure.folderMissing',
} as const;

/** The system's other messages name calls and files of ours, so the fallback stands in for them. */
export function describeWriteFailure(failure: unknown, fallback: string): string {
  const { code, syscall } = failure as NodeJS.ErrnoException;
  const words = lookUp(WRITE_FAILURES, code ?? '');
  if (words) return i18n.t(words);
  return syscall ? fallback : describeError(failure, fallback);
}

/** For a page whose user is told why a change couldn't be stored. */
export function rejectForUser(failure: unknown): never {
  logger.error('A change could not be stored:', failure);
  throw new Error(describeWriteFailure(failure, ''));
}
