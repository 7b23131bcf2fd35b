import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { classNames } from '../class-names.ts';
import styles from './cross-fade.module.css';
import { useLayerChange } from './layer-change.ts';

export interface CrossFadeProps {
  /** Names what is shown, such as "loading" or "ready". A change of it fades. */
  phaseKey: string;
  children: ReactNode;
  className?: string;
}

/** Trades the content of one place: the old fades out while the new fades in. */
export function CrossFade({ phaseKey, children, className }: CrossFadeProps) {
  const { leaving, state, onTransitionEnd } = useLayerChange(phaseKey, { direction: 'fade', motion: 'contentSwap', property: 'opacity' });
  const contents = useRef(new Map<string, ReactNode>());

  useLayoutEffect(() => {
    contents.current.set(phaseKey, children);
    for (const key of contents.current.keys()) if (key !== phaseKey && key !== leaving) contents.current.delete(key);
  });

  return (
    <div className={classNames(styles.crossFade, className)}>
      {leaving !== undefined && (
        <div key={leaving} aria-hidden data-role="leave" data-state={state} onTransitionEnd={onTransitionEnd}>
          {contents.current.get(leaving)}
        </div>
      )}
      <div key={phaseKey} data-role="enter" data-state={state}>
        {children}
      </div>
    </div>
  );
}
