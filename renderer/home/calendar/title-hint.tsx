import { useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { BlockPlace } from './block-place.ts';
import styles from './feed-calendar.module.css';
import { HINT_INSET, placeCalendarHint } from './geometry.ts';

const HINT_MAX_WIDTH = 280;

interface TitleHintProps {
  title: string;
  place: BlockPlace;
  /** Where the block's menu is open. */
  panelSide: 'top' | 'bottom' | null;
}

/** The whole title of a block, which may be too small for it. */
export function TitleHint({ title, place: { anchor, card, hours }, panelSide }: TitleHintProps) {
  const hint = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<{ readonly left: number; readonly top: number }>();
  const maxWidth = Math.min(HINT_MAX_WIDTH, card.right - card.left - 2 * HINT_INSET);

  useLayoutEffect(() => {
    if (!hint.current) return;
    const { offsetWidth: width, offsetHeight: height } = hint.current;
    setPosition(placeCalendarHint({ block: anchor, size: { width, height }, card, hours, panelSide }));
  }, [anchor, card, hours, panelSide]);

  const style = { maxWidth, ...(position ?? { left: 0, top: 0, visibility: 'hidden' as const }) };
  return createPortal(
    <div ref={hint} className={styles.hint} aria-hidden style={style}>
      {title}
    </div>,
    document.body,
  );
}
