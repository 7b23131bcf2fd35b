/**
 * Draws a web address as a QR code, which a phone's camera reads. It takes up to 106 bytes, far more than an address in a
 * store has, and about a seventh of the code can be hidden or dirty.
 */

/** The sizes of a code, by the bytes that each of its blocks holds: those of the text, and those that repair it. */
const VERSIONS = [
  { blocks: 1, data: 16, repair: 10 },
  { blocks: 1, data: 28, repair: 16 },
  { blocks: 1, data: 44, repair: 26 },
  { blocks: 2, data: 32, repair: 18 },
  { blocks: 2, data: 43, repair: 24 },
  { blocks: 4, data: 27, repair: 16 },
] as const;

const MODULE_PX = 4;
const MARGIN_MODULES = 4;

/** The address of a picture. */
export function qrCodeImage(text: string): string {
  const rows = qrModules(text);
  const width = rows.length + 2 * MARGIN_MODULES;
  const dark = rows.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x + MARGIN_MODULES} ${y + MARGIN_MODULES}h1v1h-1z` : [])));
  const pixels = width * MODULE_PX;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${pixels}" height="${pixels}" viewBox="0 0 ${width} ${width}" shape-rendering="crispEdges"><path fill="#fff" d="M0 0h${width}v${width}H0z"/><path d="${dark.join('')}"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** The code's modules by row; true for the dark ones. */
export function qrModules(text: string): readonly (readonly boolean[])[] {
  const bytes = [...new TextEncoder().encode(text)];
  // The kind of the text and its length take a byte and a half.
  const version = VERSIONS.findIndex(({ blocks, data }) => blocks * data >= bytes.length + 2);
  const layout = VERSIONS[version];
  if (!layout) throw new RangeError('The text is too long for a code.');
  const grid = drawPatterns(version);
  fill(grid, interleave(padded(bytes, layout.blocks * layout.data), layout));
  return grid.map((row) => row.map(Boolean));
}

// Bytes

const BYTE_MODE = 0b0100;
const PADDING = [0xec, 0x11] as const;

function padded(bytes: readonly number[], length: number): readonly number[] {
  // All after the first half byte is shifted by one.
  const halves = [BYTE_MODE, ...[bytes.length, ...bytes].flatMap((byte) => [byte >> 4, byte & 15]), 0];
  const packed = Array.from({ length: halves.length / 2 }, (_, index) => ((halves[2 * index] ?? 0) << 4) | (halves[2 * index + 1] ?? 0));
  return Array.from({ length }, (_, index) => packed[index] ?? PADDING[(index - packed.length) % 2] ?? 0);
}

/** The blocks take turns, so that a spot on the code harms each of them a little. */
function interleave(bytes: readonly number[], { blocks, data, repair }: (typeof VERSIONS)[number]): readonly number[] {
  const parts = Array.from({ length: blocks }, (_, block) => bytes.slice(block * data, (block + 1) * data));
  const turns = (all: readonly (readonly number[])[], length: number) =>
    Array.from({ length }, (_, index) => all.map((part) => part[index] ?? 0)).flat();
  return [
    ...turns(parts, data),
    ...turns(
      parts.map((part) => repairBytes(part, repair)),
      repair,
    ),
  ];
}

/** Multiplies in the field of 256 elements on which Reed and Solomon's codes are built here. */
function multiply(a: number, b: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit--) {
    product = (product << 1) ^ ((product >> 7) * 0x11d);
    product ^= ((b >> bit) & 1) * a;
  }
  return product;
}

function repairBytes(data: readonly number[], length: number): readonly number[] {
  let divisor = [1];
  for (let index = 0, root = 1; index < length; index++, root = multiply(root, 2))
    divisor = [...divisor, 0].map((factor, at) => factor ^ multiply(divisor[at - 1] ?? 0, root));
  let rest: readonly number[] = Array(length).fill(0);
  for (const byte of data) {
    const factor = byte ^ (rest[0] ?? 0);
    rest = Array.from({ length }, (_, at) => (rest[at + 1] ?? 0) ^ multiply(divisor[at + 1] ?? 0, factor));
  }
  return rest;
}

// Modules

/** A module without a value is free for the text. */
type Grid = (boolean | undefined)[][];

/** Says how the code repairs itself and that its text is masked as a chessboard. */
const FORMAT = 0b101010000010010;

function drawPatterns(version: number): Grid {
  const size = 21 + 4 * version;
  const grid: Grid = Array.from({ length: size }, () => Array(size).fill(undefined));
  const set = (x: number, y: number, isDark: boolean) => {
    if (grid[y] && x >= 0 && x < size) grid[y][x] = isDark;
  };
  /** Squares in each other around a centre; `light` are the distances of the light ones. */
  const target = (centerX: number, centerY: number, radius: number, light: readonly number[]) => {
    for (let y = -radius; y <= radius; y++)
      for (let x = -radius; x <= radius; x++) set(centerX + x, centerY + y, !light.includes(Math.max(Math.abs(x), Math.abs(y))));
  };
  for (let at = 0; at < size; at++) {
    set(at, 6, at % 2 === 0);
    set(6, at, at % 2 === 0);
  }
  for (const [x, y] of [
    [3, 3],
    [size - 4, 3],
    [3, size - 4],
  ] as const)
    target(x, y, 4, [2, 4]);
  if (version > 0) target(size - 7, size - 7, 2, [1]);

  for (let bit = 0; bit < 15; bit++) {
    const isDark = ((FORMAT >> bit) & 1) === 1;
    // Along the first target, past the line that both directions cross.
    if (bit < 8) set(8, bit < 6 ? bit : bit + 1, isDark);
    else set(bit === 8 ? 7 : 14 - bit, 8, isDark);
    // And once more along the two others.
    if (bit < 8) set(size - 1 - bit, 8, isDark);
    else set(8, size - 15 + bit, isDark);
  }
  set(8, size - 8, true);
  return grid;
}

/** The text runs up and down in columns of two modules, from the right to the left. */
function fill(grid: Grid, bytes: readonly number[]): void {
  const size = grid.length;
  let bit = 0;
  for (let column = 0; column < (size - 1) / 2; column++) {
    const right = size - 1 - 2 * column;
    for (let step = 0; step < 2 * size; step++) {
      const y = column % 2 === 0 ? size - 1 - (step >> 1) : step >> 1;
      // The column of the dotted line doesn't count.
      const x = right - (step % 2) - (right <= 6 ? 1 : 0);
      const row = grid[y];
      if (!row || row[x] !== undefined) continue;
      const value = ((bytes[bit >> 3] ?? 0) >> (7 - (bit & 7))) & 1;
      row[x] = (value === 1) !== ((x + y) % 2 === 0);
      bit++;
    }
  }
}
