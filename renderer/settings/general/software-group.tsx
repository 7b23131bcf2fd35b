import type { TFunction } from 'i18next';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReleaseOperationState, ReleaseSnapshot } from '../../../common/release.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Tag } from '../../ui/controls/tag.tsx';
import { releaseChannelLabel } from '../display.ts';
import { ControlGroup, ControlRow, StatusValue } from '../rows.tsx';
import styles from './software-group.module.css';
import type { UpdateControls } from './use-release-runtime.ts';

export const SoftwareGroup = memo(function SoftwareGroup({ release, updates }: { release: ReleaseSnapshot; updates: UpdateControls }) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.system.group.software')}>
      <ControlRow label={t('settings.field.appVersion')}>
        <StatusValue tone="muted" text={release.appVersion} selectable />
        <Tag shape="pill">{releaseChannelLabel(release.buildChannel)}</Tag>
      </ControlRow>
      {updates.onCheckForUpdates && <UpdateRow operation={release.operation} updates={updates} />}
    </ControlGroup>
  );
});

function UpdateRow({ operation, updates }: { operation: ReleaseOperationState; updates: UpdateControls }) {
  const { t } = useTranslation();
  const { onCheckForUpdates, onDownloadUpdate = onCheckForUpdates, onInstallUpdate } = updates;
  const actions: Partial<Record<ReleaseOperationState['phase'], () => void>> = {
    available: onDownloadUpdate,
    downloaded: onInstallUpdate,
  };
  const isBusy = operation.phase === 'checking' || operation.phase === 'downloading';
  const action = operation.phase in actions ? actions[operation.phase] : onCheckForUpdates;
  return (
    <ControlRow label={t('settings.system.softwareUpdate.label')} help={t('settings.system.softwareUpdate.help')}>
      <Button size="field" className={styles.update} disabled={isBusy || !action} onClick={action}>
        {updateButtonLabel(operation, t)}
        {/* It has the width of its longest label from the start: the row would break its text anew while the percents count up. */}
        <span aria-hidden>{t('menu.app.downloadingUpdatePercent', { percent: 100 })}</span>
      </Button>
    </ControlRow>
  );
}

function updateButtonLabel(operation: ReleaseOperationState, t: TFunction): string {
  switch (operation.phase) {
    case 'checking':
      return t('menu.app.checkingForUpdates');
    case 'available':
      return t('menu.app.downloadUpdate');
    case 'downloading':
      return operation.percent === undefined
        ? t('menu.app.downloadingUpdate')
        : t('menu.app.downloadingUpdatePercent', { percent: operation.percent });
    case 'downloaded':
      return t('menu.app.installUpdate');
    default:
      return t('menu.app.checkForUpdates');
  }
}
