import { keepBrowserOut, keepBrowserOutOfFrame } from './browser-guard.ts';
import { acceleratorOf, isQuitKey } from './browser-keys.ts';
import { copyText } from './clipboard.ts';
import { takeKeysOfFrame, tellKeysOfFrame } from './frame-keys.ts';
import { listenForMenu } from './menu-keys.ts';
import {
  APPLICATION_ORIGIN,
  BINDING,
  type ChannelMessage,
  COPIER,
  KEY_TAKER,
  PAGE_MESSAGE_EVENT,
  type PageMessage,
  RECEIVER,
  SHELL_MESSAGE_EVENT,
} from './protocol.ts';

/**
 * Runs in the shell's own world of every page and passes texts between the page's port and the main process,
 * so that no page script ever sees the binding itself. Inner frames and pages of others only tell the application's keys.
 */
const scope = globalThis as unknown as Record<string, (text: string) => unknown>;
if (window === window.top && location.origin === APPLICATION_ORIGIN) {
  const send = (text: string) => scope[BINDING]?.(text);
  window.addEventListener(PAGE_MESSAGE_EVENT, (event) => send((event as CustomEvent<string>).detail));
  scope[COPIER] = copyText;
  scope[KEY_TAKER] = takeKeysOfFrame;
  scope[RECEIVER] = (detail) => void window.dispatchEvent(new CustomEvent(SHELL_MESSAGE_EVENT, { detail }));
  const tell = (type: Exclude<PageMessage, ChannelMessage | { accelerator: string } | { item: string }>['type']) =>
    send(JSON.stringify({ type }));
  const tellShortcut = (event: KeyboardEvent) => {
    const accelerator = acceleratorOf(event);
    if (accelerator) send(JSON.stringify({ type: 'shortcut', accelerator } satisfies PageMessage));
  };
  window.addEventListener('load', () => tell('loaded'));

  listenForMenu({ onMenu: () => tell('menu'), onMenuKey: tellShortcut });
  keepBrowserOut();
  window.addEventListener('keydown', (event) => {
    if (event.repeat) return;
    if (isQuitKey(event)) tell('quit');
    tellShortcut(event);
    // Chromium would fill the screen itself, whatever the window allows.
    if (event.key === 'F11') tell('toggle-full-screen');
  });

  // Whoever closes the window is asked, and the main process answers.
  window.addEventListener('beforeunload', (event) => event.preventDefault());
} else {
  tellKeysOfFrame((keys) => scope[BINDING]?.(keys));
  keepBrowserOutOfFrame();
}
