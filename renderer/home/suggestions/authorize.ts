import { startConnectorConnection, waitUntilConnected } from '../../connectors/connection.ts';

/** Has the user connect an app in the browser, and waits until they have. */
export async function authorizeHomeRoutine(toolkit: string, signal: AbortSignal): Promise<'connected' | 'timed-out' | 'cancelled'> {
  try {
    await startConnectorConnection(toolkit, { signal });
    return await waitUntilConnected({ name: toolkit, bundle: false }, signal);
  } catch (failure) {
    if (signal.aborted) return 'cancelled';
    throw failure;
  }
}
