import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { currentUser } from '../store.ts';
import { uploadQuickCapture } from './capture-requests.ts';
import type { CaptureFile } from './picked-files.ts';
import { dismissNotice, showError, showProgress } from './quick-capture-notice.ts';

/** A file and the chat that it is meant for, which may no longer be the running one when it is sent again. */
interface Upload {
  readonly chatId: number;
  readonly file: CaptureFile;
  /** False once the user has gone: the next one neither sends the file nor hears of it. */
  readonly isWanted: () => boolean;
}

export interface UploadOptions {
  /** Without one, only a failure is told. */
  readonly progressTitle?: string;
  /** Some of what the user chose can't be captured. */
  readonly hasRejected?: boolean;
}

/**
 * Sends the user's files to their listening, one after another: what is added meanwhile waits for its turn. When the
 * last has been sent, one notice tells whether some are missing, and offers to send these again.
 */
export class CaptureUploads {
  readonly #queue = new SerialQueue();
  #running = 0;
  #failed: Upload[] = [];
  #hasRejected = () => false;
  #progressTitle = '';

  add(chatId: number, files: readonly CaptureFile[], options: UploadOptions = {}): Promise<void> {
    return this.#send(
      files.map((file) => ({ chatId, file, isWanted: currentUser() })),
      options,
    );
  }

  async #send(uploads: readonly Upload[], { progressTitle, hasRejected = false }: UploadOptions): Promise<void> {
    this.#running++;
    if (hasRejected) this.#hasRejected = currentUser();
    if (progressTitle) {
      this.#progressTitle = progressTitle;
      showProgress(progressTitle);
    }
    await this.#queue.run(async () => {
      for (const upload of uploads) if (upload.isWanted() && !(await isSaved(upload))) this.#failed.push(upload);
    });
    this.#running--;
    this.settleNotice();
  }

  /** Tells what the notice is to say once nothing else is told by it. */
  settleNotice(): void {
    if (this.#running > 0) return;
    const progressTitle = this.#progressTitle;
    const hasRejected = this.#hasRejected();
    this.#hasRejected = () => false;
    this.#failed = this.#failed.filter(({ isWanted }) => isWanted());
    const title = i18n.t('chat.quickCapture.alert.captureFailed');
    if (this.#failed.length > 0) {
      const retry = () => void this.#send(this.#failed.splice(0), { progressTitle });
      showError(title, { retry, onGivenUp: () => void this.#failed.splice(0) });
    } else if (hasRejected) showError(title);
    else dismissNotice();
  }
}

const isSaved = ({ chatId, file }: Upload): Promise<boolean> =>
  uploadQuickCapture(chatId, file).then(
    ({ ok }) => ok,
    () => false,
  );
