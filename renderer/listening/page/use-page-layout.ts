import { type RefObject, useLayoutEffect, useRef } from 'react';
import { useLatest } from '../../use-latest.ts';
import { useListeningAskPanelWidth } from '../ask-panel/ask-panel-width.ts';

export interface ListeningPageLayoutOptions {
  readonly pageRef: RefObject<HTMLElement | null>;
  readonly askOpen: boolean;
  readonly onOpenAsk: () => void;
  readonly onCloseAsk: () => void;
  /** The panel with what the session has made. */
  readonly artifactsOpen?: boolean;
  readonly onToggleArtifacts?: () => void;
}

/**
 * How the page's panels share its width. The ask panel goes when the window becomes too narrow, and comes back with the room,
 * unless the user has opened it meanwhile. In a narrow window, the later of the two panels wins.
 */
export function useListeningPageLayout({ pageRef, askOpen, artifactsOpen = false, ...actions }: ListeningPageLayoutOptions) {
  const ask = useListeningAskPanelWidth(pageRef);
  const { mode } = ask;
  const latest = useLatest(actions);
  const isHiddenByNarrowing = useRef(false);
  const last = useRef({ mode, artifactsOpen });

  useLayoutEffect(() => {
    const lastMode = last.current.mode;
    last.current.mode = mode;
    if (lastMode === mode) {
      if (askOpen) isHiddenByNarrowing.current = false;
    } else if (mode === 'overlay') {
      isHiddenByNarrowing.current = askOpen;
      if (askOpen) latest.current.onCloseAsk();
    } else {
      if (isHiddenByNarrowing.current && !askOpen) latest.current.onOpenAsk();
      isHiddenByNarrowing.current = false;
    }
  }, [mode, askOpen, latest]);

  const coversPage = askOpen && mode === 'overlay';
  useLayoutEffect(() => {
    const haveArtifactsOpened = artifactsOpen && !last.current.artifactsOpen;
    last.current.artifactsOpen = artifactsOpen;
    if (!coversPage || !artifactsOpen || isHiddenByNarrowing.current) return;
    if (haveArtifactsOpened) latest.current.onCloseAsk();
    else latest.current.onToggleArtifacts?.();
  }, [coversPage, artifactsOpen, latest]);

  return ask;
}
