import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { InputDevice } from '../../../common/capture.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import { describeError } from '../../../common/describe-error.ts';
import { isEqual } from '../../../common/equal.ts';
import type { LevelProbeTarget } from '../../../common/level-probe.ts';
import type { MicrophonePermission, SettingsAnswer } from '../../../common/permissions.ts';
import type { ZeluPreferences } from '../../../common/preferences.ts';
import type { Store } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { SystemAudioStatus } from './permission-status.ts';
import {
  changeReadings,
  isRecording,
  type SoundReadings,
  type SoundReadingsStore,
  systemAudioStatus,
  testedSource,
  useReading,
  useSoundReadings,
} from './sound-readings.ts';
import { type DesktopPreferenceControls, useDesktopPreferences } from './use-desktop-preferences.ts';

/** No event tells of a microphone that is plugged in, so the page asks at this interval. The main process answers from memory. */
const DEVICES_INTERVAL_MS = 2000;

const NO_DEVICES: readonly InputDevice[] = [];

export type CaptureSource = 'captureMicrophoneEnabled' | 'captureSystemAudioEnabled';

const CAPTURE_SOURCES: readonly CaptureSource[] = ['captureMicrophoneEnabled', 'captureSystemAudioEnabled'];

/** What the settings offer of the computer's own sound. */
export interface SoundControls {
  /** What is heard right now. */
  readonly readings: SoundReadingsStore;
  readonly requestingMicrophone: boolean;
  onRequestMicrophone(): void;
  /** These two are absent where no settings of the system can be opened. */
  onOpenMicrophoneSettings?(): void;
  onOpenSystemAudioSettings?(): void;
  readonly systemAudioStatus: SystemAudioStatus;
  /** The source that is being tested. */
  readonly levelProbe: LevelProbeTarget | null;
  readonly canRunLevelProbe: boolean;
  onRunLevelProbe(): void;
  onRecheckSystemAudio(): void;
  /** Absent until the preferences are known. */
  readonly captureSources?: Pick<ZeluPreferences, CaptureSource>;
  readonly canEditCaptureSources: boolean;
  /** This device records. */
  readonly captureSourcesLocked: boolean;
  readonly savingCaptureSource: CaptureSource | null;
  onSetCaptureSource(source: CaptureSource, enabled: boolean): void;
  /** Empty where nothing can be recorded. */
  readonly inputDevices: readonly InputDevice[];
  /** Null is the system's default. */
  readonly selectedInputDevice: string | null;
  readonly canSelectInputDevice: boolean;
  readonly inputDeviceLocked: boolean;
  onSelectInputDevice(uid: string | null): void;
  readonly voiceEnhancementEnabled: boolean;
  readonly savingVoiceEnhancement: boolean;
  /** Only macOS processes voices. */
  onSetVoiceEnhancement?(enabled: boolean): void;
}

export interface SettingsNativeControls {
  readonly microphonePermission: MicrophonePermission | null | undefined;
  readonly desktopPreferences: ZeluPreferences | undefined;
  readonly preferenceControls: DesktopPreferenceControls;
  readonly permissions: SoundControls;
}

/** Everything that the settings change in the computer itself, and what they know of it. */
export function useSettingsNativeControls(): SettingsNativeControls {
  const platform = window.zelu?.app?.platform;
  const readings = useSoundReadings();
  const { desktopPreferences, ...preferenceControls } = useDesktopPreferences();
  const { savingDesktopPreferences: saving, onSetDesktopPreference } = preferenceControls;
  const { microphonePermission, ...permissionControls } = useMicrophonePermission(platform);
  const { inputDevices, selectedInputDevice, onSelectInputDevice } = useInputDevices();
  const runLevelProbe = useLevelProbe(readings);
  const records = useReading(readings, isRecording);
  const heardSystemAudio = useReading(readings, systemAudioStatus);
  // Nothing is said to be missing before that is known.
  const isSupported = inputDevices?.length !== 0;
  return {
    microphonePermission,
    desktopPreferences,
    preferenceControls,
    permissions: {
      readings,
      ...permissionControls,
      systemAudioStatus: desktopPreferences?.captureSystemAudioEnabled === false ? 'disabled' : heardSystemAudio,
      levelProbe: useReading(readings, testedSource),
      canRunLevelProbe: isSupported && !records,
      onRunLevelProbe: () => void runLevelProbe('microphone', selectedInputDevice),
      onRecheckSystemAudio: () => void runLevelProbe('system-audio', null),
      captureSources: desktopPreferences,
      canEditCaptureSources: isSupported,
      captureSourcesLocked: records,
      savingCaptureSource: CAPTURE_SOURCES.find((source) => saving.includes(source)) ?? null,
      onSetCaptureSource: onSetDesktopPreference,
      inputDevices: inputDevices ?? NO_DEVICES,
      selectedInputDevice,
      canSelectInputDevice: isSupported,
      inputDeviceLocked: records,
      onSelectInputDevice,
      voiceEnhancementEnabled: desktopPreferences?.voiceProcessingEnabled ?? true,
      savingVoiceEnhancement: saving.includes('voiceProcessingEnabled'),
      onSetVoiceEnhancement:
        isSupported && platform === 'darwin' ? (enabled) => onSetDesktopPreference('voiceProcessingEnabled', enabled) : undefined,
    },
  };
}

