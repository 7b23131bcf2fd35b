import { Listeners } from '../../../common/concurrency/listeners.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import { notify } from '../../ui/notices/notify.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { EditorProgress } from '../markdown-editor/editor-handle.ts';
import { requireAnswer } from '../native-bridge-error.ts';
import { resourceRevisionKey } from '../revision-key.ts';
import { createFileEditing } from './create-file-editing.ts';
import type { FileEditing } from './file-editing.ts';
import { inTime, KeptEdit, keepEdits } from './kept-edit.ts';

const logger = createLogger('files');
const sizeOf = (text: string) => new TextEncoder().encode(text).length;

export interface FileDraft {
  readonly editing: FileEditing;
  /** As it was opened. */
  readonly opened: string;
}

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
  readonly #resourceId: string;
  /** The text that was last to become a version. Its answer may have got lost. */
  #committed: string | undefined;

  constructor(resourceId: string) {
    super();
    this.#resourceId = resourceId;
  }

  protected async open(onProgress: (progress: EditorProgress) => void, isCurrent: () => boolean, file: OpeningFile) {
    await requireAnswer(inTime(window.zelu?.resource.editStart({ resourceId: this.#resourceId })));
    let draft: FileDraft | undefined;
    try {
      const opened = await this.#readOpened(file);
      if (isCurrent()) draft = { opened, editing: await createFileEditing(opened, file.editFormat, onProgress) };
      return draft;
    } finally {
      // Whoever has begun anew meanwhile goes on with the same draft.
      const isHeld = isCurrent() ? draft !== undefined : this.isOpen;
      if (!isHeld) this.#discardDraft();
    }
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
    super.close();
  }

  /** What the preview has read serves, unless the file has changed since or holds more than the preview shows. */
  async #readOpened({ getLoadedText }: OpeningFile): Promise<string> {
    const { value } = await requireAnswer(inTime(window.zelu?.resource.detail({ resourceId: this.#resourceId })));
    const loaded = getLoadedText(resourceRevisionKey(value));
    const isWhole = loaded !== undefined && !loaded.includes('\uFFFD') && sizeOf(loaded) === value.resSize;
    logger.info(`file edit open id=${this.#resourceId} body=${isWhole ? 'reader' : 'fetch'}`);
    return isWhole ? loaded : this.#read();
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
export const fileEdit = (resourceId: string): FileEdit => edits(resourceId, () => new FileEdit(resourceId));
