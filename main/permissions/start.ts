import { join } from 'node:path';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Application } from '../application.ts';
import { refreshWhenSignedIn, startAppleCalendar } from '../calendar/apple-calendar.ts';
import { levelProbe } from '../listening/level-probe.ts';
import { attachPermissionCards, permissionGuideSupported, startPermissionGuide } from '../native/permission-overlays.ts';
import { APP_DISPLAY_NAME, buildDirectory } from '../shell/identity.ts';
import { PermissionCardsHost } from './cards.ts';
import { PermissionGuideManager } from './guide.ts';
import { OnboardingProbeWatch } from './onboarding-watch.ts';
import { probeOnboardingPermissions, systemAudioPreflightStatus } from './probes.ts';
import { registerPermissionsIpc } from './requests.ts';
import { openSettings } from './settings-panes.ts';

/** The program that runs is Node. In the system's settings, the user has to find an application with Zelu's own name. */
const APPLICATION = join(buildDirectory, `${APP_DISPLAY_NAME}.app`);

/** Lets pages see and change what the system lets Zelu do. */
export function startPermissions({ requests, desktop, lifecycle, client, auth }: Application): void {
  const calendar = startAppleCalendar(client, desktop, lifecycle);
  if (calendar) lifecycle.onQuit(refreshWhenSignedIn(calendar, auth));
  const guide = new PermissionGuideManager({
    startGuide: permissionGuideSupported() ? startPermissionGuide : undefined,
    dragAppPath: () => APPLICATION,
    titleFor: (panel, appName) => i18n.t(`onboarding.permissions.guide.${panel}`, { appName }),
    onEvent: (event) => desktop.broadcast('permissions.onGuideEvent', event),
    openSettings: (address) => openSettings(desktop, address),
    systemAudioPreflight: systemAudioPreflightStatus,
    startSystemAudioPrompt: () => levelProbe.start(null, 'system-audio', () => {}),
    stopSystemAudioPrompt: () => levelProbe.stop('system-audio'),
  });
  const watch = new OnboardingProbeWatch({
    async probe() {
      const snapshot = await probeOnboardingPermissions();
      guide.stopIfGranted(snapshot);
      return snapshot;
    },
    push: (snapshot) => desktop.broadcast('permissions.onOnboardingChanged', snapshot),
  });
  const cards = new PermissionCardsHost({ attach: attachPermissionCards });
  lifecycle.onQuit(() => {
    cards.dispose();
    guide.dispose();
    watch.dispose();
  });
  registerPermissionsIpc(requests, { calendar, desktop, guide, watch, cards });
}
