import { describeError } from '../../common/describe-error.ts';
import type { SettingsAnswer } from '../../common/permissions.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { type Platform, platform } from '../../platform/desktop/system.ts';

/** The pages of the system's privacy settings. */

const MAC_PANE = 'x-apple.systempreferences:com.apple.preference.security?Privacy_';

interface Pane {
  readonly addresses: { readonly [P in Platform]?: string };
  /** For systems without such a page. */
  readonly missing: string;
}

export const SETTINGS_PANES = {
  microphone: {
    addresses: { darwin: `${MAC_PANE}Microphone`, win32: 'ms-settings:privacy-microphone' },
    missing: 'Microphone settings are not openable on this platform.',
  },
  systemAudio: {
    addresses: { darwin: `${MAC_PANE}AudioCapture` },
    missing: 'System audio settings are not openable on this platform.',
  },
  screenRecording: {
    addresses: { darwin: `${MAC_PANE}ScreenCapture` },
    missing: 'Screen recording settings are not openable on this platform.',
  },
  fullDiskAccess: {
    addresses: { darwin: `${MAC_PANE}AllFiles` },
    missing: 'Full disk access settings are not openable on this platform.',
  },
} satisfies Record<string, Pane>;

export const openSettingsPane = (desktop: Pick<Desktop, 'openExternal'>, { addresses, missing }: Pane): Promise<SettingsAnswer> => {
  const address = addresses[platform()];
  return address ? openSettings(desktop, address) : Promise.resolve({ ok: false, message: missing });
};

export async function openSettings(desktop: Pick<Desktop, 'openExternal'>, address: string): Promise<SettingsAnswer> {
  try {
    await desktop.openExternal(address);
    return { ok: true };
  } catch (failure) {
    return { ok: false, message: describeError(failure, 'Could not open settings.') };
  }
}
