import { Disposers } from '../../common/concurrency/disposers.ts';
import type { Desktop, DesktopWindow, Rectangle, Size } from './api.ts';
import { BLANK_PATH } from './page/protocol.ts';

const SIZE = { width: 560, height: 440 };
const MINIMUM_SIZE = { width: 400, height: 300 };

let nextId = 1;

/** The messages of a dialog's page, by name. What ends the dialog calls `close`. */
export type Handlers = Readonly<Record<string, (payload: never) => unknown>>;

export interface DialogOptions {
  readonly title: string;
  /** The script that draws the page. */
  readonly bridgeScript: string;
  /** What the script is told at its start, after the dialog's channel. */
  readonly scriptArguments: readonly string[];
  readonly size?: Size;
  readonly minimumSize?: Size;
  readonly parent?: DesktopWindow | undefined;
  /** The window with which the dialog ends, if that isn't its parent. */
  readonly asker?: DesktopWindow;
}

/** Opens a window of the shell's own, and resolves when it has closed. */
export function openDialog(
  desktop: Desktop,
  { title, bridgeScript, scriptArguments, size = SIZE, minimumSize = MINIMUM_SIZE, parent, asker = parent }: DialogOptions,
  handlersOf: (close: () => void, window: DesktopWindow) => Handlers,
): Promise<void> {
  const channel = `dialog-${nextId++}`;
  const window = desktop.openWindow({
    path: BLANK_PATH,
    bridgeScript,
    scriptArguments: [channel, ...scriptArguments],
    title,
    bounds: centered(size, parent?.bounds ?? desktop.primaryDisplay.workArea),
    minimumSize,
    backgroundColor: desktop.shouldUseDarkColors ? '#161619' : '#f9f7f5',
    parent,
    show: false,
  });
  window.once('ready-to-show', () => {
    // Whoever works in another program by now would answer with the keys that they press there.
    if (desktop.windows.some(({ isFocused }) => isFocused)) window.show();
    else window.showInactive();
  });

  const close = () => window.destroy();
  const disposers = new Disposers();
  for (const [name, handler] of Object.entries({ cancel: close, ...handlersOf(close, window) })) {
    disposers.add(desktop.handle(`${channel}.${name}`, handler));
  }
  if (asker) disposers.add(asker.once('closed', close));
  return new Promise((resolve) => {
    window.once('closed', () => {
      disposers.dispose();
      resolve();
    });
  });
}

function centered(size: Size, { x, y, width, height }: Rectangle): Rectangle {
  return { ...size, x: Math.round(x + (width - size.width) / 2), y: Math.round(y + (height - size.height) / 2) };
}
