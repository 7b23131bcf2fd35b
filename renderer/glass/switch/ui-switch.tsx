import { type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { classNames } from '../../ui/class-names.ts';
import { useGlassColorScheme } from '../../ui/color-scheme.ts';
import { type CaptionInk, measureInk } from './caption-plate.ts';
import { DrawnSwitch, type SwitchLook } from './drawn-switch.ts';
import { type CaptionSide, uiSwitchFrame } from './switch-layout.ts';
import type { SwitchColors } from './toggle-renderer.ts';
import styles from './ui-switch.module.css';

export interface UiSwitchProps {
  id?: string | undefined;
  label: string;
  checked: boolean;
  disabled?: boolean | undefined;
  /** The last change is still on its way. */
  saving?: boolean | undefined;
  /** The knob moves only when the owner has changed `checked`. */
  deferChange?: boolean | undefined;
  /** In pixels. */
  width?: number | undefined;
  height?: number | undefined;
  colors: SwitchColors;
  caption?: string | undefined;
  captionSide?: CaptionSide | undefined;
  /** The gap around the knob, in multiples of the usual one. */
  capsulePadding?: number | undefined;
  knobWidthRatio?: number | undefined;
  className?: string | undefined;
  onChange(checked: boolean): void;
}

/** The switch as glass: its knob rises under the pointer and becomes a lens. */
export function UiSwitch({
  id,
  label,
  checked,
  disabled = false,
  saving = false,
  deferChange = false,
  width = 40,
  height = 20,
  colors,
  caption = '',
  captionSide = 'leading',
  capsulePadding = 1,
  knobWidthRatio = 0.5,
  className,
  onChange,
}: UiSwitchProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const drawn = useRef<DrawnSwitch>(null);
  const scheme = useGlassColorScheme();
  const [captionElement, ink] = useCaptionInk(caption, scheme);
  const frame = useMemo(() => uiSwitchFrame(width, height, ink && { ...ink, side: captionSide }), [width, height, ink, captionSide]);
  const written = useMemo(() => ink && { text: caption, ink }, [caption, ink]);
  const look: SwitchLook = {
    checked,
    disabled,
    saving,
    deferChange,
    scheme,
    colors,
    frame,
    capsulePadding,
    knobWidthRatio,
    caption: written,
    onChange,
  };

  useLayoutEffect(() => {
    if (!canvas.current) return;
    drawn.current ??= new DrawnSwitch(canvas.current, look);
    drawn.current.show(look);
  });
  useLayoutEffect(
    () => () => {
      drawn.current?.dispose();
      drawn.current = null;
    },
    [],
  );

  const isLocked = disabled || saving;
  const press = ({ button, pointerId, clientX, currentTarget }: PointerEvent<HTMLElement>) => {
    if (button === 0 && drawn.current?.press(pointerId, clientX)) currentTarget.setPointerCapture(pointerId);
  };
  const { x, y, ...size } = frame.canvas;
  return (
    <span className={classNames(styles.switch, className)} style={{ width: frame.rootWidth, height }}>
      {caption && (
        <span ref={captionElement} className={styles.caption} aria-hidden>
          {caption}
        </span>
      )}
      <canvas ref={canvas} className={styles.canvas} style={{ left: x, top: y, ...size }} />
      <button
        id={id}
        type="button"
        role="switch"
        aria-label={label}
        aria-checked={checked}
        aria-busy={saving || undefined}
        // It keeps the focus while a change is saved.
        aria-disabled={isLocked || undefined}
        tabIndex={isLocked ? -1 : undefined}
        className={styles.hit}
        style={{ left: frame.hitLeft, width, height }}
        onPointerDown={press}
        onPointerMove={({ pointerId, clientX }) => drawn.current?.drag(pointerId, clientX)}
        onPointerUp={({ pointerId }) => drawn.current?.release(pointerId)}
        onPointerCancel={() => drawn.current?.interrupt()}
        onBlur={() => drawn.current?.interrupt()}
        // Keys and screen readers click without a pointer.
        onClick={({ detail }) => detail === 0 && drawn.current?.turn()}
      />
    </span>
  );
}

/** Measures the caption anew when its size changes, as when its font has come, and when its colour does. */
function useCaptionInk(caption: string, scheme: string) {
  const element = useRef<HTMLSpanElement>(null);
  const [ink, setInk] = useState<CaptionInk>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the scheme changes the colour
  useLayoutEffect(() => {
    const written = element.current;
    if (!written) return;
    const measure = () => setInk(measureInk(written));
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(written);
    return () => observer.disconnect();
  }, [caption, scheme]);
  return [element, caption ? ink : undefined] as const;
}
