import type { BridgeResult } from '../../common/bridge-result.ts';
import { createLogger } from '../../common/logger.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';

const logger = createLogger('floating-window');

/** How long the main window may take to take over a start. */
const LISTENING_HANDOFF_FALLBACK_MS = 2500;

/**
 * Hands a start of listening from the pill to the main window's page, which can tell the user what keeps it from starting.
 * When that page is too busy, listening starts without it. Either way, it starts once.
 */
export class ListeningStartHandoff {
  readonly #mainWindow: Pick<DesktopWindow, 'isDestroyed' | 'push'>;
  readonly #startListening: () => Promise<BridgeResult>;
  #waiting: NodeJS.Timeout | undefined;

  constructor(mainWindow: Pick<DesktopWindow, 'isDestroyed' | 'push'>, startListening: () => Promise<BridgeResult>) {
    this.#mainWindow = mainWindow;
    this.#startListening = startListening;
  }

  request(): void {
    this.cancel();
    if (this.#mainWindow.isDestroyed) return this.#startFromMain('No main window to take the start request');
    this.#mainWindow.push('floatingWindow.onListeningStartRequested');
    this.#waiting = setTimeout(() => this.#startFromMain('The main window did not take the start request'), LISTENING_HANDOFF_FALLBACK_MS);
  }

  /** Whether the page that asks is to start listening now. */
  consume(window: unknown): boolean {
    if (!this.#waiting || window !== this.#mainWindow) return false;
    this.cancel();
    return true;
  }

  cancel(): void {
    clearTimeout(this.#waiting);
    this.#waiting = undefined;
  }

  #startFromMain(reason: string): void {
    this.cancel();
    logger.warn(`${reason}; starting listening from main`);
    this.#startListening().then(
      (answer) => answer.ok || logger.warn('Listening did not start from main:', answer.reason),
      (failure) => logger.error('Listening start from main failed:', failure),
    );
  }
}
