import { join } from 'node:path';
import * as v from 'valibot';
import { i18n } from '../../common/i18n/i18n.ts';
import { JsonFile } from '../json-file.ts';
import { openDialog } from './dialog-window.ts';
import type { PermissionSwitch, PrivacySettingsWords } from './page/protocol.ts';
import type { DesktopShell } from './shell.ts';

/** What an application may only do with the user's consent, in the order of the settings. */
const PERMISSIONS = [
  'accessibility',
  'calendars',
  'fullDiskAccess',
  'microphone',
  'notifications',
  'screenRecording',
  'systemAudio',
] as const;

export type SystemPermission = (typeof PERMISSIONS)[number];
export type PermissionStatus = 'granted' | 'denied' | 'notDetermined';

/** The settings' addresses, by how they end. */
const PANES: Readonly<Record<string, SystemPermission>> = {
  Privacy_Accessibility: 'accessibility',
  Privacy_AllFiles: 'fullDiskAccess',
  Privacy_AudioCapture: 'systemAudio',
  Privacy_Calendars: 'calendars',
  Privacy_Microphone: 'microphone',
  Privacy_ScreenCapture: 'screenRecording',
  'privacy-microphone': 'microphone',
};
const SETTINGS_ADDRESS = /^(?:x-apple\.systempreferences:.+\?|ms-settings:)([\w-]+)$/;

const Statuses = v.record(v.string(), v.picklist(['granted', 'denied', 'notDetermined']));
type Statuses = v.InferOutput<typeof Statuses>;

/** What the system asks for itself, and doesn't leave to the settings alone. */
type AskedPermission = Extract<SystemPermission, 'calendars' | 'microphone' | 'notifications' | 'systemAudio'>;

const SIZE = { width: 420, height: 480 };

export interface PrivacySettingsHost {
  readonly desktop: DesktopShell;
  readonly userDataDirectory: string;
  /** Draws the page of the window. */
  readonly script: () => string;
}

/**
 * Plays the privacy settings of systems that have some: a window with a switch for each permission, which the user's
 * data folder keeps. Nobody has decided anything at first.
 */
export class PrivacySettings {
  #host: PrivacySettingsHost | undefined;
  #file: JsonFile<Statuses> | undefined;
  #statuses: Statuses = {};
  #closeWindow = () => {};

  serve(host: PrivacySettingsHost): void {
    this.#host = host;
    this.#file = new JsonFile(join(host.userDataDirectory, 'privacy-settings.json'), Statuses);
    this.#statuses = this.#file.readSync() ?? {};
  }

  status(permission: SystemPermission): PermissionStatus {
    return this.#statuses[permission] ?? 'notDetermined';
  }

  decide(permission: SystemPermission, isGranted: boolean): void {
    this.#statuses = { ...this.#statuses, [permission]: isGranted ? 'granted' : 'denied' };
    this.#file?.writeSync(this.#statuses);
  }

  /**
   * Has the window in front ask for a permission that nobody has decided about. A refusal there isn't kept, so the next need
   * asks again; only that of the calendars is, which the user then changes in the settings.
   */
  async ask(permission: AskedPermission): Promise<boolean> {
    const status = this.status(permission);
    if (status !== 'notDetermined') return status === 'granted';
    const windows = this.#host?.desktop.windows ?? [];
    const window = windows.find(({ isFocused }) => isFocused) ?? windows[0];
    const isGranted = await window?.document?.ask(i18n.t(`desktop.privacySettings.ask.${permission}`));
    if (isGranted || (isGranted === false && permission === 'calendars')) this.decide(permission, isGranted);
    return isGranted ?? false;
  }

  /** Opens the settings at a permission, in place of those that are open. Resolves when the user has closed them. */
  async open(permission: SystemPermission, title = i18n.t('desktop.privacySettings.title')): Promise<void> {
    if (!this.#host) throw new Error('This system has no privacy settings');
    const { desktop, script } = this.#host;
    this.close();
    const scriptArguments: PrivacySettingsWords = [permission, title, i18n.t('desktop.privacySettings.description')];
    await openDialog(desktop, { title, bridgeScript: script(), scriptArguments, size: SIZE }, (close) => {
      this.#closeWindow = close;
      return {
        look: () => this.#look(),
        decide: ({ permission, isOn }: PermissionSwitch) => this.decide(permission as SystemPermission, isOn),
      };
    });
  }

  close(): void {
    this.#closeWindow();
    this.#closeWindow = () => {};
  }

  #look(): PermissionSwitch[] {
    return PERMISSIONS.map((permission) => ({
      permission,
      label: i18n.t(`desktop.privacySettings.permission.${permission}`),
      isOn: this.status(permission) === 'granted',
    }));
  }
}

/** The permission that an address of the system's settings leads to. */
export const permissionAt = (address: string): SystemPermission | undefined => PANES[SETTINGS_ADDRESS.exec(address)?.[1] ?? ''];

/** Those of the shell that runs. The native module reads them, too. */
export const privacySettings = new PrivacySettings();
