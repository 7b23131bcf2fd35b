import type { InputDevice } from '../../common/capture.ts';
import type { DesktopWindow } from '../desktop/api.ts';
import type { DrawnCard } from '../desktop/page/protocol.ts';
import { permissionCards } from '../desktop/permission-cards.ts';
import { type PermissionStatus, privacySettings, type SystemPermission } from '../desktop/privacy-settings.ts';
import { platform } from '../desktop/system.ts';
import { captureHelperAvailable, CaptureSession as HelperSession } from './capture/session.ts';
import { soundWatch } from './capture/sound-watch.ts';
import type { AudioOutputProcess, DefaultAudioDevice, NativeCallback, SystemAudioPermission } from './capture/types.ts';

/** The functions that the native module offers beside its services. */

export { captureHelperAvailable };

/** A recording that the application starts by itself. Where the computer's sound needs the user's permission, the system asks for it now. */
export class CaptureSession extends HelperSession {
  override start(...[helperPath, configuration, callback]: Parameters<HelperSession['start']>): void {
    if (hasPrivacySettings() && configuration.systemAudio) void privacySettings.ask('systemAudio');
    super.start(helperPath, configuration, callback);
  }
}

// Readings of the sound server. They answer from memory, so that a report can take them without waiting.

export const listInputDevices = (): readonly InputDevice[] => soundWatch.state.inputs;
export const readDefaultAudioDevice = (isInput: boolean): DefaultAudioDevice | undefined => soundWatch.state[isInput ? 'input' : 'output'];
export const listAudioOutputProcesses = (): readonly AudioOutputProcess[] => soundWatch.state.players;

// What the user lets the application do. Only some systems ask for that, and elsewhere it is free to all programs.

function hasPrivacySettings(): boolean {
  return platform() === 'darwin';
}

export const readPermission = (permission: SystemPermission): PermissionStatus =>
  hasPrivacySettings() ? privacySettings.status(permission) : 'granted';

export const preflightSystemAudioPermission = (): SystemAudioPermission => readPermission('systemAudio');

/** "implicit" only looks, and "use" says that a capture follows. Here, both read the same setting. */
export const probeScreenCapturePermission = async (_mode: 'implicit' | 'use'): Promise<string> => readPermission('screenRecording');

/** Answers the status afterwards. */
export async function notificationPermission(mode: 'read' | 'request' | 'settings'): Promise<string> {
  if (mode === 'request') await privacySettings.ask('notifications');
  if (mode === 'settings') void privacySettings.open('notifications');
  return readPermission('notifications');
}

// Overlays over the system's privacy settings

const PANELS: Readonly<Record<string, SystemPermission>> = {
  accessibility: 'accessibility',
  'screen-recording': 'screenRecording',
  'full-disk-access': 'fullDiskAccess',
};

export interface NativePanelEvent {
  readonly kind: string;
  readonly panel?: string;
}

export const permissionGuideSupported = (): boolean => hasPrivacySettings();

/** The guide is the window of the settings itself, with the guide's title. */
export function startPermissionGuide(
  panel: string,
  _appPath: string,
  _appName: string,
  title: string,
  _sourceFrame: object | null,
  callback: NativeCallback<NativePanelEvent>,
): void {
  const permission = PANELS[panel];
  if (!permission) throw new Error(`There is no guide to "${panel}"`);
  privacySettings.open(permission, title).then(
    () => callback(null, { kind: 'dismissed' }),
    (failure) => callback(failure, null),
  );
}

export const stopPermissionGuide = (): void => privacySettings.close();

export type NativeCard = Omit<DrawnCard, 'icon'> & { readonly icon: Uint8Array };

export const attachPermissionCards = (windowHandle: unknown, callback: NativeCallback<NativePanelEvent>): void =>
  permissionCards.attach(windowHandle as DesktopWindow, (press) => callback(null, press));

export function updatePermissionCards(cards: readonly NativeCard[], isVisible: boolean, isInteractive: boolean, fadeMs: number): void {
  const drawn = cards.map(({ icon, ...card }) => ({ ...card, icon: `data:image/png;base64,${Buffer.from(icon).toString('base64')}` }));
  permissionCards.update({ cards: drawn, isVisible, isInteractive, fadeMs });
}

export const detachPermissionCards = (fadeMs: number): void => permissionCards.detach(fadeMs);
