import { useTranslation } from 'react-i18next';
import type { AuthUserInfo } from '../../common/sign-in.ts';
import { useSettingsLogout } from '../settings/use-settings-logout.ts';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { Button } from '../ui/controls/button.tsx';
import styles from './signed-in-page.module.css';

/** Who is signed in, until there is a workspace to show. */
export function SignedInPage({ user }: { user: AuthUserInfo }) {
  const { t } = useTranslation();
  const { loggingOut, onLogout } = useSettingsLogout();
  const name = user.nickname.trim() || user.email;
  return (
    <main className={styles.page} data-shell-part="zelu-shell">
      <Avatar name={name} imageUrl={user.avatar ?? undefined} seedKey={String(user.id)} size={72} />
      <h1>{name}</h1>
      <p>{user.email}</p>
      <Button disabled={loggingOut} onClick={onLogout}>
        {t('settings.account.logOut')}
      </Button>
    </main>
  );
}
