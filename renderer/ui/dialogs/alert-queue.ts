import type { ReactNode } from 'react';
import { withTimeLimit } from '../../../common/time.ts';
import { onAccountChange, Store } from '../../store.ts';

/**
 * Questions to the user. They wait in one queue; `ZeluAlertHost` shows the oldest.
 */

interface AlertTexts {
  readonly title: string;
  /** Keeps its line breaks. */
  readonly description?: ReactNode;
  readonly confirmLabel?: string;
  readonly cancelLabel?: string;
}

export interface ConfirmOptions extends AlertTexts {
  readonly tone?: 'default' | 'danger';
  readonly layout?: 'spacious';
  /** A link under the text. It leaves the dialog open. */
  readonly link?: { readonly label: string; readonly onOpen: () => void };
  /** A check box, whose state the action gets. */
  readonly option?: { readonly label: string; readonly defaultChecked?: boolean };
  /** Runs when the user agrees; the dialog waits for it. */
  readonly action?: (optionChecked: boolean) => unknown;
  /** Runs the action without asking, and shows progress in place of the buttons. */
  readonly autoStart?: boolean;
}

export interface PromptOptions extends AlertTexts {
  readonly placeholder?: string;
  readonly defaultValue?: string;
  readonly selectDefaultValue?: boolean;
  readonly multiline?: boolean;
  readonly password?: boolean;
  /** On unless set to false: blanks alone are no answer. */
  readonly required?: boolean;
}

export interface ConfirmRequest extends ConfirmOptions {
  readonly kind: 'confirm';
  readonly id: number;
  readonly resolve: (confirmed: boolean) => void;
  readonly reject: (failure: unknown) => void;
}

export interface PromptRequest extends PromptOptions {
  readonly kind: 'prompt';
  readonly id: number;
  readonly resolve: (value: string | null) => void;
}

export type AlertRequest = ConfirmRequest | PromptRequest;

const queue = new Store<readonly AlertRequest[]>([]);
let lastId = 0;

export const subscribeAlert = queue.subscribe;

export function getActiveAlert(): AlertRequest | null {
  return queue.getSnapshot()[0] ?? null;
}

/** Resolves once no question waits for an answer. */
export const alertsAnswered = (): Promise<void> =>
  new Promise((resolve) => {
    const check = () => {
      if (getActiveAlert()) return;
      stop();
      resolve();
    };
    const stop = subscribeAlert(check);
    check();
  });

/** Answers true once the user has agreed and the action, if any, has succeeded. Rejects with the action's failure. */
export function confirm(options: ConfirmOptions): Promise<boolean> {
  return new Promise((resolve, reject) => {
    queue.set([...queue.getSnapshot(), { ...options, kind: 'confirm', id: ++lastId, resolve, reject }]);
  });
}

/** Answers the trimmed text, or null when the user cancels. */
export function promptText(options: PromptOptions): Promise<string | null> {
  return new Promise((resolve) => {
    queue.set([...queue.getSnapshot(), { ...options, kind: 'prompt', id: ++lastId, resolve }]);
  });
}

/** Removes the shown question, which its caller has answered, unless another one has taken its place. */
export function dismissActiveAlert(expectedId?: number): void {
  const [active, ...rest] = queue.getSnapshot();
  if (active && (expectedId === undefined || active.id === expectedId)) queue.set(rest);
}

/** Answers every waiting question as if the user had cancelled it. */
export function dismissAllAlerts(): void {
  const requests = queue.getSnapshot();
  queue.set([]);
  for (const request of requests) cancelAlert(request);
}

onAccountChange(dismissAllAlerts);

export function cancelAlert(request: AlertRequest): void {
  if (request.kind === 'prompt') request.resolve(null);
  else request.resolve(false);
}

export interface AlertActionOptions extends Omit<ConfirmOptions, 'autoStart'> {
  readonly action: (optionChecked: boolean) => unknown;
  readonly timeoutMs?: number;
  readonly timeoutMessage?: string;
}

/** Shows progress while the action runs. */
export async function runAlertAction({ action, timeoutMs, timeoutMessage, ...options }: AlertActionOptions): Promise<void> {
  await confirm({
    ...options,
    autoStart: true,
    action: (checked) => runActionWithTimeout(() => action(checked), timeoutMs, timeoutMessage),
  });
}

export class ZeluAlertActionTimeoutError extends Error {
  override readonly name = 'ZeluAlertActionTimeoutError';

  constructor(message = 'Alert action timed out') {
    super(message);
  }
}

export function isZeluAlertActionTimeoutError(error: unknown): boolean {
  return typeof error === 'object' && error !== null && 'name' in error && error.name === 'ZeluAlertActionTimeoutError';
}

/** Gives up waiting after the time-out. The action itself runs on. */
export async function runActionWithTimeout(action: () => unknown, timeoutMs = 0, timeoutMessage?: string): Promise<void> {
  const running = Promise.resolve().then(action);
  await (timeoutMs > 0 ? withTimeLimit(running, timeoutMs, () => new ZeluAlertActionTimeoutError(timeoutMessage)) : running);
}
