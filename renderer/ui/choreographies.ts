import { bouncySpringCss } from '../../common/motion.ts';

/** Motion that takes more than one duration and easing. Times are in milliseconds unless they are springs. */

/** Springs by response in seconds and damping ratio. */
export interface Spring {
  readonly response: number;
  readonly damping: number;
}

const spring = (response: number, damping: number): Spring => ({ response, damping });

/** The routine dock. */
export const routineDockMotion = {
  /** Changes of the layout, and the first moments after the pointer came or went. */
  settle: spring(0.42, 0.8),
  /** Magnification under the moving pointer. */
  track: spring(0.26, 1),
  /** Icons that appear and leave. */
  presence: spring(0.36, 0.72),
  /** The leading icon when the dock's place on the page changes. */
  flight: spring(0.5, 0.9),
  /** Every other icon, after the one before it. */
  follow: spring(0.13, 0.72),
} as const;

/** The stretch of glass surfaces, by the size of the control, and the glow under a touch. */
export const glassFlexMotion = {
  macOS: { amplitude: 0.125, largeControlScale: 0.8, response: 0.3, damping: 0.65, trackingResponse: 0.2, trackingDamping: 0.72 },
  ultraSmall: { response: 0.4, damping: 0.375, trackingResponse: 0.262, trackingDamping: 0.625 },
  small: { response: 0.4, damping: 0.375, trackingResponse: 0.262, trackingDamping: 0.625 },
  large: { response: 0.36, damping: 0.6, trackingResponse: 0.314, trackingDamping: 0.625 },
  glowEntry: 0.1,
  glowTracking: 0.15,
  glowDissipation: 0.5,
} as const;

/** The two cards that ask whether two people are the same. */
export const peopleMergeMotion = {
  easing: {
    spring: bouncySpringCss(0),
    snap: bouncySpringCss(0.12),
    settle: bouncySpringCss(0.2),
    out: 'cubic-bezier(0.22, 1, 0.36, 1)',
    exit: 'cubic-bezier(0.4, 0, 1, 1)',
    sweep: 'cubic-bezier(0.4, 0, 0.2, 1)',
  },
  /** They are: the cards are drawn together, and one remains. */
  same: {
    pull: 280,
    underAt: 80,
    under: 180,
    squeeze: 60,
    settle: 240,
    settleScale: 0.975,
    faceAt: 280,
    face: 240,
    faceScale: 1.06,
    checkInAt: 280,
    checkIn: 260,
    sheenAt: 320,
    sheen: 480,
    handOff: 500,
  },
  /** They are not: each card slides and turns away. */
  different: { deal: 180, dealStagger: 15, dealPx: 70, dealDropPx: 6, dealTurnDeg: 14, handOff: 120 },
  /** The next pair rises into place. */
  next: {
    exit: 140,
    exitBlurPx: 4,
    enter: 400,
    enterPx: 14,
    enterScale: 0.96,
    enterBlurPx: 6,
    enterStagger: 35,
    enterAfterMerge: 0,
    answerableAfter: 200,
    resize: 360,
    reducedLock: 300,
  },
} as const;
