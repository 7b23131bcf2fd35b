/** Three sets of stars, which twinkle apart. Each star has its place in percent of the sky's width and height, and its size from 0 to 1. */

type Star = readonly [x: number, y: number, size: number];

export const STARS: Readonly<Record<'A' | 'B' | 'C', readonly Star[]>> = {
  A: [
    ...([
      [4, 6, 0.35],
      [21, 12, 0.68],
      [38, 9, 0.22],
      [55, 7, 0.82],
      [73, 11, 0.08],
      [84, 3, 0.48],
    ] as const),
    ...([
      [97, 15, 0.14],
      [12, 4, 0.26],
      [29, 6, 0.52],
      [46, 24, 0.18],
      [77, 22, 0.38],
    ] as const),
  ],
  B: [
    ...([
      [8, 17, 0.18],
      [18, 22, 0.4],
      [34, 18, 0.56],
      [51, 15, 0.28],
      [69, 30, 0.06],
      [88, 26, 0.44],
    ] as const),
    ...([
      [95, 33, 0.12],
      [25, 27, 0.32],
      [43, 4, 0.62],
      [59, 25, 0.24],
      [91, 9, 0.46],
    ] as const),
  ],
  C: [
    [16, 8, 0.92],
    [62, 13, 1],
    [81, 6, 0.74],
    [31, 15, 0.3],
    [66, 5, 0.58],
    [74, 17, 0.2],
  ],
};

const GLOW_STEPS = [0, 0.5, 1, 1.5, 2, 2.5];
const GLOW_END = 3;

/** Every star glows like a soft point. */
export function starField(
  stars: readonly Star[],
  { color, skyHeight, scale }: { color: string; skyHeight: number; scale: number },
): string {
  return stars
    .map(([x, y, size]) => {
      const radius = (0.7 + 1.7 * size ** 2.5) * Math.max(0.8, scale);
      const brightness = 0.55 + 0.45 * size;
      const stops = GLOW_STEPS.map((distance) => {
        const opacity = (brightness * Math.exp(-(distance ** 2)) * 100).toFixed(2);
        return `color-mix(in srgb, ${color} ${opacity}%, transparent) ${(distance * radius).toFixed(2)}px`;
      });
      const top = Math.round((y * skyHeight) / 10) / 10;
      return `radial-gradient(circle at ${x}% ${top}px, ${stops.join(', ')}, transparent ${(GLOW_END * radius).toFixed(2)}px)`;
    })
    .join(', ');
}
