import { useEffect, useState } from 'react';
import { isEqual } from '../../common/equal.ts';
import type { FloatingWindowPart } from '../../common/pill.ts';
import { floatingWindowRectOf } from './geometry.ts';

/** What stands in front of the page, at the end of the body. */
const LAYERS = '[role="menu"], [role="dialog"], .zelu-tooltip-content';

/** The places of open menus, dialogs and hints, for the window's region. Outside the region, nothing of them could be seen. */
export function useLayerParts(): readonly FloatingWindowPart[] {
  const [parts, setParts] = useState<readonly FloatingWindowPart[]>([]);
  useEffect(() => {
    let frame = 0;
    const measure = () => {
      const found = [...document.querySelectorAll<HTMLElement>(LAYERS)].map(partOf).filter(({ width, height }) => width > 0 && height > 0);
      setParts((last) => (isEqual(found, last) ? last : found));
    };
    // A menu gets its place only after it has been added.
    const measureSoon = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(measure);
    };
    const additions = new MutationObserver(measureSoon);
    additions.observe(document.body, { childList: true });
    const stop = new AbortController();
    for (const end of ['animationend', 'transitionend']) window.addEventListener(end, measureSoon, { signal: stop.signal });
    return () => {
      cancelAnimationFrame(frame);
      additions.disconnect();
      stop.abort();
    };
  }, []);
  return parts;
}

const partOf = (layer: HTMLElement): FloatingWindowPart => ({
  ...floatingWindowRectOf(layer),
  cornerRadius: Number.parseFloat(getComputedStyle(layer).borderTopLeftRadius) || 0,
});
