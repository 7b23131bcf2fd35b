import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { type ActiveInputDevice, type CaptureDiagnostics, isCaptureBusy } from '../../../common/capture.ts';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import { isEqual } from '../../../common/equal.ts';
import type { LevelProbeSample, LevelProbeTarget } from '../../../common/level-probe.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../../pushed-values.ts';
import { Store } from '../../store.ts';
import type { SystemAudioStatus } from './permission-status.ts';

/** What recordings and tests hear. It changes ten times a second, so each part of the settings follows only what it shows of it. */
export interface SoundReadings {
  /** Of this device's recording, while there is one. */
  readonly recording: CaptureDiagnostics | null;
  /** What is being tested. */
  readonly tested: LevelProbeTarget | null;
  /** The last reading of each test. That of the system's sound outlasts its test. */
  readonly microphone: Extract<LevelProbeSample, { kind: 'level' }> | null;
  readonly systemAudio: Pick<Extract<LevelProbeSample, { kind: 'level' }>, SystemAudioField> | null;
}

type SystemAudioField = 'systemTapActive' | 'systemAudioUnavailable' | 'framesProcessed';

export const NO_READINGS: SoundReadings = { recording: null, tested: null, microphone: null, systemAudio: null };

export interface InputLevel {
  readonly rms: number;
  readonly peak: number;
}

// What can be read

export const isRecording = ({ recording }: SoundReadings): boolean => recording !== null;

export const testedSource = ({ tested }: SoundReadings): LevelProbeTarget | null => tested;

/** How loud the tested microphone is. */
export const inputLevel = ({ microphone }: SoundReadings): InputLevel | null =>
  microphone && { rms: microphone.micRms, peak: microphone.micPeak };

/** The microphone that a recording or a test hears. Tests in other windows don't count. */
export function activeInputDevice({ recording, tested, microphone }: SoundReadings): ActiveInputDevice | null {
  if (recording) return recording.activeInputDevice;
  return tested === 'microphone' && microphone ? microphone.activeInputDevice : null;
}

/** Whether the sound of other programs can be heard, as far as a recording or the last test tells. */
export function systemAudioStatus({ recording, systemAudio }: SoundReadings): SystemAudioStatus {
  const reading = recording ?? systemAudio;
  if (reading?.systemAudioUnavailable === 'permission_denied') return 'denied';
  if (reading?.systemAudioUnavailable === 'os_unsupported' || recording?.captureMode === 'tone') return 'unsupported';
  if (!reading || reading.framesProcessed === 0 || recording?.captureMode === 'none') return 'unknown';
  return reading.systemTapActive ? 'active' : 'inactive';
}

// Following them

export type SoundReadingsStore = Pick<Store<SoundReadings>, 'subscribe' | 'getSnapshot'>;

/** One of the above. The component is drawn anew only when that differs. */
export function useReading<T>({ subscribe, getSnapshot }: SoundReadingsStore, read: (readings: SoundReadings) => T): T {
  const last = useRef<T>(undefined);
  return useSyncExternalStore(subscribe, () => {
    const next = read(getSnapshot());
    if (!isEqual(last.current, next)) last.current = next;
    return last.current as T;
  });
}

export const changeReadings = (readings: Store<SoundReadings>, part: Partial<SoundReadings>): void =>
  readings.set({ ...readings.getSnapshot(), ...part });

/** The readings for as long as the component is there. */
export function useSoundReadings(): Store<SoundReadings> {
  const [readings] = useState(() => new Store(NO_READINGS));
  useEffect(() => {
    const { listening, audioDevices } = window.zelu ?? {};
    if (!listening || !audioDevices) return;
    const change = (part: Partial<SoundReadings>) => changeReadings(readings, part);
    const disposers = new Disposers();
    disposers.add(
      subscribeBeforeInitialSnapshot({
        subscribe: listening.onCaptureDiagnostics,
        getSnapshot: listening.getCaptureDiagnostics,
        onValue: (diagnostics) => change({ recording: isCaptureBusy(diagnostics.phase) ? diagnostics : null }),
        onError: (failure) => captureRendererException(failure, { error_origin: 'settings-capture-diagnostics' }),
      }),
    );
    disposers.add(
      audioDevices.onLevelProbe((sample) => {
        if (sample.kind === 'stopped') change({ tested: null, microphone: null });
        else change(sample.target === 'microphone' ? { microphone: sample } : { systemAudio: sample });
      }),
    );
    return () => disposers.dispose();
  }, [readings]);
  return readings;
}
