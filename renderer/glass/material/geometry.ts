import { contours } from 'd3-contour';
import { GLASS_GUTTER } from './constants.ts';
import { sat } from './key-fill.ts';

/** The shape of a glass surface: how far each point around it is from its outline, and the outline itself. */

/** A changed shape is a new record. */
export interface GlassGeometry {
  readonly width: number;
  readonly height: number;
  readonly columns: number;
  readonly rows: number;
  /** Between two samples, in pixels. */
  readonly step: number;
  /**
   * Of each sample, row by row: its distance from the outline (below 0 inside), the way out of the shape, and 1.
   * Sample (c, r) lies at ((c + 0.5) · step − gutter, (r + 0.5) · step − gutter) from the corner of the shape.
   */
  readonly field: Float32Array<ArrayBuffer>;
  /** SVG path data, measured from the corner of the gutter. Empty when nothing is inside. */
  readonly path: string;
}

/** A shape within a merged one: its corner there, and its scale about that corner. */
export interface PlacedGlass {
  readonly geometry: GlassGeometry;
  readonly x: number;
  readonly y: number;
  readonly scaleX: number;
  readonly scaleY: number;
}

export interface Vector {
  x: number;
  y: number;
}

const LANES = 4;
/** Samples in a pixel, at most. */
const DISTANCE_SCALE = 2;
const MAX_FIELD_PIXELS = 500_000;
const FAR_DISTANCE = 1e9;
/** How far a corner reaches along each side, in radii. */
const CORNER_EXTENT = 1.52866495;
/** So many samples of each straight side lead the curve into it. */
const STRAIGHT_SAMPLES = 3;
const CORNER_BLEND_SLOPE = 1 / (2 - 2 / CORNER_EXTENT);

/** Many times faster than `Math.hypot`. */
const length = (x: number, y: number): number => Math.sqrt(x * x + y * y);
const cornerExtent = (width: number, height: number, radius: number): number =>
  CORNER_EXTENT * Math.max(0.01, Math.min(radius, width / 2, height / 2));

/**
 * Writes the distance of a point from the outline, and the way out there, into `out` from `index` on. Corners bend
 * gradually, as those of the system's own controls. With a smoothing of 0 they are parts of a circle.
 */
function sampleContinuousGlassCorner(
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  smoothing: number,
  out: Float32Array,
  index: number,
): void {
  const halfWidth = width / 2;
  const halfHeight = height / 2;
  const right = x >= halfWidth ? 1 : -1;
  const down = y >= halfHeight ? 1 : -1;
  const beyondX = Math.abs(x - halfWidth) - halfWidth;
  const beyondY = Math.abs(y - halfHeight) - halfHeight;
  const extent = cornerExtent(width, height, radius);
  if (beyondX <= -extent || beyondY <= -extent) {
    const isSide = beyondX > beyondY;
    out[index] = isSide ? beyondX : beyondY;
    out[index + 1] = isSide ? right : 0;
    out[index + 2] = isSide ? 0 : down;
    return;
  }

  // Where a side is too short for the whole bend, the corner becomes a part of a circle.
  const circularX = 1 - smoothing * (1 - sat(CORNER_BLEND_SLOPE * (2 - width / extent)));
  const circularY = 1 - smoothing * (1 - sat(CORNER_BLEND_SLOPE * (2 - height / extent)));
  const center = extent + (extent / CORNER_EXTENT - extent) * Math.max(circularX, circularY);
  const fromX = beyondX + center;
  const fromY = beyondY + center;

  const u = beyondX / extent + 1;
  const v = beyondY / extent + 1;
  const far = length(u, v);
  // 0 on a side, 1 on the diagonal
  const turn = Math.min(u, v) / Math.max(u, v);
  const bend = 0.268530995 + turn * (1.26803005 + turn * (-3.64122009 + turn * (3.15600991 - 0.926054001 * turn)));
  const continuous = far + 1 - 1 / (1 - turn * turn * Math.min(1, far) * bend);
  const circular = length(Math.max(0, u - 1 + 1 / CORNER_EXTENT), Math.max(0, v - 1 + 1 / CORNER_EXTENT)) + 1 - 1 / CORNER_EXTENT;
  const weight = v > u ? sat(turn - 0.5) : sat(1.5 - turn);
  const blend = circularX + (circularY - circularX) * weight;
  out[index] = Math.min(Math.max(fromX, fromY), 0) + extent * (continuous + (circular - continuous) * blend - 1);

  const outX = Math.max(0, fromX);
  const outY = Math.max(0, fromY);
  const away = length(outX, outY);
  const isSide = fromX > fromY;
  out[index + 1] = right * (away > 0 ? outX / away : Number(isSide));
  out[index + 2] = down * (away > 0 ? outY / away : Number(!isSide));
}

