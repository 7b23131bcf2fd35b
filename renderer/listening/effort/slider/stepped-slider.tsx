import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { SliderEngine, type SliderEvents, type SliderParts } from './slider-engine.ts';
import styles from './stepped-slider.module.css';

export interface SteppedSliderProps extends SliderEvents {
  /** At least 2. */
  stepCount: number;
  /** The step in force, which the knob leaves while it is dragged. */
  selectedIndex: number;
  /** The value in words. */
  valueText: string;
  ariaLabel: string;
  /** With each change, the knob goes to the step in force again. */
  syncNonce?: number;
}

/** A slider whose knob rests on steps. At the last one it glows. */
export function SteppedSlider({ stepCount, selectedIndex, valueText, ariaLabel, syncNonce = 0, ...events }: SteppedSliderProps) {
  const count = Math.max(2, Math.trunc(stepCount) || 0);
  const root = useRef<HTMLDivElement>(null);
  const engine = useRef<SliderEngine>(undefined);
  const latest = useRef({ count, selectedIndex, events });
  useLayoutEffect(() => {
    latest.current = { count, selectedIndex, events };
  });

  useLayoutEffect(() => {
    if (!root.current) return;
    const { count, selectedIndex } = latest.current;
    const slider = new SliderEngine(partsOf(root.current), count, selectedIndex, {
      onPreviewIndex: (index) => latest.current.events.onPreviewIndex(index),
      onChange: (index) => latest.current.events.onChange(index),
    });
    engine.current = slider;
    return () => slider.dispose();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `syncNonce` alone is a reason too
  useEffect(() => engine.current?.follow(count, selectedIndex), [count, selectedIndex, syncNonce]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (engine.current?.pressKey(event.key)) event.preventDefault();
  };

  return (
    <div
      ref={root}
      className={styles.slider}
      role="slider"
      tabIndex={0}
      aria-label={ariaLabel}
      aria-valuemin={0}
      aria-valuemax={count - 1}
      aria-valuenow={selectedIndex}
      aria-valuetext={valueText}
      onPointerDown={({ nativeEvent }) => engine.current?.press(nativeEvent)}
      onKeyDown={onKeyDown}
    >
      <span className={styles.glow} data-part="glow" aria-hidden />
      <span className={styles.track} data-part="track" aria-hidden />
      <span className={styles.fill} data-part="fill" aria-hidden>
        <span className={styles.gradient} data-part="gradient" />
      </span>
      <span className={styles.markers} data-part="markers" aria-hidden>
        {Array.from({ length: count }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: steps have no other name
          <i key={index} />
        ))}
      </span>
      <span className={styles.halo} data-part="halo" aria-hidden />
      <span className={styles.thumb} data-part="thumb" aria-hidden />
      <span className={styles.effects} data-part="effects" aria-hidden />
    </div>
  );
}

function partsOf(root: HTMLElement): SliderParts {
  const part = (name: string) => {
    const found = root.querySelector<HTMLElement>(`[data-part="${name}"]`);
    if (!found) throw new Error(`The slider has no ${name}`);
    return found;
  };
  return {
    root,
    track: part('track'),
    fill: part('fill'),
    gradient: part('gradient'),
    markers: part('markers'),
    glow: part('glow'),
    halo: part('halo'),
    thumb: part('thumb'),
    effects: part('effects'),
  };
}
