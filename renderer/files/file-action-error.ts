import { i18n } from '../../common/i18n/i18n.ts';
import { describeRequestFailure } from '../server/describe-failure.ts';
import { NativeBridgeError } from './native-bridge-error.ts';

/** Numbers that only say something to who has written the service. */
const MEANINGLESS = /^status \d+$/i;

/** What a failure says to users, if it says anything to them. */
export function fileActionErrorMessage(failure: unknown): string | undefined {
  if (failure instanceof NativeBridgeError && failure.reason === 'unavailable') return i18n.t('auth.error.network');
  const message = describeRequestFailure(failure);
  return message && !MEANINGLESS.test(message) ? message : undefined;
}
