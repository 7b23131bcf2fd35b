import type { ParseKeys } from 'i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { isReadableMarkdown } from '../../content/markdown/markdown.tsx';
import { createFileEditing } from '../../files/editing/create-file-editing.ts';
import { joinDocumentTitle, splitDocumentTitle } from '../../files/editing/document-title.ts';
import type { FileEditing } from '../../files/editing/file-editing.ts';
import { KeptEdit } from '../../files/editing/kept-edit.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import type { EditorProgress } from '../../files/markdown-editor/editor-handle.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';
import {
  aboutYouSaveText,
  changesDocument,
  type DatedFact,
  type EditBase,
  type EditorForm,
  editorFormOf,
  memoryEditBase,
  memorySaveMarkdown,
} from './save-text.ts';

const logger = createLogger('memory-documents');

/** A document of the memory as its editing needs it. */
export interface EditableDocument {
  readonly rev: string;
  readonly markdown: string;
  readonly entries: readonly DatedFact[];
}

export interface DocumentDraft {
  readonly editing: FileEditing;
  readonly base: EditBase;
  /** The revision that the edit has started from. */
  readonly rev: string;
  readonly toEditorForm: EditorForm;
}

/** What a kind of document says of its edits. */
export interface DocumentEditTexts {
  readonly reloaded: ParseKeys;
  readonly loadFailed: ParseKeys;
}

/** The editing of one document of the memory. `Answer` is what the service makes of a save. */
export abstract class MemoryDocumentEdit<
  Document extends EditableDocument,
  Answer extends { readonly document: Document },
> extends KeptEdit<DocumentDraft, Answer & { readonly base: EditBase }, Document> {
  protected abstract readonly texts: DocumentEditTexts;
  /** What this edit has sent or begun with. A save whose answer got lost may be stored all the same. */
  readonly #ownTexts = new Set<string>();

  /** Reads the latest version. The failure to save may hold it already. */
  protected abstract read(failure: unknown): Promise<Document>;
  /** Answers nothing when the user was told why nothing is saved. */
  protected abstract replace(text: string, rev: string, draft: DocumentDraft): Promise<Answer | undefined>;
  protected abstract isStale(failure: unknown): boolean;
  /** Puts the user's own version before all who show the document. */
  protected abstract show(answer: Answer): Promise<void>;

  protected async open(onProgress: (progress: EditorProgress) => void, _: () => boolean, { markdown, entries, rev }: Document) {
    const base = memoryEditBase(markdown, entries);
    let known: ReturnType<FileEditing['read']> | undefined;
    const follow = (progress: EditorProgress) => {
      known = undefined;
      onProgress(progress);
    };
    const editing = await createFileEditing(base.text, 'markdown', follow, isReadableDocument);
    const toEditorForm = editorFormOf(base.text, writtenBy(editing, base.text));
    // Writing out a long text takes time, and a save asks for it twice.
    const read = () => {
      known ??= readChanges(editing, base, toEditorForm);
      return known;
    };
    return { editing: { ...editing, read }, base, rev, toEditorForm };
  }

  protected onOpenFailed(): string {
    return i18n.t('memory.files.open.failed');
  }

  protected async send(draft: DocumentDraft, isCurrent: () => boolean) {
    const answer = await this.#replace(draft, draft.editing.read().text, isCurrent);
    if (!answer || !isCurrent()) return undefined;
    await this.show(answer);
    return { ...answer, base: draft.base };
  }

  async #replace(draft: DocumentDraft, text: string, isCurrent: () => boolean): Promise<Answer | undefined> {
    this.#ownTexts.add(contentOf(draft.base.markdown));
    let conflict: unknown;
    try {
      return await this.replace(text, draft.rev, draft);
    } catch (failure) {
      if (!isCurrent() || !this.isStale(failure)) throw failure;
      conflict = failure;
    } finally {
      this.#ownTexts.add(contentOf(text));
    }
    logger.info(`${this.toastId} conflict; reloading`);
    const latest = await this.read(conflict).catch(() => undefined);
    if (!isCurrent()) return undefined;
    if (!latest) return void this.#notifyFailure(i18n.t(this.texts.loadFailed));
    if (this.#ownTexts.has(contentOf(latest.markdown))) return this.replace(text, latest.rev, draft);
    this.#startAnew(latest, text);
    return undefined;
  }

  /** The text that was typed can't be saved any more, only copied. So the notice stays until the user closes it. */
  #startAnew(latest: Document, text: string): void {
    this.close();
    void this.start(latest);
    const action = { label: i18n.t('chat.action.copy'), onClick: () => writeClipboardText(text) };
    notify.warning(i18n.t(this.texts.reloaded), { id: `${this.toastId}-${latest.rev}`, duration: 0, action });
  }

  protected onSaveFailed(_: DocumentDraft, failure: unknown): void {
    const { status, code } = failure as Partial<ZeluApiError>;
    logger.warn(`${this.toastId} failed status=${status} code=${code}`);
    this.#notifyFailure(fileActionErrorMessage(failure), { label: i18n.t('common.retry'), onClick: () => void this.save() });
  }

  #notifyFailure(description: string | undefined, action?: { readonly label: string; readonly onClick: () => void }): void {
    notify.error(i18n.t('memory.files.editor.saveFailed'), { id: this.toastId, description, action });
  }

  override close(): void {
    this.#ownTexts.clear();
    super.close();
  }
}

/** Its lines, however many are blank between them. */
const contentOf = (markdown: string): string => markdown.replace(/\n\s*\n/g, '\n').trim();

/** The text as it is to be stored. Another way of writing the same is no change of it. */
function readChanges(editing: FileEditing, base: EditBase, toEditorForm: EditorForm) {
  const { text: typed, pristine } = editing.read();
  if (pristine || !changesDocument(base.text, typed, toEditorForm)) return { text: base.markdown, pristine: true };
  const text = memorySaveMarkdown(base, aboutYouSaveText(base.text, typed, toEditorForm));
  return { text, pristine: text === base.markdown };
}

/** Each fact is a line, so however many there are, each is parsed by itself. */
const isReadableDocument = (text: string) => text.split('\n').every(isReadableMarkdown);

/** The whole text as the editor writes it. The title has a field of its own, which keeps all signs. */
function writtenBy(editing: FileEditing, text: string): string {
  if (editing.kind === 'plain') return text;
  const { title } = splitDocumentTitle(text);
  return joinDocumentTitle(title, editing.body.readOwnForm(), i18n.t('memory.files.editor.untitled'));
}
