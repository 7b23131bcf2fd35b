import type { PageDocument } from '../../platform/desktop/api.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { EntryWindowSize } from './entry-window.ts';
import type { MainWindow } from './main-window.ts';

const INVALID_SIZE = new Error('Invalid entry window size.');

/** Lets a page handle the window that it stands in. Only the main window has entry sizes. */
export function registerWindowControls(requests: RequestRegistry, main: MainWindow): void {
  const entryOf = (sender: PageDocument) => (sender.window === main.window ? main.entry : undefined);

  requests.handle(
    'window.needsEntryWindowResize',
    checked(EntryWindowSize, INVALID_SIZE, (size, sender: PageDocument) => entryOf(sender)?.needsResize(size) ?? false),
  );
  requests.handle(
    'window.setEntryWindowSize',
    checked(EntryWindowSize, INVALID_SIZE, async (size, sender: PageDocument) => entryOf(sender)?.setSize(size)),
  );
  requests.handle('window.toggleShellWindowMaximized', (_, sender) => {
    const entry = entryOf(sender);
    if (!entry || entry.active) return false;
    const maximizes = !main.window.isMaximized;
    if (maximizes) main.window.maximize();
    else main.window.unmaximize();
    return maximizes;
  });
  requests.handle('window.close', (_, { window }) => window.close());
  requests.handle('window.confirmClose', (_, sender) => (sender.window === main.window ? main.closeForGood() : sender.window.close()));
}
