import { useMemo } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { lookUp } from '../../../common/loose-values.ts';
import { settingsConnectorListQuery } from '../../connectors/connectors.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';

/** The work apps in which Zelu looks for people. */

export interface PeopleApp {
  /** As the service names it. */
  readonly key: string;
  readonly name: string;
  readonly logoUrl: string | null;
}

/** Those that are offered while none is connected. */
export const PEOPLE_CONNECT_APP_KEYS = ['slack', 'gmail', 'googlecalendar'];

/** The same in every language. */
const FALLBACK_NAMES = {
  gmail: 'Gmail',
  googlecalendar: 'Google Calendar',
  lark: 'Lark',
  outlook: 'Outlook',
  slack: 'Slack',
};

const slugKey = (text: string) => text.toLowerCase().replace(/[^a-z\d]/g, '');
const capitalized = (key: string) => key.charAt(0).toUpperCase() + key.slice(1);

/** Answers who knows an app by its key. */
export function usePeopleApps(enabled: boolean): (key: string) => PeopleApp {
  const route = useServerRoute();
  const options = zeluQueryOptions({ enabled: enabled && route.enabled });
  const { data: connectors } = useZeluQuery(settingsConnectorListQuery, route.locale, options);
  return useMemo(() => {
    const known = new Map(connectors?.map((connector) => [slugKey(connector.name), connector]));
    return (key) => {
      const connector = known.get(slugKey(key));
      const name = connector?.display_name.trim() || (lookUp(FALLBACK_NAMES, key) ?? capitalized(key));
      return { key, name, logoUrl: connector?.logo_url.trim() || null };
    };
  }, [connectors]);
}

/** "Gmail, Slack" in the user's language. */
export const appList = (apps: readonly string[]): string =>
  new Intl.ListFormat(i18n.language, { style: 'narrow', type: 'conjunction' }).format(apps);
