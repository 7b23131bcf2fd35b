import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { crc32, deflateSync } from 'node:zlib';

/**
 * Paints the picture behind the sign-in screens: long, nearly level brush strokes in petrol, stone and a little ochre.
 * Run it again after a change; the picture is committed beside the screens.
 */

const WIDTH = 840;
const HEIGHT = 1200;
const PAPER = [249, 247, 245];
const STONE = [
  [222, 214, 204],
  [201, 192, 181],
  [176, 169, 160],
];
const PETROL = [
  [16, 88, 97],
  [28, 108, 116],
  [58, 132, 138],
  [104, 160, 163],
  [9, 66, 76],
];
const OCHRE = [
  [199, 146, 74],
  [214, 171, 108],
];

/** The same numbers at every run, so that the picture changes only when the painting does. */
function createRandom(seed) {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

const random = createRandom(20);
const between = (low, high) => low + (high - low) * random();
const pick = (list) => list[Math.floor(random() * list.length)];
const smooth = (t) => t * t * (3 - 2 * t);
const clamp = (value) => Math.min(1, Math.max(0, value));

/** Smooth one-dimensional noise from 0 to 1. */
function createNoise(length, step) {
  const knots = Array.from({ length: Math.ceil(length / step) + 2 }, random);
  return (at) => {
    const place = Math.max(0, at) / step;
    const index = Math.min(Math.floor(place), knots.length - 2);
    return knots[index] + (knots[index + 1] - knots[index]) * smooth(place - index);
  };
}

const canvas = new Float32Array(WIDTH * HEIGHT * 3);
for (let at = 0; at < canvas.length; at++) canvas[at] = PAPER[at % 3];

/** Stone above, petrol below, and ochre where the two meet. */
function colourAt(height) {
  const ochre = 0.16 * Math.exp(-(((height - 0.62) / 0.12) ** 2));
  if (random() < ochre) return pick(OCHRE);
  return random() < smooth(clamp((height - 0.34) / 0.42)) ? pick(PETROL) : pick(STONE);
}

function stroke(top, thickness, strength) {
  const colour = colourAt(top / HEIGHT);
  const length = between(260, 1100);
  const left = between(-length * 0.6, WIDTH - length * 0.3);
  const slope = between(-0.012, 0.012);
  const bow = between(-7, 7);
  const bristles = createNoise(thickness + 2, 1.6);
  const pressure = createNoise(length, 130);
  const wander = createNoise(length, 210);
  const dryness = between(0.15, 0.6);
  for (let x = Math.max(0, Math.ceil(left)); x < Math.min(WIDTH, left + length); x++) {
    const along = (x - left) / length;
    const ends = smooth(clamp(along * 9)) * smooth(clamp((1 - along) * 4));
    const middle = top + slope * (x - left) + bow * Math.sin(along * Math.PI) + 5 * wander(x - left);
    for (let row = 0; row < thickness; row++) {
      const y = Math.round(middle + row - thickness / 2);
      if (y < 0 || y >= HEIGHT) continue;
      const across = smooth(clamp(Math.min(row, thickness - row) / 2.5));
      // A brush runs dry towards its end: first between the bristles.
      const paint = clamp((bristles(row) + 0.9 * pressure(x - left) - dryness * (0.35 + along)) * 1.5);
      const cover = strength * ends * across * paint;
      const at = (y * WIDTH + x) * 3;
      for (let part = 0; part < 3; part++) canvas[at + part] += (colour[part] - canvas[at + part]) * cover;
    }
  }
}

for (let layer = 0; layer < 3; layer++) {
  const [count, thick, strength] = [
    [230, 58, 0.8],
    [420, 26, 0.72],
    [520, 8, 0.6],
  ][layer];
  for (let each = 0; each < count; each++)
    stroke(HEIGHT * between(-0.02, 1.02), Math.round(between(thick * 0.4, thick)), strength * between(0.5, 1));
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type), data]);
  const result = Buffer.alloc(body.length + 8);
  result.writeUInt32BE(data.length);
  body.copy(result, 4);
  result.writeUInt32BE(crc32(body), body.length + 4);
  return result;
}

function encodePng() {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(WIDTH, 0);
  header.writeUInt32BE(HEIGHT, 4);
  header.set([8, 2, 0, 0, 0], 8);
  const SUB = 1;
  const rows = Buffer.alloc(HEIGHT * (WIDTH * 3 + 1));
  // Steps of two levels can't be seen in paint, and halve the file.
  const level = (at) => Math.round(canvas[at] / 2) * 2;
  for (let y = 0; y < HEIGHT; y++) {
    const start = y * (WIDTH * 3 + 1);
    rows[start] = SUB;
    for (let x = 0; x < WIDTH * 3; x++) {
      const at = y * WIDTH * 3 + x;
      rows[start + 1 + x] = level(at) - (x < 3 ? 0 : level(at - 3));
    }
  }
  return Buffer.concat([
    Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

writeFileSync(fileURLToPath(new URL('../renderer/sign-in/onboarding-painting.png', import.meta.url)), encodePng());
