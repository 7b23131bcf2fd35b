import { useInsertionEffect } from 'react';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { useScreenKey } from '../ui/transitions/screen-stack.tsx';
import { isTextField } from './shortcuts.ts';

/** Text that the user has typed and that would be lost with its page. Code that is about to close a page asks here first. */

interface UnsavedEdit {
  /** None for an editor outside the workspace's screens, such as one in a dialog, and for text that outlives them. */
  readonly screenKey: number | undefined;
  readonly onDiscard: (() => void) | undefined;
}

const edits = new Set<UnsavedEdit>();

/** A lock that windows hold for each unsaved edit, so that other windows can count them. */
const LOCK = 'unsaved-edits';
/** The same for work under way, such as an answer that is being written. Whoever quits means to end it; a restart that nobody has asked for waits. */
const WORK_LOCK = 'work-under-way';

function lockForOthers(name: string): Disposer {
  let unlock = () => {};
  const released = new Promise<void>((resolve) => {
    unlock = resolve;
  });
  void navigator.locks?.request(name, { mode: 'shared' }, () => released);
  return unlock;
}

/** Keeps Zelu from restarting by itself until the answered disposer is called. */
export const holdUnaskedRestart = (): Disposer => lockForOthers(WORK_LOCK);

/** Who hasn't pressed a key for so long isn't in the middle of a word. */
const TYPING_PAUSE_MS = 60_000;

/** Keeps Zelu from restarting by itself while the user types: what is typed meanwhile would be lost, or reach another program. */
export function holdRestartWhileTyping(): void {
  let release: Disposer | undefined;
  let pause: ReturnType<typeof setTimeout>;
  const end = () => {
    release?.();
    release = undefined;
  };
  const hold = ({ target }: KeyboardEvent) => {
    if (!isTextField(target)) return;
    release ??= holdUnaskedRestart();
    clearTimeout(pause);
    pause = setTimeout(end, TYPING_PAUSE_MS);
  };
  // Before editors, which keep some keys to themselves.
  window.addEventListener('keydown', hold, true);
}

/**
 * Registers unsaved text until the answered disposer is called. Without a screen key, the text survives the screen that shows it.
 * `onDiscard` is called when the user agrees to lose it with the whole page.
 */
export function holdUnsavedEdit(screenKey?: number, onDiscard?: () => void): Disposer {
  const edit = { screenKey, onDiscard };
  edits.add(edit);
  const unlock = lockForOthers(LOCK);
  return () => {
    edits.delete(edit);
    unlock();
  };
}

/** An editor says with this whether it holds text that isn't saved and that ends with its screen. */
export function useUnsavedEdits(unsaved: boolean): void {
  const screenKey = useScreenKey();
  // The other effects rest while a screen is hidden. This one runs on, and ends only with the editor.
  useInsertionEffect(() => (unsaved ? holdUnsavedEdit(screenKey) : undefined), [unsaved, screenKey]);
}

export const unsavedScreenKeys = (): ReadonlySet<number> => new Set([...edits].flatMap(({ screenKey }) => screenKey ?? []));

export const confirmDiscard = (): Promise<boolean> =>
  confirm({
    tone: 'danger',
    layout: 'spacious',
    title: i18n.t('memory.files.editor.discardTitle'),
    description: i18n.t('memory.files.editor.discardDescription'),
    confirmLabel: i18n.t('memory.files.editor.discardConfirm'),
  });

/** Call it before the whole page ends, as at a sign-out. Asks the user only when text would be lost. */
export async function mayDiscardUnsavedEdits(): Promise<boolean> {
  if (edits.size === 0) return true;
  const isConfirmed = await confirmDiscard();
  if (isConfirmed) for (const { onDiscard } of edits) onDiscard?.();
  return isConfirmed;
}

async function countLocks(...names: readonly (string | undefined)[]): Promise<number> {
  const locks = await navigator.locks?.query();
  return locks?.held?.filter(({ name }) => names.includes(name)).length ?? edits.size;
}

/** Counts the unsaved edits of all windows, because a sign-out ends the pages of all of them. */
export const countUnsavedEdits = (): Promise<number> => countLocks(LOCK);

/** Has the user asked about unsaved edits before Zelu quits or the page is reloaded, and about a running session before it quits. */
export function guardUnsavedEdits(mayStopListening: () => Promise<boolean>): void {
  window.zelu?.window.onQuitRequested(async ({ mayAsk, isListening }) => {
    if (!mayAsk) return window.zelu?.window.answerQuit((await countLocks(LOCK, WORK_LOCK)) > 0 ? 'no' : 'yes');
    if (edits.size > 0 || isListening) window.zelu?.window.answerQuit('asking');
    // What has stopped can't go on, so that comes last.
    const mayQuit = (await mayDiscardUnsavedEdits()) && (!isListening || (await mayStopListening()));
    window.zelu?.window.answerQuit(mayQuit ? 'yes' : 'no');
  });
  const reload = new SingleFlight<void>();
  window.addEventListener('keydown', (event) => {
    const isReload = event.key === 'F5' || ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'r');
    if (!isReload || edits.size === 0) return;
    event.preventDefault();
    void reload.run(async () => {
      if (await mayDiscardUnsavedEdits()) window.location.reload();
    });
  });
}
