import { type ComponentProps, type CSSProperties, useImperativeHandle, useRef } from 'react';
import { classNames } from '../ui/class-names.ts';
import styles from './fallback-liquid-glass.module.css';
import { useLiquidGlassPress } from './use-liquid-glass-press.ts';

export interface FallbackLiquidGlassProps extends ComponentProps<'div'> {
  /** The name of a radius token, such as "xl". Without it, the surface is a capsule. */
  radius?: string | undefined;
  /** Presses of what lies on it show in the glass. */
  interactive?: boolean;
  /** Of the box around the children. */
  contentClassName?: string | undefined;
}

/** Glass that the style sheet makes. */
export function FallbackLiquidGlass({
  radius = 'full',
  interactive = false,
  contentClassName,
  className,
  style,
  children,
  ref,
  ...attributes
}: FallbackLiquidGlassProps) {
  const element = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => element.current as HTMLDivElement, []);
  useLiquidGlassPress(element, interactive);
  return (
    <div
      data-surface
      {...attributes}
      ref={element}
      className={classNames(styles.glass, className)}
      style={{ '--liquid-glass-radius': `var(--zelu-radius-${radius})`, ...style } as CSSProperties}
      data-liquid-glass="true"
      data-glass-material="regular"
      data-interactive={interactive}
    >
      <span className={styles.artwork} aria-hidden>
        <span className={styles.highlight} data-glass-layer="Highlight" />
        <span className={styles.mask} data-glass-layer="ShapeMask">
          <span className={styles.ringShadow} data-glass-layer="RingShadow" />
        </span>
      </span>
      <div className={classNames(styles.content, contentClassName)}>{children}</div>
    </div>
  );
}
