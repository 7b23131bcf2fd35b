import type { InputDevice } from '../../common/capture.ts';
import { CaptureSession, captureHelperAvailable } from './capture/session.ts';
import { soundWatch } from './capture/sound-watch.ts';
import type { AudioOutputProcess, DefaultAudioDevice, NativeCallback, SystemAudioPermission } from './capture/types.ts';

/** The functions that the native module offers beside its services. */

export { CaptureSession, captureHelperAvailable };

// They answer from memory, so that a report can ask in the middle of its work.

export const listInputDevices = (): readonly InputDevice[] => soundWatch.state.inputs;
export const readDefaultAudioDevice = (isInput: boolean): DefaultAudioDevice | undefined => soundWatch.state[isInput ? 'input' : 'output'];
export const listAudioOutputProcesses = (): readonly AudioOutputProcess[] => soundWatch.state.players;

/** The sound server gives every program of the user what the computer plays. */
export const preflightSystemAudioPermission = (): SystemAudioPermission => 'granted';

// Overlays over the system's privacy settings, which only some systems have

export interface NativePanelEvent {
  readonly kind: string;
  readonly panel?: string;
}

const unsupported = () => {
  throw new Error('This system has no privacy settings to guide through');
};

export const permissionGuideSupported = (): boolean => false;

export const startPermissionGuide: (
  panel: string,
  appPath: string,
  appName: string,
  title: string,
  sourceFrame: object | null,
  callback: NativeCallback<NativePanelEvent>,
) => void = unsupported;
export const stopPermissionGuide = (): void => {};

export const attachPermissionCards: (windowHandle: unknown, callback: NativeCallback<NativePanelEvent>) => void = unsupported;
export const updatePermissionCards = (_cards: readonly object[], _visible: boolean, _interactive: boolean, _fadeMs: number): void => {};
export const detachPermissionCards = (_fadeMs: number): void => {};
