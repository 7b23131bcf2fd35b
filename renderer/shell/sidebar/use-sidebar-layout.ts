import { type RefObject, useCallback, useEffect, useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { useStore } from '../../store.ts';
import { hasOpenLayer, isInLayer } from '../../workspace/open-layers.ts';
import { SidebarPeek } from './sidebar-peek.ts';
import { clampSidebarWidth, SIDEBAR_DEFAULT_WIDTH, sidebarAutoCollapses, sidebarMaxWidth } from './sidebar-width.ts';

/** What the user has chosen for the sidebar. A narrow window hides it without touching this. */
export type SidebarMode = 'docked' | 'hidden';

export const initialSidebarState = (collapsed: boolean): SidebarMode => (collapsed ? 'hidden' : 'docked');

export const sidebarReducer = (mode: SidebarMode, _action: { readonly type: 'toggle' }): SidebarMode =>
  mode === 'docked' ? 'hidden' : 'docked';

/** Kept outside the component, so that the width stays when another user signs in. */
let rememberedSidebarWidth = SIDEBAR_DEFAULT_WIDTH;

export interface ShellSidebarLayoutOptions {
  readonly userCollapsed: boolean;
  /** The page shows a side panel, for which it needs more room. */
  readonly sidePanelOpen: boolean;
  /** A new value means that the user has opened another page, which ends a peek. */
  readonly navigationKey: string;
  readonly sidebarRef: RefObject<HTMLElement | null>;
  readonly onToggleDocked: () => void;
}

/** Whether and how wide the sidebar shows: docked beside the page, or for a while over it. */
export function useShellSidebarLayout({
  userCollapsed,
  sidePanelOpen,
  navigationKey,
  sidebarRef,
  onToggleDocked,
}: ShellSidebarLayoutOptions) {
  const [width, show] = useState(rememberedSidebarWidth);
  const [resizing, setResizing] = useState(false);
  const [peek] = useState(() => new SidebarPeek(() => hasOpenMenu(sidebarRef.current)));
  const isPeeking = useStore(peek) !== 'closed';
  const windowWidth = useWindowWidth();

  const maxWidth = sidebarMaxWidth(windowWidth, sidePanelOpen);
  const narrow = sidebarAutoCollapses(windowWidth, width, sidePanelOpen);
  const collapsed = userCollapsed || narrow;
  const peekOpen = collapsed && isPeeking;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new place, and a sidebar that docks, end the peek
  useLayoutEffect(() => peek.close(), [peek, navigationKey, collapsed]);
  useEffect(() => () => peek.close(), [peek]);
  useDismissal(peekOpen, sidebarRef, peek.close);
  useRescuedFocus(collapsed && !peekOpen, sidebarRef);
  const toggle = useCallback(() => {
    if (narrow) return peek.togglePinned();
    peek.close();
    onToggleDocked();
  }, [narrow, peek, onToggleDocked]);

  const setWidth = useCallback(
    (requested: number) => {
      rememberedSidebarWidth = clampSidebarWidth(Math.min(requested, maxWidth));
      show(rememberedSidebarWidth);
    },
    [maxWidth],
  );
  return {
    width,
    maxWidth,
    collapsed,
    peekOpen,
    resizing: resizing && !collapsed,
    setResizing,
    setWidth,
    resetWidth: useCallback(() => setWidth(SIDEBAR_DEFAULT_WIDTH), [setWidth]),
    holdPeek: useCallback(() => {
      if (collapsed) peek.hold();
    }, [collapsed, peek]),
    releasePeek: peek.release,
    toggle,
    /** Leaves the focus at the sidebar's button, from where Tab leads into the sidebar, and not to controls that it covers. */
    toggleByKey: useCallback(() => {
      toggle();
      if (narrow) focusToggle();
    }, [narrow, toggle]),
  };
}

const subscribeToResize = (listener: () => void) => {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
};

const useWindowWidth = () => useSyncExternalStore(subscribeToResize, () => window.innerWidth);

const hasOpenMenu = (sidebar: Element | null) => sidebar?.querySelector('[aria-haspopup="menu"][data-state="open"]') != null;

const TOGGLE = '[data-shell-part="sidebar-toggle"]';
const focusToggle = () => document.querySelector<HTMLElement>(TOGGLE)?.focus();

/** A sidebar that hides leaves the focus to the button that brings it back. */
function useRescuedFocus(isHidden: boolean, sidebarRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    if (isHidden && sidebarRef.current?.contains(document.activeElement)) focusToggle();
  }, [isHidden, sidebarRef]);
}

/** A press beside the peeking sidebar closes it, and so does Escape, which then doesn't also lead back. */
function useDismissal(isOpen: boolean, sidebarRef: RefObject<HTMLElement | null>, close: () => void): void {
  const press = useEffectEvent(({ target }: Event) => {
    const isInside = target instanceof Element && (sidebarRef.current?.contains(target) || target.closest(TOGGLE) !== null);
    if (!isInside && !isInLayer(target)) close();
  });
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented || hasOpenLayer()) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  });
  useEffect(() => {
    if (!isOpen) return;
    const onPress = (event: Event) => press(event);
    const onKey = (event: KeyboardEvent) => pressKey(event);
    document.addEventListener('pointerdown', onPress, true);
    window.addEventListener('keydown', onKey, true);
    return () => {
      document.removeEventListener('pointerdown', onPress, true);
      window.removeEventListener('keydown', onKey, true);
    };
  }, [isOpen]);
}
