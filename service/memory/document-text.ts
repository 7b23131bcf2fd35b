import { titleLine } from '../../common/document-title.ts';
import { asFact, lineFact, plainFact } from '../../common/memory-lines.ts';
import type { MemoryDocumentAnswer, MemoryDocumentHead } from '../../common/server/api/memory-document.ts';
import { sayAsPages } from '../i18n/texts.ts';
import { now } from '../store.ts';
import { type DocumentLine, HANDWRITTEN, type Origin, type Proposal, SETTINGS, type StoredDocument } from './documents.ts';

/** How a memory document becomes Markdown, and how a text that the user has saved becomes its lines again. */

const HEADING = /^ {0,3}(?<signs>#{1,6})(?:[ \t]+(?<title>.*))?$/;
/** A heading may end as it begins. */
const CLOSING_SIGNS = /(?<![ \t])[ \t]+#+[ \t]*$/;
/** What the editor writes for an empty line, and lines that only draw something. */
const SAYS_NOTHING = /^(?:(?:<br ?\/?>\s*)+|[^\p{L}\p{N}\p{Extended_Pictographic}]*)$/u;
/** That of a line which goes on in the next one. */
const LINE_BREAK = /(?<!\\)\\$/;

const line = (text: string, markdown: string, is_heading: number, key: string, origin: Origin): DocumentLine => ({
  ...{ id: 0, is_heading, key, markdown, text },
  ...{ date: origin.date, source: origin.source, source_label: origin.source_label, message: origin.message },
});

export const factOf = (text: string, origin: Origin): DocumentLine => line(text, asFact(text), 0, '', origin);

const NOWHERE: Origin = { date: 0, source: '', source_label: '', message: '' };

/** The heading of a section that the service knows by a key. */
export const headingOf = (key: string, title: string): DocumentLine => line(title, title, 1, key, NOWHERE);

/** Puts a fact at the end of its section, or before the first one there that is older. A section that isn't there yet comes last. */
export function insertFact(
  fact: DocumentLine,
  section: DocumentLine,
  lines: readonly DocumentLine[],
  { isNewestFirst = false } = {},
): readonly DocumentLine[] {
  const at = lines.indexOf(section);
  if (at < 0) return [...lines, section, fact];
  const next = lines.findIndex(({ is_heading, date }, place) => place > at && (is_heading || (isNewestFirst && date < fact.date)));
  return next < 0 ? [...lines, fact] : lines.toSpliced(next, 0, fact);
}

export interface DocumentText {
  /** The name above the document; nothing where the user has deleted it. */
  readonly title: string | undefined;
  readonly lines: readonly DocumentLine[];
}

/** Takes a text apart. Lines that were there before stay what they are, and all others are the user's own. */
export function readText(text: string, known: readonly DocumentLine[]): DocumentText {
  const texts = new Map(known.map((each) => [each.markdown, each.text]));
  const left = new Map<string, DocumentLine[]>();
  const nameOf = (isHeading: boolean, text: string) => `${Number(isHeading)} ${text}`;
  for (const each of known) {
    const name = nameOf(each.is_heading === 1, each.text);
    left.set(name, [...(left.get(name) ?? []), each]);
  }
  const written: Origin = { date: now(), source: HANDWRITTEN, source_label: '', message: '' };
  let title: string | undefined;
  const lines: DocumentLine[] = [];
  for (const each of text.split('\n')) {
    const heading = HEADING.exec(each)?.groups;
    const markdown = (heading ? (heading.title ?? '').replace(CLOSING_SIGNS, '') : (lineFact(each) ?? each)).trim().replace(LINE_BREAK, '');
    if (SAYS_NOTHING.test(markdown)) continue;
    if (heading?.signs === '#' && title === undefined) {
      title = markdown;
      continue;
    }
    const read = texts.get(markdown) ?? (plainFact(markdown) || markdown);
    const isHeading = heading !== undefined;
    const before = left.get(nameOf(isHeading, read))?.shift();
    lines.push(before ? { ...before, markdown } : line(read, markdown, Number(isHeading), '', isHeading ? NOWHERE : written));
  }
  return { title, lines: withRenamed(lines, known) };
}

/** Where as many headings stand as before, a new one in the place of one that has gone is the same with another title. */
function withRenamed(lines: readonly DocumentLine[], known: readonly DocumentLine[]): readonly DocumentLine[] {
  const isHeading = ({ is_heading }: DocumentLine) => is_heading === 1;
  const [before, after] = [known, lines].map((some) => some.filter(isHeading)) as [DocumentLine[], DocumentLine[]];
  if (before.length !== after.length) return lines;
  const kept = new Set(after.map(({ id, key }) => `${id} ${key}`));
  const renamed = new Map(
    after.flatMap((heading, at) => {
      const { id, key } = before[at] as DocumentLine;
      return heading.id === 0 && heading.key === '' && !kept.has(`${id} ${key}`) ? [[heading, { ...heading, id, key }]] : [];
    }),
  );
  return renamed.size === 0 ? lines : lines.map((each) => renamed.get(each) ?? each);
}

export function toMarkdown(title: string, lines: readonly DocumentLine[]): string {
  const written = [titleLine(title), ''];
  for (const { is_heading, markdown } of lines) {
    if (!is_heading) written.push(`- ${markdown}`);
    else written.push(...(written.at(-1) === '' ? [] : ['']), `## ${markdown}`, '');
  }
  return `${written.join('\n').trimEnd()}\n`;
}

/** How a source is called that has no name of its own. */
const LABELS = {
  chat: 'memory.aboutYou.source.chat',
  listening: 'memory.aboutYou.source.listening',
  onboarding: 'memory.aboutYou.source.onboarding',
  settings: 'memory.aboutYou.source.settings',
} as const;

const labelOf = ({ source, source_label }: Origin): string =>
  source_label || (source in LABELS ? sayAsPages(LABELS[source as keyof typeof LABELS]) : '');

/** A document as pages read it. */
export function toAnswer(
  document: StoredDocument,
  title: string,
  lines: readonly DocumentLine[],
  proposals: readonly Proposal[],
  head: MemoryDocumentHead,
): MemoryDocumentAnswer {
  const open = new Map(proposals.filter(({ is_rejected }) => !is_rejected).map((proposal) => [proposal.line, proposal]));
  let section = '';
  const entries = lines.flatMap((each) => {
    const name = each.key || String(each.id);
    if (each.is_heading) section = name;
    if (each.is_heading) return [];
    const proposal = each.id ? open.get(each.id) : undefined;
    return {
      ...{ profile_id: name, text: each.text, date: each.date, section },
      ...{ managed: each.source === SETTINGS, source: each.source, source_label: labelOf(each) },
      ...(proposal && { conflict: { profile_id: String(proposal.id), text: proposal.text, source_label: labelOf(proposal) } }),
    };
  });
  const headings = lines.filter(({ is_heading }) => is_heading);
  return {
    rev: String(document.rev),
    updated_at: document.updated_at,
    markdown: toMarkdown(title, lines),
    sections: headings.map(({ key, id, text }) => ({ key: key || String(id), title: text, empty_hint: '' })),
    entries,
    head,
  };
}
