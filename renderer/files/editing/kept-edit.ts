import { useEffect } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import { isEqual } from '../../../common/equal.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { withTimeLimit } from '../../../common/time.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { onAccountChange, Store, useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { confirmDiscard, holdUnsavedEdit } from '../../workspace/unsaved-edits.ts';
import type { EditorProgress } from '../markdown-editor/editor-handle.ts';

/** A document that is open for editing. */
export interface OpenDraft {
  /** The editor with what the user makes of the text. */
  readonly editing: { readonly read: () => { readonly pristine: boolean }; readonly destroy: () => void };
}

export interface KeptEditState<Draft> {
  readonly draft: Draft | null;
  /** The document is being read. */
  readonly loading: boolean;
  readonly saving: boolean;
  /** Why it couldn't be opened, where the page is to say so. */
  readonly failure: string | null;
  readonly progress: EditorProgress;
}

const UNCHANGED: EditorProgress = { canUndo: false, canRedo: false, isChanged: false };
const CLOSED = { draft: null, loading: false, saving: false, failure: null, progress: UNCHANGED };

/** The text is locked while it is saved. A service that hangs mustn't keep it so. */
const PATIENCE_MS = 20_000;
export const inTime = <T>(answer: Promise<T> | undefined): Promise<T | undefined> =>
  withTimeLimit(answer, PATIENCE_MS, () => new Error('The service takes too long to answer'));

/**
 * The editing of one document. It is kept outside of the pages that show it, so that neither text nor a running save is
 * lost when the user looks at something else: a changed text lasts until they save or give up.
 */
export abstract class KeptEdit<Draft extends OpenDraft, Saved, Hint = void> extends Store<KeptEditState<Draft>> {
  readonly #generation = new Generation();
  #release: Disposer | undefined;

  constructor() {
    super(CLOSED);
  }

  /** What becomes of an attempt takes the place of what became of the last one. */
  protected abstract readonly toastId: string;
  /** Names what failed in reports. */
  protected abstract readonly origins: { readonly open: string; readonly save: string };

  /** Answers nothing when the user has given up meanwhile, or was told why it can't be. */
  protected abstract open(onProgress: (progress: EditorProgress) => void, isCurrent: () => boolean, hint: Hint): Promise<Draft | undefined>;
  /** Tells the user, or answers what the page is to say. */
  protected abstract onOpenFailed(failure: unknown): string | null;

  /** Answers what is stored then; nothing when the user was told that it wasn't. */
  protected abstract send(draft: Draft, isCurrent: () => boolean): Promise<Saved | undefined>;
  /** Tells the user. */
  protected onSaved(_: Saved): void {
    notify.success(i18n.t('memory.files.editor.saved'), { id: this.toastId });
  }
  protected abstract onSaveFailed(draft: Draft, failure: unknown): void;
  /** Some failures are nobody's fault. */
  protected isWorthReporting(_: unknown): boolean {
    return true;
  }

  readonly start = async (hint: Hint): Promise<void> => {
    if (this.isOpen) return;
    const isCurrent = this.#generation.next();
    this.#change({ loading: true, failure: null });
    // Pages are drawn anew when the buttons change, not for each letter.
    const onProgress = (progress: EditorProgress) => {
      if (!isEqual(progress, this.getSnapshot().progress)) this.#change({ progress });
    };
    try {
      const draft = await this.open(onProgress, isCurrent, hint);
      if (isCurrent()) this.#change({ draft: draft ?? null });
      else draft?.editing.destroy();
    } catch (failure) {
      if (!isCurrent()) return;
      captureRendererException(failure, { error_origin: this.origins.open });
      this.#change({ failure: this.onOpenFailed(failure) });
    } finally {
      if (isCurrent()) this.#change({ loading: false });
    }
  };

  /** Asks first when something would be lost. */
  readonly cancel = async (): Promise<void> => {
    const { draft, saving } = this.getSnapshot();
    if (saving) return;
    if (draft && !draft.editing.read().pristine && !(await confirmDiscard())) return;
    const now = this.getSnapshot();
    if (now.draft === draft && !now.saving) this.discard();
  };

  /** Answers the document as it is stored, once a change of it is. */
  readonly save = async (): Promise<Saved | undefined> => {
    const { draft, saving } = this.getSnapshot();
    if (!draft || saving) return;
    if (draft.editing.read().pristine) return void this.discard();
    const isCurrent = this.#generation.next();
    this.#change({ saving: true });
    try {
      const saved = await this.send(draft, isCurrent);
      if (!saved || !isCurrent()) return;
      this.close();
      this.onSaved(saved);
      return saved;
    } catch (failure) {
      if (!isCurrent()) return;
      if (this.isWorthReporting(failure)) captureRendererException(failure, { error_origin: this.origins.save });
      this.onSaveFailed(draft, failure);
    } finally {
      if (isCurrent()) this.#change({ saving: false });
    }
  };

  /** The user looks at something else. Who hasn't changed anything finds the document again, not its editor. */
  leave(): void {
    const { draft, saving } = this.getSnapshot();
    if (!saving && (!draft || draft.editing.read().pristine)) this.discard();
  }

  /** Gives up the draft. */
  protected discard(): void {
    this.close();
  }

  /** The user gives up the text. What is kept of it for the next start must go, too. */
  protected forgetStored(): void {}

  /** Forgets it, whatever is stored. */
  close(): void {
    this.#generation.next();
    const { draft } = this.getSnapshot();
    this.#change(CLOSED);
    draft?.editing.destroy();
  }

  protected get isOpen(): boolean {
    const { draft, loading } = this.getSnapshot();
    return loading || draft !== null;
  }

  #change(change: Partial<KeptEditState<Draft>>): void {
    const next = { ...this.getSnapshot(), ...change };
    if (next.progress.isChanged) this.#release ??= holdUnsavedEdit(undefined, () => this.forgetStored());
    else {
      this.#release?.();
      this.#release = undefined;
    }
    this.set(next);
  }
}

/** Keeps one edit for each document, the same for every page that shows it. All of them end with their user. */
export function keepEdits<Edit extends { readonly close: () => void }>(): (key: string, create: () => Edit) => Edit {
  const edits = new Map<string, Edit>();
  onAccountChange(() => {
    for (const edit of edits.values()) edit.close();
    edits.clear();
  });
  return (key, create) => {
    const edit = edits.get(key) ?? create();
    edits.set(key, edit);
    return edit;
  };
}

/** For the page that shows the document. */
export function useKeptEdit<Draft>(edit: Pick<Store<KeptEditState<Draft>>, 'subscribe' | 'getSnapshot'> & { leave: () => void }) {
  useEffect(() => () => edit.leave(), [edit]);
  return useStore(edit);
}
