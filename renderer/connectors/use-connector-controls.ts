import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { describeError } from '../../common/describe-error.ts';
import type { Disposer } from '../../common/disposers.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { notify } from '../ui/notices/notify.ts';
import { startConnectorConnection, waitUntilConnected } from './connection.ts';
import { type ConnectorView, connectorLabel } from './connectors.ts';

/** Without the `auth_type`, that is read first. */
export type ConnectableApp = Pick<ConnectorView, 'name' | 'display_name' | 'auth_type' | 'bundle'>;

export interface ConnectorControls {
  /** The connector whose request is running. */
  readonly busyName: string | null;
  /** The one that the user is to allow in the browser. */
  readonly authorizingName: string | null;
  /** Absent while nothing can be connected. */
  readonly onStartAuthorization?: (connector: ConnectableApp) => void;
  readonly onCancelAuthorization?: () => void;
}

export interface ConnectorControlsOptions {
  readonly enabled: boolean;
  /** Reads the connectors again. */
  readonly revalidate: () => Promise<unknown>;
  readonly showConnectedToast?: boolean;
}

/** What the rows of connectors do. One app is connected at a time: another one takes its turn away. */
export function useConnectorControls({ enabled, revalidate, showConnectedToast = true }: ConnectorControlsOptions): ConnectorControls {
  const { t } = useTranslation();
  const [busyName, setBusyName] = useState<string | null>(null);
  const [authorizingName, setAuthorizingName] = useState<string | null>(null);
  const attempt = useRef<AbortController>(undefined);

  const end = useCallback(() => {
    attempt.current?.abort();
    setBusyName(null);
    setAuthorizingName(null);
  }, []);
  useEffect(() => end, [end]);

  async function start(connector: ConnectableApp): Promise<void> {
    end();
    const current = new AbortController();
    const { signal } = current;
    attempt.current = current;
    const name = connectorLabel(connector);
    setBusyName(connector.name);
    try {
      await startConnectorConnection(connector.name, { authType: connector.auth_type, signal });
      signal.throwIfAborted();
      setBusyName(null);
      setAuthorizingName(connector.name);
      const hint = notify.info(t('settings.connectors.oauthBrowserHint', { name }));
      const outcome = await waitUntilConnected(connector, signal).finally(() => notify.dismiss(hint));
      if (outcome === 'cancelled') return;
      if (outcome === 'timed-out') notify.info(t('settings.connectors.oauthTimedOut'));
      else if (showConnectedToast) notify.success(t('settings.connectors.connected', { name }));
      // The row still shows that it waits, so that it turns to "Connected" at once.
      await revalidate();
    } catch (failure) {
      if (signal.aborted) return;
      captureRendererException(failure, { error_origin: 'settings-write' });
      notify.error(t('settings.connectors.connectFailed', { name }), { description: describeError(failure, '') });
    } finally {
      if (!signal.aborted) end();
    }
  }

  if (!enabled) return { busyName: null, authorizingName: null };
  return { busyName, authorizingName, onStartAuthorization: (connector) => void start(connector), onCancelAuthorization: end };
}

/** Follows what is connected or disconnected, wherever that is done. */
export function onConnectorStatusChanged(listener: (change: { kind: 'connected' | 'disconnected'; toolkit: string }) => void): Disposer {
  return getZeluEventHub().onConnector(({ kind }) => {
    if (kind?.$case === 'connected') listener({ kind: kind.$case, toolkit: kind.connected.connector });
    else if (kind?.$case === 'disconnected') listener({ kind: kind.$case, toolkit: kind.disconnected.connector });
  });
}
