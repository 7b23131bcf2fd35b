// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HighlightLimit } from './highlight-limit.ts';

const published = new Set<string>();
let layer: HTMLElement;
let limit: HighlightLimit;
/** Ends the making of a mask. */
let encode: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  published.clear();
  let count = 0;
  vi.stubGlobal(
    'URL',
    class extends URL {
      static override createObjectURL() {
        const url = `blob:${++count}`;
        published.add(url);
        return url;
      }
      static override revokeObjectURL(url: string) {
        published.delete(url);
      }
    },
  );
  vi.stubGlobal(
    'Image',
    class {
      decode = async () => {};
    },
  );
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((callback) => {
    encode = () => callback(new Blob());
  });
  layer = document.createElement('span');
  limit = new HighlightLimit(layer);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const masks = () => vi.mocked(HTMLCanvasElement.prototype.toBlob).mock.calls.length;
async function finish(): Promise<void> {
  encode();
  await vi.advanceTimersByTimeAsync(0);
}
/** What is seen of the layer. */
const shown = () => layer.dataset.glassLimitStale !== 'true' && layer.style.maskImage;

it('hides while the shape changes, and shows the last one when it has come to rest', async () => {
  for (let change = 0; change < 20; change++) {
    limit.onDrawn();
    await vi.advanceTimersByTimeAsync(50);
  }
  expect([masks(), shown()]).toEqual([0, false]);
  await vi.advanceTimersByTimeAsync(70);
  await finish();
  expect([masks(), shown()]).toEqual([1, 'url("blob:1")']);

  limit.onDrawn();
  expect(shown()).toBe(false);
  await vi.advanceTimersByTimeAsync(120);
  await finish();
  expect([shown(), [...published]]).toEqual(['url("blob:2")', ['blob:2']]);
});

it('makes no mask while something moves', async () => {
  limit.hold(true);
  limit.onDrawn();
  await vi.advanceTimersByTimeAsync(1000);
  expect(masks()).toBe(0);
  limit.hold(false);
  await vi.advanceTimersByTimeAsync(120);
  await finish();
  expect(shown()).toBe('url("blob:1")');
});

it.each([
  ['it goes', () => limit.dispose()],
  ['the shape changes again', () => limit.onDrawn()],
  ['something begins to move', () => limit.hold(true)],
])('drops a mask that comes after %s', async (_, change) => {
  limit.onDrawn();
  await vi.advanceTimersByTimeAsync(120);
  change();
  await finish();
  expect([shown(), published.size]).toEqual([false, 0]);
});
