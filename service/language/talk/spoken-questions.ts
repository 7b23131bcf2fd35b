import { readTalk } from './read-talk.ts';
import { saidFigures } from './said-figures.ts';

/** Questions in recognised speech, which has neither capitals nor question marks. */

const FILLERS =
  /^(?:(?:so|and|but|well|okay|ok|right|now|then|um|uh|yeah|yes|no(?! (?:idea|clue|one)\b)|hey|sorry|actually|by the way|all right|alright|i mean|one more thing)\s+)+/u;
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

/** "I don't know, let me ask Tom" leaves a question open. */
const UNKNOWING =
  /^(?:(?:i(?: have|['’]ve) )?(?:honestly |really |got )?no (?:idea|clue)|(?:i|we) (?:honestly |really |still |just )?(?:don['’]t|do not) (?:even |really )?know|(?:i['’]m |i am )?not (?:really |quite )?sure|(?:i|we) didn['’]t ask|good question|(?:nobody|no one) knows|(?:i|we)(?:['’]ll| will| have to| need to| must|['’]d have to) (?:ask|check|find out|see|think|talk about (?:it|that)|look (?:it|that) up)|let (?:me|us) (?:ask|check|see|think|find out)|let['’]s (?:see|think|talk) |(?:he|she|they) (?:does|do|did)n['’]t say)\b/u;
const OPEN = 0.5;

/** Whether it leaves open what was asked. */
const isUnknowing = (words: string) => UNKNOWING.test(core(words)) || readTalk({ words, end: '.' }).open > OPEN;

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

/** "Hm. I don't know." */
const FEWEST_TELLING = 3;

/** What somebody else said to a question: nothing, that they don't know, or more. */
export function replyTo(question: Saying, sayings: readonly Saying[]): 'none' | 'unknown' | 'answer' {
  const asksFigure = ASKS_FIGURE.test(question.words);
  const isOther = ({ source, speaker, words }: Saying) =>
    source !== question.source ||
    (speaker && question.speaker ? speaker !== question.speaker : asksFigure && tellsFigure(words)) ||
    ANSWER.test(words);
  // The time first: all that was said in hours is asked, for each question.
  const replies = sayings.filter((said) => said.startMs > question.startMs && said.startMs <= question.endMs + ANSWER_MS && isOther(said));
  const [first, second] = replies;
  if (!first) return 'none';
  const telling = second && !ANSWER.test(first.words) && first.words.split(' ').length < FEWEST_TELLING ? [first, second] : [first];
  return telling.some(({ words }) => isUnknowing(words)) ? 'unknown' : 'answer';
}

/** Whether somebody else spoke up after a question, and knew something. */
export const isAnswered = (question: Saying, sayings: readonly Saying[]): boolean => replyTo(question, sayings) === 'answer';
