import { type MouseEvent, memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { MicrophonePermission, OnboardingPermissionId } from '../../../common/permissions.ts';
import type { CapabilitySummary } from '../../../common/preload-state.ts';
import { Button } from '../../ui/controls/button.tsx';
import type { SettingsControls } from '../controls.ts';
import { ControlGroup, ControlRow, StatusValue } from '../rows.tsx';
import {
  capabilityMicrophoneRow,
  type MicrophoneRowRecord,
  nativeMicrophoneRow,
  needsSettingsTrip,
  SYSTEM_AUDIO_TONE,
} from './permission-status.ts';

interface PermissionProps {
  controls: SettingsControls['permissions'];
}

export interface SystemPermissionsGroupProps extends PermissionProps {
  /** Null when it can't be read. */
  microphone: MicrophonePermission | null | undefined;
  capabilities: CapabilitySummary | undefined;
}

export const SystemPermissionsGroup = memo(function SystemPermissionsGroup({
  microphone,
  capabilities,
  controls,
}: SystemPermissionsGroupProps) {
  const { t } = useTranslation();
  const { systemPermissions } = controls;
  const record = microphone ? nativeMicrophoneRow(microphone) : microphone === null && capabilityMicrophoneRow(capabilities);
  if (!record && !systemPermissions) return null;
  return (
    <ControlGroup title={t('settings.permissions.system.group')}>
      {systemPermissions && (
        <>
          <SystemPermissionRow id="screenRecording" controls={controls} />
          <SystemPermissionRow id="accessibility" controls={controls} />
          <SystemPermissionRow id="fullDiskAccess" controls={controls} />
        </>
      )}
      {record && <MicrophoneRow record={record} controls={controls} />}
      {systemPermissions?.systemAudioSupported !== false && <SystemPermissionRow id="systemAudio" controls={controls} />}
    </ControlGroup>
  );
});

/** The sound of other programs can be granted and still not arrive, so its row tells more. */
function SystemPermissionRow({ id, controls }: PermissionProps & { id: OnboardingPermissionId }) {
  const { t } = useTranslation();
  const isGranted = controls.systemPermissions?.[id] ?? true;
  return (
    <ControlRow label={t(`settings.permissions.system.${id}.title`)} help={t(`settings.permissions.system.${id}.detail`)}>
      {!isGranted && <GrantButton id={id} controls={controls} />}
      {isGranted && id === 'systemAudio' && <SystemAudioHealth controls={controls} />}
      {isGranted && id !== 'systemAudio' && <StatusValue text={t('settings.permissions.status.granted')} />}
    </ControlRow>
  );
}

function GrantButton({ id, controls }: PermissionProps & { id: OnboardingPermissionId }) {
  const { t } = useTranslation();
  const { systemPermissionBusy, onGrantSystemPermission } = controls;
  const grant = ({ currentTarget }: MouseEvent) => {
    const { x, y, width, height } = currentTarget.getBoundingClientRect();
    onGrantSystemPermission?.(id, { x, y, width, height });
  };
  return (
    <Button size="field" pending={systemPermissionBusy === id} onClick={grant}>
      {t('settings.permissions.openSettings')}
    </Button>
  );
}

function MicrophoneRow({ record, controls }: PermissionProps & { record: MicrophoneRowRecord }) {
  const { t } = useTranslation();
  return (
    <ControlRow label={t('settings.permissions.microphone.title')} help={t('settings.permissions.microphone.help')}>
      <MicrophoneControl record={record} controls={controls} />
    </ControlRow>
  );
}

function MicrophoneControl({ record, controls }: PermissionProps & { record: MicrophoneRowRecord }) {
  const { t } = useTranslation();
  const { requestingMicrophone, onRequestMicrophone, onOpenMicrophoneSettings } = controls;
  if (record.canRequest) {
    return (
      <Button size="field" pending={requestingMicrophone} onClick={onRequestMicrophone}>
        {t('settings.permissions.allowAccess')}
      </Button>
    );
  }
  if (record.blocked && onOpenMicrophoneSettings) {
    return (
      <Button size="field" onClick={onOpenMicrophoneSettings}>
        {t('settings.permissions.openSettings')}
      </Button>
    );
  }
  return <StatusValue tone={record.tone} text={t(record.statusKey)} />;
}

function SystemAudioHealth({ controls }: PermissionProps) {
  const { t } = useTranslation();
  const { systemAudioStatus: status, levelProbe, canRunLevelProbe, onRecheckSystemAudio } = controls;
  const openSettings = controls.onOpenSystemAudioSettings ?? controls.onOpenMicrophoneSettings;
  const isSettled = status === 'active' || status === 'disabled' || status === 'unsupported';
  return (
    <>
      {status !== 'unknown' && (
        <StatusValue tone={SYSTEM_AUDIO_TONE[status]} text={t(`settings.permissions.systemAudio.status.${status}`)} />
      )}
      {needsSettingsTrip(status) && openSettings && (
        <Button size="field" onClick={openSettings}>
          {t('settings.permissions.openSettings')}
        </Button>
      )}
      {!isSettled && (
        <Button
          size="field"
          pending={levelProbe === 'system-audio'}
          disabled={levelProbe !== null || !canRunLevelProbe}
          onClick={onRecheckSystemAudio}
        >
          {t('settings.permissions.systemAudio.recheck')}
        </Button>
      )}
    </>
  );
}
