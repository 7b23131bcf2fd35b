import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { usePresence } from '../../ui/transitions/presence.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { onDemand } from '../../workspace/page-state/on-demand.tsx';
import { isBackPress } from '../../workspace/shortcuts.ts';
import { dropNoteRequest } from '../note-handoff.ts';
import styles from './overlay.module.css';

const ListeningPage = onDemand(async () => (await import('./page-route.tsx')).ListeningPageRoute);

export interface ListeningOverlayProps {
  open: boolean;
  /** The session that the page is bound to, if it is. */
  listeningChatId: number | null;
  onListeningChatIdChange: (chatId: number) => void;
  /** Give functions that stay the same, here and below. */
  onDismiss: () => void;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  /** Opens what a session has made. The way back from it leads to this page. */
  onOpenOutput: (target: WorkspaceOpenTarget, listeningChatId: number) => void;
}

/** The listening page. It lies over the whole workspace, which stays as it was below. The page closes before it opens another one there. */
export function ListeningOverlay({
  open,
  listeningChatId,
  onListeningChatIdChange,
  onDismiss,
  onOpenRoute,
  onOpenOutput,
}: ListeningOverlayProps) {
  const { mounted, state, onTransitionEnd } = usePresence(open, 'listeningOverlay');
  /** A note is being written, which would be lost with the page. */
  const [isHeld, setHeld] = useState(false);

  useEffect(() => {
    if (!open) dropNoteRequest();
  }, [open]);

  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!isBackPress(event)) return;
    event.preventDefault();
    onDismiss();
  });
  useEffect(() => {
    if (!open) return;
    const onKey = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', onKey);
    return () => window.removeEventListener('keydown', onKey);
  }, [open]);

  const openRoute = useCallback(
    (target: WorkspaceOpenTarget) => {
      onDismiss();
      onOpenRoute(target);
    },
    [onDismiss, onOpenRoute],
  );
  /** To the home page, where the recap comes. */
  const leaveToResult = useCallback(() => openRoute('for-you'), [openRoute]);

  if (!mounted && !isHeld) return null;
  return (
    <div className={styles.overlay} data-shell-part="listening-overlay" data-state={state} inert={!open} onTransitionEnd={onTransitionEnd}>
      <ListeningPage
        open={open}
        overlayListeningChatId={listeningChatId}
        onDismiss={onDismiss}
        onListeningChatIdChange={onListeningChatIdChange}
        onOpenRoute={openRoute}
        onOpenOutput={onOpenOutput}
        onSessionEnded={leaveToResult}
        onHeldChange={setHeld}
      />
    </div>
  );
}
