import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import type { SettingsControls, SettingsData, SettingsStatus } from '../controls.ts';
import { ControlGroup, ControlRow, GroupStack } from '../rows.tsx';
import { AvatarControl } from './avatar-control.tsx';
import { DevicesTable } from './devices-table.tsx';
import { NameField } from './name-field.tsx';

export interface AccountSectionProps extends Pick<SettingsData, 'userInfo' | 'devices'>, Pick<SettingsControls, 'profile'> {
  deviceControls: SettingsControls['devices'];
  status: SettingsStatus;
  onLogout(): void;
}

export function AccountSection({ userInfo, devices, profile, deviceControls, status, onLogout }: AccountSectionProps) {
  const { t } = useTranslation();
  const { deletingAccount, onDeleteAccount } = profile;
  const { loggingOutOthers, busySessionId, onLogoutOthers } = deviceControls;
  const hasOthers = devices?.sessions.some(({ is_current }) => !is_current) ?? false;
  return (
    <GroupStack>
      <ControlGroup>
        <ControlRow label={t('settings.account.avatar')}>
          <AvatarControl userInfo={userInfo} profile={profile} />
        </ControlRow>
        <ControlRow label={t('settings.profile.nicknameLabel')}>
          <NameField nickname={userInfo?.nickname?.trim() ?? ''} profile={profile} />
        </ControlRow>
      </ControlGroup>
      <ControlGroup>
        {onLogoutOthers && (
          <ControlRow label={t('settings.devices.logoutOthers')}>
            <Button
              size="field"
              pending={loggingOutOthers}
              disabled={!hasOthers || busySessionId !== null}
              onClick={() => onLogoutOthers()}
            >
              {t('settings.devices.logoutOthersAction')}
            </Button>
          </ControlRow>
        )}
        <ControlRow label={t('settings.account.logOut')} help={t('settings.account.logOutHelp')}>
          <Button size="field" tone="danger" pending={status.loggingOut} onClick={onLogout}>
            {t('settings.account.logOut')}
          </Button>
        </ControlRow>
        {onDeleteAccount && (
          <ControlRow label={t('settings.account.deleteAccount')} busy={deletingAccount}>
            <Button size="field" tone="danger" pending={deletingAccount} onClick={() => onDeleteAccount()}>
              {t('settings.account.deleteAccount')}
            </Button>
          </ControlRow>
        )}
      </ControlGroup>
      <ControlGroup title={t('settings.devices.signedInHeader')}>
        <DevicesTable devices={devices} controls={deviceControls} />
      </ControlGroup>
    </GroupStack>
  );
}
