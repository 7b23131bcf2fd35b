import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import { keepEdits } from '../../files/editing/kept-edit.ts';
import { notify } from '../../ui/notices/notify.ts';
import { MemoryDocumentEdit } from '../documents/document-edit.ts';
import { documentLines } from '../documents/new-lines.ts';
import type { EditBase } from '../documents/save-text.ts';
import {
  type AboutYouDocument,
  aboutYouLines,
  isAboutYouRevisionConflict,
  putAboutYouDocument,
  readAboutYouDocument,
  replaceAboutYouDocument,
  type SavedAboutYou,
} from './about-you-document.ts';
import { aboutYouLinesKey, markAboutYouViewed } from './about-you-state.ts';

const logger = createLogger('about-you-document');

/** Shows a document that the user has just changed. None of its lines is news to them. */
export async function showOwnAboutYou(accountId: number | null, document: AboutYouDocument): Promise<void> {
  const key = aboutYouLinesKey(accountId);
  if (key) await documentLines(key).absorb(aboutYouLines(document));
  markAboutYouViewed(accountId, document.updatedAt);
  putAboutYouDocument(document);
}

class AboutYouEdit extends MemoryDocumentEdit<AboutYouDocument, SavedAboutYou> {
  protected readonly toastId = 'about-you-save';
  protected readonly origins = { open: 'about-you-edit-open', save: 'about-you-save' };
  protected readonly texts = { reloaded: 'memory.aboutYou.reloaded', loadFailed: 'memory.aboutYou.loadFailed' } as const;
  protected readonly read = readAboutYouDocument;
  protected readonly replace = replaceAboutYouDocument;
  protected readonly isStale = isAboutYouRevisionConflict;
  readonly #accountId: number | null;

  constructor(accountId: number | null) {
    super();
    this.#accountId = accountId;
  }

  protected show({ document, ignoredLines }: SavedAboutYou): Promise<void> {
    logger.info(`about-you saved rev=${document.rev} entries=${document.entries.length} ignored=${ignoredLines}`);
    return showOwnAboutYou(this.#accountId, document);
  }

  protected override onSaved({ document, ignoredLines, base }: SavedAboutYou & { readonly base: EditBase }): void {
    const ignored = ignoredLines > 0 ? i18n.t('memory.aboutYou.settingsLinesIgnored') : undefined;
    if (ignored && document.markdown === base.markdown) notify.warning(ignored, { id: this.toastId });
    else notify.success(i18n.t('memory.aboutYou.saved'), { id: this.toastId, description: ignored });
  }
}

const edits = keepEdits<AboutYouEdit>();

/** The same for every page of the document. */
export const aboutYouEdit = (accountId: number | null): AboutYouEdit => edits(String(accountId), () => new AboutYouEdit(accountId));
