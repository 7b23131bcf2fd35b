/** The keys by which a browser window does more than an application's: new windows, history, bookmarks, developer tools and so on. */

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** F5 reloads, as in any application with pages. */
const BROWSER_FUNCTION_KEYS = new Set(['F1', 'F3', 'F6', 'F7', 'F10', 'F11', 'F12']);
const BROWSER_ALT_KEYS = new Set(['d', 'e', 'f', 'home']);
/** With Control or Command: editing, closing and reloading stay. */
const KEPT_KEYS = new Set([...'acvxzywr', 'arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end', 'backspace', 'delete']);
const OTHER_KEPT_KEYS = new Set(['enter', 'insert', ' ', 'control', 'meta', 'shift', 'alt', 'altgraph', 'dead', 'process', 'unidentified']);
/** With Shift as well, these mean something else: closing all windows, or searching tabs. */
const BROWSER_SHIFT_KEYS = new Set([...'acwy', 'delete']);

export function isBrowserKey({ key, ctrlKey, metaKey, altKey, shiftKey }: Key): boolean {
  // The menu key of keyboards that have none.
  if (key === 'F10' && shiftKey) return false;
  if (BROWSER_FUNCTION_KEYS.has(key)) return true;
  const name = key.toLowerCase();
  // Control and Alt together type a letter on many keyboards.
  if (altKey) return !ctrlKey && BROWSER_ALT_KEYS.has(name);
  if (!ctrlKey && !metaKey) return false;
  return shiftKey && BROWSER_SHIFT_KEYS.has(name) ? true : !KEPT_KEYS.has(name) && !OTHER_KEPT_KEYS.has(name);
}

export const isReloadKey = ({ key, ctrlKey, metaKey }: Key): boolean => key === 'F5' || ((ctrlKey || metaKey) && key.toLowerCase() === 'r');

/** The keys that the menus take for themselves, so that no page hears of them. */
export const isMenuKey = ({ key, ctrlKey, metaKey, altKey, shiftKey }: Key): boolean =>
  (ctrlKey || metaKey) && !altKey && !shiftKey && (key === ',' || key.toLowerCase() === 'w');

/** The keys in the words of `Desktop.registerShortcut`. Only combinations that nothing in a page has a use for have any. */
export function acceleratorOf({ key, ctrlKey, metaKey, altKey, shiftKey }: Key): string | undefined {
  if (!(ctrlKey || metaKey) || key.length !== 1) return undefined;
  if (key === ',' && !altKey && !shiftKey) return 'CommandOrControl+,';
  if (!altKey || !shiftKey) return undefined;
  return `CommandOrControl+Alt+Shift+${key.toUpperCase()}`;
}

export const isQuitKey = ({ key, ctrlKey, metaKey, altKey, shiftKey }: Key): boolean =>
  (ctrlKey || metaKey) && !altKey && !shiftKey && key.toLowerCase() === 'q';
