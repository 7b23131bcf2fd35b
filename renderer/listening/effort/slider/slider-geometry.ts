import type { DetentState } from './detent-state.ts';

/** Where the parts of the slider stand, in pixels from its upper left corner. */

export const TRACK_HEIGHT = 26;
export const PRESSED_TRACK_HEIGHT = 29;
export const THUMB_DIAMETER = 20;
export const PRESSED_THUMB_DIAMETER = 36;
export const SLIDER_HEIGHT = 48;
/** The most by which the knob's width grows under a pull. */
const MAXIMUM_CAPSULE_EXTENSION = 10;
const MAXIMUM_RUBBER_OFFSET = 5;
const DRAG_FOLLOW_RATIO = 0.6;

export interface Geometry {
  readonly midY: number;
  /** The first and the last step. */
  readonly startX: number;
  readonly endX: number;
  readonly spacing: number;
}

export function getGeometry(width: number, height: number, count: number): Geometry {
  const startX = Math.min(width / 2, TRACK_HEIGHT / 2);
  const endX = Math.max(startX, width - startX);
  return { midY: (height || SLIDER_HEIGHT) / 2, startX, endX, spacing: (endX - startX) / (count - 1) };
}

/** Where a drag puts the knob, and by how much it is stretched, to the left below 0. */
export interface DragMetrics {
  readonly anchor: number;
  readonly deformation: number;
}

/** The knob follows the pull less and less, as if a rubber band held it at its step. */
export function getDragMetrics(
  { startX, spacing }: Geometry,
  { index, pull }: DetentState,
  isPressed: boolean,
  moves: boolean,
): DragMetrics {
  const step = startX + index * spacing;
  if (!isPressed || spacing <= 0 || !moves) return { anchor: step, deformation: 0 };
  const elastic = Math.min(MAXIMUM_RUBBER_OFFSET, 0.25 * spacing) * Math.tanh(pull);
  return {
    anchor: step + MAXIMUM_RUBBER_OFFSET * DRAG_FOLLOW_RATIO * Math.asinh(pull),
    deformation: Math.sign(elastic) * Math.min(Math.abs(elastic), MAXIMUM_CAPSULE_EXTENSION / 2),
  };
}

/** A knob that is stretched becomes flatter. */
export function thumbSize(diameter: number, deformation: number) {
  const stretch = Math.abs(deformation);
  return { width: diameter + 2 * stretch, height: diameter - Math.min(0.55 * stretch, 0.1 * diameter) };
}
