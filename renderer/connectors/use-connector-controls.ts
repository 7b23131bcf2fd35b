import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { revalidateUntilApplied } from '../server/revalidation.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { openExternalUrl } from '../ui/links/external-links.ts';
import { notify } from '../ui/notices/notify.ts';
import { startConnectorConnection } from './connection.ts';
import { type ConnectorView, connectorLabel, connectorSdk, isConnected } from './connectors.ts';

/** Without the `auth_type`, that is read first. */
export type ConnectableApp = Pick<ConnectorView, 'name' | 'display_name' | 'auth_type' | 'bundle' | 'messaging'>;

export interface ConnectorControls {
  /** The connector whose request is running. */
  readonly busyName: string | null;
  /** The one that the user is to allow in the browser. */
  readonly authorizingName: string | null;
  // What follows is absent while nothing can be connected.
  /** Answers "api-key-required" when the user has to be asked for a key first. */
  onStartAuthorization?(connector: ConnectableApp): Promise<'api-key-required' | undefined>;
  /** Answers whether the app is connected. */
  onConnectApiKey?(connector: ConnectableApp, apiKey: string): Promise<boolean>;
  onCancelAuthorization?(): void;
  /** Asks first. */
  onDisconnect?(connector: ConnectableApp): Promise<void>;
  onLoadDetail?(connector: Pick<ConnectorView, 'name' | 'bundle'>): Promise<ConnectorView>;
  onOpenDetailLink?(url: string): Promise<void>;
}

export interface ConnectorControlQueries {
  /** The list in which the app is shown. */
  readonly connectorsQuery: { mutate(): Promise<readonly ConnectorView[] | undefined> };
  readonly showConnectedToast?: boolean;
}

type FailureKey = 'settings.connectors.connectFailed' | 'settings.connectors.disconnectFailed';

const report = (failure: unknown) => captureRendererException(failure, { error_origin: 'settings-write' });

/** What the rows of connectors do. One app is connected at a time: another one takes its turn away. */
export function useConnectorControls(
  enabled: boolean,
  { connectorsQuery, showConnectedToast = true }: ConnectorControlQueries,
): ConnectorControls {
  const { t } = useTranslation();
  const [busyName, setBusyName] = useState<string | null>(null);
  const [authorizingName, setAuthorizingName] = useState<string | null>(null);
  const attempt = useRef<AbortController>(undefined);

  /** Ends the waiting. What the user allows afterwards still counts. */
  const stop = useCallback(() => {
    attempt.current?.abort();
    attempt.current = undefined;
    setAuthorizingName(null);
  }, []);
  useEffect(() => stop, [stop]);

  const tellFailure = (key: FailureKey, connector: ConnectableApp, failure: unknown) => {
    report(failure);
    notify.error(t(key, { name: connectorLabel(connector) }), { description: describeError(failure, '') });
  };
  const tellConnected = (connector: ConnectableApp) => {
    if (showConnectedToast) notify.success(t('settings.connectors.connected', { name: connectorLabel(connector) }));
  };
  const readUntil = (connector: ConnectableApp, wanted: boolean) =>
    revalidateUntilApplied(
      () => connectorsQuery.mutate(),
      (connectors) => wanted === connectors.some((each) => each.name === connector.name && isConnected(each)),
    );

  async function start(connector: ConnectableApp): Promise<'api-key-required' | undefined> {
    stop();
    const current = new AbortController();
    const { signal } = current;
    attempt.current = current;
    setBusyName(connector.name);
    try {
      const result = await startConnectorConnection({
        toolkit: connector.name,
        authType: connector.auth_type,
        messagingConnectUrl: preparedMessage(connector),
        bundle: connector.bundle,
        signal,
      });
      signal.throwIfAborted();
      if (result.kind === 'api-key-required') return result.kind;
      if (result.kind === 'authorizing') {
        setBusyName(null);
        setAuthorizingName(connector.name);
        const isMessage = isMessaging(connector);
        const hint = notify.info(
          t(isMessage ? 'settings.connectors.messagingAppHint' : 'settings.connectors.oauthBrowserHint', {
            name: connectorLabel(connector),
          }),
        );
        const outcome = await result.completion.finally(() => notify.dismiss(hint));
        if (outcome === 'cancelled') return undefined;
        if (outcome === 'timed-out')
          notify.info(t(isMessage ? 'settings.connectors.messagingTimedOut' : 'settings.connectors.oauthTimedOut'));
        else tellConnected(connector);
      } else tellConnected(connector);
      // The row still shows that it waits, so that it turns to "Connected" at once.
      await connectorsQuery.mutate().catch(report);
    } catch (failure) {
      if (!signal.aborted) tellFailure('settings.connectors.connectFailed', connector, failure);
    } finally {
      if (!signal.aborted) {
        setBusyName(null);
        stop();
      }
    }
    return undefined;
  }

  async function connectWithKey(connector: ConnectableApp, apiKey: string): Promise<boolean> {
    setBusyName(connector.name);
    try {
      const { name: toolkit, auth_type: authType, bundle } = connector;
      const { kind } = await startConnectorConnection({ toolkit, authType, bundle, apiKey });
      if (kind !== 'connected') throw new Error('Connector API key authorization did not complete');
      await readUntil(connector, true);
      tellConnected(connector);
      return true;
    } catch (failure) {
      tellFailure('settings.connectors.connectFailed', connector, failure);
      return false;
    } finally {
      setBusyName(null);
    }
  }

  async function disconnect(connector: ConnectableApp): Promise<void> {
    const name = connectorLabel(connector);
    try {
      await confirm({
        tone: 'danger',
        title: t('settings.connectors.confirmDisconnect.title', { name }),
        description: t('settings.connectors.confirmDisconnect.description', { name }),
        confirmLabel: t('settings.connectors.disconnect'),
        action: async () => {
          setBusyName(connector.name);
          await connectorSdk.disconnect(connector.name);
          await readUntil(connector, false);
          notify.success(t('settings.connectors.disconnected', { name }));
        },
      });
    } catch (failure) {
      tellFailure('settings.connectors.disconnectFailed', connector, failure);
    } finally {
      setBusyName(null);
    }
  }

  async function openLink(url: string): Promise<void> {
    if (window.zelu?.external && (await openExternalUrl(url)) === 'failed') notify.error(t('settings.connectors.linkFailed'));
  }

  if (!enabled) return { busyName: null, authorizingName: null };
  return {
    busyName,
    authorizingName,
    onStartAuthorization: start,
    onConnectApiKey: connectWithKey,
    onCancelAuthorization: stop,
    onDisconnect: disconnect,
    onLoadDetail: ({ name, bundle }) => connectorSdk.get(name, bundle),
    onOpenDetailLink: openLink,
  };
}

const isMessaging = ({ auth_type }: ConnectableApp) => auth_type.trim().toLowerCase() === 'messaging';

/** One that has run out would be sent in vain. Then the flow asks for a new one. */
function preparedMessage({ messaging }: ConnectableApp): string | undefined {
  const { connect } = messaging ?? {};
  return connect && connect.expires_at * 1000 > Date.now() ? connect.url : undefined;
}

/** Follows what is connected or disconnected, wherever that is done. */
export function onConnectorStatusChanged(listener: (change: { kind: 'connected' | 'disconnected'; toolkit: string }) => void): Disposer {
  return getZeluEventHub().onConnector(({ kind }) => {
    if (kind?.$case === 'connected') listener({ kind: kind.$case, toolkit: kind.connected.connector });
    else if (kind?.$case === 'disconnected') listener({ kind: kind.$case, toolkit: kind.disconnected.connector });
  });
}
