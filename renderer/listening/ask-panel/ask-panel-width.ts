import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';
import {
  WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH,
  WORKSPACE_SIDE_PANEL_MIN_WIDTH,
  type WorkspaceSidePanelMode,
  workspaceSidePanelMaxWidth,
  workspaceSidePanelMode,
} from '../../workspace/side-panel-width.ts';

/** How wide the ask panel of the listening page is. Its rules are those of the workspace's side panel, once the page is measured. */

export const LISTENING_ASK_PANEL_MIN_WIDTH = WORKSPACE_SIDE_PANEL_MIN_WIDTH;
export const LISTENING_ASK_PANEL_DEFAULT_WIDTH = WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH;

export const listeningAskPanelMode = (pageWidth: number): WorkspaceSidePanelMode =>
  pageWidth > 0 ? workspaceSidePanelMode(pageWidth) : 'push';

export const listeningAskPanelMaxWidth = (pageWidth: number): number =>
  pageWidth > 0 ? workspaceSidePanelMaxWidth(pageWidth) : Number.POSITIVE_INFINITY;

export const clampListeningAskPanelWidth = (requestedWidth: number, pageWidth: number): number =>
  Math.round(Math.max(LISTENING_ASK_PANEL_MIN_WIDTH, Math.min(requestedWidth, listeningAskPanelMaxWidth(pageWidth))));

/** The panel opens again at the width that the user last chose, until the window is loaded anew. */
let rememberedWidth = LISTENING_ASK_PANEL_DEFAULT_WIDTH;

export function useListeningAskPanelWidth(pageRef: RefObject<HTMLElement | null>) {
  const [preferredWidth, setPreferredWidth] = useState(rememberedWidth);
  const [pageWidth, setPageWidth] = useState(0);
  const [resizing, setResizing] = useState(false);

  useLayoutEffect(() => {
    const page = pageRef.current;
    if (!page) return;
    const measure = () => setPageWidth(page.getBoundingClientRect().width);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(page);
    return () => observer.disconnect();
  }, [pageRef]);

  const setWidth = useCallback(
    (requestedWidth: number) => {
      rememberedWidth = clampListeningAskPanelWidth(requestedWidth, pageWidth);
      setPreferredWidth(rememberedWidth);
    },
    [pageWidth],
  );
  const resetWidth = useCallback(() => setWidth(LISTENING_ASK_PANEL_DEFAULT_WIDTH), [setWidth]);

  const mode = listeningAskPanelMode(pageWidth);
  return {
    pageWidth,
    mode,
    // A small window shows less of the panel; a larger one gives it its chosen width again.
    width: clampListeningAskPanelWidth(preferredWidth, pageWidth),
    maxWidth: listeningAskPanelMaxWidth(pageWidth),
    resizing: resizing && mode === 'push',
    setResizing,
    setWidth,
    resetWidth,
  };
}
