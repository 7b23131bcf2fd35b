import {
  KNOB_REST_WIDTH,
  REST_INSET,
  RUBBER_BOUND,
  RUBBER_STIFFNESS,
  SWITCH_HEIGHT,
  SWITCH_WIDTH,
  TOGGLE_PADDING,
} from '../material/constants.ts';

/** Where the parts of a drawn switch lie: within its track in points, and on the page in pixels. */

const clamp = (value: number, lower: number, upper: number): number => Math.min(upper, Math.max(lower, value));

export const DEFAULT_KNOB_WIDTH_RATIO = KNOB_REST_WIDTH / SWITCH_WIDTH;
const LEAST_KNOB_HEIGHT = 1;
const LEAST_UNIT = 1e-6;

export interface KnobLayout {
  readonly restWidth: number;
  readonly restHeight: number;
  /** The middle of the knob at both ends. */
  readonly endpointOff: number;
  readonly endpointOn: number;
}

/**
 * The knob for a gap around it, which `padding` gives in multiples of the usual one. On the page the gap is as wide at
 * the ends as above and below, though a point may be wider there than it is high.
 */
export function capsulePaddingLayout(padding: number, unitX: number, unitY: number, knobWidthRatio = DEFAULT_KNOB_WIDTH_RATIO): KnobLayout {
  const [pixelsX, pixelsY] = [Math.max(LEAST_UNIT, unitX), Math.max(LEAST_UNIT, unitY)];
  const ratio = Number.isFinite(knobWidthRatio) ? clamp(knobWidthRatio, 0.05, 0.95) : DEFAULT_KNOB_WIDTH_RATIO;
  const restWidth = SWITCH_WIDTH * ratio;
  const scale = Math.min(
    Number.isFinite(padding) ? Math.max(0, padding) : 1,
    (SWITCH_HEIGHT - LEAST_KNOB_HEIGHT) / (2 * REST_INSET),
    ((SWITCH_WIDTH - restWidth) * pixelsX) / (2 * REST_INSET * pixelsY),
  );
  const gapY = REST_INSET * scale;
  const gapX = (gapY * pixelsY) / pixelsX;
  return {
    restWidth,
    restHeight: SWITCH_HEIGHT - 2 * gapY,
    endpointOff: gapX + restWidth / 2,
    endpointOn: SWITCH_WIDTH - gapX - restWidth / 2,
  };
}

/** Follows a knob that is dragged past an end, ever more slowly. */
export function rubberBand(value: number, lower: number, upper: number): number {
  const bound = clamp(value, lower, upper);
  const excess = value - bound;
  return bound + Math.sign(excess) * RUBBER_BOUND * (1 - 1 / (1 + (RUBBER_STIFFNESS * Math.abs(excess)) / RUBBER_BOUND));
}

export type CaptionSide = 'leading' | 'trailing';

export interface CaptionBox {
  readonly width: number;
  readonly height: number;
  /** Between caption and track. */
  readonly gap: number;
  readonly side: CaptionSide;
}

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface SwitchFrame {
  /** Pixels of the page in a point. */
  readonly unitX: number;
  readonly unitY: number;
  /** Of track, gap and caption together. */
  readonly rootWidth: number;
  /** From there to the track. */
  readonly hitLeft: number;
  readonly canvas: Box;
  /** The corner of the track in the canvas. */
  readonly origin: { readonly x: number; readonly y: number };
  /** The caption in the canvas. */
  readonly content?: Box;
}

/** The canvas begins and ends on whole pixels, or all in it would look blurred. */
export function uiSwitchFrame(width: number, height: number, caption?: CaptionBox): SwitchFrame {
  const unitX = Math.max(0.05, width / SWITCH_WIDTH);
  const unitY = Math.max(0.05, height / SWITCH_HEIGHT);
  const [left, right] = [Math.ceil(TOGGLE_PADDING.left * unitX), Math.ceil(TOGGLE_PADDING.right * unitX)];
  const [top, bottom] = [Math.ceil(TOGGLE_PADDING.top * unitY), Math.ceil(TOGGLE_PADDING.bottom * unitY)];
  const beside = caption && caption.width > 0 ? caption.width + caption.gap : 0;
  const hitLeft = caption?.side === 'leading' ? beside : 0;
  const rootWidth = width + beside;
  return {
    unitX,
    unitY,
    rootWidth,
    hitLeft,
    canvas: { x: -left, y: -top, width: left + rootWidth + right, height: top + height + bottom },
    origin: { x: left + hitLeft, y: top },
    ...(caption &&
      beside > 0 &&
      caption.height > 0 && {
        content: {
          x: caption.side === 'leading' ? left : left + width + caption.gap,
          y: top + (height - caption.height) / 2,
          width: caption.width,
          height: caption.height,
        },
      }),
  };
}
