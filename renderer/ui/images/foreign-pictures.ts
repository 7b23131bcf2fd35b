import { DRAWING_HOST } from '../../../common/addresses.ts';
import { toBase64 } from '../../../common/clone.ts';
import type { DrawnPicture } from '../../../common/drawing-page.ts';
import { withTimeLimit } from '../../../common/time.ts';

/** Every picture that this page hasn't made itself gets its object URL here. */

/** Few photos have more. A file of 30 KB can hold four times as many: the page would take a gigabyte for it, and stand still for seconds. */
const MOST_PIXELS = 64_000_000;

/** The object URL is the caller's to release. */
export async function foreignPictureUrl(picture: Blob): Promise<string> {
  // Browsers know drawings by their type alone.
  if (/svg/i.test(picture.type)) return URL.createObjectURL(await redraw(picture.slice(0, picture.size, 'image/svg+xml')));
  const url = URL.createObjectURL(picture);
  if ((await countPixels(url)) <= MOST_PIXELS) return url;
  URL.revokeObjectURL(url);
  return URL.createObjectURL(await redraw(picture));
}

/** They are known before the picture is drawn. What is none has no pixels. */
async function countPixels(url: string): Promise<number> {
  const picture = new Image();
  await new Promise((resolve) => {
    picture.onload = resolve;
    picture.onerror = resolve;
    picture.src = url;
  });
  return picture.naturalWidth * picture.naturalHeight;
}

/** Makes a drawing as large as the foreign picture, which holds nothing but a smaller picture of that. */
async function redraw(foreign: Blob): Promise<Blob> {
  const { png, width, height } = await drawApart(foreign);
  const size = `width="${width}" height="${height}"`;
  const picture = `<image ${size} href="data:image/png;base64,${toBase64(new Uint8Array(png))}"/>`;
  return new Blob([`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${picture}</svg>`], { type: 'image/svg+xml' });
}

interface Waiting {
  readonly drawing: Blob;
  readonly digest: string;
  readonly resolve: (picture: DrawnPicture) => void;
  readonly reject: (failure: unknown) => void;
}

const waiting: Waiting[] = [];

/** Why drawings have failed, by their digests. Each would take its time again wherever it appears, and others wait meanwhile. */
const failures = new Map<string, unknown>();

async function drawApart(drawing: Blob): Promise<DrawnPicture> {
  const digest = toBase64(new Uint8Array(await crypto.subtle.digest('SHA-256', await drawing.arrayBuffer())));
  return new Promise((resolve, reject) => {
    waiting.push({ drawing, digest, resolve, reject });
    // In one window at a time: the frames of all share a process, so a drawing that takes too long would hold up those of others.
    if (waiting.length === 1) void navigator.locks.request('foreign-drawings', drawWaiting);
  });
}

/** A frame takes longer to come up than most drawings, so it draws all that wait, or those up to the first that fails. */
async function drawWaiting(): Promise<void> {
  let frame: DrawingFrame | undefined;
  for (let next = waiting.shift(); next; next = waiting.shift()) {
    const { drawing, digest, resolve, reject } = next;
    if (failures.has(digest)) {
      reject(failures.get(digest));
      continue;
    }
    frame ??= new DrawingFrame();
    try {
      resolve(await frame.draw(drawing));
    } catch (failure) {
      // A frame that didn't come up says nothing of the drawing.
      if (frame.hasLoaded) failures.set(digest, failure);
      reject(failure);
      frame.remove();
      frame = undefined;
    }
  }
  frame?.remove();
}

const LOADING_MS = 20_000;
const DRAWING_MS = 5000;
const tooLate = () => new Error('The drawing takes too long');

/** Draws in a process of its own, which ends when the frame is removed, whatever it does. */
class DrawingFrame {
  hasLoaded = false;
  readonly #element = document.createElement('iframe');
  readonly #loading: Promise<void>;

  constructor() {
    const frame = this.#element;
    this.#loading = new Promise((resolve) => {
      frame.onload = () => {
        this.hasLoaded = true;
        resolve();
      };
    });
    frame.src = `http://${DRAWING_HOST}/`;
    frame.sandbox.add('allow-scripts');
    frame.inert = true;
    // It measures drawings, so it needs a place on the page.
    frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0; visibility: hidden';
    document.body.append(frame);
  }

  async draw(drawing: Blob): Promise<DrawnPicture> {
    await withTimeLimit(this.#loading, LOADING_MS, tooLate);
    const { port1: answers, port2: port } = new MessageChannel();
    const answer = new Promise<DrawnPicture | null>((resolve) => {
      answers.onmessage = ({ data }) => resolve(data);
    });
    this.#element.contentWindow?.postMessage(drawing, '*', [port]);
    const picture = await withTimeLimit(answer, DRAWING_MS, tooLate).finally(() => answers.close());
    if (!picture) throw new Error('The drawing can’t be read');
    return picture;
  }

  remove(): void {
    this.#element.remove();
  }
}