/** Whoever comes back from the system's settings sees at once what has changed there. */
function useMicrophonePermission(platform: string | undefined) {
  const { t } = useTranslation();
  const [microphonePermission, setPermission] = useState<MicrophonePermission | null>();
  const [requestingMicrophone, setRequesting] = useState(false);
  const permissions = window.zelu?.permissions;

  useEffect(() => {
    if (!permissions) return;
    const refresh = () =>
      permissions.getMicrophone().then(
        (next) => setPermission((last) => (isEqual(last, next) ? last : next)),
        () => setPermission(null),
      );
    refresh();
    window.addEventListener('focus', refresh);
    return () => window.removeEventListener('focus', refresh);
  }, [permissions]);

  const request = async () => {
    if (!permissions) return void notify.error(t('settings.permissions.requestUnavailable'));
    setRequesting(true);
    try {
      setPermission(await permissions.requestMicrophone());
    } catch (failure) {
      notify.error(t('settings.permissions.requestFailed'), { description: describeError(failure) });
    } finally {
      setRequesting(false);
    }
  };
  const open = async (openSettings: () => Promise<SettingsAnswer>) => {
    const answer = await openSettings().catch((failure) => ({ ok: false, message: describeError(failure) }) as const);
    if (!answer.ok) notify.error(t('settings.permissions.openSettingsFailed'), { description: answer.message });
  };
  const hasMicrophoneSettings = permissions && (platform === 'darwin' || platform === 'win32');
  return {
    microphonePermission,
    requestingMicrophone,
    onRequestMicrophone: () => void request(),
    onOpenMicrophoneSettings: hasMicrophoneSettings ? () => void open(permissions.openMicrophoneSettings) : undefined,
    onOpenSystemAudioSettings: permissions && platform === 'darwin' ? () => void open(permissions.openSystemAudioSettings) : undefined,
  };
}

function useInputDevices() {
  const { t } = useTranslation();
  const [inputDevices, setInputDevices] = useState<readonly InputDevice[]>();
  const [selectedInputDevice, setSelected] = useState<string | null>(null);
  const choices = useRef(new Generation());

  /** Reads the microphones and the choice among them. When that fails, both stay as they were. */
  const refresh = useCallback(async (isWanted: () => boolean) => {
    const audioDevices = window.zelu?.audioDevices;
    if (!audioDevices) return;
    const answers = await Promise.all([audioDevices.listInputDevices(), audioDevices.getSelected()]).catch(() => undefined);
    if (!answers || !isWanted()) return;
    setInputDevices(answers[0]);
    setSelected(answers[1]);
  }, []);

  useEffect(() => {
    let isMounted = true;
    const isWanted = choices.current.next();
    refresh(() => isMounted && isWanted());
    const timer = setInterval(() => {
      window.zelu?.audioDevices?.listInputDevices().then(
        (devices) => isMounted && setInputDevices((last) => (isEqual(last, devices) ? last : devices)),
        () => {},
      );
    }, DEVICES_INTERVAL_MS);
    return () => {
      isMounted = false;
      clearInterval(timer);
    };
  }, [refresh]);

  const onSelectInputDevice = async (uid: string | null) => {
    const setSelectedDevice = window.zelu?.audioDevices?.setSelected;
    if (!setSelectedDevice) return;
    const isLatest = choices.current.next();
    setSelected(uid);
    try {
      await setSelectedDevice(uid);
    } catch (failure) {
      notify.error(t('settings.audioDevice.selectFailed'), { description: describeError(failure, '') });
      await refresh(isLatest);
    }
  };
  return { inputDevices, selectedInputDevice, onSelectInputDevice };
}

/** A test lasts for a few seconds, which the main process measures. It ends with the page. */
function useLevelProbe(readings: Store<SoundReadings>) {
  const { t } = useTranslation();
  return async (tested: LevelProbeTarget, uid: string | null) => {
    const startLevelProbe = window.zelu?.audioDevices?.startLevelProbe;
    if (!startLevelProbe) return;
    changeReadings(readings, tested === 'microphone' ? { tested, microphone: null } : { tested, systemAudio: null });
    try {
      const answer = await startLevelProbe(uid, tested);
      if (answer.ok) return;
      if (answer.reason === 'recording') notify.info(t('settings.audioDevice.probeBusy'));
    } catch {
      // The button can be pressed again.
    }
    changeReadings(readings, { tested: null });
  };
}
