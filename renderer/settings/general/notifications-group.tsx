import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { UserPermissions } from '../../../common/server/api/user.ts';
import { PlatformSwitch } from '../../glass/platform-switch.tsx';
import type { SystemControls, SystemUpdate } from '../controls.ts';
import { isSystemKeySaving } from '../display.ts';
import { ControlGroup, ControlRow } from '../rows.tsx';

export interface NotificationsGroupProps {
  permissions: UserPermissions | undefined;
  system: SystemControls;
}

/** Where the system has a say of its own, its answer stands in place of the account's. */
export const NotificationsGroup = memo(function NotificationsGroup({ permissions, system }: NotificationsGroupProps) {
  const { t } = useTranslation();
  const { notificationsEnabled: allowed } = system;
  return (
    <ControlGroup title={t('settings.system.group.notifications')}>
      <ToggleRow
        label={t('settings.field.pushNotifications')}
        help={t('settings.general.pushNotifications.help')}
        checked={allowed === undefined ? permissions?.notifications_enabled : allowed}
        deferChange={allowed !== undefined}
        savingKey="notifications.enabled"
        system={system}
        update={(enabled) => ({ kind: 'notification', key: 'notificationsEnabled', enabled })}
      />
      <ToggleRow
        label={t('settings.field.listeningRecapNotifications')}
        help={t('settings.general.listeningRecapNotifications.help')}
        checked={permissions?.listening_recap_notifications_enabled}
        disabled={allowed !== undefined && !allowed}
        savingKey="notifications.listeningRecap"
        system={system}
        update={(enabled) => ({ kind: 'notification', key: 'listeningRecapNotificationsEnabled', enabled })}
      />
    </ControlGroup>
  );
});

interface ToggleRowProps {
  label: string;
  help: string;
  /** Unknown while it is neither true nor false. */
  checked: boolean | null | undefined;
  disabled?: boolean;
  /** Somebody else decides, so the switch moves only when they have. */
  deferChange?: boolean;
  savingKey: string;
  system: SystemControls;
  update(checked: boolean): SystemUpdate;
}

function ToggleRow({ label, help, checked, disabled = false, deferChange, savingKey, system, update }: ToggleRowProps) {
  const { onUpdate } = system;
  return (
    <ControlRow label={label} help={help} disabled={disabled}>
      <PlatformSwitch
        label={label}
        checked={checked === true}
        saving={isSystemKeySaving(system, savingKey)}
        disabled={disabled || (checked ?? undefined) === undefined || !onUpdate}
        deferChange={deferChange}
        onChange={(enabled) => onUpdate?.(update(enabled), savingKey)}
      />
    </ControlRow>
  );
}
