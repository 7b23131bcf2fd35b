import type { Disposer } from '../../../common/disposers.ts';
import { Generation } from '../../../common/generation.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import type { HistoryDepth, MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
import { confirmDiscard, holdUnsavedEdit } from '../../shell/unsaved-edits.ts';
import { onAccountChange, Store } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';

/** What can be edited of a recap. Only the body is; the rest goes back as it came. */
export interface RecapEditSnapshot {
  readonly title: string;
  readonly summary: string;
  /** Markdown. */
  readonly body: string;
  /** Names the version that was read. A save of an older one is refused. */
  readonly updatedAt: number;
}

/** A recap that has been opened for editing. */
export interface RecapDraft extends RecapEditSnapshot {
  /** The body as it was read. */
  readonly initialBody: string;
  readonly editing: MarkdownEditing;
}

export interface RecapEditState {
  readonly draft: RecapDraft | null;
  /** The recap is being read. */
  readonly loading: boolean;
  readonly saving: boolean;
  readonly history: HistoryDepth;
}

const CLOSED: RecapEditState = { draft: null, loading: false, saving: false, history: { canUndo: false, canRedo: false } };

/**
 * The editing of one recap. It is kept outside of the page that shows it, so that neither text nor a running save
 * is lost when the user looks at something else: it lasts until they save or give up.
 */
export class RecapEditing extends Store<RecapEditState> {
  readonly #recap: { readonly chatId: string; readonly recapId?: string };
  readonly #generation = new Generation();
  #release: Disposer | undefined;

  constructor(listeningChatId: number, recapId: string | undefined) {
    super(CLOSED);
    this.#recap = { chatId: String(listeningChatId), ...(recapId && { recapId }) };
  }

  readonly start = async (): Promise<void> => {
    const { draft, loading } = this.getSnapshot();
    if (draft || loading) return;
    const isCurrent = this.#generation.next();
    this.#change({ loading: true });
    try {
      const [answer, { createMarkdownEditing }] = await Promise.all([
        window.zelu?.recap.readForEdit(this.#recap),
        import('../../files/markdown-editor/create-editing.ts'),
      ]);
      if (!isCurrent()) return;
      if (!answer?.ok) return void notify.error(i18n.t('recap.edit.openFailed'));
      const { snapshot } = answer;
      const editing = await createMarkdownEditing({
        defaultValue: snapshot.body,
        // What the editor merely writes differently is no change.
        onChange: ({ markdown, pristine }) => this.#changeBody(pristine ? snapshot.body : markdown),
        onHistoryChange: (history) => this.#change({ history }),
      });
      if (isCurrent()) this.#change({ draft: { ...snapshot, initialBody: snapshot.body, editing } });
      else editing.destroy();
    } catch (failure) {
      if (!isCurrent()) return;
      captureRendererException(failure, { error_origin: 'recap-edit-open' });
      notify.error(i18n.t('recap.edit.openFailed'));
    } finally {
      if (isCurrent()) this.#change({ loading: false });
    }
  };

  /** Asks first when something would be lost. */
  readonly cancel = async (): Promise<void> => {
    const { draft } = this.#flushed();
    if (!draft || this.getSnapshot().saving) return;
    if (isDirty(draft) && !(await confirmDiscard())) return;
    const now = this.getSnapshot();
    if (!now.saving && now.draft?.editing === draft.editing) this.close();
  };

  /** Answers the recap as it is stored, once a change of it is. */
  readonly save = async (): Promise<RecapEditSnapshot | undefined> => {
    if (this.getSnapshot().saving) return;
    const { draft } = this.#flushed();
    if (!draft) return;
    if (!isDirty(draft)) return void this.close();
    const isCurrent = this.#generation.next();
    this.#change({ saving: true });
    try {
      const { title, summary, body, updatedAt } = draft;
      const answer = await window.zelu?.recap.edit({ ...this.#recap, title, summary, body, updatedAt });
      if (!isCurrent()) return;
      if (!answer?.ok) return void this.#notifyRefusal(draft, answer?.reason);
      this.close();
      notify.success(i18n.t('memory.files.editor.saved'));
      return answer.snapshot;
    } catch (failure) {
      if (!isCurrent()) return;
      captureRendererException(failure, { error_origin: 'recap-edit-save' });
      this.#notifyRefusal(draft);
    } finally {
      if (isCurrent()) this.#change({ saving: false });
    }
  };

  /** Gives up the draft. */
  close(): void {
    this.#generation.next();
    const { draft } = this.getSnapshot();
    this.#change(CLOSED);
    draft?.editing.destroy();
  }

  #notifyRefusal(draft: RecapDraft, reason = ''): void {
    const text = i18n.t(REFUSALS[reason as keyof typeof REFUSALS] ?? 'recap.edit.saveFailed');
    if (reason !== 'conflict') return void notify.error(text);
    // Such a text can't be saved any more, only taken along. So this notice waits for the user.
    let { body } = draft;
    const copy = () => {
      const { draft: current } = this.#flushed();
      if (current?.editing === draft.editing) ({ body } = current);
      return writeClipboardText(body);
    };
    notify.error(text, { duration: 0, action: { label: i18n.t('chat.action.copy'), onClick: copy } });
  }

  #changeBody(body: string): void {
    const { draft } = this.getSnapshot();
    if (draft && draft.body !== body) this.#change({ draft: { ...draft, body } });
  }

  /** With the last letter typed. */
  #flushed(): RecapEditState {
    this.getSnapshot().draft?.editing.flush();
    return this.getSnapshot();
  }

  #change(change: Partial<RecapEditState>): void {
    const next = { ...this.getSnapshot(), ...change };
    const isUnsaved = next.draft !== null && isDirty(next.draft);
    if (isUnsaved) this.#release ??= holdUnsavedEdit();
    else {
      this.#release?.();
      this.#release = undefined;
    }
    this.set(next);
  }
}

const isDirty = ({ body, initialBody }: RecapDraft) => body !== initialBody;

const REFUSALS = { conflict: 'recap.edit.conflict', legacy: 'recap.edit.legacy' } as const;

const editings = new Map<string, RecapEditing>();

onAccountChange(() => {
  for (const editing of editings.values()) editing.close();
  editings.clear();
});

/** The same for every page that shows the recap. */
export function recapEditing(listeningChatId: number, recapId?: string): RecapEditing {
  const key = `${listeningChatId}:${recapId ?? ''}`;
  const editing = editings.get(key) ?? new RecapEditing(listeningChatId, recapId);
  editings.set(key, editing);
  return editing;
}
