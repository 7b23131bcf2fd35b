import type { ComponentProps } from 'react';
import { classNames } from '../ui/class-names.ts';
import { useDrawsGlass } from './draws-glass.ts';
import styles from './liquid-glass-container.module.css';
import { MacLiquidGlassContainer, type MacLiquidGlassContainerProps } from './mac-liquid-glass-container.tsx';

/** Makes surfaces of glass that belong together one piece, where glass is drawn. */
export const LiquidGlassContainer = ({ spacing, optics, ...shared }: MacLiquidGlassContainerProps) =>
  useDrawsGlass() ? <MacLiquidGlassContainer {...shared} spacing={spacing} optics={optics} /> : <PlainContainer {...shared} />;

const PlainContainer = ({ className, ...attributes }: ComponentProps<'div'>) => (
  <div {...attributes} className={classNames(styles.container, className)} />
);
