import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import { keepEdits } from '../../files/editing/kept-edit.ts';
import type { EditorProgress } from '../../files/markdown-editor/editor-handle.ts';
import { MemoryDocumentEdit } from '../../memory/documents/document-edit.ts';
import { documentLines } from '../../memory/documents/new-lines.ts';
import { currentUser, Store } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { personLinesKey } from './people-actions.ts';
import { readPeopleList } from './people-list.ts';
import { markPersonViewed, personContentVersion } from './people-newness.ts';
import {
  isPersonGone,
  isPersonRevisionConflict,
  type PersonDocumentData,
  type PersonSave,
  personDocumentFromConflict,
  personLines,
  personNameFromMarkdown,
  putPersonDocument,
  readPersonDocument,
  replacePersonDocument,
} from './person-document.ts';

const logger = createLogger('people-documents');

export const PERSON_HEADLINE_MAX_LENGTH = 60;

/** Shows a document that the user has just changed. Nothing of it is news to them. */
export async function showOwnPerson(accountId: number | null, personId: string, document: PersonDocumentData): Promise<void> {
  const { id: currentId } = document;
  const key = personLinesKey(accountId, currentId);
  if (key) await documentLines(key).absorb(personLines(document));
  putPersonDocument(personId, document);
  const markViewed = async () => {
    const person = (await readPeopleList()).people.find(({ id }) => id === currentId);
    if (person) markPersonViewed(accountId, personContentVersion(person));
  };
  // The query itself tells of a failure.
  void markViewed().catch(() => {});
}

export class PersonEdit extends MemoryDocumentEdit<PersonDocumentData, PersonSave> {
  protected readonly toastId = 'person-document-save';
  protected readonly origins = { open: 'person-edit-open', save: 'person-save' };
  protected readonly texts = { reloaded: 'memory.people.document.reloaded', loadFailed: 'memory.people.detailLoadFailed' } as const;
  protected readonly isStale = isPersonRevisionConflict;
  /** What the user has typed; nothing before that. It outlives a newer version of the document. */
  readonly headline = new Store<string | undefined>(undefined);
  readonly #accountId: number | null;
  readonly #personId: string;
  #opened: Pick<PersonDocumentData, 'name' | 'headline'> = { name: '', headline: '' };

  constructor(accountId: number | null, personId: string) {
    super();
    this.#accountId = accountId;
    this.#personId = personId;
  }

  protected override async open(onProgress: (progress: EditorProgress) => void, isCurrent: () => boolean, document: PersonDocumentData) {
    this.#opened = document;
    let progress: EditorProgress = { canUndo: false, canRedo: false, isChanged: false };
    const report = () => onProgress({ ...progress, isChanged: progress.isChanged || this.#newHeadline() !== undefined });
    const follow = (next: EditorProgress) => {
      progress = next;
      report();
    };
    const draft = await super.open(follow, isCurrent, document);
    const { editing, base } = draft;
    const stop = this.headline.subscribe(report);
    report();
    const read = () => {
      const written = editing.read();
      const isUntitled = editing.kind === 'document' && editing.title.getSnapshot().trim() === '';
      const text = isUntitled ? withHeadingOf(base.markdown, written.text) : written.text;
      return { text, pristine: text === base.markdown && this.#newHeadline() === undefined };
    };
    const destroy = () => {
      stop();
      editing.destroy();
    };
    return { ...draft, editing: { ...editing, read, destroy } };
  }

  #newHeadline(): string | undefined {
    const typed = this.headline.getSnapshot()?.trim();
    return typed === this.#opened.headline ? undefined : typed;
  }

  protected async read(failure: unknown): Promise<PersonDocumentData> {
    const latest = personDocumentFromConflict(failure);
    if (!latest) return readPersonDocument(this.#personId);
    putPersonDocument(this.#personId, latest);
    return latest;
  }

  protected async replace(text: string, rev: string): Promise<PersonSave | undefined> {
    const name = personNameFromMarkdown(text);
    const title = name === this.#opened.name ? undefined : name;
    const isCurrent = currentUser();
    const saved = await replacePersonDocument(this.#personId, rev, text, this.#newHeadline(), title);
    const { document, ambiguousLines } = saved;
    if (ambiguousLines.length === 0) {
      logger.info(`person saved entries=${document.entries.length} renamed=${Boolean(title)}`);
      return saved;
    }
    logger.info(`person save ambiguous lines=${ambiguousLines.length}`);
    if (isCurrent())
      notify.warning(i18n.t('memory.people.document.ambiguous'), { id: this.toastId, description: ambiguousLines.join('\n') });
    return undefined;
  }

  protected show({ document }: PersonSave): Promise<void> {
    return showOwnPerson(this.#accountId, this.#personId, document);
  }

  protected override onSaved(): void {
    this.headline.set(undefined);
    notify.success(i18n.t('memory.people.document.saved'), { id: this.toastId });
  }

  protected override isWorthReporting(failure: unknown): boolean {
    return !isPersonGone(failure);
  }

  protected override discard(): void {
    this.headline.set(undefined);
    super.discard();
  }
}

const HEADING = /^#(?:[^\S\n].*)?$/m;

/** The editor calls a document without a title "Untitled". A person has the name that they had. */
function withHeadingOf(stored: string, text: string): string {
  const heading = HEADING.exec(stored)?.[0];
  return heading === undefined ? text.replace(/^#[^\S\n].*\n*/, '') : text.replace(HEADING, () => heading);
}

const edits = keepEdits<PersonEdit>();

/** The same for every page of the person. */
export const personEdit = (accountId: number | null, personId: string): PersonEdit =>
  edits(`${accountId}.${personId}`, () => new PersonEdit(accountId, personId));
