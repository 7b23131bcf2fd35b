import { wordsIn, wordsOf } from '../language.ts';
import { isBeside, isUnknowing } from './idle-replies.ts';
import { saidFigures } from './said-figures.ts';

/** Questions in recognised speech, which has neither capitals nor question marks. */

const FILLERS =
  /^(?:(?:so|and|but|well|okay|ok|right|now|then|h*m+|u+[hm]+|e+r+m*|o+h|a+h|yeah|yes|no(?! (?:idea|clue|one)\b)|hey|sorry|actually|by the way|all right|alright|i mean|one more thing)\s+)+/u;
const HELPERS = 'am|are|is|was|were|do|does|did|has|have|had|can|could|will|would|shall|should|must|may|might';
const PERSONS =
  'i|we|you|he|she|it|they|there|the|any|my|our|your|his|her|their|this|that|these|those|anybody|anyone|somebody|someone|everybody|everyone|both';
const QUESTIONS = [
  new RegExp(`^(?:what|when|where|who|whom|whose|which|how|why)(?:['’](?:s|re|d|ll)|\\s(?:${HELPERS}))\\s`, 'u'),
  // "what time does the train leave", "how much money is left"
  new RegExp(`^(?:what|which|whose|how)\\s(?!(?:${PERSONS}|happens|happened)\\s)(?:[\\p{L}\\p{N}'’]+\\s){1,3}(?:${HELPERS})\\s`, 'u'),
  new RegExp(`^(?:am|are|is|was|were|does|did|has|can|could|will|would|shall|should|might)\\s(?:${PERSONS})\\s`, 'u'),
  // "who presents step two", "what happens next", but not "what happened was that …"
  /^who\s(?:else\s)?(?!(?:knows|cares)\s)(?:\p{L}+(?:s|ed)|got|made|paid|said|sent|took|wrote)\s/u,
  /^what\s(?:comes|happens|happened|went)\s(?!(?:is|was)\s)/u,
  // But not "so do i".
  /^(?:do|have|had)\s(?:i|we|you|they|any|these|those|anybody|anyone|somebody|someone)\s(?=\S)/u,
  /^(?:what|how)\sabout\s/u,
];
/** What nobody waits to have answered, and what asks somebody to do something. */
const IDLE =
  /^(?:how are you|how(?:['’]s| is) (?:it|everything) going|how do you do|what(?:['’]s| is) up|(?:can|could|will|would) you\s|can (?:i|we|you|everybody|everyone|anybody) (?:hear|see)\s|(?:are|is) (?:you|anybody|everybody|everyone) (?:there|here|ready)$)/u;
const FEWEST_WORDS = 3;

const core = (words: string) => words.toLowerCase().replace(/\s+/g, ' ').trim().replace(FILLERS, '');

/** Whether it ends with a question mark: also "Can you send it?", which asks for no answer. */
export function isAsked(words: string): boolean {
  const text = `${core(words)} `;
  return QUESTIONS.some((question) => question.test(text));
}

/** Whether somebody waits for an answer. */
export function isSpokenQuestion(words: string): boolean {
  const text = core(words);
  return text.split(' ').length >= FEWEST_WORDS && !IDLE.test(text) && QUESTIONS.some((question) => question.test(text));
}

/** Nobody who wants to answer waits longer. */
const ANSWER_MS = 15_000;

/** Whoever says this answers, also where all voices seem to be one: in a room, there is only one channel. */
const ANSWER = /^(?:yes|yeah|yep|no(?! (?:idea|clue|one)\b)|nope|sure|of course|exactly|right)\b/iu;

interface Saying {
  readonly words: string;
  readonly startMs: number;
  readonly endMs: number;
  /** The channel that brought it: those on one side of a call share theirs. */
  readonly source: string;
  /** Where voices could be told apart. */
  readonly speaker?: number | undefined;
}

/** "How many guests are coming?" */
const ASKS_FIGURE = /\b(?:how (?:much|many|long|old|far|big)|what (?:time|day|date)|which day|when)\b/iu;
/** Nobody who asks for a number tells one right behind it, unless it is somebody else, in the same room. */
const tellsFigure = (words: string) => !isAsked(words) && saidFigures(words).length > 0;

/** "I don't know." */
const FEWEST_TELLING = 3;

