import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { OnboardingPermissionId, OnboardingPermissionSnapshot, PageFrame } from '../../../common/permissions.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { watchSystemPermissions } from '../../system-permissions.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';

export interface SystemPermissionControls {
  /** What the user has granted; null where the system keeps nothing from applications. */
  readonly systemPermissions: OnboardingPermissionSnapshot | null;
  /** The permission to which the user is being guided. */
  readonly systemPermissionBusy: OnboardingPermissionId | null;
  /** Leads the user to where it is granted, beginning at the button that was pressed. */
  onGrantSystemPermission?(id: OnboardingPermissionId, sourceFrame: PageFrame): void;
}

const NOTHING_TO_GRANT: SystemPermissionControls = { systemPermissions: null, systemPermissionBusy: null };

/** Another permission may be the guided one by now. */
const without = (panel: OnboardingPermissionId) => (guided: OnboardingPermissionId | null) => (guided === panel ? null : guided);

/** What macOS keeps from applications until the user grants it. */
export function useSystemPermissions(): SystemPermissionControls {
  const { t } = useTranslation();
  const permissions = window.zelu?.app?.platform === 'darwin' ? window.zelu.permissions : undefined;
  const [systemPermissions, setSystemPermissions] = useState<OnboardingPermissionSnapshot | null>(null);
  const [guided, setGuided] = useState<OnboardingPermissionId | null>(null);
  const latestGuided = useLatest(guided);

  useEffect(() => {
    if (permissions) return watchSystemPermissions(permissions, setSystemPermissions, 'settings-permissions-watch-start');
  }, [permissions]);

  useEffect(() => {
    const end = permissions?.onGuideEvent(({ panel }) => setGuided(without(panel)));
    return () => {
      end?.();
      if (latestGuided.current) permissions?.stopGuide().catch(() => {});
    };
  }, [permissions, latestGuided]);

  if (!permissions) return NOTHING_TO_GRANT;

  const guide = async (panel: OnboardingPermissionId, sourceFrame: PageFrame) => {
    const tellFailure = (description?: string) => notify.error(t('settings.permissions.openSettingsFailed'), { description });
    setGuided(panel);
    try {
      const answer = await permissions.startGuide({ panel, sourceFrame });
      // An event tells when it has ended.
      if (answer.ok && answer.mode === 'guide') return;
      if (!answer.ok) tellFailure(answer.message);
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'settings-permissions-guide-start' });
      tellFailure();
    }
    setGuided(without(panel));
  };
  return {
    systemPermissions,
    systemPermissionBusy: guided,
    onGrantSystemPermission: (panel, sourceFrame) => void guide(panel, sourceFrame),
  };
}
