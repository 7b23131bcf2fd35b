import { isCaptureBusy } from '../../common/capture.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Application } from '../application.ts';
import { registerDictationIpc } from '../dictation/requests.ts';
import { tellOnDesktop, tellUser } from '../events/tell-user.ts';
import { allowsAudioCaptureStart } from '../updates/operation-gate.ts';
import { registerAudioDevicesIpc } from './audio-devices.ts';
import { CaptureSupervisor } from './capture-supervisor.ts';
import { levelProbe } from './level-probe.ts';
import { captureHostOf } from './local-capture.ts';
import { MeetingDecisions, registerMeetingIpc } from './meeting-decisions.ts';
import { registerCaptureMuteShortcut } from './mute-shortcut.ts';
import { followLostSound } from './notices.ts';
import { registerCaptureIpc, registerSessionIpc } from './requests.ts';
import { loadSelectedInputDevice } from './selected-input-device.ts';
import { ListeningSessionCoordinator } from './session-coordinator.ts';

/** What other features build on. */
export interface Listening {
  readonly supervisor: CaptureSupervisor;
  readonly coordinator: ListeningSessionCoordinator;
  readonly meetings: MeetingDecisions;
}

/** Lets users listen: on this device, and with a view of what their other devices record. */
export function startListening(application: Application): Listening {
  const { requests, client, runtime, isConnected, auth, desktop, deviceId, preferences, main, lifecycle, userDataDirectory } = application;
  const { operationGate, updateRestart } = application;
  const choice = loadSelectedInputDevice(userDataDirectory);
  const canStart = () => !updateRestart.isPending && allowsAudioCaptureStart(operationGate.getState());
  const supervisor = new CaptureSupervisor({
    listening: client.listening,
    timeline: client.timeline,
    openHost: captureHostOf(runtime),
    desktop,
    preferences: () => preferences.get(),
    canStart,
    inputDeviceUid: choice.getSelectedInputDeviceUid,
    isConnected,
    whenSignedIn: () => auth.getAccessToken(),
  });
  lifecycle.onQuit(() => {
    if (!updateRestart.isPrepared) supervisor.abandonForQuit();
  });
  // Until then it hears that the run has ended, and reports that.
  lifecycle.onFlush(() => supervisor.dispose());
  lifecycle.onFlush(() => supervisor.audioSegmentSettled());
  registerCaptureIpc(requests, supervisor);
  registerDictationIpc(requests, { dictation: client.dictation, supervisor, auth, desktop, canStart });
  registerAudioDevicesIpc(requests, {
    choice,
    probe: levelProbe,
    pages: desktop,
    isCaptureBusy: () => isCaptureBusy(supervisor.getCaptureStatus().phase),
  });
  lifecycle.onQuit(() => levelProbe.stop());
  preferences.subscribe(() => supervisor.refreshCapturePreferences());
  lifecycle.onQuit(registerCaptureMuteShortcut(supervisor, desktop));
  main.isListening = () => ['starting', 'recording'].includes(supervisor.getCaptureStatus().phase);

  const coordinator = new ListeningSessionCoordinator({
    supervisor,
    auth,
    pages: desktop,
    deviceId,
    onSignedOut() {
      // A session of a deleted account can't be picked up again.
      if (auth.isDeletingAccount || auth.isAccountDeleted) return;
      tellOnDesktop(application, { title: i18n.t('listening.signedOut.title'), body: i18n.t('listening.signedOut.description') });
    },
  });
  registerSessionIpc(requests, coordinator);
  lifecycle.onQuit(coordinator.follow());
  lifecycle.onQuit(followLostSound(supervisor, (notice) => tellUser(application, notice)));
  return { coordinator, supervisor, meetings: registerMeetingDetection(application, supervisor, coordinator) };
}

/** Notices meetings, and has the user asked about them. */
function registerMeetingDetection(
  { requests, auth, preferences, desktop, main, lifecycle }: Application,
  supervisor: CaptureSupervisor,
  coordinator: ListeningSessionCoordinator,
): MeetingDecisions {
  const decisions = new MeetingDecisions({
    auth,
    capture: supervisor,
    listening: coordinator,
    preferences,
    desktop,
    focusMainWindow: () => main.focus(),
  });
  registerMeetingIpc(requests, decisions);
  decisions.onMeetingChanged((appName) => supervisor.setDetectedMeeting(appName));
  main.onceShown(() => decisions.notifyMainWindowReady());
  lifecycle.onQuit(() => decisions.dispose());
  return decisions;
}
