import type { ZeluApi } from '../bridge/api.ts';
import type { Disposer } from '../common/concurrency/disposers.ts';
import type { OnboardingPermissionSnapshot } from '../common/permissions.ts';
import { captureRendererException } from './analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from './pushed-values.ts';

/** Tells what the user has granted in the system's settings, now and within a moment of every change. */
export function watchSystemPermissions(
  permissions: ZeluApi['permissions'],
  onValue: (snapshot: OnboardingPermissionSnapshot) => void,
  errorOrigin: string,
): Disposer {
  const end = subscribeBeforeInitialSnapshot({
    subscribe: permissions.onOnboardingChanged,
    getSnapshot: permissions.watchOnboarding,
    onValue,
    onError: (failure) => captureRendererException(failure, { error_origin: errorOrigin }),
  });
  return () => {
    end();
    permissions.unwatchOnboarding().catch(() => {});
  };
}
