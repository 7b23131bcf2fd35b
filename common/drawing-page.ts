import { writePolicy } from './content-security-policy.ts';

/**
 * The page that makes a picture of a drawing (SVG), or a smaller one of a huge picture. A drawing of two kilobytes can keep
 * Chromium busy for minutes, and whatever shows it would stand still. So a frame with a process of its own draws it, and can be
 * removed at any time.
 */

/** The page's answer to the file of a drawing; null where it holds none. */
export interface DrawnPicture {
  readonly png: ArrayBuffer;
  /** Of the drawing. The picture has more pixels. */
  readonly width: number;
  readonly height: number;
}

/** Sharp on fine screens. */
const PIXELS = 2;
const MOST_PIXELS = 4096;
/** A drawing without a size is as wide as the place where it stands. */
const WIDTH_OF_SIZELESS = 1024;

/** Only of a "data:" address may a canvas give away what holds HTML. */
export const DRAWING_PAGE = `<!doctype html><title>Drawing</title><body style="margin: 0; width: ${WIDTH_OF_SIZELESS}px"><script>
  addEventListener('message', ({ data, ports: [answer] }) => {
    const drawing = new Image();
    drawing.onerror = () => answer.postMessage(null);
    drawing.onload = () => {
      document.body.replaceChildren(drawing);
      const { width, height } = drawing.getBoundingClientRect();
      const scale = Math.min(${PIXELS}, ${MOST_PIXELS} / Math.max(width, height));
      const canvas = document.createElement('canvas');
      canvas.width = Math.max(1, Math.round(width * scale));
      canvas.height = Math.max(1, Math.round(height * scale));
      canvas.getContext('2d').drawImage(drawing, 0, 0, canvas.width, canvas.height);
      canvas.toBlob(async (picture) => answer.postMessage(picture && { png: await picture.arrayBuffer(), width, height }));
    };
    const reader = new FileReader();
    reader.onload = () => { drawing.src = reader.result; };
    reader.readAsDataURL(data);
  });
</script>`;

export const DRAWING_PAGE_HEADERS = {
  'Content-Security-Policy': writePolicy({
    'default-src': ["'none'"],
    'script-src': ["'unsafe-inline'"],
    'style-src': ["'unsafe-inline'"],
    'img-src': ['data:'],
    sandbox: ['allow-scripts'],
  }),
  'Content-Type': 'text/html; charset=utf-8',
} as const;