/** "Who checks the doors?" "I'll check them." Who says that doesn't want to find out first. */
const takesOn = (question: string, reply: string) =>
  /^who\b/iu.test(core(question)) &&
  /^i(?:['’]ll| will| can| could) /iu.test(core(reply)) &&
  wordsIn(reply, wordsOf(question), false).length > 0;

/** "What did the bank say?" "They say it depends." Who tells that knows all that was asked for. */
const retells = (question: string, reply: string) =>
  /\b(?:say|said|tell|told|hear|heard)\b/iu.test(question) &&
  /^(?:\S+ ){1,3}(?:says?|said|told|thinks?|wants?)\s(?!nothing\b)/iu.test(core(reply));

/** So people speak of what was just named: "It hangs in the kitchen", "Tom took it last week", "The neighbors do". */
const POINTS_BACK = new RegExp(
  `^(?:(?:i (?:think|guess|believe)|maybe|probably) )?(?:it|they|he|she|that|those|there)(?:['’]\\p{L}+)?\\s|\\s(?:it|them|that|those|him|her)(?: \\S+){0,2}$|\\s(?:${HELPERS})$`,
  'u',
);
/** "Where is it?" "In the garage." */
const ASKS_PLACE_OR_TIME = /^(?:where|when|what time)\b/u;
const TELLS_PLACE_OR_TIME = /^(?:in|on|at|under|behind|beside|next to|near|by|from|before|after|until)\s/u;

/** Whether it says something to the question, and not just something. */
function isAbout(question: string, reply: string): boolean {
  const [asked, said] = [core(question), core(reply)];
  return (
    POINTS_BACK.test(said) ||
    (ASKS_PLACE_OR_TIME.test(asked) && TELLS_PLACE_OR_TIME.test(said)) ||
    (ASKS_FIGURE.test(asked) && tellsFigure(reply)) ||
    wordsIn(reply, wordsOf(question), false).length > 0
  );
}

/** What somebody else said to a question: nothing, that they don't know, or more. */
export function replyTo(question: Saying, sayings: readonly Saying[]): 'none' | 'unknown' | 'answer' {
  const asksFigure = ASKS_FIGURE.test(question.words);
  const isKnownOther = ({ speaker }: Saying) => Boolean(speaker && question.speaker && speaker !== question.speaker);
  const isElsewhere = (said: Saying) => said.source !== question.source || isKnownOther(said);
  const isOther = (said: Saying) =>
    isElsewhere(said) || (!(said.speaker && question.speaker) && asksFigure && tellsFigure(said.words)) || ANSWER.test(said.words);
  // "When do we meet?" "See you on Monday."
  const isReply = ({ words }: Saying) => !isBeside(core(words), words) || (asksFigure && tellsFigure(words));
  const leavesOpen = ({ words }: Saying) =>
    isUnknowing(core(words), words) && !takesOn(question.words, words) && !retells(question.words, words);
  // The time first: all that was said in hours is asked, for each question.
  const replies = sayings.filter(
    (said) => said.startMs > question.startMs && said.startMs <= question.endMs + ANSWER_MS && isOther(said) && isReply(said),
  );
  const [first, second] = replies;
  if (!first) return 'none';
  const telling = second && !ANSWER.test(first.words) && first.words.split(' ').length < FEWEST_TELLING ? [first, second] : [first];
  if (!telling.some(leavesOpen)) return 'answer';
  // Who asks "Does anybody else know?" still waits.
  const goesOn = ({ words, startMs, speaker }: Saying) =>
    speaker === question.speaker && startMs > first.startMs && words.split(' ').length > FEWEST_TELLING && !isAsked(words);
  const nextMs = sayings.find(goesOn)?.startMs ?? Infinity;
  // "Let me look. Yes, it's booked." Or somebody else knows it.
  const tells = (said: Saying) => {
    const isThird = isKnownOther(said) && said.speaker !== first.speaker && said.startMs < nextMs && isAbout(question.words, said.words);
    return (isThird || (isElsewhere(said) && ANSWER.test(said.words))) && !isAsked(said.words) && !leavesOpen(said);
  };
  return replies.some(tells) ? 'answer' : 'unknown';
}

/** Whether somebody else spoke up after a question, and knew something. */
export const isAnswered = (question: Saying, sayings: readonly Saying[]): boolean => replyTo(question, sayings) === 'answer';
