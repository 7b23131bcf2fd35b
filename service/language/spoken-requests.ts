import { setImmediate as nextTurn } from 'node:timers/promises';
import type { CaptureChannel } from '../../common/capture.ts';
import type { LanguageReader, ReadWord } from './reader.ts';
import { isUnderstood, type Sentence, written } from './spoken-sentences.ts';
import { isTelling, LEAD, LEAD_WORDS, namesIn, type PlacedWord, place, withName } from './what-is-meant.ts';
import { readWhen } from './when.ts';
import { asWritten } from './written-words.ts';

/** What people promise each other and ask of each other, found in the sentences of recognised speech. */

export interface SpokenTask {
  /** What is to be done, in the words that were said: plain ones, or as they are written where sentences are read in their order. */
  readonly task: string;
  /** A promise is its speaker's, and a request somebody else's. What "we need to" do is nobody's yet. */
  readonly kind: 'promise' | 'request' | 'need';
}

type Reader = Pick<LanguageReader, 'read'>;

/** Below it, too many words are wrong for anybody to know what to do. */
const LEAST_CERTAINTY = -8000;

/** "What can you …" and "if I will …" ask for nothing and promise nothing. The recogniser often misses the "I" at the beginning. */
const OPENING =
  /(?:(?<!\b(?:if|when|what|how|why|where|who|which|until|before|whether|n['’]t think)\s)(?<![\p{L}'’])(?:(?<promise>i will|i['’]ll)|(?<request>(?:can|could|would|will) you(?: please)?|please)|(?<need>we need to))|^(?<missed>(?:(?:and|but|by|so|or|then|okay) )?will))\s+/giu;
const FILLERS = /^(?:(?:also|just|then|now|really|definitely|certainly|quickly|probably|maybe|please|both|all|still)\s+)+/iu;
/** What leads to a promise without being a part of it: "and tonight i'll …". */
const CONNECTIVES = /^(?:(?:and|but|so|okay|ok|well|yes|yeah|sure|good|great|then|or)\s+)*/iu;
/** Where another sentence begins. */
const NEXT_SENTENCE = [
  /\s(?:and|but|so|because|then|or|if|when|while|okay|before|until|after|once|unless)\s+(?:then\s+)?(?:i|we|you|he|she|it|they|that|there|this|what|let|everybody|everyone)(?:['’]\w+)?\s.*$/iu,
  /(?<!\b(?:sure|that|if|whether|how|what|when|where|why|which))\s(?:it|there)(?:['’](?:s|ll|d)|\s(?:is|was|will|has|had|would|can|could|takes?|took|needs?|costs?))\s.*$/iu,
  /\s(?:i|you)\s(?:think|guess|hope|mean|know|suppose)(?:\s.*)?$/iu,
];
const ENDING =
  /(?:\s+(?:please|thanks|thank you|okay|all right|right|then|for me|again|yes|yeah|bye|and|but|so|or|because|if|when|the|an?|my|your|our|their|i|we|i['’]m))+$/iu;
/** Whom something is for is known to those who were there: "for all three of us". */
const FOR_ALL = /\sfor (?:all|both)(?: \w+)? of (?:us|you|them|those)$/iu;
/** What is said this way and leaves nothing to do. */
const IDLE =
  /^(?:not|never|be|see|say|think|admit|guess|believe|imagine|hear|remember|repeat|explain|understand|know|wait|hold|stop|continue|excuse|forgive|forget|sit|sleep|listen|need|want|like|love|hope|miss|leave|stay|go (?:on|ahead|first|back)|come (?:in|on|back)|have (?:a|to)|let (?:me|us|you know)|tell (?:me|us|you)|show you|do (?:it|that|this|so)|take (?:a|your) (?:seat|look|time)|(?:talk|speak)(?! (?:to|with) (?!you(?!\p{L})))|keep in mind|bear with|note|try)(?!\p{L})/iu;
/** It is done before anybody reads of it. */
const AT_ONCE = /\s(?:right (?:away|now)|in a (?:second|minute|moment))(?!\p{L})/iu;
const AGREEMENT = /^(?:(?:yes|yeah|yep|sure|okay|ok|of course|all right|alright|fine|no problem|absolutely|good|great)\s+)+/iu;
/** "Please" is also said to what isn't to be done. */
const NO_VERBS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['PRON', 'DET', 'CCONJ', 'SCONJ', 'NUM', 'ADP', 'INTJ', 'PUNCT']);

/** Whether it says whom or what it is about. */
const isAboutSomething = (words: readonly PlacedWord[]) =>
  words.some((word, at) => at > 0 && (isTelling(word) || (/^(?:me|you)$/i.test(word.text) && (at === 1 || words[at - 1]?.kind === 'ADP'))));

/** After "could you", the recogniser hears "ordered" where somebody has said "order". */
const withBase = (task: string, [verb]: readonly PlacedWord[]) =>
  verb?.kind === 'VERB' && /^\p{Ll}/u.test(verb.text) ? verb.base + task.slice(verb.end) : task;

/**
 * The things to do in a sentence, each in its words. `before` is the sentence before it: it tells what "that" is,
 * and "yes i will call him" only agrees to what was asked there.
 */
export async function requestsIn(said: Pick<Sentence, 'words' | 'certainty'>, before: string, reader: Reader): Promise<SpokenTask[]> {
  if (said.certainty < LEAST_CERTAINTY) return [];
  const text = said.words.replace(/\s+/g, ' ').trim();
  const openings = [...text.matchAll(OPENING)];
  const isAnswer = AGREEMENT.test(text) && [...before.matchAll(OPENING)].some(({ groups }) => groups?.request);
  const parts = openings.flatMap(({ 0: opening, index, groups }, number) => {
    const kind = groups?.request ? 'request' : groups?.need ? 'need' : 'promise';
    if (isAnswer && kind === 'promise') return [];
    const clause = text.slice(index + opening.length, openings[number + 1]?.index).replace(FILLERS, '');
    const task = NEXT_SENTENCE.reduce((rest, next) => rest.replace(next, ''), clause)
      .trim()
      .replace(ENDING, '')
      .replace(FOR_ALL, '');
    if (IDLE.test(task) || AT_ONCE.test(task) || !task.includes(' ')) return [];
    const lead = number === 0 ? text.slice(0, index).replace(CONNECTIVES, '').trim() : '';
    return [{ kind, task: saysOnlyWhen(lead) && !readWhen(task, 0, '') ? `${task} ${lead}` : task } as const];
  });
  if (parts.length === 0) return [];
  // What is meant was named in the same sentence, or in the one before.
  const earlier = [before, text.slice(0, openings[0]?.index), ...parts.map(({ task }) => task)];
  const [read, readEarlier] = await Promise.all([reader.read(parts.map(({ task }) => LEAD + task)), reader.read(earlier)]);
  const named = earlier.map((each, place) => namesIn(each, readEarlier[place] ?? []));
  return parts.flatMap(({ kind, task }, at) => {
    const things = named.slice(0, at + 2).findLast(({ length }) => length > 0) ?? [];
    const words = place(task, (read[at] ?? []).slice(LEAD_WORDS));
    if (NO_VERBS.has(words[0]?.kind ?? 'PUNCT')) return [];
    const whole = withName(task, words, things);
    if (!whole || (whole === task && !isAboutSomething(words))) return [];
    return [{ kind, task: whole === task ? withBase(task, words) : whole }];
  });
}

const saysOnlyWhen = (text: string) => readWhen(text, 0, '')?.rest === '';

/** "Sure." can be a sentence of its own. */
const ANSWER_SENTENCES = 2;

/** Until when somebody agrees to do what they were asked: "sure, i will find one by sunday". */
function deadlineIn([first, second]: readonly Sentence[]): string | undefined {
  if (!first || !AGREEMENT.test(`${first.words} `)) return undefined;
  const days = [first, second].flatMap((said) => said?.words.match(/(?<!\S)by\s.+$/iu) ?? []);
  return days.find(saysOnlyWhen);
}

/** "Sure" names nothing: what "it" is was said before that. */
const FEWEST_NAMING_WORDS = 3;

/** "I'll give you the money on the train": whoever gets something doesn't have to remember it. */
const HANDED_OVER = /^(?:give|bring|show|lend) you(?!\p{L})/iu;

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 50;

/** All that is to be done in sentences that followed each other, from that moment on. */
export async function tasksIn<T extends Sentence & { readonly source?: CaptureChannel }>(
  sentences: readonly T[],
  reader: Reader,
  fromMs = 0,
) {
  const found: (SpokenTask & { readonly said: T })[] = [];
  for (const [place, said] of sentences.entries()) {
    if (said.startMs < fromMs) continue;
    if (place % BATCH === BATCH - 1) await nextTurn();
    const [last, ...earlier] = sentences.slice(Math.max(0, place - ANSWER_SENTENCES), place).reverse();
    const before = last && last.words.split(' ').length < FEWEST_NAMING_WORDS ? (earlier[0] ?? last) : last;
    const all = await requestsIn(said, before && isUnderstood(before) ? before.words : '', reader);
    const isGift = ({ task, kind }: SpokenTask) => kind === 'promise' && HANDED_OVER.test(task) && !readWhen(task, 0, '');
    const tasks = said.source === 'systemAudio' ? all.filter((task) => !isGift(task)) : all;
    const isOpen = ({ task, kind }: SpokenTask) => kind === 'request' && !readWhen(task, 0, '');
    const day = tasks.some(isOpen) ? deadlineIn(sentences.slice(place + 1, place + 1 + ANSWER_SENTENCES)) : undefined;
    // What a task is about may have been named before, and its day after it.
    const texts = tasks.length > 0 ? [said, last, ...earlier, ...sentences.slice(place + 1, place + 1 + ANSWER_SENTENCES)] : [];
    const quote = (words: string) =>
      asWritten(
        words,
        texts.flatMap((near) => (near ? written(near) : [])),
      );
    found.push(...tasks.map((each) => ({ ...each, task: quote(isOpen(each) && day ? `${each.task} ${day}` : each.task), said })));
  }
  return found;
}
