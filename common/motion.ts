/**
 * The one source of animation timing: every animation, of pages and of windows, is a named case
 * with a duration and an easing. The style sheets read the same table through `motionCssVars`.
 */

export type EasingKind = 'standard' | 'state' | 'spring' | 'cardHover';
export type Easing = (progress: number) => number;

export interface MotionTiming {
  readonly durationMs: number;
  readonly easing: EasingKind;
}

const standard = (durationMs: number): MotionTiming => ({ durationMs, easing: 'standard' });
const state = (durationMs: number): MotionTiming => ({ durationMs, easing: 'state' });
const spring = (durationMs: number): MotionTiming => ({ durationMs, easing: 'spring' });

const TIMINGS = {
  sidebar: spring(240),
  tabExit: standard(150),
  chatObject: standard(180),
  artifactPanel: spring(300),
  control: state(130),
  navHint: standard(110),
  nav: standard(230),
  contentSwap: standard(200),
  expand: spring(200),
  press: state(110),
  cardHover: { durationMs: 300, easing: 'cardHover' },
  tooltip: standard(110),
  deck: spring(240),
  shimmer: state(1400),
  progressGlow: state(3000),
  spin: state(900),
  waveform: standard(800),
  chatLoading: state(2800),
  chatStatusSwap: standard(360),
  splashLogo: standard(100),
  splashLeave: standard(220),
  floatingWindow: standard(300),
  listeningOverlay: spring(400),
  listeningIntro: spring(450),
  guideScrim: standard(480),
  guideDraw: standard(900),
  guideReveal: standard(320),
  guideNudge: state(3600),
  newFactDelay: state(400),
  newFactScroll: state(500),
  newFactStroke: standard(700),
  feedArrival: standard(600),
  skyTravel: standard(2400),
} satisfies Record<string, MotionTiming>;

export type MotionCase = keyof typeof TIMINGS;

export function timing(motion: MotionCase): MotionTiming {
  if (!Object.hasOwn(TIMINGS, motion)) throw new Error(`Unhandled motion case: ${motion}`);
  return TIMINGS[motion];
}

export const durationMs = (motion: MotionCase): number => timing(motion).durationMs;

const EASING_POINTS = {
  standard: [0.22, 0.61, 0.36, 1],
  state: [0.25, 0.1, 0.25, 1],
  cardHover: [0.2, 0.8, 0.2, 1],
} as const;

/** The easing of a CSS cubic Bézier curve. */
export function makeBezierEasing(x1: number, y1: number, x2: number, y2: number): Easing {
  if (x1 === y1 && x2 === y2) return (progress) => progress;
  const x = curve(x1, x2);
  const y = curve(y1, y2);
  return (progress) => {
    if (progress <= 0) return 0;
    if (progress >= 1) return 1;
    // Newton's method finds the curve's parameter at this x; eight steps are more than enough for any easing.
    let at = progress;
    for (let step = 0; step < 8; step++) {
      const slope = x.slope(at);
      if (slope === 0) break;
      at -= (x.value(at) - progress) / slope;
    }
    return y.value(at);
  };
}

/** One coordinate of a Bézier curve from 0 to 1 with two control values. */
function curve(c1: number, c2: number) {
  const a = 1 - 3 * c2 + 3 * c1;
  const b = 3 * c2 - 6 * c1;
  const c = 3 * c1;
  return {
    value: (t: number) => ((a * t + b) * t + c) * t,
    slope: (t: number) => (3 * a * t + 2 * b) * t + c,
  };
}

const SPRING_DAMPING_K = 7.5;

/** A critically damped spring. It would not quite arrive by itself, so its end is set. */
export function springProgress(t: number): number {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  return 1 - (1 + SPRING_DAMPING_K * t) * Math.exp(-SPRING_DAMPING_K * t);
}

const EASINGS: Readonly<Record<EasingKind, Easing>> = {
  standard: makeBezierEasing(...EASING_POINTS.standard),
  state: makeBezierEasing(...EASING_POINTS.state),
  spring: springProgress,
  cardHover: makeBezierEasing(...EASING_POINTS.cardHover),
};

export const easingFunction = (easing: EasingKind): Easing => EASINGS[easing];

/** Duration and easing of a case, for animations that code drives frame by frame. */
export function tween(motion: MotionCase): { readonly durationMs: number; readonly ease: Easing } {
  const { durationMs, easing } = timing(motion);
  return { durationMs, ease: easingFunction(easing) };
}

const SPRING_SAMPLES = 24;

/** The easing at 25 even steps, as native animations and the CSS function linear() take it. */
export function sampleProgress(progress: Easing): number[] {
  return Array.from({ length: SPRING_SAMPLES + 1 }, (_, index) => (index === SPRING_SAMPLES ? 1 : progress(index / SPRING_SAMPLES)));
}

export const easingSamples = (easing: EasingKind): number[] => sampleProgress(easingFunction(easing));

const bezierCss = (points: readonly number[]) => `cubic-bezier(${points.join(', ')})`;

export const springLinearCss = (): string =>
  `linear(${sampleProgress(springProgress)
    .map((value) => value.toFixed(5))
    .join(', ')})`;

const EASING_CSS: Readonly<Record<EasingKind, string>> = {
  standard: bezierCss(EASING_POINTS.standard),
  state: 'ease',
  spring: springLinearCss(),
  cardHover: bezierCss(EASING_POINTS.cardHover),
};

export const easingCss = (easing: EasingKind): string => EASING_CSS[easing];

/** The CSS form of a spring that overshoots the more, the nearer `bounce` is to 1. */
export function bouncySpringCss(bounce: number): string {
  const damping = 1 - bounce;
  const value = damping >= 1 ? settlingSpring(9.2) : swingingSpring(6.9 / damping, damping);
  const stops = Array.from({ length: 41 }, (_, index) => (index === 40 ? '1' : value(index / 40).toFixed(4)));
  return `linear(${stops.join(',')})`;
}

const settlingSpring =
  (omega: number): Easing =>
  (t) =>
    1 - Math.exp(-omega * t) * (1 + omega * t);

function swingingSpring(omega: number, damping: number): Easing {
  const swing = omega * Math.sqrt(1 - damping ** 2);
  const decay = damping * omega;
  return (t) => 1 - Math.exp(-decay * t) * (Math.cos(swing * t) + (decay / swing) * Math.sin(swing * t));
}

const cssName = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

/** The whole table as custom properties: `--motion-ease-…` and `--motion-…-duration`. */
export const motionCssVars: Readonly<Record<string, string>> = Object.fromEntries([
  ...Object.entries(EASING_CSS).map(([easing, css]) => [`--motion-ease-${cssName(easing)}`, css]),
  ...Object.entries(TIMINGS).map(([motion, { durationMs }]) => [`--motion-${cssName(motion)}-duration`, `${durationMs}ms`]),
]);
