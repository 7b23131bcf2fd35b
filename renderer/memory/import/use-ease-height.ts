import { useEffect, useLayoutEffect, useRef } from 'react';
import { durationMs } from '../../../common/motion.ts';

const GRACE_MS = 100;

/** Lets a card grow and shrink smoothly when its layout gets another key. Without a key it stays as it is. */
export function useEaseHeight(card: HTMLElement | null, key: string | undefined): void {
  const lastHeight = useRef<number>(undefined);
  const endEase = useRef<() => void>(undefined);

  useEffect(() => {
    if (!card) return;
    const observer = new ResizeObserver(() => {
      if (!endEase.current) lastHeight.current = heightOf(card);
    });
    observer.observe(card);
    return () => {
      observer.disconnect();
      lastHeight.current = undefined;
    };
  }, [card]);

  useLayoutEffect(() => {
    if (!card || key === undefined) return;
    const from = endEase.current ? heightOf(card) : lastHeight.current;
    endEase.current?.();
    const to = heightOf(card);
    lastHeight.current = to;
    if (from === undefined || Math.abs(to - from) < 1) return;
    endEase.current = ease(card, from, to, () => {
      endEase.current = undefined;
    });
  }, [card, key]);

  useLayoutEffect(() => (card ? () => endEase.current?.() : undefined), [card]);
}

/** As it is laid out: the card may be drawn smaller while it appears. */
const heightOf = (card: HTMLElement): number => card.offsetHeight;

const EVENTS = ['transitionrun', 'transitionend', 'transitioncancel'] as const;

/** Answers how to end it at once. */
function ease(card: HTMLElement, from: number, to: number, onEnd: () => void): () => void {
  let isRunning = false;
  const follow = ({ type, target, propertyName }: TransitionEvent) => {
    if (target !== card || propertyName !== 'height') return;
    if (type === 'transitionrun') isRunning = true;
    // Before that, it is the end of the last one that is told.
    else if (isRunning) end();
  };
  const end = () => {
    clearTimeout(timer);
    for (const event of EVENTS) card.removeEventListener(event, follow);
    card.style.height = '';
    delete card.dataset.easing;
    onEnd();
  };
  for (const event of EVENTS) card.addEventListener(event, follow);
  // A transition that never begins has no end.
  const timer = setTimeout(end, durationMs('expand') + GRACE_MS);
  card.style.height = `${from}px`;
  card.dataset.easing = '';
  // The browser has to see where it starts.
  void card.offsetHeight;
  card.style.height = `${to}px`;
  return end;
}
