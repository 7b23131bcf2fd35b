import { describeError } from '../../common/describe-error.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { ZeluApiError } from '../../common/server/errors.ts';

/** Why a request failed, for the user. What the engine and a failing server say, such as "Failed to fetch", means nothing to them. */
export function describeRequestFailure(failure: unknown): string {
  if (failure instanceof TypeError || failure instanceof DOMException) return i18n.t('auth.error.network');
  if (failure instanceof ZeluApiError && failure.status >= 500) return i18n.t('common.error.server');
  return describeError(failure, '');
}
