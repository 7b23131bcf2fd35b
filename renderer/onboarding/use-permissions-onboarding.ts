import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { OnboardingPermissionSnapshot, PermissionCardId } from '../../common/permissions.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../pushed-values.ts';
import { watchSystemPermissions } from '../system-permissions.ts';
import { notify } from '../ui/notices/notify.ts';
import {
  trackOnboardingCompleted,
  trackOnboardingGuideResult,
  trackOnboardingGuideStarted,
  trackOnboardingPermissionGranted,
  trackOnboardingShown,
} from './permission-report.ts';

/** What Zelu asks for, in this order. */
export const ONBOARDING_PERMISSION_ORDER: readonly PermissionCardId[] = ['accessibility', 'screenRecording', 'fullDiskAccess'];

export interface PermissionsOnboarding {
  /** Whether it is known if the user is to be asked. */
  readonly ready: boolean;
  readonly needsSetup: boolean;
  readonly open: boolean;
  /** What is granted, once that is known. */
  readonly status: OnboardingPermissionSnapshot | null;
  /** Shows the user where to grant it. */
  readonly guide: (id: PermissionCardId) => void;
  /** Ends it for this computer, and answers how: with one permission missing, the user has skipped it. */
  readonly finish: () => 'completed' | 'skipped';
}

export interface PermissionsOnboardingOptions {
  readonly enabled: boolean;
  /** Asks even if the user has been asked on this computer before. */
  readonly force?: boolean;
}

/** Asks once for the permissions that macOS keeps from applications. Other systems have none. */
export function usePermissionsOnboarding({ enabled, force = false }: PermissionsOnboardingOptions): PermissionsOnboarding {
  const { t } = useTranslation();
  const isMacOs = window.zelu?.app.platform === 'darwin';
  const { completed, setDismissed } = useCompletion(isMacOs);
  const needsSetup = isMacOs && (force || completed === false);
  const open = enabled && needsSetup;
  const status = usePermissionStatus(open);
  const { guide, forget } = useGuide(open);

  function finish(): 'completed' | 'skipped' {
    const outcome = status && ONBOARDING_PERMISSION_ORDER.every((id) => status[id]) ? 'completed' : 'skipped';
    forget();
    setDismissed(true);
    trackOnboardingCompleted(outcome, status);
    window.zelu?.preferences.update({ onboardingPermissionsCompleted: true }).catch((failure) => {
      captureRendererException(failure, { error_origin: 'onboarding-complete-write' });
      notify.error(t('onboarding.permissions.completionSaveFailed'));
    });
    return outcome;
  }

  return { ready: !isMacOs || force || completed !== undefined, needsSetup, open, status, guide, finish };
}

/** Whether the user has been through it on this computer; nothing while that isn't known. */
function useCompletion(isMacOs: boolean) {
  const [completed, setCompleted] = useState<boolean>();
  const [dismissed, setDismissed] = useState(false);
  useEffect(() => {
    const preferences = window.zelu?.preferences;
    if (!isMacOs || !preferences) return;
    return subscribeBeforeInitialSnapshot({
      subscribe: preferences.onChanged,
      getSnapshot: preferences.get,
      onValue({ onboardingPermissionsCompleted }) {
        setCompleted((last) => {
          // The preference was reset, as for a test, so the permissions are asked for again.
          if (last && !onboardingPermissionsCompleted) setDismissed(false);
          return onboardingPermissionsCompleted;
        });
      },
      onError(failure) {
        captureRendererException(failure, { error_origin: 'onboarding-preference-read' });
        setCompleted(false);
      },
    });
  }, [isMacOs]);
  return { completed: dismissed || completed, setDismissed };
}

function usePermissionStatus(open: boolean): OnboardingPermissionSnapshot | null {
  const [status, setStatus] = useState<OnboardingPermissionSnapshot | null>(null);
  useEffect(() => {
    const permissions = window.zelu?.permissions;
    if (!open || !permissions) return;
    trackOnboardingShown();
    let last: OnboardingPermissionSnapshot | undefined;
    const follow = (next: OnboardingPermissionSnapshot) => {
      for (const id of ONBOARDING_PERMISSION_ORDER) if (last && !last[id] && next[id]) trackOnboardingPermissionGranted(id);
      last = next;
      setStatus(next);
    };
    return watchSystemPermissions(permissions, follow, 'onboarding-watch-start');
  }, [open]);
  return status;
}

function useGuide(open: boolean) {
  const guided = useRef<PermissionCardId>(undefined);
  const forget = useCallback(() => {
    guided.current = undefined;
  }, []);
  useEffect(() => {
    const permissions = window.zelu?.permissions;
    if (!open || !permissions) return;
    const end = permissions.onGuideEvent(({ panel, kind }) => {
      if (panel !== guided.current) return;
      trackOnboardingGuideResult(panel, kind);
      forget();
    });
    return () => {
      end();
      permissions.stopGuide().catch(() => {});
    };
  }, [open, forget]);

  const guide = useCallback((panel: PermissionCardId) => {
    const permissions = window.zelu?.permissions;
    if (!permissions) return;
    guided.current = panel;
    trackOnboardingGuideStarted(panel);
    const tell = (outcome: string) => {
      if (outcome !== 'started' && guided.current === panel) guided.current = undefined;
      trackOnboardingGuideResult(panel, outcome);
    };
    permissions.startGuide({ panel }).then(
      (answer) => tell(answer.ok ? (answer.mode === 'guide' ? 'started' : answer.mode) : 'error'),
      (failure) => {
        tell('error');
        captureRendererException(failure, { error_origin: 'onboarding-guide-start' });
      },
    );
  }, []);
  return { guide, forget };
}
