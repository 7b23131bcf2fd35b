import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '../class-names.ts';
import { scrollParent } from '../scroll-parent.ts';
import styles from './sticky-filter-bar.module.css';

/** Keeps a page's filters in sight at the top of its scrolling area. */
export function StickyFilterBar({ children, className }: { children: ReactNode; className?: string }) {
  const bar = useRef<HTMLDivElement>(null);
  const [stuck, setStuck] = useState(false);
  useLayoutEffect(() => (bar.current ? followStuck(bar.current, setStuck) : undefined), []);
  return (
    <div ref={bar} className={classNames(styles.bar, className)} data-sticky-filter="true" data-stuck={stuck || undefined}>
      {children}
    </div>
  );
}

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** Tells whether the bar is pinned while content passes below it. */
function followStuck(bar: HTMLElement, onChange: (stuck: boolean) => void): (() => void) | undefined {
  const area = scrollParent(bar);
  if (!area) return;
  const update = () => {
    const padding = pixels(getComputedStyle(area).paddingTop);
    // The bar sticks to the area's edge, not to its padding.
    bar.style.setProperty('--sticky-scroll-padding', `${padding}px`);
    const pinnedAt = area.getBoundingClientRect().top + area.clientTop + padding + pixels(getComputedStyle(bar).top);
    onChange(area.scrollTop > 0 && bar.getBoundingClientRect().top <= pinnedAt + 1);
  };
  update();
  area.addEventListener('scroll', update, { passive: true });
  const observer = new ResizeObserver(update);
  observer.observe(area);
  observer.observe(bar);
  return () => {
    area.removeEventListener('scroll', update);
    observer.disconnect();
    bar.style.removeProperty('--sticky-scroll-padding');
  };
}
