import { useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { UserPermissions } from '../../../common/server/api/user.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import {
  applyUiLanguageChoice,
  currentUiLanguageChoice,
  normalizeUiLanguageChoice,
  resolveUiLanguageChoice,
  type UiLanguageChoice,
} from '../../i18n/language.ts';
import { runConvergingMutation } from '../../server/converging-mutation.ts';
import { applyAndPersistRendererThemePreference } from '../../workspace/theme.ts';
import type { SystemControls, SystemUpdate } from '../controls.ts';
import { READ_ONLY_CONTROLS } from '../idle-controls.ts';
import { editUser, type SettingsWriteQueries, tellFailedWrite } from '../user-writes.ts';
import { type NotificationPermission, useNotificationPermission } from './use-notification-permission.ts';

type NotificationUpdate = Extract<SystemUpdate, { kind: 'notification' }>;

const SERVER_SWITCH = {
  notificationsEnabled: 'notifications_enabled',
  listeningRecapNotificationsEnabled: 'listening_recap_notifications_enabled',
} as const satisfies Record<NotificationUpdate['key'], keyof UserPermissions>;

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

/** Language, theme and notifications. Each is saved beside the others, but never twice at a time. */
export function useSystemControls(enabled: boolean, queries: SettingsWriteQueries): SystemControls {
  const { notificationsEnabled, change } = useNotificationPermission(enabled);
  const running = useRef(new Set<string>());
  const [savingKeys, setSavingKeys] = useState<readonly string[]>([]);
  if (!enabled) return READ_ONLY_CONTROLS.system;

  const saveSwitch = async (update: NotificationUpdate) => {
    if (update.key === 'notificationsEnabled' && notificationsEnabled !== undefined) return changeSystemPermission(change, update.enabled);
    if (window.zelu?.auth?.edit) await changeServerSwitch(queries.userQuery, update);
  };
  const save = async (update: NotificationUpdate, key: string) => {
    if (running.current.has(key)) return;
    running.current.add(key);
    setSavingKeys([...running.current]);
    try {
      await saveSwitch(update);
    } catch (failure) {
      tellFailedWrite(i18n.t('settings.system.updateFailed'), failure);
    } finally {
      running.current.delete(key);
      setSavingKeys([...running.current]);
    }
  };
  return {
    savingKey: savingKeys[0] ?? null,
    savingKeys,
    notificationsEnabled,
    onUpdate: (update, key) => {
      if (update.kind === 'theme') {
        applyAndPersistRendererThemePreference(update.theme);
        queries.onThemePreferenceChanged(update.theme);
      } else if (update.kind === 'language') {
        queries.onUiLanguageChoiceChanged(changeLanguage(update.language));
      } else void save(update, key);
    },
  };
}
