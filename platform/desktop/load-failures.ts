import type { LoadFailure } from './api.ts';
import type { DevToolsSession } from './devtools.ts';

/** Chromium's numbers for the failures that its network reports by name. */
const ERROR_CODES: Readonly<Record<string, number>> = {
  ERR_ABORTED: -3,
  ERR_TIMED_OUT: -7,
  ERR_ACCESS_DENIED: -10,
  ERR_INSUFFICIENT_RESOURCES: -12,
  ERR_BLOCKED_BY_CLIENT: -20,
  ERR_NETWORK_CHANGED: -21,
  ERR_BLOCKED_BY_RESPONSE: -27,
  ERR_CONNECTION_CLOSED: -100,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_CONNECTION_ABORTED: -103,
  ERR_CONNECTION_FAILED: -104,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_ADDRESS_UNREACHABLE: -109,
  ERR_CONNECTION_TIMED_OUT: -118,
  ERR_PROXY_CONNECTION_FAILED: -130,
  ERR_INVALID_RESPONSE: -320,
  ERR_EMPTY_RESPONSE: -324,
};
const UNKNOWN_FAILURE = 'ERR_FAILED';
const UNKNOWN_FAILURE_CODE = -2;

/** A failure by the name that Chromium gives it, such as "net::ERR_ABORTED". */
export function loadFailure(url: string, name = UNKNOWN_FAILURE): LoadFailure {
  const errorDescription = name.replace(/^net::/, '');
  return { errorCode: ERROR_CODES[errorDescription] ?? UNKNOWN_FAILURE_CODE, errorDescription, validatedUrl: url };
}

/** Tells when Chromium shows a page of its own in place of one that it could not load. */
export function followLoadFailures(session: DevToolsSession, emit: (failure: LoadFailure) => void): void {
  let unreachable: string | undefined;
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id === session.targetId) unreachable = frame.unreachableUrl;
  });
  session.on('Page.frameStoppedLoading', async ({ frameId }) => {
    if (frameId !== session.targetId || unreachable === undefined) return;
    const url = unreachable;
    unreachable = undefined;
    // Only that page names the reason.
    const expression = 'document.querySelector(".error-code")?.textContent';
    const answer = await session.send('Runtime.evaluate', { expression, returnByValue: true }).catch(() => undefined);
    emit(loadFailure(url, answer?.result.value));
  });
}
