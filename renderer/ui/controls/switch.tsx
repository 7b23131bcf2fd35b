import type { CSSProperties } from 'react';
import { classNames } from '../class-names.ts';
import styles from './switch.module.css';

const WIDTH = 40;
const HEIGHT = 20;

export interface SwitchProps {
  /** Keeps the focus on a switch that moves to another list. */
  id?: string;
  label: string;
  checked: boolean;
  disabled?: boolean;
  /** The last change is still on its way. */
  saving?: boolean;
  /** In pixels. */
  width?: number;
  height?: number;
  /** Of the track while it is off. */
  trackColor?: string;
  /** How much of the track the knob takes. */
  knobWidthRatio?: number;
  className?: string;
  /** Asks for the other state. The switch moves when its owner says so. */
  onChange(checked: boolean): void;
}

export function Switch({
  id,
  label,
  checked,
  disabled = false,
  saving = false,
  width = WIDTH,
  height = HEIGHT,
  trackColor,
  knobWidthRatio,
  className,
  onChange,
}: SwitchProps) {
  const look = {
    '--switch-scale-x': width === WIDTH ? undefined : width / WIDTH,
    '--switch-scale-y': height === HEIGHT ? undefined : height / HEIGHT,
    '--switch-track': trackColor,
    '--switch-knob-ratio': knobWidthRatio,
  } as CSSProperties;
  return (
    <button
      id={id}
      type="button"
      role="switch"
      aria-label={label}
      aria-checked={checked}
      aria-busy={saving || undefined}
      data-checked={checked}
      disabled={disabled || saving}
      className={classNames(styles.switch, className)}
      style={look}
      onClick={() => onChange(!checked)}
    >
      <span className={styles.thumb} />
    </button>
  );
}
