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

/** Undoes the prediction of each row from the pixel to the left, the row above and the one between them. */
function unfilter(filtered: Uint8Array, rowLength: number, channels: number): Uint8Array {
  const rows = filtered.length / (rowLength + 1);
  const result = new Uint8Array(rows * rowLength);
  for (let row = 0; row < rows; row++) {
    const filter = filtered[row * (rowLength + 1)];
    for (let column = 0; column < rowLength; column++) {
      const at = row * rowLength + column;
      const left = column < channels ? 0 : (result[at - channels] ?? 0);
      const above = result[at - rowLength] ?? 0;
      const between = column < channels ? 0 : (result[at - rowLength - channels] ?? 0);
      const predictions = [0, left, above, (left + above) >> 1, paeth(left, above, between)];
      result[at] = (filtered[row * (rowLength + 1) + 1 + column] ?? 0) + (predictions[filter ?? 0] ?? 0);
    }
  }
  return result;
}

function paeth(left: number, above: number, between: number): number {
  const estimate = left + above - between;
  const [toLeft, toAbove, toBetween] = [Math.abs(estimate - left), Math.abs(estimate - above), Math.abs(estimate - between)];
  if (toLeft <= toAbove && toLeft <= toBetween) return left;
  return toAbove <= toBetween ? above : between;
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
  for (let y = 0; y < half.height; y++) {
    for (let x = 0; x < half.width; x++) {
      const corners = [0, 4, width * 4, width * 4 + 4].map((offset) => (y * 2 * width + x * 2) * 4 + offset);
      const opacity = corners.reduce((sum, at) => sum + (pixels[at + 3] ?? 0), 0);
      const to = (y * half.width + x) * 4;
      // Colours count as much as they can be seen, or edges would darken.
      for (let color = 0; color < 3; color++)
        result[to + color] = corners.reduce((sum, at) => sum + (pixels[at + color] ?? 0) * (pixels[at + 3] ?? 0), 0) / (opacity || 1);
      result[to + 3] = opacity / 4;
    }
  }
  return shrink({ ...half, pixels: result }, most);
}

/** The pixels as numbers of opacity, red, green and blue, as desktops want them. */
export function toArgb({ pixels }: Bitmap): number[] {
  return Array.from({ length: pixels.length / 4 }, (_, index) => {
    const [red = 0, green = 0, blue = 0, opacity = 0] = pixels.subarray(index * 4, index * 4 + 4);
    return ((opacity << 24) | (red << 16) | (green << 8) | blue) >>> 0;
  });
}
