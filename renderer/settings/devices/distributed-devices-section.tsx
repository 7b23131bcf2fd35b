import Cloud from 'lucide-react/icons/cloud';
import Monitor from 'lucide-react/icons/monitor';
import { useTranslation } from 'react-i18next';
import type { DevicesState, DistributedDevice } from '../../../common/devices-state.ts';
import { PlatformSwitch } from '../../glass/platform-switch.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { formatDate } from '../../ui/dates.ts';
import { ControlGroup, ControlRow, GroupStack, SettingsEmptyNote } from '../rows.tsx';
import { SectionSkeleton } from '../section-skeleton.tsx';
import type { DistributedDevicesControls } from './use-settings-devices.ts';

export interface DistributedDevicesSectionProps {
  data?: Pick<DevicesState, 'localUid' | 'localSupported' | 'loading' | 'saving' | 'error' | 'devices'>;
  controls: DistributedDevicesControls;
}

export function DistributedDevicesSection({ data, controls }: DistributedDevicesSectionProps) {
  const { t } = useTranslation();
  if (!data) return <SectionSkeleton variant="rows" rows={3} />;
  const { localUid, localSupported, loading, saving, error, devices } = data;
  const { onRefresh, onSetEnabled } = controls;
  const local = devices.find(({ uid, type }) => uid === localUid && type === 'pc');
  const help = localSupported ? (local ? 'help' : 'registering') : 'unsupported';
  return (
    <GroupStack>
      <ControlGroup>
        <ControlRow label={t('settings.distributedDevices.allow')} help={t(`settings.distributedDevices.${help}`)} busy={saving}>
          <PlatformSwitch
            label={t('settings.distributedDevices.allow')}
            checked={local?.enabled === true}
            disabled={!local || saving || !onSetEnabled}
            deferChange
            onChange={(enabled) => onSetEnabled?.(enabled)}
          />
        </ControlRow>
      </ControlGroup>
      <ControlGroup title={t('settings.distributedDevices.all')}>
        <ControlRow label={t('settings.distributedDevices.listHelp')}>
          <Button size="sm" disabled={loading} onClick={() => onRefresh?.()}>
            {t('settings.distributedDevices.refresh')}
          </Button>
        </ControlRow>
        {error && <SettingsEmptyNote text={t('settings.distributedDevices.error')} />}
        {devices.map((device) => (
          <Device key={device.uid} device={device} local={device.uid === localUid} />
        ))}
        {devices.length === 0 &&
          (loading ? <SectionSkeleton variant="rows" rows={2} /> : <SettingsEmptyNote text={t('settings.distributedDevices.empty')} />)}
      </ControlGroup>
    </GroupStack>
  );
}

const STATES = ['online', 'busy', 'idle', 'offline'] as const;
const NONE = '—';

function Device({ device, local }: { device: DistributedDevice; local: boolean }) {
  const { t } = useTranslation();
  const { type, name, online, enabled, lastSeenAt } = device;
  const state = STATES.find((known) => known === device.state) ?? (online ? 'online' : 'offline');
  const Icon = type === 'cloud' ? Cloud : Monitor;
  const summary = [type === 'cloud' ? 'cloud' : 'pc', state, enabled ? 'enabled' : 'disabled'] as const;
  const details = [
    ['platform', device.os || device.platform],
    ['version', device.agentVersion],
    ['jobs', device.runningJobs],
    ['files', device.indexedFiles],
    ['capabilities', device.capabilities.join(', ') || NONE],
    ['roots', device.roots.join(', ') || NONE],
    ['lastSeen', lastSeenAt > 0 ? formatDate(lastSeenAt) : NONE],
  ] as const;
  return (
    <ControlRow
      label={local ? `${name} · ${t('settings.distributedDevices.thisDevice')}` : name}
      help={
        <>
          {summary.map((word) => t(`settings.distributedDevices.${word}`)).join(' · ')}
          {details.map(([detail, value]) => (
            <div key={detail}>{`${t(`settings.distributedDevices.${detail}`)}: ${value}`}</div>
          ))}
        </>
      }
    >
      <Icon {...iconStroke(20)} aria-hidden />
    </ControlRow>
  );
}
