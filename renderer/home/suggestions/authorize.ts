import { startConnectionWithKey } from '../../connectors/connect-action.ts';

/** Has the user connect an app, and waits until they have. */
export async function authorizeHomeRoutine(toolkit: string, signal: AbortSignal): Promise<'connected' | 'timed-out' | 'cancelled'> {
  try {
    const result = await startConnectionWithKey({ toolkit, signal });
    const outcome = result?.kind === 'authorizing' ? await result.completion : result?.kind;
    return !signal.aborted && (outcome === 'connected' || outcome === 'timed-out') ? outcome : 'cancelled';
  } catch (failure) {
    if (signal.aborted) return 'cancelled';
    throw failure;
  }
}
