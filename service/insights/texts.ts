import type { InsightBlock, InsightPassage, InsightStep } from '../../common/insights.ts';
import type { Rewording } from '../../common/text-places.ts';
import { type Correction, type CorrectionRefusal, correctText, rewordMarkdown, rewordPlainText } from '../dictionary/correct-text.ts';
import { capitalized } from '../language/wording.ts';

/** What an insight says. Titles, headings and steps are plain text, all else is Markdown. */
export interface InsightTexts {
  /** What people call the subject: "printing company". */
  readonly name: string;
  readonly title: string;
  readonly summary: string;
  readonly why_now: InsightPassage;
  readonly hero: InsightPassage;
  readonly thinking: readonly InsightBlock[];
  readonly next_actions: readonly InsightStep[];
}

/** What the user has corrected, so that it can be done again once the insight is written anew: one text, or a word in all of them. */
export type KeptCorrection = { readonly before: string; readonly after: string } | Rewording;

const MARKDOWN = new Set(['summary', 'content']);
const PLAIN = new Set(['name', 'title', 'heading', 'label', 'message']);

/** Changes each text. Its path leads to it through the record: "/thinking/0/items/1/content". */
function mapTexts<T>(value: T, change: (text: string, path: string, isMarkdown: boolean) => string, path = ''): T {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((each, at) => mapTexts(each, change, `${path}/${at}`)) as T;
  const changed = Object.entries(value).map(([name, each]) => {
    const isText = typeof each === 'string' && (MARKDOWN.has(name) || PLAIN.has(name));
    const own = `${path}/${name}`;
    return [name, isText ? change(each, own, MARKDOWN.has(name)) : mapTexts(each, change, own)];
  });
  return Object.fromEntries(changed) as T;
}

/** Where a word begins a title or a sentence, it has a capital that it has nowhere else. */
function formsOf({ original, corrected, wholeWords }: Rewording): Rewording[] {
  const first = { original: capitalized(original), corrected: capitalized(corrected), wholeWords };
  return first.original === original ? [{ original, corrected, wholeWords }] : [{ original, corrected, wholeWords }, first];
}

function reword(texts: InsightTexts, rewording: Rewording, except = ''): { readonly texts: InsightTexts; readonly count: number } {
  let count = 0;
  const forms = formsOf(rewording);
  const changed = mapTexts(texts, (text, path, isMarkdown) => {
    if (path === except) return text;
    return forms.reduce((written, form) => {
      const corrected = (isMarkdown ? rewordMarkdown : rewordPlainText)(written, form);
      count += corrected.count;
      return corrected.text;
    }, text);
  });
  return { texts: changed, count };
}

/** Does again what the user has corrected. */
export const withCorrections = (texts: InsightTexts, corrections: readonly KeptCorrection[]): InsightTexts =>
  corrections.reduce((written, kept) => {
    if ('original' in kept) return reword(written, kept).texts;
    return mapTexts(written, (text) => (text === kept.before ? kept.after : text));
  }, texts);

/** Corrects what was selected in one text, and where the user wants that, what is like it in all others. */
export function correctTexts(
  texts: InsightTexts,
  fieldPath: string,
  correction: Correction,
): { readonly texts: InsightTexts; readonly count: number; readonly kept: KeptCorrection } | CorrectionRefusal {
  let before: string | undefined;
  mapTexts(texts, (text, path, isMarkdown) => {
    if (path === fieldPath && isMarkdown) before = text;
    return text;
  });
  if (before === undefined) return 'not-found';
  const corrected = correctText(before, correction);
  if (typeof corrected === 'string') return corrected;
  const { text: after, count, rewording } = corrected;
  const own = mapTexts(texts, (text, path) => (path === fieldPath ? after : text));
  if (!correction.everywhere) return { texts: own, count, kept: { before, after } };
  const others = reword(own, rewording, fieldPath);
  return { texts: others.texts, count: count + others.count, kept: rewording };
}
