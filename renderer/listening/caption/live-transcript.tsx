import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { AnimatedWaveform } from '../../ui/transitions/animated-waveform.tsx';
import { LIVE_CAPTION_LINGER_MS, useLingeringLiveCaption } from './lingering-caption.ts';
import styles from './live-transcript.module.css';

export interface ListeningLiveTranscriptProps {
  text: string;
  lingerMs?: number;
  /** Its change ends the lingering of the last words. */
  releaseKey?: unknown;
  /** What is said while no words are heard. Without it, the caption then goes. */
  idleLabel?: string;
  captureOff?: boolean;
}

/** The words that are being spoken, on one line. */
export function ListeningLiveTranscript({
  text,
  lingerMs = LIVE_CAPTION_LINGER_MS,
  releaseKey,
  idleLabel,
  captureOff = false,
}: ListeningLiveTranscriptProps) {
  const caption = useLingeringLiveCaption(text.trimStart(), lingerMs, releaseKey);
  const { ref, overflowing } = useClipOverflow(caption.text);
  const persistent = idleLabel !== undefined;
  const showsWords = caption.visible && caption.text !== '';
  if (!persistent && !caption.text) return null;
  const resting = captureOff ? 'off' : 'idle';
  return (
    <div
      role="status"
      aria-hidden={!(persistent || showsWords) || undefined}
      className={styles.caption}
      data-transcript-row="partial"
      data-state={caption.speaking ? 'speaking' : showsWords ? 'settling' : resting}
      data-persistent={persistent}
      data-visible={persistent || showsWords}
    >
      <AnimatedWaveform className={styles.waveform} />
      <div ref={ref} dir="auto" className={styles.words} data-overflowing={overflowing} aria-hidden={!showsWords || undefined}>
        {caption.text}
      </div>
      {persistent && (
        <span className={styles.idle} aria-hidden={showsWords || undefined}>
          {idleLabel}
        </span>
      )}
    </div>
  );
}

const OVERFLOW_TOLERANCE_PX = 1;

/** Keeps the end of the text in view, and tells whether its beginning is hidden. */
function useClipOverflow(text: string) {
  const ref = useRef<HTMLDivElement>(null);
  const [overflowing, setOverflowing] = useState(false);
  const measure = useCallback(() => {
    const clip = ref.current;
    if (!clip) return;
    const hidden = clip.scrollWidth - clip.clientWidth;
    // From right to left, the end of the line is at the left.
    clip.scrollLeft = clip.matches(':dir(rtl)') ? -hidden : hidden;
    setOverflowing(hidden > OVERFLOW_TOLERANCE_PX);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words have another width.
  useLayoutEffect(measure, [text]);
  const isDrawn = text !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: without words there may be no element.
  useEffect(() => {
    if (!ref.current || !globalThis.ResizeObserver) return;
    const observer = new ResizeObserver(measure);
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [isDrawn]);
  return { ref, overflowing };
}
