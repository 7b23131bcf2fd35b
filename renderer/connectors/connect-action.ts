import { i18n } from '../../common/i18n/i18n.ts';
import { promptText } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { type ConnectionRequest, type ConnectionResult, startConnectorConnection } from './connection.ts';

/** Connecting an app from places that have no room for a key: those ask for it in a dialog. */

/** Answers null when the user gives none. */
export const askForApiKey = (name: string): Promise<string | null> =>
  promptText({
    title: i18n.t('settings.connectors.connect'),
    description: name,
    placeholder: i18n.t('settings.connectors.apiKeyPlaceholder'),
    confirmLabel: i18n.t('settings.connectors.connect'),
    password: true,
  });

/** Starts the connection, with a key where the app wants one. Answers nothing when the user gives none. */
export async function startConnectionWithKey(request: ConnectionRequest): Promise<ConnectionResult | undefined> {
  const result = await startConnectorConnection(request);
  if (result.kind !== 'api-key-required') return result;
  const apiKey = await askForApiKey(request.toolkit.trim());
  return apiKey === null ? undefined : startConnectorConnection({ ...request, authType: result.authType, apiKey });
}

/** What a button of a card or a task does that asks for an app. It doesn't wait for the user: whoever shows the app sees it. */
export async function runConnectorConnectAction(name: string): Promise<void> {
  const result = await startConnectionWithKey({ toolkit: name, monitorConnection: false });
  if (result?.kind !== 'authorizing') return;
  result.completion.then(
    (outcome) => void (outcome === 'timed-out' && notify.info(i18n.t('settings.connectors.oauthTimedOut'))),
    () => notify.error(i18n.t('chat.card.actionError')),
  );
}
