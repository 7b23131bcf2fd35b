import { type RefObject, useCallback, useRef, useState } from 'react';
import { type NoteView, QuickCaptureNoteViewDialog } from '../../captures/note-view-dialog.tsx';
import type { QuickCaptureControls } from '../../captures/quick-capture-controls.ts';
import { useFloatingPanelDismiss } from '../../ui/panels/use-floating-panel-dismiss.ts';
import { usePresence } from '../../ui/transitions/presence.ts';
import { listeningRecapTarget, type RouteDetailTarget, type WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import styles from './listening-outputs.module.css';
import { ListeningOutputsPanel } from './outputs-panel.tsx';
import type { ListeningArtifacts } from './use-listening-artifacts.ts';
import { useListeningOutputResults } from './use-output-results.ts';

/** The outputs panel's button and panel. It closes when the page shows another session. */
export function useOutputsPanel(chatId: number | null) {
  const [openedIn, setOpenedIn] = useState<number | null>(null);
  const open = openedIn !== null && openedIn === chatId;
  const buttonRef = useRef<HTMLButtonElement>(null);
  const onClose = useCallback(() => setOpenedIn(null), []);
  return {
    button: { ref: buttonRef, open, disabled: chatId === null, onToggle: () => setOpenedIn(open ? null : chatId) },
    panel: { buttonRef, open, onClose },
  };
}

export interface ListeningOutputsProps {
  buttonRef: RefObject<HTMLButtonElement | null>;
  open: boolean;
  onClose: () => void;
  /** False while the page is on its way out. */
  pageOpen: boolean;
  chatId: number | null;
  artifacts: ListeningArtifacts;
  quickCapture: QuickCaptureControls;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  onOpenOutput: (target: WorkspaceOpenTarget, listeningChatId: number) => void;
}

/** Reads what the panel shows, and opens what the user chooses there. */
export function ListeningOutputs(props: ListeningOutputsProps) {
  const { buttonRef, open, onClose, pageOpen, chatId, artifacts, quickCapture, onOpenRoute, onOpenOutput } = props;
  const panelRef = useRef<HTMLDivElement>(null);
  const [note, setNote] = useState<NoteView | null>(null);
  const { mounted, state, onTransitionEnd } = usePresence(open, 'artifactPanel');
  const outputs = useListeningOutputResults(chatId, pageOpen && mounted);
  useFloatingPanelDismiss({ open, triggerRef: buttonRef, panelRef, onClose, ownedPortalSelector: '[role="menu"]' });

  const openOutput = (target: RouteDetailTarget) => {
    onClose();
    if (chatId !== null) onOpenOutput(target, chatId);
  };
  return (
    <>
      {mounted && (
        <div className={styles.place} data-state={state} inert={!open} onTransitionEnd={onTransitionEnd}>
          <ListeningOutputsPanel
            ref={panelRef}
            outputs={outputs}
            artifacts={artifacts}
            quickCapture={quickCapture}
            onOpenTask={(taskId) => openOutput({ routeId: 'task', taskId })}
            onOpenResource={(resourceId) => openOutput({ routeId: 'resource', resourceId })}
            onOpenRecap={(recapId) => chatId !== null && openOutput(listeningRecapTarget(chatId, recapId))}
            onOpenCapture={(captureId) => {
              onClose();
              onOpenRoute({ routeId: 'capture', captureId });
            }}
            onOpenNote={(opened) => {
              onClose();
              setNote(opened);
            }}
            onRequestClose={onClose}
          />
        </div>
      )}
      <QuickCaptureNoteViewDialog note={note} onClose={() => setNote(null)} />
    </>
  );
}
