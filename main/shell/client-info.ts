import { hostname } from 'node:os';
import type { ClientInfo } from '../../common/client-info.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { SetClientInfoRequest } from '../../common/services/core.ts';
import { systemLocale } from '../../platform/desktop/locale.ts';
import { platform, systemVersion } from '../../platform/desktop/system.ts';
import { appVersion } from './identity.ts';

/** What the servers learn about this installation: with direct requests, and through the native runtime. */

export const desktopDeviceName = (host = hostname()) => host.replace(/\.local$/i, '');
const osVersion = () => `${platform()} ${systemVersion()}`;
export const currentAppLanguage = () => i18n.language ?? systemLocale();

/** Answers a function that makes a fresh record for each direct request. */
export function createDesktopClientInfoProvider(deviceId: string, language = currentAppLanguage, now = Date.now): () => ClientInfo {
  const installation = {
    device_id: deviceId,
    device_type: 'desktop_app',
    device_name: desktopDeviceName(),
    os_version: osVersion(),
    app_version: appVersion(),
  } as const;
  return () => ({ ...installation, language: language(), timestamp: now() });
}

export function desktopSdkClientInfo(deviceId: string, language: string): SetClientInfoRequest {
  return SetClientInfoRequest.create({
    deviceType: 'desktop_app',
    deviceId,
    deviceName: desktopDeviceName(),
    osVersion: osVersion(),
    appVersion: appVersion(),
    language,
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    latitude: -1,
    longitude: -1,
  });
}
