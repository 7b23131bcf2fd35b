import type { ParseKeys } from 'i18next';
import type { CapturePhase } from '../../../common/capture.ts';
import type { ListeningControl } from '../../../common/listening.ts';

/** What the listening page offers, which need not show the session that runs now. */

export interface ListeningActionOptions {
  /** The session that the page is bound to, if it is. */
  readonly overlayListeningChatId: number | null;
  readonly currentListeningChatId: number | null;
  /** Of what this device records. */
  readonly phase: CapturePhase;
  readonly controlKind: ListeningControl;
  /** A stop is under way. */
  readonly ending: boolean;
}

export interface ListeningActionModel {
  readonly kind: ListeningControl;
  /** The page shows the current session, or will show the next one. */
  readonly targetsCurrentOverlay: boolean;
}

export function deriveListeningActionModel(options: ListeningActionOptions): ListeningActionModel {
  const { overlayListeningChatId, currentListeningChatId, phase, controlKind, ending } = options;
  const targetsCurrentOverlay = overlayListeningChatId === null || overlayListeningChatId === currentListeningChatId;
  if (!targetsCurrentOverlay) return { kind: 'busy', targetsCurrentOverlay };
  const holdsSession = ending || phase === 'recording' || phase === 'stopping';
  return { kind: holdsSession ? 'stop' : controlKind, targetsCurrentOverlay };
}

/** For who can't see the page. */
export const listeningStatusKey = (phase: CapturePhase, targetsCurrentOverlay: boolean): ParseKeys =>
  `listening.workspace.status.${targetsCurrentOverlay ? phase : 'ended'}`;

/** Whether the page has nothing more to follow: the session that it showed live has ended, and no other runs. */
export const shouldExitListeningFocus = (hydrated: boolean, currentListeningChatId: number | null): boolean =>
  hydrated && currentListeningChatId === null;
