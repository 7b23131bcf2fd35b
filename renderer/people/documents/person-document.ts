import { asRecord, recordOf, textOf } from '../../../common/loose-values.ts';
import {
  PERSON_AVATAR_PATH,
  PERSON_EDIT_PATH,
  PERSON_PATH,
  type PeopleMergeAnswer,
  type PersonDocumentEdit,
} from '../../../common/server/api/people.ts';
import { ERROR_NOT_FOUND, ERROR_STALE_REVISION, refusalData, type ZeluApiError } from '../../../common/server/errors.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import {
  type DocumentEntry,
  type DocumentSection,
  type MemorySummary,
  mapDocumentEntry,
  mapDocumentSections,
  mapMemorySummary,
} from '../../memory/documents/document-model.ts';
import { markMemoryPageRead } from '../../memory/documents/kept-portrait.ts';
import type { CalloutLine } from '../../memory/documents/new-lines.ts';
import { queryCache } from '../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../server/query-keys.ts';
import { personAvatarUrl } from './people-list.ts';

/** What Zelu knows about one person, as the service answers it and takes changes of it. */

/** Something that Zelu has found, and that contradicts a line of the user. */
export interface PersonDocumentConflict {
  readonly id: string;
  readonly sectionTitle: string;
  readonly current: string;
  readonly proposed: string;
  readonly source: string;
}

export interface PersonDocumentData {
  readonly id: string;
  /** Is sent back with every change. */
  readonly rev: string;
  readonly name: string;
  readonly headline: string;
  readonly avatarUrl: string | null;
  readonly markdown: string;
  readonly sections: readonly DocumentSection[];
  readonly entries: readonly DocumentEntry[];
  readonly conflicts: readonly PersonDocumentConflict[];
  readonly summary: MemorySummary;
}

export function mapPersonDocument(raw: unknown): PersonDocumentData {
  const answer = recordOf(raw);
  const sections = mapDocumentSections(answer.sections);
  const entries = (Array.isArray(answer.entries) ? answer.entries : []).map(mapDocumentEntry);
  const conflicts = (Array.isArray(answer.conflicts) ? answer.conflicts : []).map(recordOf).flatMap((proposal) => {
    const [id, proposed] = [textOf(proposal.candidate_id), textOf(proposal.text)];
    const sectionTitle = sections.find(({ key }) => key === textOf(proposal.section))?.title ?? '';
    const current = entries.findLast((entry) => entry.id === textOf(proposal.target_entry_id))?.text ?? '';
    return id && proposed ? [{ id, sectionTitle, current, proposed, source: '' }] : [];
  });
  return {
    id: textOf(answer.person_id),
    rev: textOf(answer.rev),
    name: textOf(answer.display_name),
    headline: textOf(answer.headline),
    avatarUrl: personAvatarUrl(answer.avatar),
    // To the letter: it is compared with what the user makes of it.
    markdown: typeof answer.markdown === 'string' ? answer.markdown : '',
    sections,
    entries,
    conflicts,
    summary: mapMemorySummary(answer.summary),
  };
}

/** The lines that Zelu may have added by itself. */
export const personLines = ({ entries }: PersonDocumentData): CalloutLine[] =>
  entries.filter(({ id, text }) => id && text).map(({ id, text }) => ({ id, text }));

/** Signs that close the line belong to the name without a blank before them. */
const TITLE = /^#[^\S\n]+(\S.*?)(?:[^\S\n]+#+)?[^\S\n]*$/m;

/** What the first heading of the text calls the person. */
export const personNameFromMarkdown = (markdown: string): string => TITLE.exec(markdown)?.[1] ?? '';

// Requests

export const personReadKey = (personId: string) => `person:${personId}`;

export const personDocumentQuery = defineZeluQueryOperation(
  'memory.personDocument.v2',
  async (personId: string): Promise<PersonDocumentData> => {
    const document = mapPersonDocument(await zeluServerSdk.http.post(PERSON_PATH, { person_id: personId }));
    markMemoryPageRead(personReadKey(personId));
    return document;
  },
);

const queryId = (personId: string) => serializeKey(createZeluQueryKey(personDocumentQuery, personId));

