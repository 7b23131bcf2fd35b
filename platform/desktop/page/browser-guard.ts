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

/**
 * Neither the right button nor another key than Enter follows a link. Under a menu that opens or closes then, Chromium would read the
 * address, and show it until the mouse moves.
 */
const usesAddress = (event: Event) =>
  event instanceof KeyboardEvent ? event.key === 'Enter' : !(event instanceof MouseEvent && event.button === 2);

/**
 * While the mouse or the focus is on a link, Chromium shows in a corner of the window where it leads. So the link goes
 * without its address meanwhile, and has it back for everything that may use it.
 */
function keepAddressesOut(): void {
  const bare = new Map<HTMLAnchorElement, { readonly address: string; readonly attributes: readonly string[] }>();
  const strip = (link: HTMLAnchorElement) => {
    const address = link.getAttribute('href');
    // An editor would take this for a change of its text.
    if (address === null || link.isContentEditable) return;
    // What the address gives to a link: its place in the tab order, and its name for screen readers.
    const attributes = ['tabindex', 'role'].filter((name) => !link.hasAttribute(name));
    for (const name of attributes) link.setAttribute(name, name === 'role' ? 'link' : '0');
    link.removeAttribute('href');
    bare.set(link, { address, attributes });
  };
  const restore = () => {
    for (const [link, { address, attributes }] of bare) {
      if (!link.hasAttribute('href')) link.setAttribute('href', address);
      for (const name of attributes) link.removeAttribute(name);
    }
    bare.clear();
  };
  const stripPointedAt = () => {
    for (const link of document.querySelectorAll<HTMLAnchorElement>('a[href]:is(:hover, :focus)')) strip(link);
  };
  for (const type of ['pointerover', 'focusin'] as const)
    window.addEventListener(
      type,
      () => {
        restore();
        stripPointedAt();
      },
      { capture: true },
    );
  for (const type of ['keydown', 'click', 'auxclick', 'dragstart', 'copy'] as const)
    window.addEventListener(
      type,
      (event) => {
        if (bare.size === 0 || !usesAddress(event)) return;
        restore();
        setTimeout(stripPointedAt);
      },
      { capture: true },
    );
}

/** What a window owes to every document in it, also to those of others. */
export function keepBrowserOutOfFrame(): void {
  // The browser's own menu sends the user's words to a web search and opens developer tools.
  listenLast('contextmenu', (event) => event.preventDefault());
  listenLast('keydown', (event) => isBrowserKey(event) && event.preventDefault());
  for (const type of ['click', 'auxclick'] as const) listenLast(type, (event) => opensWindow(event) && event.preventDefault());
  // With Control held, the wheel would zoom. A scroll waits for this listener only at its beginning.
  window.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  for (const type of ['dragover', 'drop'] as const) listenLast(type, refuseDrop);
}

export function keepBrowserOut(): void {
  keepBrowserOutOfFrame();
  keepAddressesOut();
  // The application is one document. Only a reload may replace it.
  navigation.addEventListener('navigate', (event) => {
    const stays = event.destination.sameDocument || event.navigationType === 'reload' || event.downloadRequest !== null;
    if (!stays) event.preventDefault();
  });
}
