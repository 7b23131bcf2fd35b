import { setImmediate as nextTurn } from 'node:timers/promises';
import type { ServiceContext } from '../context.ts';
import { readTalk } from '../language/talk/read-talk.ts';
import { isAnswered, isSpokenQuestion, replyTo } from '../language/talk/spoken-questions.ts';
import { type Sentence, understood, wordsOf, written, writtenAsked } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import { speakerInWords } from '../people/speakers.ts';
import type { SpokenSentence } from './statements.ts';

/** What recaps and routines read in the speech of a session. */

/** Speech with those of its sentences that were understood. */
export function understoodIn(speech: readonly Speech[]): Speech[] {
  const clear = new Set(understood(speech.flatMap(({ sentences }) => sentences)));
  return speech.flatMap((said) => {
    const sentences = said.sentences.filter((sentence) => clear.has(sentence));
    return sentences.length > 0 ? [{ ...said, sentences, words: wordsOf(sentences) }] : [];
  });
}

const LIKELY = 0.55;

const FEWEST_WORDS = 4;
const POINTING = /\b(?:he|him|she|her|they|them|it|that|there|this|one)\b/iu;
const IN_THEORY = /^(?:(?:and|but|so|because),? )?(?:if|last (?:time|year|week))\b/iu;

/** Nobody who was away misses the answer: "Do you want me to …?", "Ben, could you ask them?", "A thumbs up to what?" */
const IN_PASSING =
  /^(?:(?:and|so|but|oh),? )*(?:do you (?:want|mind|need)|would you (?:like|mind)|(?:\p{L}+ )?(?:can|could|will|would) you(?! (?:tell|say|remember))|(?:is|does) any(?:one|body) (?:want|having|know$|remember$))\b| what$/iu;
/** "We can mail them, can’t we?" tells more than it asks. */
const TAG = /, (?:\p{L}+n['’]t|\p{L}+) (?:it|we|you|they|he|she|i)\?$/iu;
const ONLY_BEGINS = /^(?:(?:and|so|but|oh),? )*(?:what|how) about\b/iu;
/** What says itself that something is missing. */
const IS_MISSING =
  /(?:n['’]t|not|no|never) (?:\p{L}+ )?(?:know|idea|sure|clear|said|decided|settled|agreed)\b|\bstill (?:need|have to|haven|don|open)|\bneed (?:somebody|someone)\b|\bnobody (?:has|knows|said|asked)\b|\bhave to (?:find out|decide|think about)\b/iu;

/** What a sentence names, without what tells which one is meant. */
const nounsOf = ({ things }: Sentence) => things.map((thing) => thing.split(' ').at(-1)?.toLowerCase() ?? '');

type Saying = ReturnType<typeof sayingsIn>[number];

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 100;

async function* inTurns(sayings: readonly Saying[]) {
  for (const [place, said] of sayings.entries()) {
    if (place % BATCH === BATCH - 1) await nextTurn();
    yield said;
  }
}

/** Until when somebody settled something about each thing, or took it on. */
async function settledThings(sayings: readonly Saying[]): Promise<ReadonlyMap<string, number>> {
  const settled = new Map<string, number>();
  for await (const said of inTurns(sayings)) {
    if (said.things.length === 0) continue;
    const { decision, promise } = readTalk(said);
    if (Math.max(decision, promise) > LIKELY) for (const noun of nounsOf(said)) settled.set(noun, said.startMs);
  }
  return settled;
}

/** What a part of the speech leaves open, and nobody settled in all of it: questions, and "We still need somebody for the sound". */
export async function openQuestions(speech: readonly Speech[], all: readonly Speech[]): Promise<string[]> {
  const sayings = sayingsIn(all);
  const settled = await settledThings(sayings);
  const isSettled = (said: Saying) => nounsOf(said).some((noun) => (settled.get(noun) ?? 0) > said.endMs);
  const isLeftOpen = (said: Saying) => {
    // "What does he think it is?" says nothing to whoever wasn't there.
    if ((said.things.length === 0 && POINTING.test(said.words)) || IN_PASSING.test(said.words) || TAG.test(written(said))) return false;
    if (isSpokenQuestion(said.words)) return !isAnswered(said, sayings);
    if (said.things.length === 0) return false;
    // "And if Ben can't pay his share?"
    if (said.end === '?') return said.words.split(' ').length >= FEWEST_WORDS && replyTo(said, sayings) === 'unknown';
    return !IN_THEORY.test(said.words) && IS_MISSING.test(said.words) && readTalk(said).open > LIKELY;
  };
  // "What about the weekend? Can we work then?"
  const goesOn = (said: Saying) => {
    const next = sayings.find(({ startMs }) => startMs > said.startMs);
    return ONLY_BEGINS.test(said.words) && next?.speaker === said.speaker && next?.source === said.source && isSpokenQuestion(next.words);
  };
  const open: string[] = [];
  for await (const said of inTurns(sayingsIn(speech))) {
    if (isSettled(said) || !isLeftOpen(said) || goesOn(said)) continue;
    open.push(said.end === '.' && !isSpokenQuestion(said.words) ? written(said) : writtenAsked(said));
  }
  return open;
}

/** All sentences with what to call whoever has said them. */
export function withSpeakers(
  session: Session,
  speech: readonly Speech[],
  { speakers }: Pick<ServiceContext, 'speakers'>,
): SpokenSentence[] {
  const names = speakers.names(session);
  const nameOf = ({ speaker }: Speech) => (speaker ? speakerInWords(names, speaker) : '');
  return speech.flatMap((said) => said.sentences.map((sentence) => ({ ...sentence, speaker: nameOf(said) })));
}
