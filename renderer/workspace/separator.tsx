import { type ComponentProps, type KeyboardEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { classNames } from '../ui/class-names.ts';
import styles from './separator.module.css';

const KEYBOARD_RESIZE_STEP = 16;
const LARGE_KEYBOARD_RESIZE_STEP = 64;

interface Range {
  readonly width: number;
  readonly minWidth: number;
  readonly maxWidth: number;
  /** The side on which the column stands that the separator resizes. */
  readonly column: 'left' | 'right';
}

/** The width that a key asks for; nothing for keys without a meaning here. */
function widthFromKey({ key, shiftKey }: KeyboardEvent, { width, minWidth, maxWidth, column }: Range): number | undefined {
  const step = (shiftKey ? LARGE_KEYBOARD_RESIZE_STEP : KEYBOARD_RESIZE_STEP) * (column === 'left' ? 1 : -1);
  switch (key) {
    case 'ArrowLeft':
      return width - step;
    case 'ArrowRight':
      return width + step;
    case 'Home':
      return minWidth;
    case 'End':
      return Number.isFinite(maxWidth) ? maxWidth : undefined;
  }
}

export interface SeparatorProps extends Range, Omit<ComponentProps<'div'>, 'onResize'> {
  label: string | undefined;
  disabled?: boolean;
  /** Begins a drag, and answers which width each position of the pointer means. */
  widthFrom(clientX: number): (clientX: number) => number;
  onResize(width: number): void;
  /** The user wants the first width back. */
  onReset(): void;
  /** A drag begins or ends. */
  onResizingChange(resizing: boolean): void;
}

/** Stands between two columns and resizes one of them, by pointer or by keys. */
export function Separator({
  label,
  disabled = false,
  width,
  minWidth,
  maxWidth,
  column,
  widthFrom,
  onResize,
  onReset,
  onResizingChange,
  className,
  ...attributes
}: SeparatorProps) {
  const drag = useRef<{ pointerId: number; widthAt: (clientX: number) => number }>(undefined);

  const end = () => {
    if (!drag.current) return;
    drag.current = undefined;
    onResizingChange(false);
  };
  const latestEnd = useRef(end);
  useLayoutEffect(() => {
    latestEnd.current = end;
    if (disabled) end();
  });
  useLayoutEffect(() => () => latestEnd.current(), []);

  const press = (event: PointerEvent<HTMLElement>) => {
    if (disabled || event.button !== 0 || drag.current) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { pointerId: event.pointerId, widthAt: widthFrom(event.clientX) };
    onResizingChange(true);
    const wanted = drag.current.widthAt(event.clientX);
    // A press without a move changes nothing. In a small window, it would otherwise replace the larger width that the user once chose.
    if (wanted !== width) onResize(wanted);
  };
  const move = ({ pointerId, buttons, clientX }: PointerEvent) => {
    if (pointerId !== drag.current?.pointerId) return;
    // The button may have been released outside the window, without an event.
    if (buttons === 0) end();
    else onResize(drag.current.widthAt(clientX));
  };
  const release = ({ pointerId }: PointerEvent) => {
    if (pointerId === drag.current?.pointerId) end();
  };
  const pressKey = (event: KeyboardEvent) => {
    const wanted = disabled ? undefined : widthFromKey(event, { width, minWidth, maxWidth, column });
    if (wanted === undefined) return;
    event.preventDefault();
    onResize(wanted);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      role="separator"
      className={classNames(styles.separator, className)}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuemin={minWidth}
      aria-valuemax={Number.isFinite(maxWidth) ? maxWidth : undefined}
      aria-valuenow={width}
      aria-disabled={disabled || undefined}
      tabIndex={disabled ? undefined : 0}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
      onLostPointerCapture={release}
      onKeyDown={pressKey}
      onDoubleClick={disabled ? undefined : onReset}
      {...attributes}
    />
  );
}
