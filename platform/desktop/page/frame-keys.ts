import { isBrowserKey } from './browser-keys.ts';

/** The keys that are the application's and not a browser's, pressed while the focus is in a frame with a document of others. */

type Keys = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'repeat'>;

export function tellKeysOfFrame(tell: (keys: string) => void): void {
  const listener = (event: KeyboardEvent) => {
    const { key, code, ctrlKey, metaKey, altKey, shiftKey, repeat } = event;
    // A script of the document can invent events, but none that are trusted.
    if (!event.isTrusted || !isBrowserKey(event)) return;
    tell(JSON.stringify({ key, code, ctrlKey, metaKey, altKey, shiftKey, repeat } satisfies Keys));
  };
  window.addEventListener('keydown', listener, { capture: true });
}

/** Lets the page hear them as if they had been pressed on its frame. */
export function takeKeysOfFrame(text: string): void {
  const keys: Keys = JSON.parse(text);
  if (isBrowserKey(keys)) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true }));
}
