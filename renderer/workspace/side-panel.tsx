import { createContext, type ReactNode, type TransitionEvent, useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { PresenceState } from '../ui/transitions/presence.ts';
import { useScreenActive } from '../ui/transitions/screen-stack.tsx';
import { useLatest } from '../use-latest.ts';
import { useFocusAfterPanel } from './page-focus.ts';

/**
 * The workspace has one column for panels beside the page. A page lends it content and says how the column
 * is to stand; the workspace needn't know the page.
 */

export interface WorkspaceSidePanelDescriptor {
  /** Names the panel; its width is remembered under it. */
  readonly id: string;
  readonly state: PresenceState | 'closed';
  readonly resizeLabel: string;
  /** Closes a panel that would begin to cover the page because the window became too narrow. Without it, the panel stays. */
  readonly onCloseOnOverlay?: () => void;
  /** The panel isn't open, and would have room beside the page. */
  readonly onRoom?: () => void;
  /** Hears of the column's own transitions. */
  readonly onTransitionEnd: (event: TransitionEvent) => void;
}

interface SidePanelHost {
  readonly host: Element | null;
  publish(owner: symbol, descriptor: WorkspaceSidePanelDescriptor): void;
  clear(owner: symbol): void;
}

const WorkspaceSidePanelContext = createContext<SidePanelHost>({ host: null, publish: () => {}, clear: () => {} });

interface WorkspaceSidePanelHostProviderProps {
  host: Element | null;
  /** Must stay the same function. */
  onDescriptorChange: (descriptor: WorkspaceSidePanelDescriptor | null) => void;
  children: ReactNode;
}

export function WorkspaceSidePanelHostProvider({ host, onDescriptorChange, children }: WorkspaceSidePanelHostProviderProps) {
  const currentOwner = useRef<symbol>(undefined);
  const value = useMemo<SidePanelHost>(
    () => ({
      host,
      publish(owner, descriptor) {
        currentOwner.current = owner;
        onDescriptorChange(descriptor);
      },
      clear(owner) {
        // An old panel's end says nothing about a newer one.
        if (owner !== currentOwner.current) return;
        currentOwner.current = undefined;
        onDescriptorChange(null);
      },
    }),
    [host, onDescriptorChange],
  );
  return <WorkspaceSidePanelContext value={value}>{children}</WorkspaceSidePanelContext>;
}

export interface WorkspaceSidePanelProps {
  /** The same record as long as nothing in it has changed. */
  descriptor: WorkspaceSidePanelDescriptor;
  children?: ReactNode;
}

/** Shows its content in the column as long as the page's screen is the active one. */
export function WorkspaceSidePanel({ descriptor, children }: WorkspaceSidePanelProps) {
  const { host, publish, clear } = useContext(WorkspaceSidePanelContext);
  const isActive = useScreenActive();
  const [owner] = useState(() => Symbol('side panel'));

  useLayoutEffect(() => {
    if (isActive) publish(owner, descriptor);
    else clear(owner);
  }, [isActive, descriptor, owner, publish, clear]);
  useLayoutEffect(() => () => clear(owner), [owner, clear]);
  useFocusAfterPanel(useLatest(host), descriptor.state !== 'leaving');

  return isActive && host ? createPortal(children, host) : null;
}
