import { useTranslation } from 'react-i18next';
import { useServerRoute } from '../server/auth-state.tsx';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { Button } from '../ui/controls/button.tsx';
import { ControlGroup, ControlRow } from './rows.tsx';
import { useSettingsLogout } from './use-settings-logout.ts';

export function AccountSection() {
  const { t } = useTranslation();
  const { userinfo } = useServerRoute();
  const { loggingOut, onLogout } = useSettingsLogout();
  if (!userinfo) return null;
  const nickname = userinfo.nickname.trim();
  return (
    <>
      <ControlGroup>
        <ControlRow label={nickname || userinfo.email} help={nickname && userinfo.email}>
          <Avatar name={nickname || userinfo.email} imageUrl={userinfo.avatar ?? undefined} seedKey={String(userinfo.id)} />
        </ControlRow>
      </ControlGroup>
      <ControlGroup>
        <ControlRow label={t('settings.account.logOut')} help={t('settings.account.logOutHelp')}>
          <Button size="field" tone="danger" disabled={loggingOut} onClick={onLogout}>
            {t('settings.account.logOut')}
          </Button>
        </ControlRow>
      </ControlGroup>
    </>
  );
}
