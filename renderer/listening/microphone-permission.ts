import { i18n } from '../../common/i18n/i18n.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

const DESCRIPTIONS = {
  darwin: 'permissions.microphone.description.mac',
  win32: 'permissions.microphone.description.windows',
  linux: 'permissions.microphone.description.linux',
} as const;

export const descriptionKey = (platform: string) =>
  DESCRIPTIONS[platform as keyof typeof DESCRIPTIONS] ?? 'permissions.microphone.description.default';

const canOpenMicrophoneSettings = (platform: string) => platform === 'darwin' || platform === 'win32';

/**
 * Tells the user that the microphone isn't allowed, and opens the system's settings where that is possible. Callers needn't
 * wait for it.
 */
export async function showMicrophonePermissionAlert(): Promise<void> {
  const platform = window.zelu?.app.platform ?? 'unknown';
  const canOpen = canOpenMicrophoneSettings(platform);
  const isWanted = await confirm({
    title: i18n.t('permissions.microphone.title'),
    description: i18n.t(descriptionKey(platform)),
    confirmLabel: i18n.t(canOpen ? 'permissions.microphone.openSettings' : 'common.ok'),
    cancelLabel: i18n.t(canOpen ? 'permissions.microphone.notNow' : 'common.dismiss'),
  });
  if (!isWanted || !canOpen) return;
  const answer = await window.zelu?.permissions.openMicrophoneSettings().catch(() => undefined);
  if (answer?.ok) return;
  notify.error(i18n.t('permissions.microphone.openSettingsFailed'), { description: answer?.message });
}
