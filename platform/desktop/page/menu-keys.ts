import { isMenuKey } from './browser-keys.ts';
import { MENU_LISTENER } from './protocol.ts';

const HEARD = ['keydown', 'pointerdown', 'mousedown', 'pointermove', 'pointerup', 'mouseup', 'click', 'contextmenu'] as const;

export interface MenuListeners {
  /** The user has pressed the key of the menu bar. */
  readonly onMenu: () => void;
  /** The user has pressed the keys of an item that takes them for itself. */
  readonly onMenuKey: (event: KeyboardEvent) => void;
}

/** Hears of the keys for menus before the page does. So it must come before all scripts of the page. */
export function listenForMenu({ onMenu, onMenuKey }: MenuListeners): void {
  const scope = globalThis as unknown as Record<string, ((event: Event) => void) | undefined>;
  for (const type of HEARD) window.addEventListener(type, (event) => scope[MENU_LISTENER]?.(event), { capture: true });

  /** Alt is pressed, and nothing has happened since: held for something else, it opens no menu. */
  let isAltAlone = false;
  const forget = () => {
    isAltAlone = false;
  };
  const listener = (event: KeyboardEvent) => {
    const { key, repeat, ctrlKey, metaKey, shiftKey, altKey } = event;
    const isPlain = !ctrlKey && !metaKey && !shiftKey;
    isAltAlone = key === 'Alt' && isPlain && (isAltAlone || !repeat);
    if (key === 'F10' && isPlain && !altKey && !repeat) onMenu();
    if (!isMenuKey(event)) return;
    event.stopImmediatePropagation();
    // Chromium closes the window by itself.
    if (key !== ',') return;
    event.preventDefault();
    if (!repeat) onMenuKey(event);
  };
  window.addEventListener('keydown', listener, { capture: true });
  window.addEventListener(
    'keyup',
    ({ key }) => {
      if (key === 'Alt' && isAltAlone) onMenu();
      forget();
    },
    { capture: true },
  );
  for (const type of ['pointerdown', 'wheel', 'blur', 'resize'] as const)
    window.addEventListener(type, forget, { capture: true, passive: true });
  // With Alt held, the mouse moves windows on many desktops. The page learns no more than that it is elsewhere then.
  window.addEventListener('pointermove', ({ movementX, movementY }) => (movementX || movementY) && forget(), { capture: true });
}
