import { vi } from 'vitest';

/** Lets a page that draws nothing read pictures, all of which have the same size. */
export function prepareImages(side = 10): void {
  vi.stubGlobal(
    'Image',
    class {
      readonly naturalWidth = side;
      readonly naturalHeight = side;
      onload = () => {};
      set src(_: string) {
        queueMicrotask(() => this.onload());
      }
    },
  );
}
