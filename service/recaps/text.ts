import { setImmediate as nextTurn } from 'node:timers/promises';
import { withCapitals } from '../../common/spoken-words.ts';
import { isQuestion } from '../language/language.ts';
import { isSpokenQuestion } from '../language/spoken-questions.ts';
import { plain } from '../language/write-markdown.ts';
import { count, stemOf, tellingWords, topicOf } from '../timeline/topics.ts';

/** What a recap says. It is made of nothing but what was said in its session, word for word. */

/** A part of the session that was about one thing, with what tells the most of it. */
export interface RecapChapter {
  /** Empty where the whole session was about one thing. */
  readonly title: string;
  readonly points: readonly string[];
}

export interface RecapText {
  /** "low_signal" has a summary only, and "no_signal" nothing. */
  readonly content_state: 'substantive' | 'low_signal' | 'no_signal';
  readonly title: string;
  /** Markdown, as the body is. */
  readonly summary: string;
  readonly body: string;
  readonly chapters: readonly RecapChapter[];
}

/** What was said about one thing, in small letters and without punctuation. */
export interface SpokenChapter {
  readonly title: string;
  readonly texts: readonly string[];
}

/** Less can't be summarised. */
export const FEWEST_WORDS = 30;
/** A text with fewer of them says too little by itself. */
const FEWEST_TELLING_WORDS = 3;
const POINTS = 3;
const SUMMARISED_CHAPTERS = 3;

export const countWords = (texts: readonly string[]): number => texts.reduce((sum, text) => sum + (text.match(/\S+/g)?.length ?? 0), 0);

/** The texts that share the most words with all of them, the best first. */
export function tellingTexts(texts: readonly string[]): string[] {
  const read = [...new Set(texts)].map((text) => ({ text, stems: new Set(tellingWords(text).map(stemOf)) }));
  const times = count(read.flatMap(({ stems }) => [...stems]));
  return read
    .filter(({ stems }) => stems.size >= FEWEST_TELLING_WORDS)
    .map(({ text, stems }) => ({ text, shared: [...stems].reduce((sum, stem) => sum + (times.get(stem) ?? 0) - 1, 0) }))
    .toSorted((a, b) => b.shared - a.shared)
    .map(({ text }) => text);
}

/** Writes the recap of what was said, in the order in which it was. After a long session others get their turn meanwhile. */
export async function writeRecap(spoken: readonly SpokenChapter[]): Promise<RecapText> {
  const texts = spoken.flatMap((chapter) => chapter.texts);
  const words = countWords(texts);
  if (words === 0) return { content_state: 'no_signal', title: '', summary: '', body: '', chapters: [] };

  const title = topicOf(texts, []);
  const ranked: (SpokenChapter & { readonly best: readonly string[]; readonly length: number })[] = [];
  for (const chapter of spoken) {
    await nextTurn();
    ranked.push({ ...chapter, best: tellingTexts(chapter.texts), length: countWords(chapter.texts) });
  }
  const longest = new Set(ranked.toSorted((a, b) => b.length - a.length).slice(0, SUMMARISED_CHAPTERS));
  const statements = ranked.filter((chapter) => longest.has(chapter)).flatMap(({ best }) => best.find(isStatement) ?? []);
  const summary = statements.map((text) => `${plain(withCapitals(text))}.`).join(' ');

  const chapters = ranked.flatMap(({ title, texts, best }) => {
    const chosen = new Set(best.slice(0, POINTS));
    const points = [...new Set(texts)].filter((text) => chosen.has(text)).map(withCapitals);
    return points.length > 0 ? [{ title, points }] : [];
  });
  if (words < FEWEST_WORDS || chapters.length === 0) return { content_state: 'low_signal', title, summary, body: '', chapters: [] };

  const body = chapters.map(
    ({ title, points }) => `${title && `## ${plain(title)}\n\n`}${points.map((point) => `- ${plain(point)}`).join('\n')}`,
  );
  return { content_state: 'substantive', title, summary, body: body.join('\n\n'), chapters };
}

const isStatement = (text: string) => !isSpokenQuestion(text) && !isQuestion(text);
