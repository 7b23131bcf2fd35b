import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { SignInAnswer, SignInFailure } from '../../common/sign-in.ts';
import type { DesktopWindow, PageDocument } from '../../platform/desktop/api.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import type { AuthManager } from './manager.ts';
import { toEditUserInfoInput } from './user-info.ts';

const CHANGING_SERVERS: SignInFailure = { ok: false, reason: 'superseded', message: 'Zelu is changing server configuration.' };

/** A value that isn't a text counts as the empty text, which the native service then refuses like any wrong input. */
const text = v.fallback(v.string(), '');
const EmailLogin = v.fallback(v.object({ email: text, code: text }), { email: '', code: '' });

/** Lets pages sign in and out and ask for tokens, and tells all of them every change. `canStartLogin` is false while the servers change. */
export function registerAuthIpc(
  requests: RequestRegistry,
  pages: PageBroadcast,
  manager: AuthManager,
  canStartLogin: () => boolean = () => true,
): void {
  manager.subscribe((state) => pages.broadcast('auth.onStateChanged', state));

  const gated = async <T>(run: () => Promise<T>): Promise<T | SignInFailure> => (canStartLogin() ? run() : CHANGING_SERVERS);
  /** Runs a sign-in in the browser. It is cancelled when its page goes, because only that page has a button to cancel it. */
  const inBrowser = (login: () => Promise<SignInAnswer>, cancel: () => void) => (_: unknown, page: PageDocument) =>
    gated(async () => {
      if (manager.isInteractiveLoginActive()) return login();
      const forget = page.onEnd(cancel);
      return login().finally(forget);
    });

  requests.handle('auth.getState', () => manager.getState());
  requests.handle('auth.revalidate', () => manager.revalidate());
  requests.handle('auth.getAccessToken', () => manager.getAccessToken());
  requests.handle('auth.refreshAccessToken', (refusedToken) =>
    manager.refreshAccessToken(typeof refusedToken === 'string' ? refusedToken : undefined),
  );
  requests.handle('auth.sendEmailCode', (payload) => gated(() => manager.sendEmailCode(v.parse(EmailLogin, payload).email)));
  requests.handle('auth.loginEmail', (payload) => {
    const { email, code } = v.parse(EmailLogin, payload);
    return gated(() => manager.loginEmail(email, code));
  });
  requests.handle(
    'auth.loginGoogle',
    inBrowser(
      () => manager.loginGoogle(),
      () => manager.cancelGoogleLogin(),
    ),
  );
  requests.handle(
    'auth.loginApple',
    inBrowser(
      () => manager.loginApple(),
      () => manager.cancelAppleLogin(),
    ),
  );
  requests.handle('auth.cancelGoogleLogin', () => manager.cancelGoogleLogin());
  requests.handle('auth.cancelAppleLogin', () => manager.cancelAppleLogin());
  requests.handle('auth.logout', () => manager.logout());
  requests.handle('auth.logoutOtherDevices', () => manager.logoutOtherDevices());
  requests.handle('auth.edit', (payload) => manager.edit(toEditUserInfoInput(payload)));
}

/** Looks at the session whenever the user comes back to the window. */
export function revalidateAuthOnWindowFocus(manager: AuthManager, window: Pick<DesktopWindow, 'on'>): Disposer {
  return window.on('focus', () => void manager.revalidate());
}
