import type { Disposer } from '../../common/disposers.ts';

/** The way to the overlay that shows a running listening, for pages that name one. */

type Opener = (listeningChatId: number) => void;

const openers = new Set<Opener>();

export function onListeningOverlayRequest(opener: Opener): Disposer {
  openers.add(opener);
  return () => void openers.delete(opener);
}

/** Answers false when no workspace is there to show it. */
export function requestListeningOverlay(listeningChatId: number): boolean {
  for (const open of openers) open(listeningChatId);
  return openers.size > 0;
}
