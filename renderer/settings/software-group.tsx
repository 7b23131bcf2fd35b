import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReleaseSnapshot } from '../../common/release.ts';
import { Tag } from '../ui/controls/tag.tsx';
import { releaseChannelLabel } from './display.ts';
import { ControlGroup, ControlRow, StatusValue } from './rows.tsx';

export const SoftwareGroup = memo(function SoftwareGroup({ release }: { release: ReleaseSnapshot }) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.system.group.software')}>
      <ControlRow label={t('settings.field.appVersion')}>
        <StatusValue tone="muted" text={release.appVersion} selectable />
        <Tag shape="pill">{releaseChannelLabel(release.buildChannel)}</Tag>
      </ControlRow>
    </ControlGroup>
  );
});
