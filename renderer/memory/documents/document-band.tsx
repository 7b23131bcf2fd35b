import { useLayoutEffect, useRef } from 'react';
import { scrollParent } from '../../ui/scroll-parent.ts';
import styles from './document-band.module.css';
import type { DocumentTone } from './memory-document-page.tsx';

const LINES = Array.from({ length: 11 }, (_, index) => index);

/** The soft ground at the head of a document. It begins at the window's top, above the page, so the screen around it wears it. */
export function DocumentBand({ tone: { accent } }: { tone: DocumentTone }) {
  const band = useRef<SVGSVGElement>(null);
  useLayoutEffect(() => {
    const style = band.current?.closest<HTMLElement>('[data-screen-key]')?.style;
    const scroller = band.current && scrollParent(band.current);
    const follow = () => style?.setProperty('background-position-y', `${-(scroller?.scrollTop ?? 0)}px`);
    const shade = (share: number) => `color-mix(in srgb, ${accent} ${share}%, var(--zelu-background))`;
    const wash = `linear-gradient(${shade(15)}, ${shade(7)} 150px, var(--zelu-background) 232px) border-box no-repeat`;
    style?.setProperty('--zelu-screen-stack-background', `${wash}, var(--zelu-background)`);
    follow();
    scroller?.addEventListener('scroll', follow, { passive: true });
    return () => {
      scroller?.removeEventListener('scroll', follow);
      for (const name of ['--zelu-screen-stack-background', 'background-position-y']) style?.removeProperty(name);
    };
  }, [accent]);
  return (
    <svg ref={band} className={styles.strokes} viewBox="0 0 480 120" preserveAspectRatio="none" style={{ color: accent }} aria-hidden>
      {LINES.map((index) => (
        <path
          key={index}
          d={`M0 ${46 + index * 4}C140 ${30 + index * 7} 150 ${78 - index * 0.6} 250 ${74 - index * 0.4}S380 ${index * 9} 480 ${8 + index * 9}`}
        />
      ))}
    </svg>
  );
}
