import { platform } from '../../platform/desktop/system.ts';
import { loginItem } from '../../platform/native/login-item.ts';
import { isPackaged } from './identity.ts';
import type { PreferenceStore } from './preference-store.ts';

/** Keeps the system's login item in step with the preference. Linux has none, and a development build stays out of it. */
export function installLaunchAtLoginSync(preferences: PreferenceStore, packaged = isPackaged, item = loginItem): void {
  if (!packaged || platform() === 'linux') return;
  const follow = ({ launchAtLogin } = preferences.get()) => {
    if (item.opensAtLogin !== launchAtLogin) item.opensAtLogin = launchAtLogin;
  };
  follow();
  preferences.subscribe(follow);
}
