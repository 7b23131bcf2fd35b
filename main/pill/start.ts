import type { Application } from '../application.ts';
import type { ListeningSessionCoordinator } from '../listening/session-coordinator.ts';
import { registerFloatingWindowIpc } from './requests.ts';
import { ListeningStartHandoff } from './start-handoff.ts';
import { FloatingWindowSync, type MeetingPrompt } from './visibility.ts';

/** Gives the user a pill for listening while the main window isn't in use. */
export function startPill(application: Application, listening: ListeningSessionCoordinator, meetingPrompt: MeetingPrompt): void {
  const { requests, main, pill, preferences, auth, desktop, lifecycle } = application;
  const starts = new ListeningStartHandoff(main.window, () => listening.engage('floating_window'));
  lifecycle.onQuit(() => starts.cancel());
  // Elsewhere, the pill would be an ordinary window that comes and goes by itself.
  const sync = desktop.canFloat ? new FloatingWindowSync({ pill, mainWindow: main.window, preferences, meetingPrompt, auth }) : undefined;
  lifecycle.onQuit(() => sync?.dispose());
  registerFloatingWindowIpc(requests, { pill, main, starts, dismissUntilMainReturns: () => sync?.dismissUntilMainReturns() });
}
