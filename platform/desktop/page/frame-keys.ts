import { isBrowserKey, isReloadKey } from './browser-keys.ts';

/** The keys that are the application's and not a browser's, pressed while the focus is in a frame with a document of others. */

type Keys = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'repeat'>;

const isOfApplication = (keys: Keys) => isBrowserKey(keys) || isReloadKey(keys);

export function tellKeysOfFrame(tell: (keys: string) => void): void {
  const listener = (event: KeyboardEvent) => {
    const { key, code, ctrlKey, metaKey, altKey, shiftKey, repeat } = event;
    // A script of the document can invent events, but none that are trusted.
    if (!event.isTrusted || !isOfApplication(event)) return;
    event.preventDefault();
    tell(JSON.stringify({ key, code, ctrlKey, metaKey, altKey, shiftKey, repeat } satisfies Keys));
  };
  window.addEventListener('keydown', listener, { capture: true });
}

/** Lets the page hear them as if they had been pressed on its frame. */
export function takeKeysOfFrame(text: string): void {
  const keys: Keys = JSON.parse(text);
  if (!isOfApplication(keys)) return;
  const event = new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true });
  const isFree = document.activeElement?.dispatchEvent(event);
  // The page may want to ask first, since text could be lost.
  if (isFree && isReloadKey(keys)) location.reload();
}
