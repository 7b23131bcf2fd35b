import { isBrowserKey } from './browser-keys.ts';

/**
 * Chromium's application windows still obey a browser's keys and open links in browser windows. These listeners
 * cancel what is left of that after the page's own have run.
 */

/** Adds a listener that runs after all others of the window, whenever those were added. */
function listenLast<T extends 'keydown' | 'click' | 'auxclick' | 'contextmenu' | 'dragover' | 'drop'>(
  type: T,
  listener: (event: WindowEventMap[T]) => void,
): void {
  const moveToEnd = () => {
    window.removeEventListener(type, listener);
    window.addEventListener(type, listener);
  };
  window.addEventListener(type, moveToEnd, { capture: true });
}

function opensWindow(event: MouseEvent): boolean {
  const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement || node instanceof HTMLAreaElement);
  if (!link?.href || link.download) return false;
  return (
    event.type === 'auxclick' || event.ctrlKey || event.metaKey || event.shiftKey || !['', '_self', '_top', '_parent'].includes(link.target)
  );
}

/** The browser's own menu sends the user's words to a web search and opens developer tools. */
export function keepBrowserMenuOut(): void {
  listenLast('contextmenu', (event) => event.preventDefault());
}

/** Chromium would open what is dropped where nobody takes it, in this window or a new one. */
function refuseDrop(event: DragEvent): void {
  const isFile = event.dataTransfer?.types.includes('Files');
  const takesDrop = isFile ? event.target instanceof HTMLInputElement && event.target.type === 'file' : isTextField(event.target);
  if (event.defaultPrevented || takesDrop) return;
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
}

const isTextField = (target: EventTarget | null) =>
  target instanceof Element && target.closest('input, textarea, [contenteditable]:not([contenteditable="false"])') !== null;

export function keepBrowserOut(): void {
  keepBrowserMenuOut();
  listenLast('keydown', (event) => isBrowserKey(event) && event.preventDefault());
  for (const type of ['click', 'auxclick'] as const) listenLast(type, (event) => opensWindow(event) && event.preventDefault());
  // With Control held, the wheel would zoom. A scroll waits for this listener only at its beginning.
  window.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  for (const type of ['dragover', 'drop'] as const) listenLast(type, refuseDrop);
  // The application is one document. Only a reload may replace it.
  navigation.addEventListener('navigate', (event) => {
    const stays = event.destination.sameDocument || event.navigationType === 'reload' || event.downloadRequest !== null;
    if (!stays) event.preventDefault();
  });
}
