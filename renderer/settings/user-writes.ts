import { i18n } from '../../common/i18n/i18n.ts';
import type { DeviceSessions, UserProfile } from '../../common/server/api/user.ts';
import type { AuthUserInfo, EditUserInfoInput } from '../../common/sign-in.ts';
import type { ThemePreference } from '../../common/theme.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import type { UiLanguageChoice } from '../i18n/language.ts';
import { describeRequestFailure } from '../server/describe-failure.ts';
import type { QueryResponse } from '../server/query.ts';
import { authFailureMessage } from '../sign-in/login-messages.ts';
import { notify } from '../ui/notices/notify.ts';

/** What all controls share that write to the user's account. */

export interface SettingsWriteQueries {
  readonly userQuery: Pick<QueryResponse<UserProfile>, 'data' | 'mutate'>;
  readonly devicesQuery: Pick<QueryResponse<DeviceSessions>, 'data' | 'mutate'>;
  onThemePreferenceChanged(theme: ThemePreference): void;
  onUiLanguageChoiceChanged(choice: UiLanguageChoice): void;
}

export function tellFailedWrite(title: string, failure: unknown): void {
  captureRendererException(failure, { error_origin: 'settings-write' });
  notify.error(title, { description: describeRequestFailure(failure) });
}

/** Fails with the user's words for a refusal. */
export async function editUser(change: EditUserInfoInput): Promise<AuthUserInfo> {
  const edit = window.zelu?.auth?.edit;
  if (!edit) throw new Error('Account settings bridge unavailable');
  const answer = await edit(change);
  if (!answer.ok) throw new Error(authFailureMessage(answer, i18n.t));
  return answer.user;
}
