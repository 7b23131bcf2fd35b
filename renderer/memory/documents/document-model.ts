import { i18n } from '../../../common/i18n/i18n.ts';
import { asRecord, lookUp, textOf } from '../../../common/loose-values.ts';
import { isMoment, toMilliseconds } from '../../ui/dates.ts';
import { formatRelativeTime, formatShortDate } from '../../ui/relative-time.ts';

/** What the pages about the user and about other people draw of a document, with all texts as they are to be read. */

/** The paragraph in which the assistant sums somebody up. While it is being rewritten it is "stale". */
export type MemorySummary =
  | { readonly state: 'ready'; readonly text: string; readonly highlights: readonly string[] }
  | { readonly state: 'stale'; readonly text: string | null; readonly highlights: readonly string[] }
  | { readonly state: 'none' };

const NO_SUMMARY: MemorySummary = { state: 'none' };

export function mapMemorySummary(raw: unknown): MemorySummary {
  const summary = asRecord(raw);
  const text = textOf(summary?.text);
  const highlights = highlightsIn(summary?.highlights, text);
  if (summary?.state === 'ready' && text) return { state: 'ready', text, highlights };
  return summary?.state === 'stale' ? { state: 'stale', text: text || null, highlights } : NO_SUMMARY;
}

const highlightsIn = (raw: unknown, text: string): string[] =>
  (Array.isArray(raw) ? raw : []).map(textOf).filter((phrase) => phrase !== '' && text.includes(phrase));

/** "checking": a paragraph of an earlier start that nobody has confirmed yet. */
export interface PortraitView {
  readonly status: 'ready' | 'rewriting' | 'checking';
  readonly text?: string;
  readonly highlights?: readonly string[];
}

export function memoryPortraitView(summary: MemorySummary): PortraitView | undefined {
  if (summary.state === 'none') return undefined;
  const { state, text, highlights } = summary;
  return { status: state === 'ready' ? 'ready' : 'rewriting', ...(text !== null && { text, highlights }) };
}

// The facts

export interface DocumentSection {
  readonly key: string;
  readonly title: string;
  readonly emptyHint: string;
}

/** One line of a document, as far as all kinds of them have the same. */
export interface DocumentEntry {
  readonly id: string;
  readonly text: string;
  /** In seconds; 0 when nobody knows. */
  readonly date: number;
  /** The key of its section. */
  readonly section: string;
  readonly source: string;
  readonly sourceLabel: string;
  readonly handwritten: boolean;
}

const textsOf = (raw: unknown): ((name: string) => string) => {
  const record = asRecord(raw);
  return (name) => textOf(record?.[name]);
};

/** In the order of the service. */
export const mapDocumentSections = (raw: unknown): DocumentSection[] =>
  (Array.isArray(raw) ? raw : [])
    .map(textsOf)
    .map((text) => ({ key: text('key'), title: text('title'), emptyHint: text('empty_hint') }))
    .filter(({ key }) => key !== '');

export function mapDocumentEntry(raw: unknown): DocumentEntry {
  const text = textsOf(raw);
  const date = asRecord(raw)?.date;
  return {
    id: text('profile_id') || text('entry_id'),
    text: text('text'),
    date: isMoment(date) ? date : 0,
    section: text('section'),
    source: text('source'),
    sourceLabel: text('source_label'),
    handwritten: text('source') === 'handwritten',
  };
}

export interface MemoryFact {
  readonly id: string;
  readonly text: string;
  /** When and from where it is known, with " · " between the parts. */
  readonly meta: string;
}

export interface MemoryPageSection {
  readonly key: string;
  readonly title: string;
  readonly count: number;
  /** The newest first. */
  readonly facts: readonly MemoryFact[];
}

/** Every section, those without facts as well. */
export function memoryPageSections(
  sections: readonly DocumentSection[],
  entries: readonly DocumentEntry[],
  words: PageWords,
  now = Date.now(),
): MemoryPageSection[] {
  return sections.map(({ key, title }) => {
    const facts = entries
      .filter(({ section, text }) => section === key && text !== '')
      .sort((a, b) => b.date - a.date)
      .map((entry) => ({ id: entry.id || `${entry.date}:${entry.text}`, text: entry.text, meta: factMeta(entry, words, now) }));
    return { key, title, count: facts.length, facts };
  });
}

// Where they come from

export const MEMORY_SOURCES = ['calendar', 'chat', 'email', 'listening', 'onboarding', 'settings'] as const;

/** What of the texts depends on the language. */
export interface PageWords {
  readonly language: string;
  readonly handwritten: string;
  readonly relativeTime: (seconds: number, now: number) => string;
  readonly sourceNames: Readonly<Record<string, string>>;
}

export function memoryPageWords(): PageWords {
  const { language } = i18n;
  return {
    language,
    handwritten: i18n.t('memory.aboutYou.handwritten'),
    relativeTime: (seconds, now) => formatRelativeTime(seconds, language, now),
    sourceNames: Object.fromEntries(MEMORY_SOURCES.map((source) => [source, i18n.t(`memory.aboutYou.source.${source}`)])),
  };
}

/** Of a line that the user wrote within a day, it says how long ago that was. */
const RECENT_SECONDS = 24 * 3600;
/** Clocks differ. */
const FUTURE_SECONDS = 60;

export function factMeta(entry: DocumentEntry, words: PageWords, now: number): string {
  const source = entry.handwritten ? words.handwritten : sourceName(entry, words);
  const age = now / 1000 - entry.date;
  const isRecent = entry.handwritten && age >= -FUTURE_SECONDS && age < RECENT_SECONDS;
  const time = isRecent ? words.relativeTime(entry.date, now) : formatShortDate(new Date(toMilliseconds(entry.date)), words.language, now);
  return [entry.date > 0 && time, source].filter(Boolean).join(' · ');
}

const sourceName = ({ source, sourceLabel }: DocumentEntry, { sourceNames }: PageWords): string =>
  lookUp(sourceNames, source) ?? lookUp(sourceNames, sourceLabel.toLowerCase()) ?? sourceLabel;

/** Names all sources but the user: "Chat, Listening, and Email". */
export function memorySourcesPhrase(entries: readonly DocumentEntry[], words: PageWords): string {
  const names = new Set(entries.filter(({ handwritten }) => !handwritten).map((entry) => sourceName(entry, words)));
  names.delete('');
  return new Intl.ListFormat(words.language, { type: 'conjunction' }).format(names);
}

export const capitalized = (name: string): string => name.replace(/^\p{Ll}/u, (letter) => letter.toLocaleUpperCase());
