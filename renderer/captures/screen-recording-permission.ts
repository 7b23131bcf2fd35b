/*
 * Asks the user in a dialog to allow screen recording and, on macOS, starts the guide to the
 * setting if they agree.
 */
import { i18n } from '../../common/i18n/i18n.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

/** Explains why there is no screenshot, and leads to the system's setting where there is one. */
export async function showScreenRecordingPermissionAlert(): Promise<void> {
  const { t } = i18n;
  const hasSettings = window.zelu?.app.platform === 'darwin';
  const isConfirmed = await confirm({
    title: t('permissions.screenRecording.title'),
    description: t('permissions.screenRecording.description'),
    confirmLabel: t(hasSettings ? 'permissions.screenRecording.openSettings' : 'common.ok'),
    cancelLabel: t(hasSettings ? 'permissions.screenRecording.notNow' : 'common.dismiss'),
  });
  // Elsewhere the dialog only informs, so its answer changes nothing.
  if (!isConfirmed || !hasSettings) return;
  const answer = await window.zelu?.permissions.startGuide({ panel: 'screenRecording' }).catch(() => undefined);
  if (answer?.ok) return;
  // A rejected call leaves the answer undefined, and the notice then has no description; a refusal
  // brings its message along.
  notify.error(t('permissions.screenRecording.openSettingsFailed'), answer && { description: answer.message });
}
