import { readFileSync } from 'node:fs';
import { inflateSync } from 'node:zlib';

/** A picture of four bytes for each pixel: red, green, blue, opacity. */
export interface Bitmap {
  readonly width: number;
  readonly height: number;
  readonly pixels: Uint8Array;
}

const HEADER_LENGTH = 8;
const CHANNELS: Readonly<Record<number, number>> = { 0: 1, 2: 3, 4: 2, 6: 4 };

/** Reads a PNG file of eight bits for each channel, as the application's icons are: not interlaced, without a palette. */
export function readPng(file: string): Bitmap {
  const data = readFileSync(file);
  const parts: Buffer[] = [];
  let [width, height, channels] = [0, 0, 0];
  for (let at = HEADER_LENGTH; at < data.length; ) {
    const length = data.readUInt32BE(at);
    const type = data.toString('latin1', at + 4, at + 8);
    const chunk = data.subarray(at + 8, at + 8 + length);
    if (type === 'IDAT') parts.push(chunk);
    if (type === 'IHDR') {
      [width, height] = [chunk.readUInt32BE(0), chunk.readUInt32BE(4)];
      const [depth, color = 0, , , interlace] = chunk.subarray(8);
      channels = CHANNELS[color] ?? 0;
      if (depth !== 8 || channels === 0 || interlace !== 0) throw new Error(`${file} is a PNG of a kind that icons don't have`);
    }
    at += length + 12;
  }
  return { width, height, pixels: toRgba(unfilter(inflateSync(Buffer.concat(parts)), width * channels, channels), channels) };
}

type Prediction = (left: number, above: number, between: number) => number;

/** What a pixel probably is, judged by the one to the left, the one above and the one between them. */
const PREDICTIONS: readonly Prediction[] = [
  () => 0,
  (left) => left,
  (_, above) => above,
  (left, above) => (left + above) >> 1,
  (left, above, between) => {
    const estimate = left + above - between;
    const [toLeft, toAbove, toBetween] = [Math.abs(estimate - left), Math.abs(estimate - above), Math.abs(estimate - between)];
    if (toLeft <= toAbove && toLeft <= toBetween) return left;
    return toAbove <= toBetween ? above : between;
  },
];

/** Adds to each sample what its row's kind of prediction makes of those before it. */
function unfilter(filtered: Uint8Array, rowLength: number, channels: number): Uint8Array {
  const rows = filtered.length / (rowLength + 1);
  const result = new Uint8Array(rows * rowLength);
  const sample = (at: number) => result[at] ?? 0;
  for (let row = 0; row < rows; row++) {
    const from = row * (rowLength + 1) + 1;
    const predict = PREDICTIONS[filtered[from - 1] ?? 0] ?? (() => 0);
    for (let column = 0; column < rowLength; column++) {
      const at = row * rowLength + column;
      const isFirst = column < channels;
      const prediction = predict(
        isFirst ? 0 : sample(at - channels),
        sample(at - rowLength),
        isFirst ? 0 : sample(at - rowLength - channels),
      );
      result[at] = (filtered[from + column] ?? 0) + prediction;
    }
  }
  return result;
}

function toRgba(samples: Uint8Array, channels: number): Uint8Array {
  const pixels = new Uint8Array((samples.length / channels) * 4);
  const isGrey = channels < 3;
  const hasOpacity = channels % 2 === 0;
  for (let from = 0, to = 0; from < samples.length; from += channels, to += 4) {
    for (let color = 0; color < 3; color++) pixels[to + color] = samples[from + (isGrey ? 0 : color)] ?? 0;
    pixels[to + 3] = hasOpacity ? (samples[from + channels - 1] ?? 0) : 255;
  }
  return pixels;
}

/** Halves a picture until it is at most that wide. */
export function shrink(bitmap: Bitmap, most: number): Bitmap {
  if (bitmap.width <= most) return bitmap;
  const { width, pixels } = bitmap;
  const half = { width: width >> 1, height: bitmap.height >> 1 };
  const result = new Uint8Array(half.width * half.height * 4);
  const sample = (at: number) => pixels[at] ?? 0;
  /** The next row begins that much further on. */
  const below = width * 4;
  for (let y = 0, to = 0; y < half.height; y++) {
    for (let x = 0; x < half.width; x++, to += 4) {
      const at = y * 2 * below + x * 8;
      const [one, two, three, four] = [sample(at + 3), sample(at + 7), sample(at + below + 3), sample(at + below + 7)];
      const opacity = one + two + three + four;
      if (opacity === 0) continue;
      // Colours count as much as they can be seen, or edges would darken.
      for (let color = at; color < at + 3; color++)
        result[to + color - at] =
          (sample(color) * one + sample(color + 4) * two + sample(color + below) * three + sample(color + below + 4) * four) / opacity;
      result[to + 3] = opacity / 4;
    }
  }
  return shrink({ ...half, pixels: result }, most);
}

/** For title bars, task lists, switchers and panels. Each is made from the one before. */
const ICON_WIDTHS = [128, 64, 32, 16];
const icons = new Map<string, readonly Bitmap[]>();

/** An icon in the sizes in which desktops show it. That takes a moment, so it is kept. */
export function readIcon(file: string): readonly Bitmap[] {
  let sizes = icons.get(file);
  if (!sizes) {
    let icon = readPng(file);
    sizes = ICON_WIDTHS.map((width) => (icon = shrink(icon, width)));
    icons.set(file, sizes);
  }
  return sizes;
}

/** The pixels as numbers of opacity, red, green and blue, as desktops want them. */
export function toArgb({ pixels }: Bitmap): number[] {
  const { buffer, byteOffset, byteLength } = pixels;
  const view = new DataView(buffer, byteOffset, byteLength);
  return Array.from({ length: byteLength / 4 }, (_, index) => {
    const color = view.getUint32(index * 4);
    return ((color << 24) | (color >>> 8)) >>> 0;
  });
}
