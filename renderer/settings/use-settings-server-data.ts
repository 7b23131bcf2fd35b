import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { settingsConnectorListQuery } from '../connectors/connectors.ts';
import { useFollowedConnectors } from '../connectors/snapshots.ts';
import type { ServerRoute } from '../server/auth-state.tsx';
import { describeRequestFailure } from '../server/describe-failure.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';

/** What the settings read of the servers as soon as they open. */
export function useSettingsServerData({ enabled, locale, userinfo }: Pick<ServerRoute, 'enabled' | 'locale' | 'userinfo'>) {
  const { t } = useTranslation();
  const options = zeluQueryOptions({ enabled });
  const userQuery = useZeluQuery(zeluServerSdk.user.info, options);
  const devicesQuery = useZeluQuery(zeluServerSdk.user.devices, zeluQueryOptions({ enabled, cacheSettings: { revalidateOnMount: false } }));
  const connectorsQuery = useZeluQuery(settingsConnectorListQuery, locale, options);

  // No event tells of a new device. So each opening reads them anew, also right after the last one, whose read it would else share.
  const { mutate: readDevices } = devicesQuery;
  useEffect(() => {
    if (enabled) void readDevices().catch(() => {}); // The query says so itself.
  }, [enabled, readDevices]);

  // Another window or device may change the user while the settings are open. The sign-in state hears of it.
  const { mutate: readUser } = userQuery;
  const user = JSON.stringify(userinfo);
  const readWith = useRef(user);
  useEffect(() => {
    if (readWith.current === user) return;
    readWith.current = user;
    if (enabled) void readUser().catch(() => {}); // The query says so itself.
  }, [enabled, user, readUser]);

  useFollowedConnectors(enabled, connectorsQuery.mutate);

  const queries = [userQuery, devicesQuery, connectorsQuery];
  const failure = queries.find(({ error }) => error !== undefined)?.error;
  return {
    page: { userInfo: userQuery.data, devices: devicesQuery.data, connectors: connectorsQuery.data },
    loading: enabled && queries.some(({ data, isLoading }) => data === undefined && isLoading),
    error: failure === undefined ? null : describeRequestFailure(failure) || t('common.unknownError'),
    writeQueries: { userQuery, devicesQuery, connectorsQuery },
  };
}
