import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { Separator } from '../../workspace/separator.tsx';
import type { WorkspaceSidePanelDescriptor } from '../../workspace/side-panel.tsx';
import {
  clampWorkspaceSidePanelWidth,
  WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH,
  WORKSPACE_SIDE_PANEL_MIN_WIDTH,
  type WorkspaceSidePanelMode,
  workspaceSidePanelMaxWidth,
  workspaceSidePanelMode,
} from '../../workspace/side-panel-width.ts';
import styles from './panel-resize-handle.module.css';

const WORKSPACE_PANEL_WIDTH_PROPERTY = '--workspace-side-panel-width';
const WORKSPACE_PANEL_MODE_ATTRIBUTE = 'data-side-panel-mode';
const RESIZING_ATTRIBUTE = 'data-workspace-panel-resizing';

/** What the user last chose for each panel. A small window shows less of it, a larger one all again. */
const preferredPanelWidths = new Map<string, number>();

/**
 * The separator between a page and the panel beside it. It writes the panel's width and mode on the frame
 * around both, which is marked with `data-workspace-panel-layout`, so that a drag draws no page anew.
 */
export function WorkspacePanelResizeHandle({ descriptor }: { descriptor: WorkspaceSidePanelDescriptor | null }) {
  const handle = useRef<HTMLDivElement>(null);
  const [{ width, maxWidth }, setPublished] = useState({ width: 0, maxWidth: 0 });
  const [mode, setMode] = useState<WorkspaceSidePanelMode>('push');
  const [resizing, setResizing] = useState(false);
  const { id, state = 'closed' } = descriptor ?? {};
  const disabled = state !== 'visible' || mode !== 'push';

  const publish = useCallback((requestedWidth: number) => {
    const frame = frameOf(handle.current);
    if (!frame) return 0;
    const workspaceWidth = frame.getBoundingClientRect().width;
    const next = clampWorkspaceSidePanelWidth(requestedWidth, workspaceWidth);
    frame.style.setProperty(WORKSPACE_PANEL_WIDTH_PROPERTY, `${next}px`);
    setPublished({ width: next, maxWidth: workspaceSidePanelMaxWidth(workspaceWidth) });
    return next;
  }, []);
  const isDragged = useRef(false);
  const choose = (requestedWidth: number) => {
    if (id !== undefined) preferredPanelWidths.set(id, publish(requestedWidth));
    // Marks the panel as resizing while a key changes its width, so that the change isn't animated.
    if (!isDragged.current) setResizing(true);
  };

  const latest = useRef(descriptor);
  useLayoutEffect(() => {
    latest.current = descriptor;
  });
  useLayoutEffect(() => {
    const frame = frameOf(handle.current);
    if (!frame || id === undefined) return;
    let lastMode: WorkspaceSidePanelMode | undefined;
    const follow = () => {
      const nextMode = workspaceSidePanelMode(frame.getBoundingClientRect().width);
      const isOpen = latest.current?.state === 'entering' || latest.current?.state === 'visible';
      // A panel that opened in a narrow window stays: the user wanted it there.
      if (isOpen && lastMode === 'push' && nextMode === 'overlay') latest.current?.onCloseOnOverlay?.();
      if (!isOpen && nextMode === 'push') latest.current?.onRoom?.();
      lastMode = nextMode;
      frame.setAttribute(WORKSPACE_PANEL_MODE_ATTRIBUTE, nextMode);
      setMode(nextMode);
      publish(preferredPanelWidths.get(id) ?? WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH);
    };
    follow();
    const observer = new ResizeObserver(follow);
    observer.observe(frame);
    return () => {
      observer.disconnect();
      frame.removeAttribute(WORKSPACE_PANEL_MODE_ATTRIBUTE);
    };
  }, [id, publish]);

  useLayoutEffect(() => {
    const frame = frameOf(handle.current);
    if (!resizing || !frame) return;
    frame.setAttribute(RESIZING_ATTRIBUTE, 'true');
    const end = requestAnimationFrame(() => isDragged.current || setResizing(false));
    return () => {
      cancelAnimationFrame(end);
      frame.removeAttribute(RESIZING_ATTRIBUTE);
    };
  }, [resizing]);

  return (
    <Separator
      ref={handle}
      className={styles.handle}
      label={descriptor?.resizeLabel}
      aria-hidden={descriptor === null || undefined}
      data-state={state}
      data-mode={mode}
      data-resizing={resizing || undefined}
      column="right"
      width={width}
      minWidth={WORKSPACE_SIDE_PANEL_MIN_WIDTH}
      maxWidth={maxWidth}
      disabled={disabled}
      widthFrom={() => {
        const right = frameOf(handle.current)?.getBoundingClientRect().right ?? 0;
        return (clientX) => right - clientX;
      }}
      onResize={choose}
      onReset={() => choose(WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH)}
      onResizingChange={(isDragging) => {
        isDragged.current = isDragging;
        setResizing(isDragging);
      }}
    />
  );
}

const frameOf = (handle: Element | null) => handle?.closest<HTMLElement>('[data-workspace-panel-layout]') ?? null;
