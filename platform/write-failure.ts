import { describeError } from '../common/describe-error.ts';
import { createLogger } from '../common/logger.ts';

const logger = createLogger('files');

/** What the system says of files that it can't write, in words for users. */
const WRITE_FAILURES: Readonly<Record<string, string>> = {
  ENOSPC: 'The disk is full.',
  EDQUOT: 'The disk is full.',
  EACCES: 'You may not save files in this folder.',
  EROFS: 'You may not save files in this folder.',
  ENOENT: 'This folder no longer exists.',
};

/** The system's other messages name calls and files of ours, so the fallback stands in for them. */
export function describeWriteFailure(failure: unknown, fallback: string): string {
  const { code = '', syscall } = failure as NodeJS.ErrnoException;
  return WRITE_FAILURES[code] ?? (syscall ? fallback : describeError(failure, fallback));
}

/** For a page whose user is told why a change couldn't be stored. */
export function rejectForUser(failure: unknown): never {
  logger.error('A change could not be stored:', failure);
  throw new Error(describeWriteFailure(failure, ''));
}
