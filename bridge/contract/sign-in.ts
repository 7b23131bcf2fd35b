import type { DevicesState } from '../../common/devices-state.ts';
import type { EditProfileResponse, RefreshProfileResponse } from '../../common/services/user.ts';
import type {
  EditUserInfoAnswer,
  EditUserInfoInput,
  EmailCodeAnswer,
  LogoutOthersAnswer,
  SignInAnswer,
  SignInState,
} from '../../common/sign-in.ts';
import { later, push, request } from '../rows.ts';

export const signIn = {
  auth: {
    getState: request<() => SignInState>(),
    onStateChanged: push<SignInState>(),
    revalidate: request<() => SignInState>(),
    getAccessToken: request<() => string | null>(),
    /**
     * Name the token that was refused: then many refusals of it cost one refresh. Null when nobody is signed in any more;
     * rejects while there is a session but no fresh token.
     */
    refreshAccessToken: request<(refusedToken?: string) => string | null>(),
    sendEmailCode: request<(request: { email: string }) => EmailCodeAnswer>(),
    loginEmail: request<(request: { email: string; code: string }) => SignInAnswer>(),
    loginGoogle: request<() => SignInAnswer>(),
    loginApple: request<() => SignInAnswer>(),
    cancelGoogleLogin: request<() => void>(),
    cancelAppleLogin: request<() => void>(),
    logout: request<() => SignInState>(),
    /** The page says so before it has the account deleted, and again when it has the answer. */
    setDeletingAccount: request<(isUnderWay: boolean) => void>(),
    logoutOtherDevices: request<() => LogoutOthersAnswer>(),
    edit: request<(change: EditUserInfoInput) => EditUserInfoAnswer>(),
  },
  devices: {
    getState: request<() => DevicesState>(),
    refresh: request<() => DevicesState>(),
    setEnabled: request<(accountId: number, enabled: boolean) => DevicesState>('accountId', 'enabled'),
    onChanged: later.push<DevicesState>(),
  },
  userPrivacy: {
    /** Both name the account that the page shows, and reject when another one is signed in. */
    refresh: request<(accountId: number) => RefreshProfileResponse>(),
    setContentReview: request<(accountId: number, enabled: boolean, copyLanguage?: string) => EditProfileResponse>(
      'accountId',
      'enabled',
      'copyLanguage',
    ),
  },
};
