import { asRecord, textOf } from '../../../common/loose-values.ts';
import { ERROR_STALE_REVISION, isGoneError, type ZeluApiError } from '../../../common/server/errors.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { queryCache } from '../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../server/query-keys.ts';
import { isMoment } from '../../ui/dates.ts';
import {
  type DocumentEntry,
  type DocumentSection,
  type MemorySummary,
  mapDocumentEntry,
  mapDocumentSections,
  mapMemorySummary,
} from '../documents/document-model.ts';
import { markMemoryPageRead } from '../documents/kept-portrait.ts';
import type { CalloutLine } from '../documents/new-lines.ts';

/** What Zelu knows about the user, as the service answers it and takes changes of it. */

export interface AboutYouEntry extends DocumentEntry {
  /** It follows the settings. */
  readonly managed: boolean;
}

/** Something that Zelu has found, and that contradicts a line of the user. */
export interface AboutYouConflict {
  readonly id: string;
  readonly sectionTitle: string;
  readonly current: string;
  readonly proposed: string;
  readonly source: string;
}

export interface AboutYouHead {
  /** Null where the document names nobody. */
  readonly name: string | null;
  /** Short parts with " · " between them. */
  readonly identity: string;
  readonly summary: MemorySummary;
}

export interface AboutYouDocument {
  /** Is sent back with every change. */
  readonly rev: string;
  /** In seconds. */
  readonly updatedAt: number | null;
  readonly markdown: string;
  readonly sections: readonly DocumentSection[];
  readonly entries: readonly AboutYouEntry[];
  readonly conflicts: readonly AboutYouConflict[];
  readonly head: AboutYouHead;
}

export function mapAboutYouDocument(raw: unknown): AboutYouDocument {
  const answer = asRecord(raw) ?? {};
  const sections = mapDocumentSections(answer.sections);
  const rows = Array.isArray(answer.entries) ? answer.entries.map((row) => asRecord(row) ?? {}) : [];
  const entries = rows.map((row) => ({ ...mapDocumentEntry(row), managed: row.managed === true }));
  const conflicts = entries.flatMap(({ text, section }, index) => {
    const proposal = asRecord(rows[index]?.conflict);
    const [id, proposed] = [textOf(proposal?.profile_id), textOf(proposal?.text)];
    const sectionTitle = sections.find(({ key }) => key === section)?.title ?? '';
    return id && proposed ? [{ id, sectionTitle, current: text, proposed, source: textOf(proposal?.source_label) }] : [];
  });
  return {
    rev: textOf(answer.rev),
    updatedAt: isMoment(answer.updated_at) ? answer.updated_at : null,
    // To the letter: it is compared with what the user makes of it.
    markdown: typeof answer.markdown === 'string' ? answer.markdown : '',
    sections,
    entries,
    conflicts,
    head: mapAboutYouHead(answer.head),
  };
}

export function mapAboutYouHead(raw: unknown): AboutYouHead {
  const head = asRecord(raw);
  return { name: textOf(head?.name) || null, identity: textOf(head?.identity), summary: mapMemorySummary(head?.summary) };
}

/** The lines that Zelu may have added by itself. */
export const aboutYouLines = ({ entries }: AboutYouDocument): CalloutLine[] =>
  entries.filter(({ id, text, managed }) => id && text && !managed).map(({ id, text }) => ({ id, text }));

// Requests

export const ABOUT_YOU_READ_KEY = 'about-you';

export const aboutYouDocumentQuery = defineZeluQueryOperation('memory.aboutYouDocument', async (): Promise<AboutYouDocument> => {
  const document = mapAboutYouDocument(await zeluServerSdk.memory.aboutYouDocument());
  markMemoryPageRead(ABOUT_YOU_READ_KEY);
  return document;
});

const queryId = () => serializeKey(createZeluQueryKey(aboutYouDocumentQuery));

/** Reads it anew for all who show it. */
export const readAboutYouDocument = () => queryCache.read(queryId(), aboutYouDocumentQuery) as Promise<AboutYouDocument>;

/** Puts what the service has answered to a change before all who show the document. */
export const putAboutYouDocument = (document: AboutYouDocument): void => queryCache.write(queryId(), document);

const SAVE_TIMEOUT_MS = 30_000;
const CLIENT_CONTEXT = { page: 'about_you' };

export interface SavedAboutYou {
  readonly document: AboutYouDocument;
  /** How many changed lines the service has left as they were. */
  readonly ignoredLines: number;
}

export async function replaceAboutYouDocument(text: string, rev: string): Promise<SavedAboutYou> {
  const change = { action: 'replace', text, rev, client_context: CLIENT_CONTEXT } as const;
  const answer = await zeluServerSdk.memory.aboutYouDocumentEdit(change, { timeoutMs: SAVE_TIMEOUT_MS });
  const ignored = asRecord(answer.changes)?.ignored;
  return { document: mapAboutYouDocument(answer), ignoredLines: typeof ignored === 'number' && Number.isFinite(ignored) ? ignored : 0 };
}

/** Takes what Zelu has found, or keeps the user's own line. */
export async function resolveAboutYouConflict(id: string, accept: boolean, rev: string): Promise<AboutYouDocument> {
  const change = { action: 'resolve', profile_id: id, accept, rev, client_context: CLIENT_CONTEXT } as const;
  return mapAboutYouDocument(await zeluServerSdk.memory.aboutYouDocumentEdit(change, { timeoutMs: SAVE_TIMEOUT_MS }));
}

/** The document has changed since it was read. */
export function isAboutYouRevisionConflict(error: unknown): boolean {
  const { status, code, message, data } = (asRecord(error) ?? {}) as Partial<ZeluApiError>;
  if (status === 409 || code === ERROR_STALE_REVISION) return true;
  return `${message} ${code} ${JSON.stringify(data)}`.includes('CORRECTION_CONFLICT');
}

export const isAboutYouEntryGone = isGoneError;
