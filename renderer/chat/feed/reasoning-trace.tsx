/*
 * Shows a working line until the answer begins: moving dots, a label and, after a few seconds, a
 * clock. The label names the latest tool step, or says that the assistant is thinking.
 * ReasoningTrace creates one ref and gives it to both parts: TraceElapsed attaches it to the
 * clock, and TraceLabel uses it to slide the clock when a new label has another width.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { durationMs, easingCss, timing } from '../../../common/motion.ts';
import { WorkingDots } from '../../ui/controls/working-dots.tsx';
import { formatDurationCompact } from '../../ui/dates.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { humanizeToolName, type TraceStep } from '../messages/trace.ts';
import styles from './reasoning-trace.module.css';

/** Short steps need no clock. */
const SHOW_ELAPSED_AFTER_SECONDS = 3;

export interface ReasoningTraceProps {
  steps?: readonly TraceStep[] | undefined;
  /** In milliseconds. Without it, the time runs from now on. */
  startedAt?: number | undefined;
}

/** What the assistant is doing until its answer begins. */
export function ReasoningTrace({ steps = [], startedAt }: ReasoningTraceProps) {
  const { t } = useTranslation();
  const time = useRef<HTMLSpanElement>(null);
  const tool = steps.findLast((step) => step.kind === 'tool');
  // The first of these that is not empty is used: the title, the readable form of the name, a
  // general word. Without a tool step the result is undefined, and the label falls back to
  // thinking.
  const toolName = tool && (tool.title?.trim() || humanizeToolName(tool.name) || t('chat.trace.tool.fallbackName'));
  return (
    <div className={styles.trace}>
      <WorkingDots />
      <TraceLabel label={toolName ?? t('chat.trace.thinking')} timeRef={time} />
      <TraceElapsed startedAt={startedAt} timeRef={time} />
    </div>
  );
}

interface TimeRef {
  timeRef: RefObject<HTMLElement | null>;
}

/** One text goes while the next comes, and the time behind them slides to its new place. */
export function TraceLabel({ label, timeRef }: TimeRef & { label: string }) {
  const slot = useRef<HTMLSpanElement>(null);
  const outgoing = useRef<HTMLSpanElement>(null);
  const width = useRef<number>(undefined);
  const slide = useRef<Animation>(undefined);
  const [texts, setTexts] = useState<{ readonly current: string; readonly last?: string }>({ current: label });
  // Setting state during render puts the old and the new text into the same paint. The condition
  // stops it from looping. If a label changes again during the swap, the text that was current
  // becomes the outgoing one and replaces the earlier.
  if (texts.current !== label) setTexts({ current: label, last: texts.current });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each label has a width of its own
  useLayoutEffect(() => {
    // Measured before the paint, so that the slide can start from the old place without a visible
    // jump.
    const next = slot.current?.offsetWidth ?? 0;
    const last = width.current;
    width.current = next;
    // The first draw has no earlier width and nothing that goes, so it only records its own.
    if (last === undefined || !outgoing.current) return;
    outgoing.current.style.width = `${last}px`;
    // From 120 px to 80 px the distance is 40: the clock already stands at its new place, starts
    // 40 px back towards the old one and slides to zero.
    if (timeRef.current && last !== next && !prefersReducedMotion()) slide.current = slideFrom(timeRef.current, last - next, slide.current);
  }, [label, timeRef]);

  // The label can change its width without a new text, for instance when a font loads. Keeping the
  // width current lets the next slide start from the true one.
  useEffect(() => {
    const element = slot.current;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      width.current = element.offsetWidth;
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      slide.current?.cancel();
    };
  }, []);

  // The end of the animation removes the outgoing text only if it is still the one that animated,
  // so a late event cannot take away a newer one.
  return (
    <span ref={slot} className={styles.label}>
      <span role="status">
        <span key={texts.current} className={styles.current}>
          {texts.current}
        </span>
      </span>
      {texts.last !== undefined && (
        <span
          key={`outgoing ${texts.last}`}
          ref={outgoing}
          className={styles.outgoing}
          data-outgoing
          aria-hidden
          onAnimationEnd={() => setTexts(({ current, last }) => (last === texts.last ? { current } : { current, last }))}
        >
          {texts.last}
        </span>
      )}
    </span>
  );
}

/** Moves an element from where it was, or from where a running slide had it, to its place. */
function slideFrom(element: HTMLElement, distance: number, running: Animation | undefined): Animation | undefined {
  if (!element.animate) return undefined;
  const { left } = element.getBoundingClientRect();
  // The order matters: the place is read with the running slide, the slide is cancelled, and the
  // place is read again. If that gives 130 and then 100, 30 px were still to go, and the new slide
  // starts from there.
  running?.cancel();
  const inFlight = left - element.getBoundingClientRect().left;
  // In right-to-left text the clock lies to the left of the label, so a wider old label means a
  // start further left.
  const direction = getComputedStyle(element).direction === 'rtl' ? -1 : 1;
  const from = distance * direction + inFlight;
  return element.animate([{ transform: `translateX(${from}px)` }, { transform: 'none' }], {
    duration: durationMs('chatStatusSwap'),
    easing: easingCss(timing('chatStatusSwap').easing),
  });
}

export function TraceElapsed({ startedAt, timeRef }: TimeRef & { startedAt: number | undefined }) {
  // Kept from the first render on, so that the count does not start over with each new step.
  const [mountedAt] = useState(Date.now);
  const seconds = useSecondsSince(startedAt ?? mountedAt);
  // While nothing is drawn the ref is null, and TraceLabel then has no clock to slide.
  if (seconds < SHOW_ELAPSED_AFTER_SECONDS) return null;
  return (
    <span ref={timeRef} className={styles.elapsed}>
      {formatDurationCompact(seconds)}
    </span>
  );
}

/** Whole seconds, each at its moment, however late the last one was drawn. */
function useSecondsSince(origin: number): number {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const tick = () => {
      // An origin in the future counts as zero and not as negative seconds.
      const elapsed = Math.max(0, Date.now() - origin);
      const value = Math.floor(elapsed / 1000);
      setSeconds(value);
      // The delay is worked out from the clock each time, so lateness does not add up. At 3400 ms
      // the next tick comes after 600 ms; at 200 ms it comes after 2800 ms, since nothing is shown
      // before the third second.
      timer = setTimeout(tick, Math.max(SHOW_ELAPSED_AFTER_SECONDS, value + 1) * 1000 - elapsed);
    };
    tick();
    return () => clearTimeout(timer);
  }, [origin]);
  return seconds;
}
