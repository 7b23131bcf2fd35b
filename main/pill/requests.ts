import * as v from 'valibot';
import type { FloatingWindowTarget } from '../../common/pill.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { MainWindow } from '../shell/main-window.ts';
import { FloatingWindowHitRegion } from './geometry.ts';
import type { ListeningStartHandoff } from './start-handoff.ts';
import type { FloatingWindow } from './window.ts';

export interface FloatingWindowRequests {
  readonly pill: FloatingWindow;
  readonly main: Pick<MainWindow, 'window' | 'focus'>;
  readonly starts: ListeningStartHandoff;
  readonly dismissUntilMainReturns: () => void;
}

const isTarget = (value: unknown): value is FloatingWindowTarget =>
  typeof value === 'string' || (typeof value === 'object' && value !== null && !Array.isArray(value));

/** Answers the pill's page, and the main window's page about what the pill wants of it. */
export function registerFloatingWindowIpc(
  requests: RequestRegistry,
  { pill, main, starts, dismissUntilMainReturns }: FloatingWindowRequests,
): void {
  const askMain = (channel: string, value?: unknown) => {
    main.focus();
    main.window.push(channel, value);
  };
  requests.handle('floatingWindow.startDrag', (_, { window }) => {
    if (pill.shows(window)) pill.startDrag();
  });
  requests.handle('floatingWindow.setHitRegion', (region, { window }) => {
    const { success, output } = v.safeParse(FloatingWindowHitRegion, region);
    if (success && pill.shows(window)) pill.setHitRegion(output);
  });
  requests.handle('floatingWindow.getVisibility', () => pill.isVisible);
  requests.handle('floatingWindow.focusMain', () => main.focus());
  requests.handle('floatingWindow.openQuickCaptureNote', () => askMain('listening.onQuickCaptureNoteRequested'));
  requests.handle('floatingWindow.openWorkspaceTarget', (target) => {
    if (isTarget(target)) askMain('floatingWindow.onWorkspaceTargetRequested', target);
  });
  requests.handle('floatingWindow.requestListeningStart', () => starts.request());
  requests.handle('floatingWindow.consumeListeningStart', (_, { window }) => starts.consume(window));
  requests.handle('floatingWindow.dismiss', dismissUntilMainReturns);
}
