import { useCallback, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { describeError } from '../../common/describe-error.ts';
import { type ConnectorView, connectorBundleListQuery, settingsConnectorListQuery } from '../connectors/connectors.ts';
import { useFollowedConnectors } from '../connectors/snapshots.ts';
import { type ConnectorControls, onConnectorStatusChanged, useConnectorControls } from '../connectors/use-connector-controls.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { useSteadyRecord } from '../use-steady-record.ts';

export interface ConnectorOnboarding {
  readonly bundles: readonly ConnectorView[];
  readonly connectors: readonly ConnectorView[];
  readonly controls: ConnectorControls;
  readonly loading: boolean;
  readonly error: string | null;
  readonly retry: () => void;
}

/** The apps that the onboarding offers, as they are now. */
export function useConnectorOnboarding(active: boolean): ConnectorOnboarding {
  const { t } = useTranslation();
  const { enabled: isSignedIn, locale } = useServerRoute();
  const enabled = active && isSignedIn;
  const bundleList = useZeluQuery(connectorBundleListQuery, zeluQueryOptions({ enabled }));
  const connectorList = useZeluQuery(settingsConnectorListQuery, locale, zeluQueryOptions({ enabled }));
  const { mutate: changeBundles } = bundleList;
  const { mutate: changeConnectors } = connectorList;
  const revalidate = useCallback(
    async () => (await Promise.all([changeBundles(), changeConnectors()])).flatMap((list) => list ?? []),
    [changeBundles, changeConnectors],
  );
  const retry = useCallback(() => void revalidate().catch(() => {}), [revalidate]);

  useFollowedConnectors(enabled, changeConnectors);
  useEffect(() => (enabled ? onConnectorStatusChanged(retry) : undefined), [enabled, retry]);

  const controls = useSteadyRecord(useConnectorControls(enabled, { connectorsQuery: { mutate: revalidate }, showConnectedToast: false }));
  const failed = [bundleList, connectorList].find(({ data, error }) => data === undefined && error !== undefined);
  const failure = failed ? describeError(failed.error, t('common.unknownError')) : null;
  return {
    bundles: bundleList.data ?? [],
    connectors: connectorList.data ?? [],
    controls,
    loading: enabled && [bundleList, connectorList].some(({ data, isLoading }) => data === undefined && isLoading),
    error: isSignedIn ? failure : t('onboarding.connectors.signInRequired'),
    retry,
  };
}
