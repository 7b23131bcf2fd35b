import type { Disposer } from '../../common/concurrency/disposers.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { FloatingWindowGrowth, FloatingWindowPart } from '../../common/pill.ts';
import type { PickKind } from '../../common/quick-capture.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import type { QuickCaptureControls } from '../captures/quick-capture-controls.ts';
import { showError } from '../captures/quick-capture-notice.ts';
import type { WorkspaceOpenTarget } from '../workspace/navigation/targets.ts';

/** What the pill's page asks of the main process. A missing answer never stops the page. */

const ignoreBridgeFailure = (request: Promise<unknown> | undefined): void => void request?.catch(() => {});

// The window

export const setFloatingWindowHitRegion = (parts: readonly FloatingWindowPart[]): void =>
  ignoreBridgeFailure(window.zelu?.floatingWindow.setHitRegion(parts));

export const startFloatingWindowDrag = (): void => ignoreBridgeFailure(window.zelu?.floatingWindow.startDrag());

/** Without an answer, the pill counts as visible and is drawn. */
export const getFloatingWindowVisibility = async (): Promise<boolean> =>
  (await window.zelu?.floatingWindow.getVisibility().catch(() => true)) ?? true;

export const onFloatingWindowVisibilityChanged = (listener: (visible: boolean) => void): Disposer =>
  window.zelu?.floatingWindow.onVisibilityChanged(listener) ?? (() => {});

export const onFloatingWindowGrowthChanged = (listener: (growth: FloatingWindowGrowth) => void): Disposer =>
  window.zelu?.floatingWindow.onGrowthChanged(listener) ?? (() => {});

/** Hides the pill until the user has been in the main window again. */
export const dismissFloatingWindow = (): void => ignoreBridgeFailure(window.zelu?.floatingWindow.dismiss());

export const dismissFloatingMeeting = (): void => ignoreBridgeFailure(window.zelu?.meeting.dismiss());

// What the main window does for the pill

export const focusMainWindowFromFloatingWindow = (): void => ignoreBridgeFailure(window.zelu?.floatingWindow.focusMain());

export const requestListeningStartInMainWindow = (): void => ignoreBridgeFailure(window.zelu?.floatingWindow.requestListeningStart());

export const openQuickCaptureNoteInMainWindow = (): void => ignoreBridgeFailure(window.zelu?.floatingWindow.openQuickCaptureNote());

/** Takes a place of the workspace, or a link. */
export const openWorkspaceTargetInMainWindow = (target: WorkspaceOpenTarget | string): void =>
  ignoreBridgeFailure(window.zelu?.floatingWindow.openWorkspaceTarget(target));

export interface CardMessageOptions {
  readonly hiddenText?: string | undefined;
  readonly chatId?: number | undefined;
}

export function sendCardMessageInMainWindow(text: string, { hiddenText, chatId }: CardMessageOptions = {}): void {
  const query = new URLSearchParams({ text });
  if (hiddenText !== undefined) query.set('hidden_text', hiddenText);
  if (chatId !== undefined) query.set('chat_id', String(chatId));
  openWorkspaceTargetInMainWindow(`zelu://action/message?${query}`);
}

export const openSharedRoutineInMainWindow = (token: string): void =>
  openWorkspaceTargetInMainWindow(`zelu://routine-share?${new URLSearchParams({ k: token })}`);

export const openAgentSignInInMainWindow = (handoff: string): void =>
  openWorkspaceTargetInMainWindow(`zelu://agent-connect?${new URLSearchParams({ request: handoff })}`);

/** Lets the user choose files in a window of the system. Those that can't be taken are told of, as is a failure. */
export async function pickQuickCaptureFiles(kind: PickKind, onPickedFiles: QuickCaptureControls['onPickedFiles']): Promise<void> {
  try {
    const picked = await window.zelu?.quickCapture.pickFiles(kind);
    if (!picked) return;
    const files = picked.files.map(({ name, bytes }) => new File([bytes as Uint8Array<ArrayBuffer>], name));
    onPickedFiles(files, kind, picked.rejected > 0);
  } catch (failure) {
    captureRendererException(failure, { error_origin: 'floating-quick-capture-pick' });
    showError(i18n.t('chat.quickCapture.alert.captureFailed'));
  }
}
