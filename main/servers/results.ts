import { i18n } from '../../common/i18n/i18n.ts';
import type { ReleaseActionResult } from '../../common/release.ts';
import type { Desktop } from '../../platform/desktop/api.ts';

export const failed = (message: string): ReleaseActionResult => ({ status: 'failed', message });

export const failedWith = (failure: unknown): ReleaseActionResult => failed(failure instanceof Error ? failure.message : String(failure));

/** Says why nothing was changed, if so. */
export async function presentReleaseRuntimeFailure(desktop: Pick<Desktop, 'showMessage'>, result: ReleaseActionResult): Promise<void> {
  if (result.status === 'ok' || result.status === 'restart-required') return;
  const { t } = i18n;
  await desktop.showMessage({
    type: 'error',
    title: t('settings.release.actionFailed'),
    detail: result.status === 'failed' ? result.message : t(`settings.release.result.${result.status}`),
    buttons: [t('common.ok')],
  });
}
