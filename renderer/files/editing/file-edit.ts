import { Listeners } from '../../../common/concurrency/listeners.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { EditorProgress } from '../markdown-editor/editor-handle.ts';
import { requireAnswer } from '../native-bridge-error.ts';
import { resourceRevisionKey } from '../revision-key.ts';
import { createFileEditing, writeFileChange } from './create-file-editing.ts';
import type { FileEditing } from './file-editing.ts';
import { inTime, KeptEdit, keepEdits } from './kept-edit.ts';
import { findUnsavedChange, forgetUnsavedChange, keepUnsavedChange, type UnsavedChange } from './unsaved-changes.ts';

const logger = createLogger('files');

/** What is typed is kept for the next start as soon as the user stops for a moment. */
const TYPING_PAUSE_MS = 500;

const sizeOf = (text: string) => new TextEncoder().encode(text).length;

interface OpenedFile {
  /** The text as it was opened. */
  readonly opened: string;
  readonly version: number;
}

export interface FileDraft extends OpenedFile {
  readonly editing: FileEditing;
}

type OnProgress = (progress: EditorProgress) => void;

export interface OpeningFile {
  /** "plain" for a text that is edited as it stands. */
  readonly editFormat?: string | undefined;
  /** The whole text, if a preview has read this very revision. */
  readonly getLoadedText: (revisionKey: string) => string | undefined;
}

/** The editing of one stored file, in a draft of the service that becomes the file's next version. */
export class FileEdit extends KeptEdit<FileDraft, true, OpeningFile> {
  protected readonly toastId = 'file-edit';
  protected readonly origins = { open: 'file-edit-open', save: 'file-save' };
  readonly saved = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #accountId: number | null;
  readonly #resourceId: string;
  /** The text that was last to become a version. Its answer may have got lost. */
  #committed: string | undefined;
  #typingPause: ReturnType<typeof setTimeout> | undefined;

  /** Without an account, nothing is kept for the next start. */
  constructor(accountId: number | null, resourceId: string) {
    super();
    this.#accountId = accountId;
    this.#resourceId = resourceId;
  }

