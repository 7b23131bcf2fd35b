import type { CSSProperties } from 'react';
import { classNames } from '../class-names.ts';
import './spinner.css';

const DEFAULT_STROKE_WIDTH = 2;

export interface SpinnerProps {
  size?: number;
  strokeWidth?: number;
  className?: string;
  /** Says what is going on. Without it the spinner is mere decoration. */
  label?: string;
}

export function Spinner({ size = 16, strokeWidth, className, label }: SpinnerProps) {
  const style = {
    '--zelu-loading-size': `${size}px`,
    '--zelu-loading-weight': strokeWidth === undefined ? undefined : strokeWidth / DEFAULT_STROKE_WIDTH,
  } as CSSProperties;
  const meaning = label ? { role: 'status', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <span className={classNames('zelu-loading', className)} style={style} {...meaning}>
      <span className="zelu-loading-rotor">
        <span className="zelu-loading-layer" data-layer="soft">
          <span className="zelu-loading-arc" />
        </span>
        <span className="zelu-loading-layer" data-layer="sharp">
          <span className="zelu-loading-arc" />
          <span className="zelu-loading-head" />
        </span>
      </span>
    </span>
  );
}
