import type { PagePort } from '../../../common/page-port.ts';
import type { RegionCaptureLabels } from '../api.ts';
import type { RegionCaptureWords, ScreenPicture } from './protocol.ts';
import { GRIPS, type Grip, moveRegion, type Point, type Region, regionBetween, resizeRegion, scaleRegion } from './region.ts';
import page from './region-capture.html?raw';
import { drawMark, MARK_TOOLS, type Mark, type MarkTool } from './region-marks.ts';

/** The page on which the user chooses a part of the screen: a still picture of it, a region to drag, and tools to draw with. */

declare const pagePort: PagePort;
declare const processArguments: RegionCaptureWords;

const [channel, words] = processArguments;
const labels = JSON.parse(words) as RegionCaptureLabels;
const ask = (what: 'picture' | 'cancel' | 'confirm', payload?: unknown) => pagePort.request(`${channel}.${what}`, payload);

/** A press that hardly moves chooses nothing. */
const LEAST_SIDE = 4;
const TOOLS_GAP = 8;

addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') void ask('cancel');
});

addEventListener('DOMContentLoaded', async () => {
  document.body.innerHTML = page;
  const element = <T extends HTMLElement>(id: string) => document.getElementById(id) as T;
  const canvas = element<HTMLCanvasElement>('picture');
  const frame = element('region');
  const tools = element('tools');
  const button = (id: string) => element<HTMLButtonElement>(id);
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;

  const picture = toImage((await ask('picture')) as ScreenPicture);
  Object.assign(canvas, { width: picture.width, height: picture.height });
  let region: Region | undefined;
  let tool: MarkTool | undefined;
  const marks: Mark[] = [];

  const screen = () => ({ x: 0, y: 0, width: innerWidth, height: innerHeight });
  const scale = () => picture.width / innerWidth;
  const toPixels = ({ x, y }: Point) => ({ x: x * scale(), y: y * scale() });

  function draw(): void {
    context.putImageData(picture, 0, 0);
    for (const mark of marks) drawMark(context, mark, scale());
    button('undo').disabled = marks.length === 0;
  }

  function showRegion(next: Region | undefined, isDragging: boolean): void {
    region = next;
    frame.hidden = !next;
    element('shade').hidden = next !== undefined;
    tools.hidden = !next || isDragging;
    if (!next) return;
    const { x, y, width, height } = next;
    Object.assign(frame.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
    const pixels = scaleRegion(next, scale());
    element('size').textContent = `${pixels.width} × ${pixels.height}`;
    // Below the region, or in its lower corner when there is no room.
    const { offsetWidth, offsetHeight } = tools;
    const below = y + height + TOOLS_GAP;
    const top = below + offsetHeight < innerHeight ? below : y + height - offsetHeight - TOOLS_GAP;
    Object.assign(tools.style, { left: `${Math.max(TOOLS_GAP, x + width - offsetWidth)}px`, top: `${Math.max(TOOLS_GAP, top)}px` });
  }

  function choose(next: MarkTool | undefined): void {
    tool = next;
    frame.toggleAttribute('data-drawing', next !== undefined);
    for (const each of MARK_TOOLS) button(each).ariaPressed = String(each === next);
  }

  async function confirm(): Promise<void> {
    if (!region) return;
    const { x, y, width, height } = scaleRegion(region, scale());
    const part = new OffscreenCanvas(width, height);
    part.getContext('2d')?.drawImage(canvas, -x, -y);
    const png = await part.convertToBlob({ type: 'image/png' });
    await ask('confirm', new Uint8Array(await png.arrayBuffer()));
  }

  /** What a drag does that begins at this place, as a function of where the pointer is. */
  function dragAt(target: EventTarget | null, from: Point): (to: Point) => void {
    const before = region;
    const grip = target instanceof HTMLElement ? (target.dataset.grip as Grip | undefined) : undefined;
    const way = (to: Point) => ({ x: to.x - from.x, y: to.y - from.y });
    if (before && grip) return (to) => showRegion(resizeRegion(before, grip, way(to), screen()), true);
    if (before && target === frame) {
      if (!tool) return (to) => showRegion(moveRegion(before, way(to), screen()), true);
      const points: [Point, ...Point[]] = [toPixels(from)];
      const mark: Mark = { tool, points };
      return (to) => {
        // A press that doesn't move draws nothing.
        if (points.length === 1) marks.push(mark);
        points.push(toPixels(to));
        draw();
      };
    }
    return (to) => showRegion(regionBetween(from, to, screen()), true);
  }

  addEventListener('pointerdown', (event) => {
    if (event.button !== 0 || (event.target instanceof Node && tools.contains(event.target))) return;
    const drag = dragAt(event.target, event);
    const end = new AbortController();
    addEventListener('pointermove', drag, { signal: end.signal });
    for (const name of ['pointerup', 'pointercancel'] as const) {
      addEventListener(
        name,
        () => {
          end.abort();
          const isChosen = region && region.width >= LEAST_SIDE && region.height >= LEAST_SIDE;
          showRegion(isChosen ? region : undefined, false);
        },
        { signal: end.signal },
      );
    }
  });
  addEventListener('keydown', (event) => {
    if (event.key === 'Enter') void confirm();
    if (event.key.toLowerCase() === 'z' && (event.ctrlKey || event.metaKey)) undo();
  });
  const undo = () => {
    marks.pop();
    draw();
  };

  for (const name of MARK_TOOLS) button(name).onclick = () => choose(tool === name ? undefined : name);
  button('undo').onclick = undo;
  button('cancel').onclick = () => void ask('cancel');
  button('ok').onclick = () => void confirm();
  for (const name of [...MARK_TOOLS, 'undo', 'cancel', 'ok'] as const) {
    button(name).title = labels[name];
    button(name).ariaLabel = labels[name];
  }
  for (const grip of GRIPS) {
    const handle = document.createElement('i');
    handle.dataset.grip = grip;
    const place = (start: string, end: string) => (grip.includes(start) ? '0' : grip.includes(end) ? '100%' : '50%');
    Object.assign(handle.style, { left: place('w', 'e'), top: place('n', 's'), cursor: `${grip}-resize` });
    frame.append(handle);
  }
  draw();
});

/** The X server's pixels are blue, green, red and nothing. */
function toImage({ width, height, pixels }: ScreenPicture): ImageData {
  const image = new Uint8ClampedArray(pixels.length);
  for (let at = 0; at < pixels.length; at += 4) {
    image[at] = pixels[at + 2] ?? 0;
    image[at + 1] = pixels[at + 1] ?? 0;
    image[at + 2] = pixels[at] ?? 0;
    image[at + 3] = 255;
  }
  return new ImageData(image, width, height);
}
