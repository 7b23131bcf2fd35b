import { i18n } from '../../common/i18n/i18n.ts';
import type { AgentConnectMethod } from '../../common/outside-agents.ts';
import { formatDate, formatDateWithClock } from '../ui/dates.ts';
import type { SettingsMcpAgent, SettingsMcpConnection, SettingsMcpKey } from './queries.ts';

/** How the settings speak of keys, agents and what they have read. */

export const ROUTE_TAB_KEY = {
  message: 'settings.mcp.agents.tab.message',
  connector: 'settings.mcp.agents.tab.connector',
  key: 'settings.mcp.agents.tab.key',
} as const satisfies Record<AgentConnectMethod, string>;

const ROUTE_WAY_KEY = {
  message: 'settings.mcp.agents.way.message',
  connector: 'settings.mcp.agents.way.connector',
  key: 'settings.mcp.agents.way.key',
} as const satisfies Record<AgentConnectMethod, string>;

function joinAlternatives(items: readonly string[]): string {
  try {
    return new Intl.ListFormat(i18n.language, { type: 'disjunction' }).format(items);
  } catch {
    return items.join(' / ');
  }
}

/** "Connect with a message, its settings, or an access key" */
export const waysToConnect = ({ routes }: SettingsMcpAgent): string =>
  i18n.t('settings.mcp.agents.waysToConnect', { ways: joinAlternatives(routes.map(({ method }) => i18n.t(ROUTE_WAY_KEY[method]))) });

/** The name that an agent gives itself. Whatever it says, and in whatever direction, it can't pass for Zelu's own words. */
export const ownNameOf = (name: string): string => i18n.t('settings.mcp.agents.ownName', { name: `\u2068${name}\u2069` });

const dayOf = (seconds: number) => formatDate(seconds * 1000);

export const isToday = (seconds: number): boolean => new Date(seconds * 1000).toDateString() === new Date().toDateString();

const lifetime = ({ expiresAt }: Pick<SettingsMcpKey, 'expiresAt'>) =>
  expiresAt === null ? i18n.t('settings.mcp.noExpiration') : i18n.t('settings.mcp.expires', { date: dayOf(expiresAt) });

/** Under a new key: "My laptop · Expires Jun 3, 2026" */
export const createdMetaLine = (key: Pick<SettingsMcpKey, 'name' | 'expiresAt'>): string => `${key.name} · ${lifetime(key)}`;

export function keyUsageLine(key: Pick<SettingsMcpKey, 'expiresAt' | 'lastUsedAt'>): string {
  const { lastUsedAt } = key;
  const use = () => {
    if (lastUsedAt === null) return i18n.t('settings.mcp.neverAccessed');
    if (isToday(lastUsedAt)) return i18n.t('settings.mcp.lastAccessedToday');
    return i18n.t('settings.mcp.lastAccessed', { date: dayOf(lastUsedAt) });
  };
  return `${lifetime(key)} · ${use()}`;
}

export function connectionUsageLine(connection: SettingsMcpConnection): string {
  const { kind, lastUsedAt } = connection;
  const use =
    lastUsedAt === null ? i18n.t('settings.mcp.agents.neverUsed') : i18n.t('settings.mcp.agents.lastUsed', { date: dayOf(lastUsedAt) });
  return kind === 'key' ? `${lifetime(connection)} · ${use}` : use;
}

export function activityLabel(operation: string): string {
  if (operation === 'search') return i18n.t('settings.mcp.activity.search');
  return operation === 'get' ? i18n.t('settings.mcp.activity.get') : operation;
}

export const formatDateTime = (seconds: number): string =>
  formatDateWithClock(new Date(seconds * 1000), i18n.language, { day: 'numeric', month: 'short', year: 'numeric' });

/** "2:05" */
export const formatRemaining = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
