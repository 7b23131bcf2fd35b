import { useMemo, useRef, useState } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import type { UserPermissions } from '../../common/server/api/user.ts';
import type { AuthUserPermissions } from '../../common/sign-in.ts';
import type { ThemePreference } from '../../common/theme.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import {
  applyUiLanguageChoice,
  currentUiLanguageChoice,
  normalizeUiLanguageChoice,
  resolveUiLanguageChoice,
  type UiLanguageChoice,
} from '../i18n/language.ts';
import { runConvergingMutation } from '../server/converging-mutation.ts';
import { useLatest } from '../use-latest.ts';
import { applyAndPersistRendererThemePreference } from '../workspace/theme.ts';
import { type NotificationPermission, useNotificationPermission } from './use-notification-permission.ts';
import { editUser, type SettingsWriteQueries, tellFailedWrite } from './user-writes.ts';

type NotificationSwitch = keyof AuthUserPermissions;

interface NotificationUpdate {
  readonly kind: 'notification';
  readonly key: NotificationSwitch;
  readonly enabled: boolean;
}

export type SystemUpdate =
  | { readonly kind: 'theme'; readonly theme: ThemePreference }
  | { readonly kind: 'language'; readonly language: UiLanguageChoice }
  | NotificationUpdate;

export interface SystemControls {
  /** The settings that are being saved, the first first. */
  readonly savingKeys: readonly string[];
  readonly savingKey: string | null;
  readonly savingDesktopPreference: null;
  readonly notificationsEnabled?: NotificationPermission['notificationsEnabled'];
  /** `key` names the setting: each can be saved beside the others, but only once at a time. */
  readonly onUpdate?: (update: SystemUpdate, key: string) => void;
}

const SERVER_SWITCH = {
  notificationsEnabled: 'notifications_enabled',
  listeningRecapNotificationsEnabled: 'listening_recap_notifications_enabled',
} as const satisfies Record<NotificationSwitch, keyof UserPermissions>;

const languageForAnalytics = (choice: UiLanguageChoice) => (choice === 'zh-Hans' ? 'zh' : choice);

/** Shows the language at once. The server hears of it for what it writes itself; nobody waits for that. */
function changeLanguage(wanted: UiLanguageChoice): UiLanguageChoice {
  const before = currentUiLanguageChoice();
  const choice = normalizeUiLanguageChoice(wanted);
  applyUiLanguageChoice(choice);
  if (choice === before) return choice;
  trackEvent(ANALYTICS_EVENTS.LANGUAGE_CHANGED, {
    from_language: languageForAnalytics(before),
    to_language: languageForAnalytics(choice),
    source: 'settings_language',
  });
  editUser({ language: resolveUiLanguageChoice(choice, navigator.language) }).catch(() => {});
  return choice;
}

/** On macOS the system decides. The server is only told that Zelu may send notifications again. */
async function changeSystemPermission(change: NotificationPermission['change'], enabled: boolean): Promise<void> {
  const outcomes = await Promise.allSettled([change(enabled), enabled && editUser({ permissions: { notificationsEnabled: true } })]);
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
}

async function changeServerSwitch(
  { data: before, mutate }: SettingsWriteQueries['userQuery'],
  { key, enabled }: NotificationUpdate,
): Promise<void> {
  const name = SERVER_SWITCH[key];
  const isTaken = await runConvergingMutation({
    mutation: () => editUser({ permissions: { [key]: enabled } }),
    applyLocalProjection: () => {
      if (before) void mutate((now = before) => ({ ...now, permissions: { ...now.permissions, [name]: enabled } }), { revalidate: false });
    },
    revalidate: mutate,
    isApplied: ({ permissions }) => permissions?.[name] === enabled,
  });
  if (!isTaken) throw new Error(i18n.t('settings.profile.updateNotApplied'));
  if (key === 'listeningRecapNotificationsEnabled') trackEvent(ANALYTICS_EVENTS.NOTIFICATION_RECAP_TOGGLED, { enabled });
}

const READ_ONLY: SystemControls = { savingKey: null, savingKeys: [], savingDesktopPreference: null };

/** Language, theme and notifications. */
export function useSystemControls(enabled: boolean, queries: SettingsWriteQueries): SystemControls {
  const { notificationsEnabled, change } = useNotificationPermission(enabled);
  const latest = useLatest({ ...queries, notificationsEnabled });
  const running = useRef(new Set<string>());
  const [savingKeys, setSavingKeys] = useState<readonly string[]>([]);

  const onUpdate = useMemo(() => {
    const saveSwitch = async (update: NotificationUpdate, key: string) => {
      if (running.current.has(key)) return;
      running.current.add(key);
      setSavingKeys([...running.current]);
      const { userQuery, notificationsEnabled } = latest.current;
      try {
        if (update.key === 'notificationsEnabled' && notificationsEnabled !== undefined) {
          await changeSystemPermission(change, update.enabled);
        } else if (window.zelu?.auth?.edit) {
          await changeServerSwitch(userQuery, update);
        }
      } catch (failure) {
        tellFailedWrite(i18n.t('settings.system.updateFailed'), failure);
      } finally {
        running.current.delete(key);
        setSavingKeys([...running.current]);
      }
    };
    return (update: SystemUpdate, key: string) => {
      if (update.kind === 'theme') {
        applyAndPersistRendererThemePreference(update.theme);
        latest.current.onThemePreferenceChanged(update.theme);
      } else if (update.kind === 'language') {
        latest.current.onUiLanguageChoiceChanged(changeLanguage(update.language));
      } else void saveSwitch(update, key);
    };
  }, [latest, change]);

  return useMemo(
    () =>
      enabled ? { savingKey: savingKeys[0] ?? null, savingKeys, savingDesktopPreference: null, notificationsEnabled, onUpdate } : READ_ONLY,
    [enabled, savingKeys, notificationsEnabled, onUpdate],
  );
}
