import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ActiveInputDevice, type CaptureDiagnostics, type InputDevice, isCaptureBusy } from '../../common/capture.ts';
import { describeError } from '../../common/describe-error.ts';
import { Generation } from '../../common/generation.ts';
import { usePushedValue } from '../pushed-values.ts';
import { notify } from '../ui/notices/notify.ts';

/** No event tells of a microphone that is plugged in, so the page asks at this interval. The main process answers from memory. */
const DEVICES_INTERVAL_MS = 2000;

export interface InputLevel {
  readonly rms: number;
  readonly peak: number;
}

/** What the settings offer of the computer's own sound. */
export interface SoundControls {
  /** Empty where nothing can be recorded. */
  readonly inputDevices: readonly InputDevice[];
  /** Null is the system's default. */
  readonly selectedInputDevice: string | null;
  readonly canSelectInputDevice: boolean;
  /** This device records. */
  readonly inputDeviceLocked: boolean;
  onSelectInputDevice(uid: string | null): void;
  readonly levelProbeRunning: boolean;
  readonly canRunLevelProbe: boolean;
  onRunLevelProbe(): void;
  readonly inputLevel: InputLevel | null;
  /** What a recording or a test hears; null while there is neither. */
  readonly activeInputDevice: ActiveInputDevice | null;
}

/** Everything that the settings change in the computer itself, and what they know of it. */
export function useSettingsNativeControls(): { readonly permissions: SoundControls } {
  const diagnostics = useCaptureDiagnostics();
  const { inputDevices, selectedInputDevice, onSelectInputDevice } = useInputDevices();
  const probe = useLevelProbe(selectedInputDevice);
  const live = diagnostics && isCaptureBusy(diagnostics.phase) ? diagnostics : null;
  const isSupported = inputDevices.length > 0;
  return {
    permissions: {
      inputDevices,
      selectedInputDevice,
      canSelectInputDevice: isSupported,
      inputDeviceLocked: live !== null,
      onSelectInputDevice,
      levelProbeRunning: probe.isRunning,
      canRunLevelProbe: isSupported && live === null,
      onRunLevelProbe: probe.run,
      inputLevel: live ? live.levels.micIn : probe.level,
      activeInputDevice: live ? live.activeInputDevice : probe.device,
    },
  };
}

function useCaptureDiagnostics(): CaptureDiagnostics | undefined {
  const listening = window.zelu?.listening;
  return usePushedValue({
    subscribe: listening?.onCaptureDiagnostics,
    getSnapshot: listening?.getCaptureDiagnostics,
    errorOrigin: 'settings-capture-diagnostics',
  });
}

function useInputDevices() {
  const { t } = useTranslation();
  const [inputDevices, setInputDevices] = useState<readonly InputDevice[]>([]);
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
        (devices) => isMounted && setInputDevices(devices),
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
      notify.error(t('settings.audioDevice.selectFailed'), { description: describeError(failure) });
      await refresh(isLatest);
    }
  };
  return { inputDevices, selectedInputDevice, onSelectInputDevice };
}

/** A test lasts for a few seconds, which the main process measures. It ends with the page. */
function useLevelProbe(selectedInputDevice: string | null) {
  const { t } = useTranslation();
  const [isRunning, setIsRunning] = useState(false);
  const [level, setLevel] = useState<InputLevel | null>(null);
  const [device, setDevice] = useState<ActiveInputDevice | null>(null);

  useEffect(
    () =>
      window.zelu?.audioDevices?.onLevelProbe((sample) => {
        if (sample.kind === 'stopped') setIsRunning(false);
        if (sample.target !== 'microphone') return;
        setLevel(sample.kind === 'level' ? { rms: sample.micRms, peak: sample.micPeak } : null);
        setDevice(sample.kind === 'level' ? sample.activeInputDevice : null);
      }),
    [],
  );

  const run = async () => {
    const startLevelProbe = window.zelu?.audioDevices?.startLevelProbe;
    if (!startLevelProbe) return;
    setLevel(null);
    setIsRunning(true);
    try {
      const answer = await startLevelProbe(selectedInputDevice, 'microphone');
      if (answer.ok) return;
      if (answer.reason === 'recording') notify.info(t('settings.audioDevice.probeBusy'));
    } catch {
      // The button can be pressed again.
    }
    setIsRunning(false);
  };
  // The levels of a test in another window arrive here, too.
  return { isRunning, level, device: isRunning ? device : null, run };
}
