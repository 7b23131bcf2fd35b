import { useCallback, useLayoutEffect, useState } from 'react';
import { Store, useStore } from '../../store.ts';
import { useLatest } from '../../use-latest.ts';
import type { ChatSession } from '../../workspace/chat-records.ts';
import { type AskPanelTarget, type AskSessionTarget, sameSessionRequest, sameTarget } from './ask-panel-target.ts';

/** The panel in which the user asks about a page. It belongs to the page on which it was opened, and each page remembers its chat. */

export interface AskPanelState {
  /** The page beside which the panel is open. */
  readonly openUrl: string | null;
  /** The page for which it was last opened. */
  readonly pageUrl: string | null;
  readonly target: AskPanelTarget | null;
  /** Grows whenever the same page gets a new panel with a new conversation. */
  readonly generation: number;
  /** The chat of each page. */
  readonly bindings: ReadonlyMap<string, AskSessionTarget>;
}

export const initialAskPanelState: AskPanelState = { openUrl: null, pageUrl: null, target: null, generation: 0, bindings: new Map() };

/** What follows from asking on the page. The panel is open afterwards unless `openUrl` is null. */
export function toggleAskPanel(state: AskPanelState, url: string, target: AskPanelTarget | null, ensureOpen: boolean): AskPanelState {
  const bindings = target?.kind === 'session' ? new Map(state.bindings).set(url, target) : state.bindings;
  if (state.openUrl === url) {
    if (target && !sameTarget(target, state.target)) return { ...state, bindings, target, generation: state.generation + 1 };
    if (!ensureOpen) return { ...state, openUrl: null };
    return target && state.target ? { ...state, target: inContextOf(target, state.target) } : state;
  }
  const next = resumedTarget(target, bindings.get(url));
  const isOther = next === null ? state.target !== null : !sameTarget(next, state.target);
  const isNewPanel = state.pageUrl === url && (isOther || next?.home !== undefined);
  return { openUrl: url, pageUrl: url, target: next, generation: state.generation + (isNewPanel ? 1 : 0), bindings };
}

/** The page's own chat, unless another one is asked for. */
function resumedTarget(target: AskPanelTarget | null, binding: AskSessionTarget | undefined): AskPanelTarget | null {
  const isBound = target?.kind === 'create' && binding?.request && sameSessionRequest(target.request, binding.request);
  return isBound ? inContextOf(target, binding) : (target ?? binding ?? null);
}

const inContextOf = <T extends AskPanelTarget>({ home, onPresented }: AskPanelTarget, target: T): T => ({ ...target, home, onPresented });

/** The open panel has got its chat. */
export function bindAskPanel(state: AskPanelState, session: ChatSession): AskPanelState {
  const { openUrl, target } = state;
  if (openUrl === null) return state;
  const bound: AskSessionTarget = {
    kind: 'session',
    session,
    ...(target?.home && { home: target.home }),
    ...(target?.kind === 'create' && { request: target.request }),
  };
  return { ...state, target: bound, bindings: new Map(state.bindings).set(openUrl, bound) };
}

/** Lasts as long as the account's workspace. */
export function useAskPanelState(activeUrl: string) {
  const [store] = useState(() => new Store(initialAskPanelState));
  const { openUrl, pageUrl, target, generation } = useStore(store);
  const latestUrl = useLatest(activeUrl);

  useLayoutEffect(() => {
    const state = store.getSnapshot();
    if (state.openUrl !== null && state.openUrl !== activeUrl) store.set({ ...state, openUrl: null });
  }, [store, activeUrl]);

  const toggle = useCallback(
    (target: AskPanelTarget | null = null, ensureOpen = false): boolean => {
      store.set(toggleAskPanel(store.getSnapshot(), latestUrl.current, target, ensureOpen));
      return store.getSnapshot().openUrl !== null;
    },
    [store, latestUrl],
  );
  const close = useCallback(() => store.set({ ...store.getSnapshot(), openUrl: null }), [store]);
  const bindSession = useCallback((session: ChatSession) => store.set(bindAskPanel(store.getSnapshot(), session)), [store]);

  return {
    open: openUrl !== null && openUrl === activeUrl,
    pageUrl,
    /** Names the panel and its conversation. */
    panelKey: pageUrl === null ? null : `${pageUrl}#${generation}`,
    target,
    toggle,
    close,
    bindSession,
  };
}
