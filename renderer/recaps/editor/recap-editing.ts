import { i18n } from '../../../common/i18n/i18n.ts';
import { inTime, KeptEdit, type KeptEditState, keepEdits } from '../../files/editing/kept-edit.ts';
import type { EditorProgress, MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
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

/** A recap as it was opened for editing, with what the user makes of its body. */
export interface RecapDraft extends RecapEditSnapshot {
  readonly editing: MarkdownEditing;
}

export type RecapEditState = KeptEditState<RecapDraft>;

const TOAST_ID = 'recap-edit';

/** The editing of one recap. */
export class RecapEditing extends KeptEdit<RecapDraft, RecapEditSnapshot> {
  protected readonly toastId = TOAST_ID;
  protected readonly origins = { open: 'recap-edit-open', save: 'recap-edit-save' };
  readonly #recap: { readonly chatId: string; readonly recapId?: string };
  /** The draft's text as it was read, and as it was sent each time. */
  readonly #ownTexts = new Set<string>();

  constructor(listeningChatId: number, recapId: string | undefined) {
    super();
    this.#recap = { chatId: String(listeningChatId), ...(recapId && { recapId }) };
  }

  protected async open(onProgress: (progress: EditorProgress) => void, isCurrent: () => boolean) {
    const [answer, { createMarkdownEditing }] = await Promise.all([
      inTime(window.zelu?.recap.readForEdit(this.#recap)),
      import('../../files/markdown-editor/create-editing.ts'),
    ]);
    if (!isCurrent()) return undefined;
    if (!answer?.ok) {
      this.onOpenFailed();
      return undefined;
    }
    return { ...answer.snapshot, editing: await createMarkdownEditing(answer.snapshot.body, onProgress) };
  }

  protected onOpenFailed(): null {
    notify.error(i18n.t('recap.edit.openFailed'), { id: TOAST_ID });
    return null;
  }

  /**
   * A save whose answer got lost may be stored all the same. The next one then names an older version than there is,
   * but nobody else's text would be overwritten.
   */
  protected async send(draft: RecapDraft, isCurrent: () => boolean): Promise<RecapEditSnapshot | undefined> {
    const { markdown: body } = draft.editing.read();
    const send = ({ title, summary, updatedAt }: RecapEditSnapshot) =>
      inTime(window.zelu?.recap.edit({ ...this.#recap, title, summary, body, updatedAt }));
    this.#ownTexts.add(draft.body).add(body);
    let answer = await send(draft);
    if (answer?.ok === false && answer.reason === 'conflict' && isCurrent()) {
      const stored = await inTime(window.zelu?.recap.readForEdit(this.#recap));
      if (isCurrent() && stored?.ok && this.#ownTexts.has(stored.snapshot.body)) answer = await send(stored.snapshot);
    }
    if (answer?.ok) return answer.snapshot;
    if (isCurrent()) this.#notifyRefusal(draft, answer?.reason);
    return undefined;
  }

  protected onSaveFailed(draft: RecapDraft): void {
    this.#notifyRefusal(draft);
  }

  override close(): void {
    this.#ownTexts.clear();
    super.close();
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
}

const REFUSALS = { conflict: 'recap.edit.conflict', legacy: 'recap.edit.legacy' } as const;

const editings = keepEdits<RecapEditing>();

/** The same for every page that shows the recap. */
export const recapEditing = (listeningChatId: number, recapId?: string): RecapEditing =>
  editings(`${listeningChatId}:${recapId ?? ''}`, () => new RecapEditing(listeningChatId, recapId));
