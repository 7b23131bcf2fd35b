import { withCapitals } from '../../common/spoken-words.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { namesIn, withNames } from '../language/written-words.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import { hasOtherDay, isHeldIn, withoutUnsaidMonths } from '../model/facts.ts';
import type { Note, NoteKind } from './notes.ts';

/** What a language model has answered, read line by line: a careless one loses no more than the lines in which it was. */

/** What somebody has said, as the model gets it. */
export interface TalkSentence {
  readonly text: string;
  /** In plain words. */
  readonly words: string;
  readonly startMs: number;
  readonly speaker: number | undefined;
}

export const sentencesOf = (speech: readonly Speech[]): TalkSentence[] =>
  sayingsIn(speech).map((said) => ({ text: written(said), words: said.words, startMs: said.startMs, speaker: said.speaker }));

/** How each kind of line begins. */
const MARKS: Readonly<Record<string, NoteKind>> = {
  CHAPTER: 'chapter',
  POINT: 'point',
  DECIDED: 'decided',
  TASK: 'promised',
  OPEN: 'open',
  FACT: 'named',
};
const LINE = new RegExp(`^[^\\p{L}\\p{N}]*(${Object.keys(MARKS).join('|')})S?(?!\\p{L})(.*)$`, 'iu');
const PLACES = /[[(]\s*#?(\d+(?:\s*(?:[,;–-]|and|to)\s*#?\d+)*)\s*[\])]|^[\s:#*]*(\d+(?:\s*[,;–-]\s*\d+)*)(?=[\s:*]*[:.|–-]\s)/u;
const RANGE = /(\d+)\s*(?:[–-]|to)\s*(\d+)/;
/** Whoever names more has named none. */
const LONGEST_RANGE = 20;

/** The numbers in "[12, 14-16]", and the text without them. */
export function splitPlaces(line: string): { places: number[]; text: string } {
  const [whole = '', inside, bare] = PLACES.exec(line) ?? [];
  const places = (inside ?? bare ?? '').split(/,|;|and/).flatMap((part) => {
    const [, from, to] = RANGE.exec(part)?.map(Number) ?? [];
    if (from === undefined || to === undefined) return /\d/.test(part) ? Number(/\d+/.exec(part)?.[0]) : [];
    return to >= from && to - from < LONGEST_RANGE ? Array.from({ length: to - from + 1 }, (_, at) => from + at) : [];
  });
  return { places, text: whole ? line.replace(whole, ' ') : line };
}

/** Pages make links of such texts, also where they are no Markdown. */
const LINK = /:\/\/|\bwww\.|\]\(/i;

/** One line as it was meant, without the marks around it; nothing where it would show a link or a picture. */
export function cleanText(text: string): string {
  if (LINK.test(text)) return '';
  return text
    .replace(/[*`]+|<[^>]*>/g, '')
    .replace(/\bspeakers (\d+) and (\d+)\b/gi, 'Speaker $1 and Speaker $2')
    .replace(/\bspeaker[ _]?(\d+)\b/gi, 'Speaker $1')
    .replace(/\s+/g, ' ')
    .replace(/^[\s:|.–-]+|[\s|]+$/g, '')
    .replace(/^(["“])(.*)["”]$/, '$2');
}

/** Numbers of two sentences are no longer one. */
const wordsOf = (sentences: readonly TalkSentence[]) => sentences.map(({ words }) => words).join(' / ');

/** "The Spring Fair" with no more capitals than it has in those texts. */
export function titleIn(text: string, texts: readonly string[]): string {
  const title = text.replace(/\.$/, '');
  const inCapitals = /(?<=\s)\p{Lu}(?=\p{Ll})/gu;
  if (!inCapitals.test(title) || /(?<!\p{L})\p{Ll}\p{L}{3}/u.test(title)) return title;
  return withCapitals(
    withNames(
      title.replace(inCapitals, (letter) => letter.toLowerCase()),
      namesIn(texts),
    ),
  );
}

/** People name a thing, talk about it, and settle it at last. The model often names only that sentence. */
const BEFORE = 60;
const AFTER = 3;
/** What a chapter is called by may come up later in it. */
const CHAPTER_SENTENCES = 80;
/** So soon whoever is asked for something says yes. */
const ANSWER_SENTENCES = 6;

const SPEAKER = /\bSpeaker (\d+)\b/g;
const OWNER = /^Speaker (\d+)(?: and Speaker \d+)?:/;
const OWNER_DOES = /^(Speaker \d+) (?:will|is going to|has to|needs to|to) /;

/** A task of whoever says "I'll order it", or "I'll do that": a careless model mixes up who speaks. */
function withTaker(task: string, told: readonly TalkSentence[]): string {
  const [, owner, verb] = /^Speaker (\d+): (\p{L}+)/u.exec(task) ?? [];
  if (!owner) return task;
  const promise = new RegExp(`\\bi(?:['’]ll| will| can) (?:${verb}|do (?:it|that))\\b`, 'i');
  const takers = told.flatMap(({ words, speaker }) => (speaker && promise.test(words) ? String(speaker) : []));
  const [taker] = takers;
  if (!taker || takers.includes(owner)) return task;
  const others = new Map([
    [owner, taker],
    [taker, owner],
  ]);
  return task.replace(SPEAKER, (_, speaker) => `Speaker ${others.get(speaker) ?? speaker}`);
}

/** Reads notes of these sentences, which are numbered from 1 on. They come in the order of the talk. */
export function readNotes(answer: string, sentences: readonly TalkSentence[]): Note[] {
  const all = wordsOf(sentences);
  const notes = answer.split('\n').flatMap((line) => {
    const [, mark = '', rest = ''] = LINE.exec(line) ?? [];
    const kind = MARKS[mark.toUpperCase()];
    const { places, text } = splitPlaces(rest);
    const known = places.map((place) => place - 1).filter((at) => sentences[at] !== undefined);
    if (!kind || known.length === 0) return [];
    known.sort((a, b) => a - b);
    const note = noteOf(kind, cleanText(text), known, sentences, all);
    return note ? { note, place: known[0] ?? 0 } : [];
  });
  return notes.toSorted((a, b) => a.place - b.place).map(({ note }) => note);
}

/** `places` are those of the sentences that say it, and `all` the words of the whole talk. */
function noteOf(
  kind: NoteKind,
  answered: string,
  places: readonly number[],
  sentences: readonly TalkSentence[],
  all: string,
): Note | undefined {
  const [from = 0, to = from] = [places[0], places.at(-1)];
  const { startMs = 0 } = sentences[from] ?? {};
  const isNear = (_: TalkSentence, at: number) => places.some((place) => at >= place - BEFORE && at <= place + AFTER);
  const near = kind === 'chapter' ? sentences.slice(from, from + CHAPTER_SENTENCES) : sentences.filter(isNear);
  const said = wordsOf(near);
  const texts = near.map(({ text }) => text);
  const text = kind === 'chapter' ? titleIn(answered, texts) : withoutUnsaidMonths(answered, said);
  if (!/\p{L}{2}/u.test(text) || !isHeldIn(text.replace(SPEAKER, 'they'), said, all)) return undefined;
  const around = sentences.slice(Math.max(0, from - ANSWER_SENTENCES), to + ANSWER_SENTENCES + 1);
  const isThere = ([, speaker]: RegExpExecArray) => around.some((sentence) => sentence.speaker === Number(speaker));
  if (![...text.matchAll(SPEAKER)].every(isThere)) return undefined;
  const told = places.flatMap((place) => sentences[place] ?? []);
  if (kind !== 'chapter' && hasOtherDay(text, wordsOf(told))) return undefined;
  const task = kind === 'promised' ? withTaker(text.replace(OWNER_DOES, '$1: '), told) : text;
  const speaker = kind === 'promised' && Number(OWNER.exec(task)?.[1]);
  if (!speaker) return { kind, text: task, startMs };
  // What they say themselves tells best that it is theirs to do.
  const own = [...told, ...sentences.slice(to, to + ANSWER_SENTENCES + 1), ...around].find((said) => said.speaker === speaker);
  return { kind, text: task, startMs: own?.startMs ?? startMs, speaker };
}
