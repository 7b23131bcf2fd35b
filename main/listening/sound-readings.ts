import {
  type AudioOutputProcess,
  type DefaultAudioDevice,
  type InputDevice,
  listAudioOutputProcesses,
  listInputDevices,
  readDefaultAudioDevice,
} from '../native/capture.ts';

/** What the native module says about devices and sound at this moment. Answers nothing where the module fails. */

function attempt<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}

export const enumerateInputDevices = (): InputDevice[] =>
  (attempt(listInputDevices) ?? []).map(({ uid, name, isDefault }) => ({ uid, name, isDefault }));

export const defaultDevice = (direction: 'input' | 'output'): DefaultAudioDevice | null => attempt(() => readDefaultAudioDevice(direction));

export const playingProcesses = (): readonly AudioOutputProcess[] | null => attempt(listAudioOutputProcesses);
