import { type ReactNode, type RefObject, useCallback, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useFloatingPanelDismiss } from '../../ui/panels/use-floating-panel-dismiss.ts';
import { type Presence, usePresence } from '../../ui/transitions/presence.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import type { RouteDetailTarget } from '../../workspace/navigation/targets.ts';
import { ChatArtifactsFloatingPanel } from './chat-artifacts-panel.tsx';
import { useFloatingAlignment } from './floating-alignment.ts';
import styles from './routine-outputs.module.css';

/** A routine has its outputs also before the user has begun the chat with it. */
type OutputsChat = number | 'new';

/** The outputs panel of a routine's chat, with what its button needs. It closes when the page shows another chat. */
export function useRoutineOutputs(chat: OutputsChat | null) {
  const [openedIn, setOpenedIn] = useState<OutputsChat | null>(null);
  const open = openedIn !== null && openedIn === chat;
  const panelId = useId();
  const buttonRef = useRef<HTMLButtonElement>(null);
  const close = useCallback(() => setOpenedIn(null), []);
  return {
    open: useCallback(() => setOpenedIn(chat), [chat]),
    close,
    button: { ref: buttonRef, open, onToggle: () => setOpenedIn(open ? null : chat), 'aria-controls': open ? panelId : undefined },
    panel: { id: panelId, buttonRef, open, onClose: close, presence: usePresence(open, 'artifactPanel') },
  };
}

export interface FloatingOutputsProps {
  id: string;
  open: boolean;
  presence: Presence;
  buttonRef: RefObject<HTMLButtonElement | null>;
  onClose: () => void;
  children: (panelRef: RefObject<HTMLDivElement | null>) => ReactNode;
}

/** Lies in the document's body, where no page cuts it off, for as long as its page is shown. */
export function FloatingOutputs({ open, presence, buttonRef, onClose, children }: Omit<FloatingOutputsProps, 'id'>) {
  const isActive = useScreenActive();
  const anchorRef = useRef<HTMLDivElement>(null);
  const containerRef = useRef<HTMLDivElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  const { mounted, state, onTransitionEnd } = presence;
  useFloatingAlignment({ active: mounted && isActive, buttonRef, anchorRef, containerRef });
  useFloatingPanelDismiss({ open: open && isActive, triggerRef: buttonRef, panelRef, onClose });
  // The panel stands at the document's end, many tab stops from its button. A user of the keyboard gets there with the focus.
  useEffect(() => {
    if (mounted && buttonRef.current?.matches(':focus-visible')) panelRef.current?.focus();
  }, [mounted, buttonRef]);
  if (!mounted) return null;
  return (
    <>
      <div ref={anchorRef} />
      {isActive &&
        createPortal(
          <div ref={containerRef} className={styles.container}>
            <div className={styles.presence} data-state={state} inert={!open} onTransitionEnd={onTransitionEnd}>
              {children(panelRef)}
            </div>
          </div>,
          document.body,
        )}
    </>
  );
}

export interface RoutineOutputsProps extends Omit<FloatingOutputsProps, 'children'> {
  routineId: string | undefined;
  refreshNonce: number;
  onOpen: (target: RouteDetailTarget) => void;
  /** The user's own to-dos belong to the chat, too. */
  todosOf?: number | undefined;
}

export function RoutineOutputs({ id, routineId, refreshNonce, onOpen, todosOf, ...floating }: RoutineOutputsProps) {
  const leaveFor = (target: RouteDetailTarget) => {
    floating.onClose();
    onOpen(target);
  };
  return (
    <FloatingOutputs {...floating}>
      {(panelRef) => (
        <ChatArtifactsFloatingPanel
          id={id}
          ref={panelRef}
          routineId={routineId}
          refreshNonce={refreshNonce}
          onOpenArtifact={(file) => leaveFor({ routeId: 'resource', resourceId: file.id })}
          onOpenTask={(taskId) => leaveFor({ routeId: 'task', taskId })}
          onOpenMyTodos={todosOf === undefined ? undefined : () => leaveFor({ routeId: 'my-todos', chatId: todosOf })}
        />
      )}
    </FloatingOutputs>
  );
}