/** Takes the shape's size, its radius in pixels and a smoothing between 0 and 1. */
export function createGlassGeometry(width: number, height: number, radius: number, smoothing: number): GlassGeometry {
  const extentX = width + 2 * GLASS_GUTTER;
  const extentY = height + 2 * GLASS_GUTTER;
  const scale = Math.min(DISTANCE_SCALE, Math.sqrt(MAX_FIELD_PIXELS / (extentX * extentY)));
  const step = 1 / scale;
  const columns = Math.ceil(extentX * scale);
  const rows = Math.ceil(extentY * scale);
  const field = new Float32Array(columns * rows * LANES);
  for (let row = 0, index = 0; row < rows; row++) {
    const y = (row + 0.5) * step - GLASS_GUTTER;
    for (let column = 0; column < columns; column++, index += LANES) {
      sampleContinuousGlassCorner((column + 0.5) * step - GLASS_GUTTER, y, width, height, radius, smoothing, field, index);
      field[index + 3] = 1;
    }
  }
  const corner = cornerExtent(width, height, radius);
  const path = tracedPath(field, columns, step, bentSamples(columns, step, width, corner), bentSamples(rows, step, height, corner));
  return { width, height, columns, rows, step, field, path };
}

/** Of one axis: the samples among which the outline bends. Between them it is straight and needs no points. */
function bentSamples(count: number, step: number, size: number, corner: number): number[] {
  const isBent = (sample: number) => {
    const beyond = Math.abs((sample + 0.5) * step - GLASS_GUTTER - size / 2) - size / 2;
    return beyond > -corner - STRAIGHT_SAMPLES * step && beyond < 2 * step;
  };
  return Array.from({ length: count }, (_, sample) => sample).filter(isBent);
}

const at = (field: Float32Array, index: number): number => field[index] as number;

/** Between four samples: along x first, then along y. */
function sampleFieldLane(field: Float32Array, i00: number, i10: number, i01: number, i11: number, tx: number, ty: number): number {
  const top = at(field, i00) + (at(field, i10) - at(field, i00)) * tx;
  const bottom = at(field, i01) + (at(field, i11) - at(field, i01)) * tx;
  return top + (bottom - top) * ty;
}

/** The distance of a point from the outline, and the way out there. Beyond the samples it grows on. */
export function sampleGlassDistance(geometry: GlassGeometry, x: number, y: number, gradient?: Vector): number {
  const { field, columns, rows, step } = geometry;
  const gridX = (x + GLASS_GUTTER) / step - 0.5;
  const gridY = (y + GLASS_GUTTER) / step - 0.5;
  const nearX = Math.min(columns - 1, Math.max(0, gridX));
  const nearY = Math.min(rows - 1, Math.max(0, gridY));
  const left = Math.floor(nearX);
  const top = Math.floor(nearY);
  const tx = nearX - left;
  const ty = nearY - top;
  const i00 = (top * columns + left) * LANES;
  const i10 = left + 1 < columns ? i00 + LANES : i00;
  const down = top + 1 < rows ? columns * LANES : 0;
  const i01 = i00 + down;
  const i11 = i10 + down;
  const beyondX = gridX - nearX;
  const beyondY = gridY - nearY;
  const beyond = beyondX === 0 && beyondY === 0 ? 0 : length(beyondX, beyondY);
  if (gradient) {
    gradient.x = beyondX === 0 ? sampleFieldLane(field, i00 + 1, i10 + 1, i01 + 1, i11 + 1, tx, ty) : beyondX / beyond;
    gradient.y = beyondY === 0 ? sampleFieldLane(field, i00 + 2, i10 + 2, i01 + 2, i11 + 2, tx, ty) : beyondY / beyond;
  }
  return sampleFieldLane(field, i00, i10, i01, i11, tx, ty) + beyond * step;
}

/** Edges that face each other reach out for each other, each half the spacing. Edges that face one way only overlap. */
const mergeReach = (spacing: number, gradientAgreement: number): number => 2 * spacing * sat((1 - gradientAgreement) / 2);

function mergeGlassDistance(a: number, b: number, spacing: number, gradientAgreement: number): number {
  const reach = mergeReach(spacing, gradientAgreement);
  if (!(reach > 1e-6)) return Math.min(a, b);
  const overlap = Math.max(reach - Math.abs(a - b), 0) / reach;
  return Math.min(a, b) - (overlap * overlap * reach) / 4;
}

