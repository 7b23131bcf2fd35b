import Download from 'lucide-react/icons/download';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import type { ReleaseOperationState, ReleaseSnapshot } from '../../../common/release.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { usePushedValue } from '../../pushed-values.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import styles from './update-badge.module.css';

type Badge = { readonly kind: 'available' | 'downloaded' } | { readonly kind: 'downloading'; readonly percent?: number };

export function updateBadgeFromOperation(operation: ReleaseOperationState): Badge | undefined {
  if (operation.phase === 'downloading') return { kind: 'downloading', percent: operation.percent };
  return operation.phase === 'available' || operation.phase === 'downloaded' ? { kind: operation.phase } : undefined;
}

const isSameOperation = (last: ReleaseSnapshot, next: ReleaseSnapshot) => isEqual(last.operation, next.operation);

/** Shows how far a newer version is, and installs it when it is pressed. */
export function UpdateBadge() {
  const { t } = useTranslation();
  const { release, updates } = window.zelu ?? {};
  const snapshot = usePushedValue({
    subscribe: release?.onChanged,
    getSnapshot: release?.getSnapshot,
    errorOrigin: 'update-badge',
    isSame: isSameOperation,
  });
  const badge = snapshot && updateBadgeFromOperation(snapshot.operation);
  if (!badge) return null;

  const percent = badge.kind === 'downloading' ? badge.percent : undefined;
  const descriptions = {
    available: t('navigation.settings.updateAvailable'),
    downloaded: t('navigation.settings.updateReady'),
    downloading:
      percent === undefined ? t('navigation.settings.updateDownloading') : t('navigation.settings.updateDownloadingPercent', { percent }),
  };
  const description = descriptions[badge.kind];
  const [request, step] = badge.kind === 'downloaded' ? [updates?.install, 'install'] : [updates?.download, 'download'];
  const press = () => request?.().catch((failure) => captureRendererException(failure, { error_origin: `update-badge-${step}` }));
  return (
    <button
      type="button"
      className={`${styles.badge} zelu-tooltip`}
      aria-label={description}
      data-kind={badge.kind}
      disabled={badge.kind === 'downloading' || !request}
      onClick={press}
    >
      {badge.kind === 'downloaded' ? t('updates.downloaded.restart') : <Download size={10} strokeWidth={2.5} aria-hidden />}
      {percent !== undefined && `${percent}%`}
      <Tooltip label={description} />
    </button>
  );
}
