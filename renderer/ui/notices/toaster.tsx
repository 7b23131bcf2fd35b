import { type FocusEvent, type KeyboardEvent, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { useStore } from '../../store.ts';
import { classNames } from '../class-names.ts';
import { type RenderedToast, useRenderedToasts } from './rendered-toasts.ts';
import { MAX_VISIBLE_TOASTS, ToastItem, type ToastSize } from './toast-item.tsx';
import { toastQueue } from './toast-queue.ts';
import styles from './toaster.module.css';
import { useWindowAttention } from './window-attention.ts';

/** The step from one notice of the stack to the next, in pixels. */
const TOAST_GAP = 10;
const UNMEASURED_HEIGHT = 60;

export interface ZeluToasterProps {
  /** For a window that is shown without the focus: its notices go in their time nevertheless. */
  countsWithoutFocus?: boolean;
  /** Places the notices somewhere else than at the top of the window. */
  className?: string | undefined;
  /** For a window that takes the mouse only where something is: how high the notices stand, 0 without any. */
  onHeightChange?: (height: number) => void;
}

/** Shows the notices of this window. */
export function ZeluToaster({ countsWithoutFocus = false, ...region }: ZeluToasterProps) {
  const { rendered, dropLeaver } = useRenderedToasts(useStore(toastQueue));
  if (rendered.length === 0) return null;
  // At the end of the body, where an open dialog doesn't hide it from screen readers.
  return createPortal(
    <ToastRegion rendered={rendered} onLeft={dropLeaver} countsWithoutFocus={countsWithoutFocus} {...region} />,
    document.body,
  );
}

interface ToastRegionProps extends ZeluToasterProps {
  rendered: readonly RenderedToast[];
  onLeft: (key: string) => void;
  countsWithoutFocus: boolean;
}

function ToastRegion({ rendered, onLeft, countsWithoutFocus, className, onHeightChange }: ToastRegionProps) {
  const { t } = useTranslation();
  const [hovered, setHovered] = useState(false);
  const [focused, setFocused] = useState(false);
  const [collapsed, setCollapsed] = useState(false);
  const expanded = (hovered || focused) && !collapsed;
  usePausedCountdowns(hovered || focused, countsWithoutFocus);

  // When a notice vanishes under the pointer or with the focus, the browser sends no event that either has left the stack.
  const region = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the stack may take one away
  useEffect(() => {
    if (!region.current?.matches(':hover')) setHovered(false);
    if (!region.current?.contains(document.activeElement)) setFocused(false);
  }, [rendered]);

  const { sizes, changeSize, removeSize } = useSizes();
  const front = rendered.reduce((one, other) => (other.stackIndex < one.stackIndex ? other : one));
  const frontSize = sizes.get(front.toast.key);
  const heightOf = ({ toast }: RenderedToast) => sizes.get(toast.key)?.height ?? frontSize?.height ?? UNMEASURED_HEIGHT;
  const offsetOf = ({ stackIndex }: RenderedToast) =>
    expanded
      ? rendered
          .filter((entry) => entry.open && entry.stackIndex < stackIndex)
          .reduce((offset, entry) => offset + heightOf(entry) + TOAST_GAP, 0)
      : stackIndex * TOAST_GAP;
  const lowerEdgeOf = (entry: RenderedToast) => offsetOf(entry) + heightOf(expanded ? entry : front);
  const height = Math.max(...rendered.filter(({ stackIndex }) => stackIndex < MAX_VISIBLE_TOASTS).map(lowerEdgeOf));
  useLayoutEffect(() => onHeightChange?.(height), [height, onHeightChange]);
  useLayoutEffect(() => () => onHeightChange?.(0), [onHeightChange]);

  /** The pointer and the focus spread a stack out that Escape has closed. */
  const engage = (set: (value: boolean) => void, value: boolean) => {
    set(value);
    setCollapsed(false);
  };
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) engage(setFocused, false);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    setCollapsed(true);
  };
  return (
    <section
      ref={region}
      className={classNames(styles.region, className)}
      aria-label={t('toast.regionLabel')}
      data-expanded={expanded || undefined}
      onPointerEnter={() => engage(setHovered, true)}
      onPointerLeave={() => engage(setHovered, false)}
      onFocus={() => engage(setFocused, true)}
      onBlur={onBlur}
      onKeyDown={onKeyDown}
    >
      {rendered.map((entry) => (
        <ToastItem
          key={entry.toast.key}
          {...entry}
          stackDepth={rendered.length}
          expanded={expanded}
          offset={offsetOf(entry)}
          frontSize={frontSize}
          onSizeChange={changeSize}
          onSizeRemove={removeSize}
          onLeft={onLeft}
        />
      ))}
    </section>
  );
}

/** Stops the notices' time while the user reads them or is in another window. */
function usePausedCountdowns(engaged: boolean, countsWithoutFocus: boolean): void {
  const { focused, hidden } = useWindowAttention();
  const paused = engaged || hidden || !(focused || countsWithoutFocus);
  useEffect(() => {
    if (!paused) return;
    toastQueue.pauseAll();
    return () => toastQueue.resumeAll();
  }, [paused]);
}

function useSizes() {
  const [sizes, setSizes] = useState<ReadonlyMap<string, ToastSize>>(new Map());
  const changeSize = useCallback((key: string, size: ToastSize) => {
    setSizes((last) => {
      const known = last.get(key);
      return known?.height === size.height && known.width === size.width ? last : new Map(last).set(key, size);
    });
  }, []);
  const removeSize = useCallback((key: string) => {
    setSizes((last) => {
      if (!last.has(key)) return last;
      const rest = new Map(last);
      rest.delete(key);
      return rest;
    });
  }, []);
  return { sizes, changeSize, removeSize };
}
