import { setImmediate as nextTurn } from 'node:timers/promises';
import { say, sayInAll } from '../i18n/texts.ts';
import { understood, written } from '../language/talk/spoken-sentences.ts';
import { plain } from '../language/write-markdown.ts';
import { count, titleOfTopics, topicsOf } from '../timeline/topics.ts';
import { MOST_CHAT, needsContext } from './context.ts';
import { isLong, readLong, summaryOf } from './long-talks.ts';
import { inOrder, OUTCOMES, type Outcome, type OutcomeLine } from './outcome-lines.ts';
import { mayTell, outcomesIn, type SaidTasks } from './outcomes.ts';
import { quoteTalk } from './read-outcomes.ts';
import { type SpokenSentence, type Statement, statementsIn } from './statements.ts';
import { WorthReader } from './worth.ts';

/** What a recap says. But for its headings and the names of speakers, it is made of nothing but what was said in its session. */

/** A part of the session that was about one thing, with what tells the most of it. */
export interface RecapChapter {
  /** Empty where the whole session was about one thing. */
  readonly title: string;
  readonly points: readonly string[];
}

export interface RecapText {
  /** "low_signal" has a summary only, if that, and "no_signal" nothing. */
  readonly content_state: 'substantive' | 'low_signal' | 'no_signal';
  readonly title: string;
  /** Markdown, as the body is. */
  readonly summary: string;
  /** What came of it. */
  readonly body: string;
  /** How it went. No line of the body stands here again. */
  readonly chapters: readonly RecapChapter[];
}

/** What was said about one thing. */
export interface SpokenChapter {
  readonly title: string;
  readonly sentences: readonly SpokenSentence[];
}

/** Less can't be summarised. */
export const FEWEST_WORDS = 30;
/** A sentence with fewer of them says too little by itself. */
const FEWEST_TELLING_WORDS = 3;
const TITLE_TOPICS = 3;
/** So many make a summary. */
const KEY_SENTENCES = 3;
/** Where nothing was settled, half of what is worth less is small talk. */
const LEAST_WORTH_ALONE = 0.25;
/** A chapter has one line for so many statements. */
const STATEMENTS_PER_POINT = 6;
const MOST_POINTS = 2;
/** Longer lists are nothing that anybody reads in a minute. */
const MOST_LINES = 15;

/** What the lines of one kind stand under. A recap keeps the language in which it was written. */
export const headingOf = (outcome: Outcome): string => say(`recap.heading.${outcome}`);

/** The same in all languages, to find those lines again. */
export const headingsOf = (outcome: Outcome): ReadonlySet<string> => sayInAll(`recap.heading.${outcome}`);

type Line = Pick<OutcomeLine, 'text' | 'point'>;

export const countWords = (texts: readonly string[]): number => texts.reduce((sum, text) => sum + (text.match(/\S+/g)?.length ?? 0), 0);

const wordsOf = (sentences: readonly SpokenSentence[]) => countWords(sentences.map(({ words }) => words));

/** Such words tell why something was decided: "He only wants to work three days a week. That's not enough for us." */
const REASON = /\b(?:because|too \p{L}+|not enough|best|worst|than)\b/u;
const givesReason = ({ words }: Statement) => REASON.test(words);
const REASON_WEIGHT = 3;

/** Whether one says nothing that the other doesn't: people repeat themselves. */
const isRepeated = (one: Statement, other: Statement) =>
  [...one.stems].every((stem) => other.stems.has(stem)) &&
  one.figures.every(({ value }) => other.figures.some((figure) => figure.value === value));

/**
 * The statements that tell why, or share the most words with all that was said, in the order in which they were said.
 * What was `told` already isn't among them.
 */
function mostTelling(
  statements: readonly Statement[],
  times: ReadonlyMap<string, number>,
  most: number,
  told: readonly Statement[] = [],
  leastShared = 0,
): Statement[] {
  const weighed = statements
    .filter((said) => !said.isQuestion && said.stems.size >= (givesReason(said) ? 1 : FEWEST_TELLING_WORDS))
    .map((statement) => ({
      statement,
      weight: [...statement.stems].reduce((sum, stem) => sum + (times.get(stem) ?? 0) - 1, givesReason(statement) ? REASON_WEIGHT : 0),
    }))
    .filter(({ weight }) => weight >= leastShared)
    .toSorted((a, b) => b.weight - a.weight);
  const chosen: Statement[] = [];
  for (const { statement } of weighed) {
    if (chosen.length === most) break;
    if (![...told, ...chosen].some((other) => isRepeated(statement, other))) chosen.push(statement);
  }
  return chosen.toSorted((a, b) => a.startMs - b.startMs);
}

