import { i18n } from '../../common/i18n/i18n.ts';
import type { Application } from '../application.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../diagnostics/analytics.ts';
import { CaptureSupervisor } from './capture-supervisor.ts';
import { captureHostOf } from './local-capture.ts';
import { registerCaptureMuteShortcut } from './mute-shortcut.ts';
import { registerCaptureIpc, registerSessionIpc } from './requests.ts';
import { ListeningSessionCoordinator } from './session-coordinator.ts';

/** Lets users listen: on this device, and with a view of what their other devices record. */
export function startListening(application: Application): void {
  const { requests, client, runtime, isConnected, auth, desktop, deviceId, preferences, main, lifecycle } = application;
  const supervisor = new CaptureSupervisor({
    listening: client.listening,
    timeline: client.timeline,
    openHost: captureHostOf(runtime),
    desktop,
    preferences: () => preferences.get(),
    isConnected,
    whenSignedIn: () => auth.getAccessToken(),
  });
  lifecycle.onQuit(() => supervisor.abandonForQuit());
  lifecycle.onQuit(() => supervisor.dispose());
  lifecycle.onFlush(() => supervisor.audioSegmentSettled());
  registerCaptureIpc(requests, supervisor);
  preferences.subscribe(() => supervisor.refreshCapturePreferences());
  lifecycle.onQuit(registerCaptureMuteShortcut(supervisor, desktop));
  main.isListening = () => ['starting', 'recording'].includes(supervisor.getCaptureStatus().phase);

  const coordinator = new ListeningSessionCoordinator({
    supervisor,
    auth,
    pages: desktop,
    deviceId,
    onSignedOut: () => main.window.isFocused || showSignedOutNotification(application),
  });
  registerSessionIpc(requests, coordinator);
  lifecycle.onQuit(coordinator.follow());
}

/** Nobody who looks elsewhere would know that it has ended. */
function showSignedOutNotification({ desktop, main }: Application): void {
  const notification = {
    title: i18n.t('listening.signedOut.title'),
    body: i18n.t('listening.signedOut.description'),
    onClick() {
      captureMainEvent(ANALYTICS_EVENTS.NOTIFICATION_OPENED, { landing_outcome: 'landed' });
      main.focus();
    },
  };
  // Some desktops show no notifications.
  desktop.notify(notification).catch(() => {});
}
