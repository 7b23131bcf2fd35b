import type { Disposer } from '../../common/concurrency/disposers.ts';

/** The way to the overlay that shows a running listening, for pages that name or start one. */

type Opener = (listeningChatId: number | null, waitForLocalCapture?: boolean) => void;

const openers = new Set<Opener>();

export function onListeningOverlayRequest(opener: Opener): Disposer {
  openers.add(opener);
  return () => void openers.delete(opener);
}

/** Without an id it shows this device's session. Answers false when no workspace is there to show it. */
export function requestListeningOverlay(listeningChatId: number | undefined, waitForLocalCapture?: boolean): boolean {
  for (const open of openers) open(listeningChatId ?? null, waitForLocalCapture);
  return openers.size > 0;
}
