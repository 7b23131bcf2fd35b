import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import { environment } from '../../platform/environment.mjs';
import type { AuthManager } from '../sign-in/manager.ts';
import type { PushTokenStore } from './push-token-store.ts';

const logger = createLogger('push');

const RETRY_DELAYS_MS = [30_000, 120_000, 600_000];

type Done<T extends unknown[]> = (failure: Error | null, ...result: T) => void;

/** The native push component. */
export interface NativePush {
  start(callback: (event: string) => void): void;
  configure(googleAppId: string, gcmSenderId: string, apiKey: string, projectId: string): void;
  setApnsToken(token: string, sandbox: boolean): void;
  fetchToken(done: Done<[token: string]>): void;
  deleteToken(done: Done<[]>): void;
  setForegroundPresentation(present: boolean): void;
}

const nativeCall = <T>(run: (done: (failure: Error | null, result?: T) => void) => void) =>
  new Promise<T | undefined>((resolve, reject) => run((failure, result) => (failure ? reject(failure) : resolve(result))));

/** The push-messaging project. Whoever distributes Zelu sets these. */
export const DESKTOP_FIREBASE_APP = {
  googleAppId: environment.ZELU_PUSH_GOOGLE_APP_ID ?? '',
  gcmSenderId: environment.ZELU_PUSH_GCM_SENDER_ID ?? '',
  apiKey: environment.ZELU_PUSH_API_KEY ?? '',
  projectId: environment.ZELU_PUSH_PROJECT_ID ?? '',
};

export interface RemotePushHost {
  readonly native: NativePush;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe' | 'getAgentServerSdk'>;
  readonly store: PushTokenStore;
  /** Answers the device token. */
  readonly registerForApns: () => Promise<string>;
  readonly apnsSandbox: boolean;
  readonly deviceId: string;
  readonly appVersion: string;
  readonly window: Pick<DesktopWindow, 'isFocused' | 'on'>;
  readonly openNotification: (userInfo: unknown) => void;
}

/**
 * Keeps this device registered for the notifications of the signed-in account. A token never serves two accounts:
 * whoever comes next gets a new one, also after a crash in between.
 */
export function registerMacosPush(host: RemotePushHost): Disposer {
  const { native, auth, store, window } = host;
  const queue = new SerialQueue();
  const runs = new Generation();
  const retry = new Retry(RETRY_DELAYS_MS);
  let isDisposed = false;
  let hasSeenSession = false;
  let ready: Promise<void> | undefined;

  /** The id of the user, null without one, and "unknown" while the session is being checked. */
  const readAccount = () => {
    const { userinfo, isValidating } = auth.getState();
    hasSeenSession ||= userinfo !== null || isValidating;
    return userinfo?.id ?? (isValidating ? 'unknown' : null);
  };

  const prepare = async () => {
    const token = await host.registerForApns();
    const { googleAppId, gcmSenderId, apiKey, projectId } = DESKTOP_FIREBASE_APP;
    native.configure(googleAppId, gcmSenderId, apiKey, projectId);
    native.setApnsToken(token, host.apnsSandbox);
  };
  const ensureReady = () => {
    ready ??= prepare().catch((failure) => {
      ready = undefined;
      throw failure;
    });
    return ready;
  };

  const rotateToken = async () => {
    store.write({ ...store.read(), resetPending: true });
    await ensureReady();
    await nativeCall((done) => native.deleteToken(done));
    store.write({ accountId: null, resetPending: false });
    logger.info('token rotated');
  };

  const sync = async (isLatest: () => boolean) => {
    const account = readAccount();
    if (account === 'unknown') return;
    const { accountId, resetPending } = store.read();
    if (account === null) {
      // A start without a session says nothing about the account; signing out does.
      if (resetPending || (hasSeenSession && accountId !== null)) await rotateToken();
      return;
    }
    if (resetPending || (accountId !== null && accountId !== account)) await rotateToken();
    await ensureReady();
    const token = await nativeCall<string>((done) => native.fetchToken(done));
    if (!token || !isLatest() || readAccount() !== account) return;
    store.write({ accountId: account, resetPending: false });
    await auth.getAgentServerSdk().push.register({ device_id: host.deviceId, platform: 'macos', token, app_version: host.appVersion });
    logger.info('registered');
  };

  const schedule = () => {
    if (isDisposed) return;
    const isLatest = runs.next();
    retry.cancel();
    queue
      .run(() => sync(isLatest))
      .then(
        () => isLatest() && retry.reset(),
        (failure) => {
          logger.warn(`sync failed: ${failure instanceof Error ? failure.message : 'unknown'}`);
          if (isLatest()) retry.plan(schedule);
        },
      );
  };

  native.start((text) => {
    const event = parseEvent(text);
    if (event?.type === 'token') schedule();
    else if (event?.type === 'open') host.openNotification(event.userInfo);
  });

  // The main window shows banners itself while it has the focus.
  const present = () => native.setForegroundPresentation(!window.isFocused);
  const disposers = new Disposers();
  disposers.add(window.on('focus', present));
  disposers.add(window.on('blur', present));
  present();

  let account = readAccount();
  disposers.add(
    auth.subscribe(() => {
      const next = readAccount();
      if (next === account) return;
      account = next;
      schedule();
    }),
  );
  schedule();
  return () => {
    isDisposed = true;
    runs.next();
    retry.cancel();
    disposers.dispose();
  };
}

function parseEvent(text: string): { readonly type?: unknown; readonly userInfo?: unknown } | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Whether the application was signed for development, by the text of its provisioning profile. */
export const apnsSandboxFromProfile = (profile: string | null): boolean =>
  /<key>com\.apple\.developer\.aps-environment<\/key>\s*<string>([a-z]+)<\/string>/.exec(profile ?? '')?.[1] === 'development';

/** The link into the application that a notification carries. */
export function remotePushDeepLink(userInfo: unknown): string | undefined {
  const link = typeof userInfo === 'object' && userInfo !== null ? (userInfo as Record<string, unknown>).deep_link : undefined;
  return typeof link === 'string' && link.startsWith('zelu://') ? link : undefined;
}
