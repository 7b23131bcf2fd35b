import { fileURLToPath } from 'node:url';
import sharp from 'sharp';

/** Draws the soft spot of light under a touch of glass. Run it again after a change; the picture is committed. */

const SIZE = 128;
/** How far the light reaches before it is less than two thirds, from the middle to the edge of the picture. */
const SPREAD = 0.27;

const fade = (distance) => Math.exp(-0.5 * (distance / SPREAD) ** 2);
const pixels = Buffer.alloc(SIZE * SIZE * 2, 255);
for (let index = 0; index < SIZE * SIZE; index++) {
  const [x, y] = [index % SIZE, Math.floor(index / SIZE)].map((place) => ((place + 0.5) * 2) / SIZE - 1);
  // Nothing is left of it at the edge, where the picture would show as a square.
  const light = (fade(Math.hypot(x, y)) - fade(1)) / (1 - fade(1));
  pixels[index * 2 + 1] = Math.round(255 * Math.max(0, light));
}

await sharp(pixels, { raw: { width: SIZE, height: SIZE, channels: 2 } })
  .png({ compressionLevel: 9 })
  .toFile(fileURLToPath(new URL('../renderer/glass/paint/glass-glow-mask.png', import.meta.url)));
