import type { TFunction } from 'i18next';
import type { LucideProps } from 'lucide-react';
import Archive from 'lucide-react/icons/archive';
import CircleHelp from 'lucide-react/icons/circle-question-mark';
import FileText from 'lucide-react/icons/file-text';
import LogOut from 'lucide-react/icons/log-out';
import Mail from 'lucide-react/icons/mail';
import Megaphone from 'lucide-react/icons/megaphone';
import Settings from 'lucide-react/icons/settings';
import ShieldCheck from 'lucide-react/icons/shield-check';
import { useTranslation } from 'react-i18next';
import { siDiscord } from 'simple-icons';
import type { AuthUserInfo } from '../../../common/sign-in.ts';
import { useSettingsLogout } from '../../settings/account/use-settings-logout.ts';
import type { SupportControls } from '../../settings/controls.ts';
import { PRIVACY_URL, TERMS_URL } from '../../sign-in/legal-links.ts';
import { Avatar } from '../../ui/avatars/avatar.tsx';
import { ownIdentity } from '../../ui/avatars/identity.ts';
import { IconSvg } from '../../ui/brands/icon-svg.tsx';
import { followExternalUrl } from '../../ui/links/external-links.ts';
import { type ActionItem, ActionMenu } from '../../ui/menus/action-menu.tsx';
import styles from './account-menu.module.css';

export interface SidebarAccount {
  readonly displayName: string;
  readonly avatarUrl: string | null;
  /** Decides the avatar's colour. */
  readonly avatarSeedKey: string;
}

export const sidebarAccount = ({ id, nickname, email, avatar }: AuthUserInfo): SidebarAccount => ({
  displayName: nickname.trim() || email,
  avatarUrl: avatar,
  avatarSeedKey: ownIdentity(id),
});

export interface SidebarAccountActions {
  /** A sign-out is running. */
  readonly loggingOut: boolean;
  onLogout(): void;
  onOpenTerms(): void;
  onOpenPrivacy(): void;
}

export function useSidebarAccountActions(): SidebarAccountActions {
  const { loggingOut, onLogout } = useSettingsLogout();
  const open = (url: string) => () => void followExternalUrl(url);
  return { loggingOut, onLogout, onOpenTerms: open(TERMS_URL), onOpenPrivacy: open(PRIVACY_URL) };
}

export interface SidebarAccountMenuProps {
  account: SidebarAccount | null;
  accountActions: SidebarAccountActions;
  support?: SupportControls;
  /** The keys that open the settings. */
  settingsShortcut: string;
  /** Only in nightly and development builds. */
  diagnosticsExport?: { readonly exporting: boolean; onExport(): void } | undefined;
  onOpenSettings(): void;
  onOpenAccountSettings(): void;
}

const DiscordMark = ({ size }: LucideProps) => (
  <IconSvg color="currentColor" size={size}>
    <path d={siDiscord.path} />
  </IconSvg>
);

function supportActions({ onContactSupport, onSendFeedback, onJoinDiscord }: SupportControls, t: TFunction): ActionItem[] {
  const contact = { key: 'contact-support', label: t('settings.support.contactSupport'), icon: Mail, external: true };
  const feedback = { key: 'send-feedback', label: t('settings.support.sendFeedback'), icon: Megaphone };
  const discord = { key: 'join-discord', label: t('settings.support.joinDiscord'), icon: DiscordMark, external: true };
  return [
    ...(onContactSupport ? [{ ...contact, onSelect: onContactSupport }] : []),
    ...(onSendFeedback ? [{ ...feedback, onSelect: onSendFeedback }] : []),
    ...(onJoinDiscord ? [{ ...discord, onSelect: onJoinDiscord }] : []),
  ];
}

/** The signed-in user, with a menu for the account and the application. */
export function SidebarAccountMenu(props: SidebarAccountMenuProps) {
  const { account, accountActions, support = {}, settingsShortcut, diagnosticsExport, onOpenSettings, onOpenAccountSettings } = props;
  const { t } = useTranslation();
  const name = account?.displayName.trim() || t('navigation.settings.label');
  const avatar = (size: number) => (
    <Avatar size={size} name={name} seedKey={account?.avatarSeedKey.trim() || name} imageUrl={account?.avatarUrl ?? undefined} />
  );
  const { loggingOut, onLogout, onOpenTerms, onOpenPrivacy } = accountActions;
  const diagnosticsItem = ({ exporting, onExport }: NonNullable<typeof diagnosticsExport>): ActionItem => ({
    key: 'export-diagnostics',
    label: t(exporting ? 'navigation.account.exportDiagnosticsExporting' : 'navigation.account.exportDiagnostics'),
    icon: Archive,
    disabled: exporting,
    onSelect: onExport,
  });
  const supportItems = supportActions(support, t);
  const items: ActionItem[] = [
    { key: 'settings', label: t('navigation.settings.label'), icon: Settings, shortcut: settingsShortcut, onSelect: onOpenSettings },
    ...(diagnosticsExport ? [diagnosticsItem(diagnosticsExport)] : []),
    {
      key: 'help-feedback',
      label: t('navigation.account.helpFeedback'),
      icon: CircleHelp,
      submenuAlign: 'end',
      items: [
        ...supportItems,
        {
          key: 'terms-of-service',
          label: t('navigation.account.termsOfService'),
          icon: FileText,
          external: true,
          separatorBefore: supportItems.length > 0,
          onSelect: onOpenTerms,
        },
        { key: 'privacy-policy', label: t('navigation.account.privacyPolicy'), icon: ShieldCheck, external: true, onSelect: onOpenPrivacy },
      ],
    },
    {
      key: 'log-out',
      label: t('navigation.account.logOut'),
      icon: LogOut,
      separatorBefore: true,
      disabled: loggingOut,
      onSelect: onLogout,
    },
  ];
  return (
    <ActionMenu
      trigger={
        <button
          type="button"
          className={styles.account}
          aria-label={t('navigation.account.menuLabel')}
          data-shell-part="sidebar-account-button"
        >
          {avatar(24)}
          <span className={styles.name}>{name}</span>
        </button>
      }
      header={
        <span className={styles.header}>
          {avatar(20)}
          <span className={styles.name}>{name}</span>
        </span>
      }
      onHeaderSelect={onOpenAccountSettings}
      items={items}
      side="top"
      align="start"
      size="sm"
      sideOffset={8}
    />
  );
}