/** Whether somebody who was away understands it by itself. */
const standsAlone = (said: Statement) => !needsContext(said) && said.reading.chat < MOST_CHAT;

/** How surely the reader takes it for something that others can use. */
const LEAST_USE = 0.4;
const OF_SELF = /\b(?:I|me|my)\b/u;
/** What people tell of themselves is nothing that the others missed. */
const isWorthTelling = ({ text, reading }: Statement) => !OF_SELF.test(text) && Math.max(reading.fact, reading.decision) >= LEAST_USE;

const thingsIn = (sentences: readonly SpokenSentence[]) => sentences.flatMap(({ things }) => things);

/** The topics as people write them; only where they are named is looked. */
function titleFrom(topics: readonly string[], chapters: readonly SpokenChapter[]): string {
  const isNamed = ({ things }: SpokenSentence) => things.some((thing) => topics.includes(thing));
  return titleOfTopics(
    topics,
    chapters.flatMap(({ sentences }) => sentences.filter(isNamed).map(written)),
  );
}

/** What sets the longest chapters apart. */
function titleOf(chapters: readonly SpokenChapter[]): string {
  if (chapters.length === 1) return titleFrom(topicsOf(thingsIn(chapters[0]?.sentences ?? []), [], TITLE_TOPICS), chapters);
  const longest = new Set(chapters.toSorted((a, b) => wordsOf(b.sentences) - wordsOf(a.sentences)).slice(0, TITLE_TOPICS));
  const topics = chapters
    .filter((chapter) => longest.has(chapter))
    .flatMap((chapter) => {
      const others = chapters.filter((other) => other !== chapter).flatMap(({ sentences }) => thingsIn(sentences));
      return topicsOf(thingsIn(chapter.sentences), others, 1);
    });
  return titleFrom([...new Set(topics)], chapters);
}

/** What came of it, under a heading for each kind. */
export const toBody = (lines: readonly (Line & Pick<OutcomeLine, 'kind'>)[]): string =>
  OUTCOMES.map((kind) => ({ kind, own: lines.filter((line) => line.kind === kind) }))
    .filter(({ own }) => own.length > 0)
    .map(({ kind, own }) => `## ${headingOf(kind)}\n\n${toList(own)}`)
    .join('\n\n');

const toText = (lines: readonly Line[]) => lines.map(({ text }) => plain(text)).join(' ');

/** What explains a line may be what another one tells. */
function toSummary(lines: readonly Line[]): string {
  const told: Line[] = [];
  for (const { text } of lines) {
    const known = told.find((line) => text.startsWith(`${line.text} `))?.text ?? '';
    told.push({ text: text.slice(known.length).trim() });
  }
  return toText(told);
}

/** What a line is told for stands out from what explains it. */
function toMarkdown({ text, point }: Line): string {
  const start = point ? text.indexOf(point) : -1;
  if (!point || start < 0) return plain(text);
  const [before, after] = [text.slice(0, start), text.slice(start + point.length)].map(plain);
  return [before, `**${plain(point)}**`, after].filter(Boolean).join(' ');
}

const toList = (lines: readonly Line[]) => lines.map((line) => `- ${toMarkdown(line)}`).join('\n');

const figuresOf = ({ from }: OutcomeLine) => from.flatMap(({ figures }) => figures.map(({ value }) => value));

/** What was decided comes before what is only to be done for it. */
const importanceOf = ({ kind, weight }: OutcomeLine) => weight + Number(kind === 'decided');

/** Those that name a number which none before them has named, or none at all. */
function withoutRepeated(lines: readonly OutcomeLine[]): OutcomeLine[] {
  const known = new Set<string>();
  return lines.filter((line) => {
    const figures = figuresOf(line);
    const isNew = figures.length === 0 || figures.some((figure) => !known.has(figure));
    for (const figure of figures) known.add(figure);
    return isNew;
  });
}

const LITTLE = { content_state: 'low_signal', title: '', summary: '', body: '', chapters: [] } as const;

/** A chapter of a long talk tells so much of how it went. */
const MOST_OF_CHAPTER = 4;

