import { useEffect, useRef } from 'react';
import { useLatest } from '../../use-latest.ts';
import { useWindowAttention } from '../notices/window-attention.ts';
import { useScreenActive } from './screen-stack.tsx';

/**
 * Tells once of each content that the user really sees: on the screen in front, painted, in a window that they look at.
 * A page that was drawn behind their back is told of when they return. Without content there is nothing to see yet.
 */
export function useShown<T extends object>(content: T | undefined, onShown: (content: T) => void): void {
  const isActive = useScreenActive();
  const { focused, hidden } = useWindowAttention();
  const latest = useLatest(onShown);
  const told = useRef<T>(undefined);
  const isSeen = isActive && focused && !hidden;
  useEffect(() => {
    if (!content || !isSeen || told.current === content) return;
    const frame = requestAnimationFrame(() => {
      told.current = content;
      latest.current(content);
    });
    return () => cancelAnimationFrame(frame);
  }, [content, isSeen, latest]);
}
