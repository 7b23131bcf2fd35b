import { createContext, type ReactNode, useCallback, useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../common/equal.ts';
import type { AuthUserInfo, SignInState } from '../../common/sign-in.ts';
import { sleep, withTimeLimit } from '../../common/time.ts';
import {
  ANALYTICS_EVENTS,
  captureRendererException,
  forgetEarlierUser,
  identifyAnalyticsUser,
  resetAnalyticsIdentity,
  trackEvent,
} from '../analytics/analytics.ts';
import { announceAccountChange, onAccountChange } from '../store.ts';
import { clearZeluQueryCache, readMountedQueries } from './query-state.ts';

/** Who is signed in, as the main process knows it. */

const AUTH_STATE_BRIDGE_TIMEOUT_MS = 8000;
const CACHE_CLEAR_RETRY_DELAY_MS = 250;

export const signedOutAuthState: SignInState = { isValidating: false, isLoading: false, userinfo: null };

export interface AuthState {
  /** The user of the last run is known, or has been looked for. */
  readonly ready: boolean;
  readonly authState: SignInState | undefined;
  /** The user was still signed in from the last run, and hasn't signed out or in since. */
  readonly restoredSession: boolean;
  readonly setAuthState: (state: SignInState) => void;
  readonly revalidate: () => Promise<SignInState>;
}

const AuthStateContext = createContext<AuthState | undefined>(undefined);

export interface AuthStateProviderProps {
  readonly children?: ReactNode;
  readonly initialAuthState?: SignInState;
  readonly skipInitialRevalidate?: boolean;
  /** Another window of the same user, whose page checks the session and reports its end, is always there. */
  readonly isSecondWindow?: boolean;
}

export function AuthStateProvider({
  children,
  initialAuthState,
  skipInitialRevalidate = false,
  isSecondWindow = false,
}: AuthStateProviderProps) {
  const [ready, setReady] = useState(skipInitialRevalidate || !!initialAuthState?.userinfo);
  const [authState, setState] = useState(initialAuthState);
  const [restoredUserId, setRestoredUserId] = useState(initialAuthState?.userinfo?.id);
  const hasLoginStarted = useRef(false);
  /** Counts the states that were pushed or set here. They are newer than any answer that was asked for before. */
  const writes = useRef(0);
  const userId = useRef(initialAuthState?.userinfo?.id);

  const apply = useCallback((state: SignInState) => {
    const id = state.userinfo?.id;
    // Before the new state is drawn, so that nobody ever sees another account's data.
    if (userId.current !== undefined && userId.current !== id) announceAccountChange();
    userId.current = id;
    // The page asks more often than anything changes.
    setState((last) => (isEqual(last, state) ? last : state));
    if (id === undefined) return;
    // A known user needn't wait for the servers.
    setReady(true);
    if (!hasLoginStarted.current) setRestoredUserId(id);
  }, []);

  const setAuthState = useCallback(
    (state: SignInState) => {
      writes.current++;
      if (state.isLoading || (!state.userinfo && !state.isValidating)) {
        hasLoginStarted.current = true;
        setRestoredUserId(undefined);
      }
      apply(state);
    },
    [apply],
  );

  const revalidate = useCallback(async () => {
    const version = writes.current;
    const state = await askAuthState();
    if (version === writes.current) apply(state);
    return state;
  }, [apply]);

  const showStoredUser = useCallback(async () => {
    const version = writes.current;
    const state = await window.zelu?.auth.getState().catch(() => undefined);
    if (state?.userinfo && version === writes.current) apply(state);
  }, [apply]);

  useEffect(() => window.zelu?.auth.onStateChanged(setAuthState), [setAuthState]);

  useEffect(() => {
    if (skipInitialRevalidate) return;
    let isMounted = true;
    const start = performance.now();
    void showStoredUser();
    if (isSecondWindow) return;
    void revalidate().then(({ userinfo }) => {
      if (!isMounted) return;
      trackEvent(ANALYTICS_EVENTS.AUTH_BOOTSTRAP_COMPLETED, {
        outcome: userinfo ? 'success' : 'error',
        duration_ms: Math.round(performance.now() - start),
      });
      setReady(true);
    });
    return () => {
      isMounted = false;
    };
  }, [revalidate, showStoredUser, skipInitialRevalidate, isSecondWindow]);

  const user = authState?.userinfo ?? undefined;
  useReadAfterAccountSwitch(user?.id);
  // Until it is ready, the session may still be looked for.
  const isSignedOut = ready && authState?.userinfo === null && !authState.isValidating;
  useAnalyticsAuthIdentity(user, isSignedOut, !isSecondWindow);

  const restoredSession = restoredUserId !== undefined && restoredUserId === user?.id;
  const value = useMemo(
    () => ({ ready, authState, restoredSession, setAuthState, revalidate }),
    [ready, authState, restoredSession, setAuthState, revalidate],
  );
  return <AuthStateContext value={value}>{children}</AuthStateContext>;
}

// Asking the main process

/** Checks the session, or else takes the state as it is, or else counts as signed out. */
async function askAuthState(): Promise<SignInState> {
  const auth = window.zelu?.auth;
  if (!auth) return signedOutAuthState;
  try {
    return await withAuthStateTimeout(auth.revalidate(), 'revalidate');
  } catch {
    // The main process may still know the state when it can't check it.
  }
  try {
    return await withAuthStateTimeout(auth.getState(), 'getState');
  } catch (failure) {
    captureRendererException(failure, { error_origin: 'auth-state-fallback' });
    return signedOutAuthState;
  }
}

export function withAuthStateTimeout<T>(promise: Promise<T>, operation: 'revalidate' | 'getState'): Promise<T> {
  return withTimeLimit(promise, AUTH_STATE_BRIDGE_TIMEOUT_MS, () => new Error(`Timed out waiting for auth ${operation}.`));
}

// A change of account

/** Never fails: a cache that can't be cleared is reported. */
export async function clearZeluQueryCacheForAccountSwitch(): Promise<void> {
  try {
    return await clearZeluQueryCache();
  } catch (first) {
    await sleep(CACHE_CLEAR_RETRY_DELAY_MS);
    try {
      await clearZeluQueryCache();
    } catch (second) {
      captureRendererException(second, { error_origin: 'auth-account-switch-cache-clear' });
      if (first !== second) captureRendererException(first, { error_origin: 'auth-account-switch-cache-clear-initial' });
    }
  }
}

onAccountChange(() => void clearZeluQueryCacheForAccountSwitch());

/** What stays on screen from one user to the next has lost its data and reads it again, now as the new user. */
function useReadAfterAccountSwitch(userId: number | undefined): void {
  const hadUser = useRef(false);
  useEffect(() => {
    if (userId === undefined) return;
    if (hadUser.current) readMountedQueries();
    hadUser.current = true;
  }, [userId]);
}

function useAnalyticsAuthIdentity(user: AuthUserInfo | undefined, isSignedOut: boolean, reportsEnd: boolean): void {
  const previousId = useRef<number>(undefined);
  const identifiedId = useRef<number>(undefined);
  const forget = useCallback(() => {
    resetAnalyticsIdentity();
    identifiedId.current = undefined;
  }, []);
  // The pages that come with the user report at once.
  useLayoutEffect(() => {
    if (!user) return;
    if (identifyAnalyticsUser(user)) identifiedId.current = user.id;
    else if (identifiedId.current !== undefined && identifiedId.current !== user.id) forget();
  }, [user, forget]);
  // Those that go with them have their last reports first.
  useEffect(() => {
    if (!user && previousId.current !== undefined) {
      if (reportsEnd) trackEvent(ANALYTICS_EVENTS.USER_LOGGED_OUT, { scope: 'current_device', source: 'account_settings' });
      forget();
    } else if (isSignedOut) forgetEarlierUser();
    previousId.current = user?.id;
  }, [user, isSignedOut, reportsEnd, forget]);
}

// Reading it

export function useAuthState(): AuthState {
  const state = useContext(AuthStateContext);
  if (!state) throw new Error('useAuthState must be used inside AuthStateProvider');
  return state;
}

const useSignedInUser = () => useContext(AuthStateContext)?.authState?.userinfo ?? undefined;

export const useSignedInAccountId = (): number | null => useSignedInUser()?.id ?? null;

export function useSignedInDisplayName(): string {
  const user = useSignedInUser();
  return user?.nickname.trim() || user?.email || '';
}

export interface ServerRoute {
  /** Somebody is signed in and there is a server to ask. */
  readonly enabled: boolean;
  readonly agentBaseUrl: string;
  readonly locale: string;
  readonly timezone: string;
  readonly userinfo: AuthUserInfo | undefined;
}

/** Whether a page may ask the servers, and in which words and hours they shall answer. */
export function useServerRoute(): ServerRoute {
  const { i18n } = useTranslation();
  const [timezone] = useState(currentTimezone);
  const userinfo = useSignedInUser();
  const config = window.zelu?.config;
  const agentBaseUrl = config?.agentApiBaseUrl ?? config?.apiBaseUrl ?? '';
  return {
    enabled: userinfo !== undefined && agentBaseUrl.trim() !== '',
    agentBaseUrl,
    locale: i18n.language || 'en-US',
    timezone,
    userinfo,
  };
}

/** Newer engines answer at once. Making a date format takes them about as long as drawing the workspace's frame. */
const { Temporal } = globalThis as { readonly Temporal?: { readonly Now: { timeZoneId(): string } } };

export function currentTimezone(): string {
  if (Temporal) return Temporal.Now.timeZoneId();
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
  } catch {
    return 'UTC';
  }
}
