import { BINDING, PAGE_MESSAGE_EVENT, RECEIVER, SHELL_MESSAGE_EVENT } from './protocol.ts';

/**
 * Runs in the shell's own world of every page and passes texts between the page's port and the main process,
 * so that no page script ever sees the binding itself. Inner frames get nothing.
 */
if (window === window.top) {
  const scope = globalThis as unknown as Record<string, (text: string) => void>;
  window.addEventListener(PAGE_MESSAGE_EVENT, (event) => scope[BINDING]?.((event as CustomEvent<string>).detail));
  scope[RECEIVER] = (detail) => void window.dispatchEvent(new CustomEvent(SHELL_MESSAGE_EVENT, { detail }));
}