  protected async open(onProgress: OnProgress, isCurrent: () => boolean, file: OpeningFile) {
    await requireAnswer(inTime(window.zelu?.resource.editStart({ resourceId: this.#resourceId })));
    let draft: FileDraft | undefined;
    try {
      const opened = await this.#readOpened(file);
      if (isCurrent()) draft = { ...opened, editing: await this.#createEditing(opened, file.editFormat, onProgress, isCurrent) };
      return draft;
    } finally {
      // Whoever has begun anew meanwhile goes on with the same draft.
      const isHeld = isCurrent() ? draft !== undefined : this.isOpen;
      if (!isHeld) this.#discardDraft();
    }
  }

  /** Goes on with what was left when Zelu ended without a question. */
  async #createEditing(file: OpenedFile, editFormat: string | undefined, onProgress: OnProgress, isCurrent: () => boolean) {
    const follow = (progress: EditorProgress) => {
      onProgress(progress);
      clearTimeout(this.#typingPause);
      this.#typingPause = setTimeout(() => this.#keepChange(), TYPING_PAUSE_MS);
    };
    const editing = await createFileEditing(file.opened, editFormat, follow);
    const left = this.#findLeft();
    if (!left || !isCurrent()) return editing;
    try {
      if (left.version === file.version) {
        editing.applyChange(left.change);
      } else {
        const text = await writeFileChange(left.change);
        if (isCurrent()) this.#offerToCopy(text);
      }
    } catch (failure) {
      // Another version of Zelu has stored it. The file can be edited all the same.
      captureRendererException(failure, { error_origin: this.origins.open });
    }
    return editing;
  }

  #findLeft(): UnsavedChange | undefined {
    return this.#accountId === null ? undefined : findUnsavedChange(this.#accountId, this.#resourceId);
  }

  /** In a newer version of the file, it might undo what somebody else has written. */
  #offerToCopy(text: string): void {
    const action = { label: i18n.t('chat.action.copy'), onClick: () => writeClipboardText(text) };
    notify.warning(i18n.t('memory.files.editor.reloaded'), { id: `${this.toastId}-${this.#resourceId}`, duration: 0, action });
  }

  #keepChange(): void {
    const { draft } = this.getSnapshot();
    if (!draft || this.#accountId === null) return;
    const { version, editing } = draft;
    const change = editing.readChange();
    if (change) keepUnsavedChange(this.#accountId, this.#resourceId, { version, change });
    // The user may still want to copy one of an older version.
    else if (this.#findLeft()?.version === version) forgetUnsavedChange(this.#resourceId);
  }

  protected override forgetStored(): void {
    clearTimeout(this.#typingPause);
    forgetUnsavedChange(this.#resourceId);
  }

  protected onOpenFailed(failure: unknown): string {
    // A text that isn't in UTF-8 fails so: saved again, it would lose its letters. What the decoder says of it helps nobody.
    return (failure instanceof TypeError ? undefined : fileActionErrorMessage(failure)) ?? i18n.t('memory.files.open.failed');
  }

  protected async send({ editing, opened }: FileDraft, isCurrent: () => boolean): Promise<true | undefined> {
    const resourceId = this.#resourceId;
    const { text } = editing.read();
    logger.info(`file save id=${resourceId} bytes=${sizeOf(text)} loadedBytes=${sizeOf(opened)}`);
    if (this.#committed !== text || (await this.#read()) !== text) {
      await requireAnswer(inTime(window.zelu?.resource.updateContent({ resourceId, content: text })));
      if (!isCurrent()) return undefined;
      this.#committed = text;
      const { value } = await requireAnswer(inTime(window.zelu?.resource.editCommit({ resourceId })));
      const { newVersion, activeVersion, resSize } = value;
      logger.info(`file save committed id=${resourceId} version=${newVersion} active=${activeVersion} size=${resSize}`);
    }
    if (!isCurrent()) return undefined;
    this.saved.emit();
    return true;
  }

  protected onSaveFailed(_: FileDraft, failure: unknown): void {
    notify.error(i18n.t('memory.files.editor.saveFailed'), {
      id: this.toastId,
      description: fileActionErrorMessage(failure),
      action: { label: i18n.t('common.retry'), onClick: () => void this.save() },
    });
  }

  protected override discard(): void {
    const { draft } = this.getSnapshot();
    super.discard();
    if (draft) this.#discardDraft();
  }

  override close(): void {
    this.#committed = undefined;
    if (this.getSnapshot().draft) this.forgetStored();
    super.close();
  }

  /** What the preview has read serves, unless the file has changed since or holds more than the preview shows. */
  async #readOpened({ getLoadedText }: OpeningFile): Promise<OpenedFile> {
    const { value } = await requireAnswer(inTime(window.zelu?.resource.detail({ resourceId: this.#resourceId })));
    const loaded = getLoadedText(resourceRevisionKey(value));
    const isWhole = loaded !== undefined && !loaded.includes('\uFFFD') && sizeOf(loaded) === value.resSize;
    logger.info(`file edit open id=${this.#resourceId} body=${isWhole ? 'reader' : 'fetch'}`);
    return { opened: isWhole ? loaded : await this.#read(), version: value.activeVersion };
  }

  async #read(): Promise<string> {
    const { value } = await requireAnswer(inTime(window.zelu?.resource.readBytes({ resourceId: this.#resourceId })));
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(value.data);
  }

  /** The user has moved on, so nobody waits for it. */
  #discardDraft(): void {
    void window.zelu?.resource.editDiscard({ resourceId: this.#resourceId }).catch(() => {});
  }
}

const edits = keepEdits<FileEdit>();

/** The same for every page that shows the file. */
export const fileEdit = (accountId: number | null, resourceId: string): FileEdit =>
  edits(`${accountId}.${resourceId}`, () => new FileEdit(accountId, resourceId));
