import type { Application } from '../application.ts';
import { registerFloatingWindowIpc } from './requests.ts';
import { ListeningStartHandoff } from './start-handoff.ts';
import { FloatingWindowSync } from './visibility.ts';

/** Gives the user a pill for listening while the main window isn't in use. */
export function startPill({ requests, main, pill, preferences, auth, desktop, lifecycle, listening }: Application): void {
  if (!listening) throw new Error('Listening has not started');
  const { coordinator, meetings: meetingPrompt } = listening;
  const starts = new ListeningStartHandoff(main.window, () => coordinator.engage('floating_window'));
  lifecycle.onQuit(() => starts.cancel());
  // Elsewhere, the pill would be an ordinary window that comes and goes by itself.
  const sync = desktop.canFloat ? new FloatingWindowSync({ pill, mainWindow: main.window, preferences, meetingPrompt, auth }) : undefined;
  lifecycle.onQuit(() => sync?.dispose());
  registerFloatingWindowIpc(requests, { pill, main, starts, dismissUntilMainReturns: () => sync?.dismissUntilMainReturns() });
}
