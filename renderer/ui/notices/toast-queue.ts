import type { ReactNode } from 'react';
import { onAccountChange, Store } from '../../store.ts';
import { Countdown } from './countdown.ts';

export type ToastTone = 'default' | 'info' | 'success' | 'warning' | 'error';

export interface ToastAction {
  readonly label: string;
  /** A failure leaves the notice open, so that the user can try again. */
  readonly onClick: () => unknown;
  /** The notice stays after the click. */
  readonly keepOpen?: boolean;
  /** The notice stays after the click until the user comes back to the window and this answers true. */
  readonly checkOnReturn?: () => Promise<boolean>;
}

export interface ToastContent {
  readonly title: ReactNode;
  readonly description?: string;
  readonly tone: ToastTone;
  readonly isLoading: boolean;
  readonly action?: ToastAction;
  readonly closable: boolean;
  /** Makes the whole notice a button. */
  readonly onActivate?: () => unknown;
  /** The notice was closed. Not called when another content takes its place or the whole queue is emptied. */
  readonly onDismiss?: () => void;
}

export interface QueuedToast {
  readonly key: string;
  readonly content: ToastContent;
}

/** The notices of one window, newest first. Only the one in front counts down. */
export class ZeluToastQueue extends Store<readonly QueuedToast[]> {
  readonly #countdowns = new Map<string, Countdown>();
  #paused = false;
  #lastKey = 0;
  #announcing = false;

  constructor() {
    super([]);
  }

  /** Queues a notice, or gives the one with this `id` another content at its place. A `timeout` of 0 never ends. */
  add(content: ToastContent, { timeout, id }: { timeout: number; id?: string | number }): string {
    const key = id === undefined ? `zelu-toast-${++this.#lastKey}` : String(id);
    if (this.#countdowns.get(key)?.timeout !== timeout) {
      this.#dropCountdown(key);
      if (timeout > 0) this.#countdowns.set(key, new Countdown(timeout, () => this.close(key)));
    }
    const toasts = this.getSnapshot();
    const toast = { key, content };
    const known = toasts.some((each) => each.key === key);
    this.#change(known ? toasts.map((each) => (each.key === key ? toast : each)) : [toast, ...toasts]);
    return key;
  }

  close(key: string): void {
    this.#dropCountdown(key);
    const toasts = this.getSnapshot();
    const closed = toasts.find((each) => each.key === key);
    if (!closed) return;
    this.#change(toasts.filter((each) => each !== closed));
    closed.content.onDismiss?.();
  }

  /** Closes the notice only if it still shows the same content. */
  closeIfUnchanged({ key, content }: QueuedToast): void {
    if (this.getSnapshot().some((each) => each.key === key && each.content === content)) this.close(key);
  }

  clear(): void {
    for (const key of [...this.#countdowns.keys()]) this.#dropCountdown(key);
    if (this.getSnapshot().length > 0) this.#change([]);
  }

  pauseAll(): void {
    this.#paused = true;
    this.#syncCountdowns();
  }

  resumeAll(): void {
    this.#paused = false;
    this.#syncCountdowns();
  }

  /** Tells the listeners once for all changes of one turn. */
  protected override announce(): void {
    if (this.#announcing) return;
    this.#announcing = true;
    queueMicrotask(() => {
      this.#announcing = false;
      super.announce();
    });
  }

  #change(toasts: readonly QueuedToast[]): void {
    this.set(toasts);
    this.#syncCountdowns();
  }

  #syncCountdowns(): void {
    const front = this.getSnapshot()[0]?.key;
    for (const [key, countdown] of this.#countdowns) {
      if (key === front && !this.#paused) countdown.resume();
      else countdown.pause();
    }
  }

  #dropCountdown(key: string): void {
    this.#countdowns.get(key)?.pause();
    this.#countdowns.delete(key);
  }
}

export const toastQueue = new ZeluToastQueue();
onAccountChange(() => toastQueue.clear());