/** Melts shapes into one where they come close. */
export function mergeGlassGeometry(width: number, height: number, members: readonly PlacedGlass[], spacing: number): GlassGeometry {
  const [extentX, extentY] = [width + 2 * GLASS_GUTTER, height + 2 * GLASS_GUTTER];
  const step = Math.max(1, Math.sqrt((extentX * extentY) / MAX_FIELD_PIXELS));
  const [columns, rows] = [Math.ceil(extentX / step), Math.ceil(extentY / step)];
  const field = new Float32Array(columns * rows * LANES);
  const gradient = { x: 0, y: 0 };
  for (let row = 0, index = 0; row < rows; row++) {
    const y = (row + 0.5) * step - GLASS_GUTTER;
    for (let column = 0; column < columns; column++, index += LANES) {
      const x = (column + 0.5) * step - GLASS_GUTTER;
      let merged = FAR_DISTANCE;
      let outX = 0;
      let outY = 0;
      for (const { geometry, x: left, y: top, scaleX, scaleY } of members) {
        const scale = Math.min(scaleX, scaleY);
        const distance = sampleGlassDistance(geometry, (x - left) / scaleX, (y - top) / scaleY, gradient) * scale;
        const wayX = (gradient.x / scaleX) * scale;
        const wayY = (gradient.y / scaleY) * scale;
        const agreement = outX * wayX + outY * wayY;
        const reach = mergeReach(spacing, agreement);
        const blend = reach > 1e-6 ? sat((merged - distance) / (2 * reach) + 0.5) : Number(distance < merged);
        merged = mergeGlassDistance(merged, distance, spacing, agreement);
        outX += (wayX - outX) * blend;
        outY += (wayY - outY) * blend;
      }
      field[index] = merged;
      field[index + 1] = outX;
      field[index + 2] = outY;
      field[index + 3] = 1;
    }
  }
  return { width, height, columns, rows, step, field, path: contourPath(field, columns, rows, step) };
}

/** The outlines of a field as SVG path data. Holes wind the other way round, so they stay empty. */
function contourPath(field: Float32Array, columns: number, rows: number, step: number): string {
  // Most of the gutter is empty, and a frame has no time for it.
  let [left, right, top, bottom] = [columns, -1, rows, -1];
  for (let row = 0, index = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++, index += LANES) {
      if (at(field, index) > 0) continue;
      left = Math.min(left, column);
      right = Math.max(right, column);
      top = Math.min(top, row);
      bottom = row;
    }
  }
  const around = (first: number, last: number, count: number) =>
    Array.from({ length: Math.min(count, last + 2) - Math.max(0, first - 1) }, (_, index) => Math.max(0, first - 1) + index);
  return bottom < 0 ? '' : tracedPath(field, columns, step, around(left, right, columns), around(top, bottom, rows));
}

/** The same by only some columns and rows of the samples, between which the outline is straight. */
function tracedPath(field: Float32Array, columns: number, step: number, xs: readonly number[], ys: readonly number[]): string {
  const depths = new Float32Array(xs.length * ys.length);
  let index = 0;
  for (const y of ys) for (const x of xs) depths[index++] = -at(field, (y * columns + x) * LANES);
  const { coordinates } = contours()
    .size([xs.length, ys.length])
    .contour(depths as unknown as number[], 0);
  return coordinates
    .flat()
    .map((ring) =>
      closedSpline(
        ring.map(([x, y]) => [placeAmong(xs, Number(x)), placeAmong(ys, Number(y))]),
        step,
      ),
    )
    .filter(Boolean)
    .join(' ');
}

/** From a place among the chosen samples to that among all. A sample stands in the middle of its cell. */
function placeAmong(samples: readonly number[], place: number): number {
  const before = Math.max(0, Math.min(samples.length - 2, Math.floor(place - 0.5)));
  const from = Number(samples[before]);
  return from + 0.5 + (place - 0.5 - before) * (Number(samples[before + 1]) - from);
}

type Ring = readonly (readonly number[])[];

/** A smooth closed curve that is led by the points of a ring, whose last point repeats its first. */
export function closedSpline(ring: Ring, step: number): string {
  const points = ring.slice(0, -1);
  if (points.length < 3) return '';
  /** A point among three in a row, drawn to each by so many sixths. */
  const among = (index: number, first: number, second: number, third: number) => {
    const [a, b, c] = [0, 1, 2].map((next) => points[(index + next) % points.length] ?? []);
    const along = (axis: 0 | 1) =>
      (((first * Number(a?.[axis]) + second * Number(b?.[axis]) + third * Number(c?.[axis])) * step) / 6).toFixed(3);
    return `${along(0)} ${along(1)}`;
  };
  const curves = points.map((_, index) => ` C ${among(index, 4, 2, 0)} ${among(index, 2, 4, 0)} ${among(index, 1, 4, 1)}`);
  return `M ${among(points.length - 1, 1, 4, 1)}${curves.join('')} Z`;
}
