import type { ComponentProps } from 'react';
import { classNames } from '../ui/class-names.ts';
import styles from './liquid-glass-container.module.css';

/** Holds surfaces of glass that belong together. */
export const LiquidGlassContainer = ({ className, ...attributes }: ComponentProps<'div'>) => (
  <div {...attributes} className={classNames(styles.container, className)} />
);