/** Reads it anew for all who show it. */
export const readPersonDocument = (personId: string) =>
  queryCache.read(queryId(personId), () => personDocumentQuery(personId)) as Promise<PersonDocumentData>;

/** What is shown of somebody, if anything. */
export const shownPersonDocument = (personId: string) => queryCache.stateOf(queryId(personId)).data as PersonDocumentData | undefined;

/** Puts what the service has answered to a change before all who show the document. */
export const putPersonDocument = (personId: string, document: PersonDocumentData): void => queryCache.write(queryId(personId), document);

const SAVE_TIMEOUT = { timeoutMs: 30_000 };
/** The service may think about what to call them. */
const MERGE_TIMEOUT = { timeoutMs: 60_000 };

const editPerson = (change: PersonDocumentEdit) => zeluServerSdk.http.post<unknown>(PERSON_EDIT_PATH, change, SAVE_TIMEOUT);

export interface PersonSave {
  readonly document: PersonDocumentData;
  /** Lines that the service couldn't place. With any, nothing was saved. */
  readonly ambiguousLines: readonly string[];
}

/** Without a headline that stays as it is; an empty one clears it. An empty title is none. */
export async function replacePersonDocument(
  personId: string,
  rev: string,
  text: string,
  headline?: string,
  title?: string,
): Promise<PersonSave> {
  const more = { ...(headline !== undefined && { headline }), ...(title && { title }) };
  const answer = await editPerson({ person_id: personId, action: 'replace', rev, text, ...more });
  const lines = asRecord(answer)?.ambiguous_lines;
  return { document: mapPersonDocument(answer), ambiguousLines: (Array.isArray(lines) ? lines : []).map(textOf).filter(Boolean) };
}

/** Takes what Zelu has found, or keeps the user's own line. */
export const resolvePersonConflict = async (personId: string, candidateId: string, accept: boolean, rev: string) =>
  mapPersonDocument(await editPerson({ person_id: personId, action: 'resolve_conflict', entry_id: candidateId, accept, rev }));

export async function deletePeople(personIds: readonly string[]): Promise<void> {
  await zeluServerSdk.memory.personDelete({ person_ids: personIds }, SAVE_TIMEOUT);
}

/** Answers who they are now. */
export async function mergePeople(personIds: readonly string[], targetId: string): Promise<{ id: string; name: string }> {
  const answer = await zeluServerSdk.memory.personMerge({ person_ids: personIds, target_person_id: targetId }, MERGE_TIMEOUT);
  const { person_id, display_name } = recordOf(answer) as Partial<PeopleMergeAnswer>;
  return { id: textOf(person_id) || targetId, name: textOf(display_name) };
}

export async function renamePerson(personId: string, name: string): Promise<void> {
  await zeluServerSdk.memory.personUpdateName({ person_id: personId, display_name: name }, SAVE_TIMEOUT);
}

/** Answers the address at which the service keeps the photo. */
export async function setPersonAvatar(personId: string, avatarUrl: string): Promise<string | null> {
  const request = { person_id: personId, avatar_url: avatarUrl };
  const answer = await zeluServerSdk.http.post<unknown>(PERSON_AVATAR_PATH, request, SAVE_TIMEOUT);
  return personAvatarUrl(recordOf(recordOf(answer).person).avatar);
}

// Refusals

const refusalOf = (failure: unknown) => (asRecord(failure) ?? {}) as Partial<ZeluApiError>;

export function isPersonGone(failure: unknown): boolean {
  const { status, code } = refusalOf(failure);
  return status === 404 || code === ERROR_NOT_FOUND;
}

/** The document has changed since it was read. */
export function isPersonRevisionConflict(failure: unknown): boolean {
  const { status, code } = refusalOf(failure);
  return status === 409 || code === ERROR_STALE_REVISION;
}

/** The latest version, if the refusal brings it along. */
export function personDocumentFromConflict(failure: unknown): PersonDocumentData | null {
  const page = asRecord(refusalData(failure).page);
  return page && textOf(page.rev) ? mapPersonDocument(page) : null;
}