/** Of a long talk, whole passages are told. */
async function writeLong(
  chapters: readonly SpokenChapter[],
  statements: readonly Statement[],
  worth: WorthReader,
): Promise<Omit<RecapText, 'title'> | undefined> {
  const chapterAt = new Map(chapters.flatMap(({ sentences }, at) => sentences.map(({ startMs }) => [startMs, at] as const)));
  const subjects = { of: statements.map(({ startMs }) => chapterAt.get(startMs) ?? 0), titles: chapters.map(({ title }) => title) };
  const { lines, rest } = await readLong(statements, worth, subjects);
  if (lines.length === 0) return undefined;
  await nextTurn();
  return {
    content_state: 'substantive',
    summary: summaryOf(lines, statements, worth, subjects).map(plain).join('\n\n'),
    body: toBody(inOrder(lines, MOST_LINES)),
    chapters: chapters.flatMap(({ title }, at) => {
      const own = rest.filter(({ place }) => subjects.of[place] === at).toSorted((a, b) => b.weight - a.weight);
      const points = own.slice(0, MOST_OF_CHAPTER).toSorted((a, b) => a.place - b.place);
      return points.length > 0 ? { title, points: points.map(({ from }) => quoteTalk(from)) } : [];
    }),
  };
}

/** Writes the recap of what was said. After a long session others get their turn meanwhile. */
export async function writeRecap(spoken: readonly SpokenChapter[], tasks?: SaidTasks): Promise<RecapText> {
  const all = spoken.flatMap(({ sentences }) => sentences);
  if (all.length === 0) return { ...LITTLE, content_state: 'no_signal' };
  const clear = new Set(understood(all));
  const heard = spoken.filter(({ sentences }) => sentences.some((sentence) => clear.has(sentence)));
  if (heard.length === 0) return LITTLE;

  await nextTurn();
  const title = titleOf(heard.map((chapter) => ({ ...chapter, sentences: chapter.sentences.filter((said) => clear.has(said)) })));
  await nextTurn();
  const chapterOf = new Map(heard.flatMap((chapter) => chapter.sentences.map(({ startMs }) => [startMs, chapter] as const)));
  const statements = await statementsIn(heard.flatMap(({ sentences }) => sentences));
  await nextTurn();
  const readable = statements.filter(standsAlone);
  const times = count(statements.flatMap(({ stems }) => [...stems]));
  await nextTurn();
  // Of a short talk, what was promised may be all that is left.
  if (countWords([...clear].map(({ words }) => words)) < FEWEST_WORDS) {
    return { ...LITTLE, title, summary: toText(mostTelling(statements, times, 1)) };
  }
  const worth = new WorthReader(statements);
  await nextTurn();
  const long = isLong(statements) ? await writeLong(heard, statements, worth) : undefined;
  if (long) return { ...long, title };
  const lines = await outcomesIn(statements, MOST_LINES, tasks, worth);
  const mayBeTold = (said: Statement) => mayTell([said], statements, worth, LEAST_WORTH_ALONE);
  const telling = lines.length > 0 ? [] : mostTelling(readable.length > 0 ? readable : statements, times, KEY_SENTENCES).filter(mayBeTold);
  if (lines.length === 0 && telling.length === 0) return { ...LITTLE, title, summary: '' };

  // Of a talk in which nothing was settled, the key sentences are the text. The chapters tell more of what something came of.
  const told = lines.length > 0 ? lines.flatMap(({ from }) => from) : [...telling];
  const matter = new Set(told.flatMap(({ stems }) => [...stems]));
  const left = readable.filter((said) => isWorthTelling(said) && !told.includes(said) && [...said.stems].some((stem) => matter.has(stem)));
  const chapters: RecapChapter[] = [];
  for (const chapter of heard) {
    await nextTurn();
    const own = left.filter(({ startMs }) => chapterOf.get(startMs) === chapter);
    const points = mostTelling(own, times, Math.min(MOST_POINTS, Math.ceil(own.length / STATEMENTS_PER_POINT)), told, 1);
    told.push(...points);
    if (points.length > 0) chapters.push({ title: chapter.title, points: points.map(({ text }) => text) });
  }
  const best = new Set(withoutRepeated(lines.toSorted((a, b) => importanceOf(b) - importanceOf(a))).slice(0, KEY_SENTENCES));
  return {
    content_state: 'substantive',
    title,
    summary: toSummary(lines.length > 0 ? lines.filter((line) => best.has(line)) : telling),
    body: lines.length > 0 ? toBody(lines) : toList(telling),
    chapters,
  };
}
