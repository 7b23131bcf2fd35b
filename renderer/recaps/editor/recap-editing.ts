import type { Disposer } from '../../../common/disposers.ts';
import { isEqual } from '../../../common/equal.ts';
import { Generation } from '../../../common/generation.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { withTimeLimit } from '../../../common/time.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import type { EditorProgress, MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
import { onAccountChange, Store } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';
import { confirmDiscard, holdUnsavedEdit } from '../../workspace/unsaved-edits.ts';

/** What can be edited of a recap. Only the body is; the rest goes back as it came. */
export interface RecapEditSnapshot {
  readonly title: string;
  readonly summary: string;
  /** Markdown. */
  readonly body: string;
  /** Names the version that was read. A save of an older one is refused. */
  readonly updatedAt: number;
}

/** A recap as it was opened for editing, with what the user makes of its body. */
export interface RecapDraft extends RecapEditSnapshot {
  readonly editing: MarkdownEditing;
}

export interface RecapEditState {
  readonly draft: RecapDraft | null;
  /** The recap is being read. */
  readonly loading: boolean;
  readonly saving: boolean;
  readonly progress: EditorProgress;
}

/** What becomes of an attempt takes the place of what became of the last one. */
const TOAST_ID = 'recap-edit';

/** The text is locked while it is saved. A service that hangs mustn't keep it so. */
const PATIENCE_MS = 20_000;
const inTime = <T>(answer: Promise<T> | undefined) =>
  withTimeLimit(answer, PATIENCE_MS, () => new Error('The service takes too long to answer'));

const UNCHANGED: EditorProgress = { canUndo: false, canRedo: false, isChanged: false };
const CLOSED: RecapEditState = { draft: null, loading: false, saving: false, progress: UNCHANGED };

/**
 * The editing of one recap. It is kept outside of the page that shows it, so that neither text nor a running save
 * is lost when the user looks at something else: a changed text lasts until they save or give up.
 */
export class RecapEditing extends Store<RecapEditState> {
  readonly #recap: { readonly chatId: string; readonly recapId?: string };
  readonly #generation = new Generation();
  /** The draft's text as it was read, and as it was sent each time. */
  readonly #ownTexts = new Set<string>();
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
        inTime(window.zelu?.recap.readForEdit(this.#recap)),
        import('../../files/markdown-editor/create-editing.ts'),
      ]);
      if (!isCurrent()) return;
      if (!answer?.ok) return void notify.error(i18n.t('recap.edit.openFailed'), { id: TOAST_ID });
      const { snapshot } = answer;
      const editing = await createMarkdownEditing(snapshot.body, (progress) => {
        // Pages are drawn anew when the buttons change, not for each letter.
        if (!isEqual(progress, this.getSnapshot().progress)) this.#change({ progress });
      });
      if (isCurrent()) this.#change({ draft: { ...snapshot, editing } });
      else editing.destroy();
    } catch (failure) {
      if (!isCurrent()) return;
      captureRendererException(failure, { error_origin: 'recap-edit-open' });
      notify.error(i18n.t('recap.edit.openFailed'), { id: TOAST_ID });
    } finally {
      if (isCurrent()) this.#change({ loading: false });
    }
  };

  /** Asks first when something would be lost. */
  readonly cancel = async (): Promise<void> => {
    const { draft, saving } = this.getSnapshot();
    if (!draft || saving) return;
    if (!draft.editing.read().pristine && !(await confirmDiscard())) return;
    const now = this.getSnapshot();
    if (now.draft === draft && !now.saving) this.close();
  };

  /** Answers the recap as it is stored, once a change of it is. */
  readonly save = async (): Promise<RecapEditSnapshot | undefined> => {
    const { draft, saving } = this.getSnapshot();
    if (!draft || saving) return;
    const { markdown: body, pristine } = draft.editing.read();
    if (pristine) return void this.close();
    const isCurrent = this.#generation.next();
    this.#change({ saving: true });
    try {
      const answer = await this.#send(draft, body, isCurrent);
      if (!isCurrent()) return;
      if (!answer?.ok) return void this.#notifyRefusal(draft, answer?.reason);
      this.close();
      notify.success(i18n.t('memory.files.editor.saved'), { id: TOAST_ID });
      return answer.snapshot;
    } catch (failure) {
      if (!isCurrent()) return;
      captureRendererException(failure, { error_origin: 'recap-edit-save' });
      this.#notifyRefusal(draft);
    } finally {
      if (isCurrent()) this.#change({ saving: false });
    }
  };

  /**
   * A save whose answer got lost may be stored all the same. The next one then names an older version than there is,
   * but nobody else's text would be overwritten.
   */
  async #send(draft: RecapDraft, body: string, isCurrent: () => boolean) {
    const send = ({ title, summary, updatedAt }: RecapEditSnapshot) =>
      inTime(window.zelu?.recap.edit({ ...this.#recap, title, summary, body, updatedAt }));
    this.#ownTexts.add(draft.body).add(body);
    const answer = await send(draft);
    if (answer?.ok !== false || answer.reason !== 'conflict' || !isCurrent()) return answer;
    const stored = await inTime(window.zelu?.recap.readForEdit(this.#recap));
    return isCurrent() && stored?.ok && this.#ownTexts.has(stored.snapshot.body) ? send(stored.snapshot) : answer;
  }

  /** The user looks at something else. Who hasn't changed anything finds the recap again, not its editor. */
  leave(): void {
    const { draft, saving } = this.getSnapshot();
    if (!saving && (!draft || draft.editing.read().pristine)) this.close();
  }

  /** Gives up the draft. */
  close(): void {
    this.#generation.next();
    this.#ownTexts.clear();
    const { draft } = this.getSnapshot();
    this.#change(CLOSED);
    draft?.editing.destroy();
  }

  #notifyRefusal(draft: RecapDraft, reason = ''): void {
    const text = i18n.t(REFUSALS[reason as keyof typeof REFUSALS] ?? 'recap.edit.saveFailed');
    if (reason !== 'conflict' && reason !== 'not_found') return void notify.error(text, { id: TOAST_ID });
    // The draft can't be saved any more, only copied. So this notice stays until the user closes it.
    let { markdown } = draft.editing.read();
    const copy = () => {
      if (this.getSnapshot().draft === draft) ({ markdown } = draft.editing.read());
      return writeClipboardText(markdown);
    };
    const action = { label: i18n.t('chat.action.copy'), onClick: copy };
    notify.error(text, { id: `${TOAST_ID}-${draft.updatedAt}`, duration: 0, action });
  }

  #change(change: Partial<RecapEditState>): void {
    const next = { ...this.getSnapshot(), ...change };
    if (next.progress.isChanged) this.#release ??= holdUnsavedEdit();
    else {
      this.#release?.();
      this.#release = undefined;
    }
    this.set(next);
  }
}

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
