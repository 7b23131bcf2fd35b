import { type Point, type Region, regionBetween } from './region.ts';

/** What the user draws on a picture of the screen. */

export const MARK_TOOLS = ['rectangle', 'brush', 'mosaic'] as const;
export type MarkTool = (typeof MARK_TOOLS)[number];

/** All in pixels of the picture. */
export interface Mark {
  readonly tool: MarkTool;
  /** The whole way of the pointer. */
  readonly points: readonly [Point, ...Point[]];
}

const LINE_WIDTH = 3;
const COLOR = '#e5484d';
/** So large that no letter can be told from what is left of it. */
const BLOCK = 18;

export function drawMark(canvas: CanvasRenderingContext2D, { tool, points }: Mark, scale: number): void {
  const { width, height } = canvas.canvas;
  const [first] = points;
  const area = regionBetween(first, points.at(-1) ?? first, { x: 0, y: 0, width, height });
  if (tool === 'mosaic') return blur(canvas, area, BLOCK * scale);
  canvas.strokeStyle = COLOR;
  canvas.lineWidth = LINE_WIDTH * scale;
  canvas.lineJoin = canvas.lineCap = 'round';
  canvas.beginPath();
  if (tool === 'rectangle') canvas.rect(area.x, area.y, area.width, area.height);
  else for (const { x, y } of points) canvas.lineTo(x, y);
  canvas.stroke();
}

/** Fills each block with its mean colour. */
function blur(canvas: CanvasRenderingContext2D, area: Region, block: number): void {
  const [left, top] = [Math.floor(area.x), Math.floor(area.y)];
  const [right, bottom] = [Math.ceil(area.x + area.width), Math.ceil(area.y + area.height)];
  for (let y = top; y < bottom; y += block) {
    for (let x = left; x < right; x += block) {
      const [width, height] = [Math.min(block, right - x), Math.min(block, bottom - y)];
      const { data } = canvas.getImageData(x, y, Math.ceil(width), Math.ceil(height));
      const mean = [0, 1, 2].map((color) => {
        let sum = 0;
        for (let at = color; at < data.length; at += 4) sum += data[at] ?? 0;
        return Math.round((sum * 4) / data.length);
      });
      canvas.fillStyle = `rgb(${mean})`;
      canvas.fillRect(x, y, width, height);
    }
  }
}
