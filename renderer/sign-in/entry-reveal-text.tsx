import { useLayoutEffect, useMemo, useRef } from 'react';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';
import styles from './entry-reveal-text.module.css';

/** Seconds and pixels of the reveal. The starts spread over the same time, however long the sentence is. */
const REVEAL = { spread: 0.55, positionDuration: 0.45, presenceDuration: 0.55, rise: 12, softness: 6 };
const SAMPLES = 24;

/** The step response of a critically damped spring. */
export function settle(duration: number, t: number): number {
  if (t <= 0) return 0;
  const turn = ((2 * Math.PI) / duration) * t;
  return 1 - (1 + turn) * Math.exp(-turn);
}

/** When the spring is within a thousandth of its end. */
const settledAfter = (duration: number) => (duration * 9.24) / (2 * Math.PI);

const GLYPH_SECONDS = settledAfter(REVEAL.presenceDuration);

const GLYPH_KEYFRAMES: Keyframe[] = Array.from({ length: SAMPLES + 1 }, (_, index) => {
  const t = (index / SAMPLES) * GLYPH_SECONDS;
  const rest = 1 - settle(REVEAL.positionDuration, t);
  return {
    offset: index / SAMPLES,
    opacity: settle(REVEAL.presenceDuration, t),
    transform: `translate3d(0, ${rest * REVEAL.rise}px, 0)`,
    filter: `blur(${(rest * REVEAL.softness).toFixed(2)}px)`,
  };
});

interface Segment {
  readonly key: number;
  readonly glyphs: readonly { readonly key: number; readonly text: string }[];
  readonly text: string;
  readonly isSpace: boolean;
}

function segment(text: string): Segment[] {
  const graphemes = new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return [...new Intl.Segmenter(undefined, { granularity: 'word' }).segment(text)].map((word) => ({
    key: word.index,
    text: word.segment,
    isSpace: word.segment.trim() === '',
    glyphs: [...graphemes.segment(word.segment)].map((glyph) => ({ key: glyph.index, text: glyph.segment })),
  }));
}

/** Set once a reveal has played to its end; later the sentence just stands there. */
let playedThisWindow = false;

function reveal(glyphs: readonly HTMLElement[]): Animation[] {
  const isReduced = prefersReducedMotion();
  const gap = isReduced || glyphs.length < 2 ? 0 : REVEAL.spread / (glyphs.length - 1);
  return glyphs.map((glyph, index) =>
    glyph.animate(isReduced ? { opacity: [0, 1] } : GLYPH_KEYFRAMES, {
      duration: GLYPH_SECONDS * 1000,
      delay: index * gap * 1000,
      easing: 'linear',
      fill: 'backwards',
    }),
  );
}

/** A sentence that appears sign by sign, once per window. Assistive technology reads it as one plain text. */
export function EntryRevealText({ text }: { text: string }) {
  const container = useRef<HTMLSpanElement>(null);
  const segments = useMemo(() => segment(text), [text]);
  const hidden = playedThisWindow ? undefined : { opacity: 0 };

  // biome-ignore lint/correctness/useExhaustiveDependencies: new segments are new elements, which have to be revealed
  useLayoutEffect(() => {
    if (playedThisWindow) return undefined;
    const glyphs = [...(container.current?.querySelectorAll<HTMLElement>('[data-glyph]') ?? [])];
    const animations = typeof Element.prototype.animate === 'function' ? reveal(glyphs) : [];
    // From here on the animations hold the waiting signs hidden.
    for (const glyph of glyphs) glyph.style.opacity = '';
    const last = animations.at(-1);
    if (last) {
      last.onfinish = () => {
        playedThisWindow = true;
      };
    }
    return () => {
      for (const animation of animations) animation.cancel();
    };
  }, [segments]);

  return (
    <>
      <span className={styles.spoken}>{text}</span>
      <span ref={container} aria-hidden="true">
        {segments.map(({ key, text: word, isSpace, glyphs }) =>
          isSpace ? (
            word
          ) : (
            <span key={key} className={styles.word}>
              {glyphs.map((glyph) => (
                <span key={glyph.key} className={styles.glyph} data-glyph="" style={hidden}>
                  {glyph.text}
                </span>
              ))}
            </span>
          ),
        )}
      </span>
    </>
  );
}
