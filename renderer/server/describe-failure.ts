import { describeError } from '../../common/describe-error.ts';
import { i18n } from '../../common/i18n/i18n.ts';

/** Why a request failed, for the user. What the engine says of a lost connection means nothing to them. */
export function describeRequestFailure(failure: unknown): string {
  const isUnanswered = failure instanceof TypeError || failure instanceof DOMException;
  return isUnanswered ? i18n.t('auth.error.network') : describeError(failure, '');
}
