import { afterAll, vi } from 'vitest';

/** Makes a page that draws nothing fit for the Markdown editor. */
export function prepareMarkdownEditor(): void {
  Range.prototype.getClientRects = () => [] as unknown as DOMRectList;
  Range.prototype.getBoundingClientRect = () => document.body.getBoundingClientRect();
  // The editor's library leaves timers behind that fail once the page is gone.
  const timers = vi.spyOn(globalThis, 'setTimeout');
  afterAll(() => {
    for (const { value } of timers.mock.results) clearTimeout(value);
  });
}
