import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useMemo, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useScreenActive } from '../transitions/screen-stack.tsx';

/**
 * Pages draw no title bar: the workspace does, and lends them places in it. What a page puts there stays
 * part of the page and shows only while the page's screen is the active one.
 */

interface PanelHosts {
  readonly host: Element | null;
  readonly titleHost: Element | null;
  readonly titleLeadHost: Element | null;
}

interface PanelActions extends PanelHosts {
  /** The last page to hide the title owns it; an earlier one changes nothing by withdrawing. */
  readonly setTitleHidden: (owner: string, hidden: boolean) => void;
}

const WorkspacePanelActionsContext = createContext<PanelActions>({
  host: null,
  titleHost: null,
  titleLeadHost: null,
  setTitleHidden: () => {},
});

interface WorkspacePanelActionsHostProviderProps extends Partial<PanelHosts> {
  setTitleHidden: (hidden: boolean) => void;
  children: ReactNode;
}

export function WorkspacePanelActionsHostProvider({
  host = null,
  titleHost = null,
  titleLeadHost = null,
  setTitleHidden,
  children,
}: WorkspacePanelActionsHostProviderProps) {
  const currentOwner = useRef<string>(undefined);
  const panel = useMemo<PanelActions>(
    () => ({
      host,
      titleHost,
      titleLeadHost,
      setTitleHidden(owner, hidden) {
        if (!hidden && owner !== currentOwner.current) return;
        currentOwner.current = hidden ? owner : undefined;
        setTitleHidden(hidden);
      },
    }),
    [host, titleHost, titleLeadHost, setTitleHidden],
  );
  return <WorkspacePanelActionsContext value={panel}>{children}</WorkspacePanelActionsContext>;
}

const HOST_OF_SLOT = { actions: 'host', title: 'titleHost', titleLead: 'titleLeadHost' } as const;

export interface WorkspacePanelActionsProps {
  children?: ReactNode;
  hideTitle?: boolean;
  slot?: keyof typeof HOST_OF_SLOT;
}

export function WorkspacePanelActions({ children, hideTitle = false, slot = 'actions' }: WorkspacePanelActionsProps) {
  const panel = useContext(WorkspacePanelActionsContext);
  const isActive = useScreenActive();
  const owner = useId();
  const { setTitleHidden } = panel;
  const hidesTitle = isActive && hideTitle;

  useLayoutEffect(() => {
    if (!hidesTitle) return;
    setTitleHidden(owner, true);
    return () => setTitleHidden(owner, false);
  }, [hidesTitle, owner, setTitleHidden]);

  const host = panel[HOST_OF_SLOT[slot]];
  return isActive && host && children ? createPortal(children, host) : null;
}
