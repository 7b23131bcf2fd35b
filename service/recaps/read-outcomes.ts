import { MONTH, WEEKDAY } from '../language/date-words.ts';
import { asksSomething, Contexts, MOST_CHAT, needsContext, saysWhat } from './context.ts';
import { withoutFigures } from './figures.ts';
import type { Candidate, Outcome } from './outcome-lines.ts';
import type { Statement } from './statements.ts';

/** Reads what comes of each statement: with the reply to it, and with what explains it. */

/** How sure the reader has to be of each. */
const LEAST = { decision: 0.6, promise: 0.45, request: 0.35, open: 0.6, fact: 0.6, price: 0.4, turn: 0.3, unsaid: 0.75, others: 0.8 };
/** What one person says without being asked is often only chatter, though it has a number. */
const MOST_CHAT_ALONE = 0.25;

const AGREES =
  /^(?:yes|yeah|yep|sure|of course|okay|ok|fine|agreed|deal|definitely|absolutely|exactly|gladly|no problem|will do|good|great|perfect|lovely|brilliant|same here|me too|works for me|that sounds|sounds good|that works|that['’]s (?:fine|good|fair|great|perfect|lovely|(?:much )?better|an? (?:good|great|nice))|i like that|(?:\S+ ){1,2}(?:(?:fair|fine|better)\b|works[.,])|(?:\S+ ){1,4}works for me|i think (?:that['’]s|so)|i['’]d love that)\b/iu;
const REQUEST = /\b(?:can|could|would|will) (?:you|somebody|someone|anybody|anyone) (?!hear|see|believe|imagine)\p{L}+/iu;
const OFFER = /\b(?:should|shall|do you want me to|can) i\b(?! (?:have|think|go|say|do|(?:just )?ask (?:you|about|something|a|one))\b)/iu;
const PROPOSAL =
  /^(?:what if|how about|what about (?:just )?an? |why don['’]t we|shall we|should we|could(?:n['’]t)? we|can (?:we|they)|let['’]s|we could|everybody (?:okay|fine) with|(?:just )?make it|i (?:thought|was thinking)|(?:he|she|they) can (?:do|come)|same (?:time|place))\b/iu;
/** "They offer us Thursday instead" is settled by a yes, too. */
const OFFERED =
  /^(?:they|he|she|(?:the|my|our|her|his|their) \p{L}+|(?!(?:we|i|you|let)\b)\p{L}+)(?:['’](?:ve|s|d))? (?:(?:have|has|had|would|could|can|just|also|only|now) )*(?:offer|suggest|propose)(?:s|ed|d)?\b/iu;
/** "That's too late for us." */
const REFUSES =
  /^(?:no way|absolutely not|out of the question|(?:that|it)(?:['’]s| is) (?:(?:far|much|way) )?(?:too (?:late|early|soon|far|small|big|expensive|much)|no good|not possible)|(?:that|it) (?:(?:does|wo)n['’]t work|takes too long|costs too much)|(?:i|we) can['’]t (?:do|make) (?:it|that)|(?:i|we)(?:['’]d| would) rather (?:not|keep|stay))\b/iu;
/** "We meet at nine?" is settled by a yes. */
const ASKS =
  /^(?:who|what|when|where|which|why|how|is|are|was|were|am|do|does|did|has|have|had|can|could|will|would|wasn['’]t|isn['’]t|didn['’]t)\b/iu;
/** Whoever asks so waits for a date or a number. */
const ASKS_FIGURE =
  /\b(?:when|what time|what day|which day|how (?:much|many|long|old|far|big)|what (?:does|did|do|would|will) .*\bcosts?|until when)\b/iu;
const HAS_FIGURE = new RegExp(`\\d|\\b(?:noon|midnight|${WEEKDAY})\\b`, 'iu');

/** On which day something is matters more to others than how many there are. */
const NAMES_DAY = new RegExp(`\\b(?:\\d+(?:st|nd|rd|th)|${WEEKDAY}s?|${MONTH} \\d+|\\d+ ${MONTH})\\b`, 'iu');

const YES_OR_NO_QUESTION = /^(?:is|are|was|were|do|does|did|has|have|will|can)\b/iu;
const YES_OR_NO = /^(?:yes|yeah|yep|no|nope)\b/iu;

/** Sooner or later people answer something else. */
const ANSWER_SENTENCES = 3;

const isAgreement = ({ text }: Statement) => AGREES.test(text);
export const promises = ({ reading }: Statement) => reading.promise > LEAST.promise;
const takesOn = (said: Statement) => isAgreement(said) || promises(said);
const hasFigure = ({ text, figures }: Statement) => figures.length > 0 || HAS_FIGURE.test(text);

/** "I" is whoever speaks. */
const SPEAKS_OF_SELF = /\b(?:I|[Mm]y|[Mm]e|[Mm]ine)\b/u;

/** The statements one after the other, each with the name of its speaker where that `isDue` and wasn't shown just before. */
function withNames(from: readonly Statement[], isDue: (said: Statement, at: number, isAnybodyNamed: boolean) => boolean): string {
  let shown = '';
  return from
    .map((said, at) => {
      const { speaker, text } = said;
      if (speaker === shown || !speaker || !isDue(said, at, shown !== '')) return text;
      shown = speaker;
      return `${speaker}: ${text}`;
    })
    .join(' ');
}

const speaksOfSelf = ({ text }: Statement) => SPEAKS_OF_SELF.test(text);

/** With the names of those who speak where it matters. */
export const quote = (from: readonly Statement[], isLastNamed: boolean): string =>
  withNames(from, (said, at, isAnybodyNamed) => isAnybodyNamed || speaksOfSelf(said) || (isLastNamed && at === from.length - 1));

/**
 * A longer piece of talk, in which nobody could guess who says what. The question with which it begins can be anybody's. What it
 * is about can stand in front.
 */
export function quoteTalk(from: readonly Statement[], subject = ''): string {
  const isTalk = new Set(from.map(({ speaker }) => speaker)).size > 1;
  const text = withNames(from, (said, at) => speaksOfSelf(said) || (isTalk && !(at === 0 && said.isQuestion)));
  return subject ? `${subject} – ${text}` : text;
}

const ONLY_FIGURE = new RegExp(
  `^(?:(?:${WEEKDAY}s?|at|on|by|in|from|the|half|past|quarter|to|of|noon|o['’]clock|[ap]m|about|around|yes|yeah|no|wait|sorry|actually|rather|i mean|hang|hold|then|instead|okay)\\b|[,.]|\\s)*$`,
  'iu',
);
/** "Six, then": the figure stands where it was named first. */
const isOnlyFigure = ({ words }: Statement) => ONLY_FIGURE.test(withoutFigures(words));

/** "Or we fix the roof" is only one way. */
const IS_OTHER_WAY = /^or\b/iu;
/** "It's the blue." tells nobody anything who was away. */
const FEWEST_WORDS = 4;
const isWhole = ({ words }: Statement) => words.split(' ').length >= FEWEST_WORDS;

const SETTLED = /\b(?:decided|agreed|settled|chosen|chose)\b/iu;
const REPORTED = /\b(?:said|told)\b/iu;
const isHistory = (text: string) => (PAST.test(text) || REPORTED.test(text)) && !SETTLED.test(text);
/** "I'd do it, but I'm on the late shift." */
const EXCUSES = /^(?!.*\bi['’]ll\b).*\bi(?:(?:['’]d| would| could)\b.*\bbut| can['’]t| don['’]t need to| won['’]t)\b/iu;
/** What people say of themselves settles nothing for the others, but for "I would take the first one". */
const ONLY_SELF = /^(?:I(?! would\b)|I['’](?!d\b)\p{L}+|My) /u;

/** Who takes something on mostly says so, and seldom in other ways. */
const TAKES_ON =
  /\b(?:i|we|you)(?:['’]ll| will| can| could| have to| need to|['’]m going to|['’]d be happy to)\b(?! (?:hear|see|imagine|remember)\b)|\blet me\b|\b(?:leave|give) (?:it|that|them|the \p{L}+) to me\b|\bon me\b|\bmy job\b|\bcount me in\b|\bwill do\b/iu;

/** So people steer the talk itself. */
const ABOUT_TALK =
  /\bcan i (?:just )?(?:say|ask) (?!\p{Lu})|\blet['’]s (?:be|hope|all think|not (?:decide|talk|go into))\b|\blet['’]?s (?:get (?:going|started|back)|start|begin|see|move on|go on|talk|look|wait a)\b|\bcome back to (?:that|it|this)\b|\bnot (?:do|talk about|discuss) (?:that|this|it) (?:now|today|tonight)\b|^(?:then )?(?:go and )?enjoy (?:the|your|what)\b/iu;
/** "5% of that is, hang on." */
const BROKEN_OFF = /\.\.$|\b(?:(?:and|but|or|so)(?: then)?|because|hang on|hold on)\.$/iu;
/** "Okay then." */
const SAYS_MORE = /\S+ \S+ \S|\d/u;

/** What was so before is seldom looked up. */
const PAST =
  /\b(?:was|were|had|did|last (?:night|week(?:end)?|month|year|time|summer|winter|spring|autumn|fall|\p{L}+day)|ago|came|went|(?<!['’](?:ve|s) |have |has )got|gave|took|saw|made|kept|broke|died|thought|\p{L}{2,}(?<!need|clos|book|us|includ|allow)ed)\b/iu;

/** "I’m off that Friday" isn't when it will be. */
const IS_AWAY =
  /\b(?:i|we|he|she|they|\p{Lu}\p{L}+)(?:['’](?:m|re|s)| am| are| is) (?:off|away|out|busy|on holiday|on vacation)\b|\b(?:can['’]t|cannot)\b/iu;

/** Who leaves something open says that it isn't known, done or decided; "I don't need to ask him" leaves nothing. */
const LEAVES_OPEN =
  /^(?!if\b|i (?:don['’]t (?:need|want)|can['’]t)\b).*\b(?:know|idea|sure|yet|still|whether|if|who|somebody|someone|nobody|never|depends?|maybe|question|think|ask|see|look|find|decide|talk|leave|later|have to|need|has to|had to)\b/iu;

export class OutcomeReader {
  readonly #all: readonly Statement[];
  readonly #contexts: Contexts;

  constructor(all: readonly Statement[]) {
    this.#all = all;
    this.#contexts = new Contexts(all);
  }

  /** What comes of the statement at that place, alone or with the reply to it. */
  at(place: number): Candidate | undefined {
    const said = this.#all[place];
    if (!said) return undefined;
    const { reading, text, isQuestion } = said;
    if (ABOUT_TALK.test(text) || isOnlyFigure(said) || BROKEN_OFF.test(text) || !SAYS_MORE.test(text)) return undefined;
    if (reading.request > LEAST.request || REQUEST.test(text)) {
      const reply = this.#replyTo(place, REQUEST.test(text) ? takesOn : promises);
      if (reply) return this.#line('promised', place, reading.request + 0.5, reply);
    }
    if (isQuestion && OFFER.test(text) && this.#replyTo(place, isAgreement)) return this.#line('promised', place, 0.6);
    const isOffered = OFFERED.test(text);
    const isProposal = PROPOSAL.test(text) || isOffered || (isQuestion && hasFigure(said) && !ASKS.test(text) && !PAST.test(text));
    const isRefused = this.#replyTo(place, ({ text }) => REFUSES.test(text), 1) !== undefined;
    if (isProposal && !isRefused && reading.turn < LEAST.turn) {
      const reply = this.#replyTo(place, isAgreement);
      if (reply) return this.#line('decided', place, 0.5 + reading.decision, isQuestion ? reply : undefined);
    }
    if (isQuestion && ASKS_FIGURE.test(text)) {
      // "Maybe three days?" only guesses.
      const tells = (answer: Statement) => hasFigure(answer) && !answer.isQuestion && !PAST.test(answer.text) && !IS_AWAY.test(answer.text);
      const reply = this.#replyTo(place, tells);
      if (reply) return this.#line('named', place, 0.7, reply);
    }
    if (isQuestion) {
      const isAlone = YES_OR_NO_QUESTION.test(text) && !needsContext(said) && reading.turn < LEAST.turn && reading.chat < MOST_CHAT;
      const reply = isAlone ? this.#replyTo(place, (answer) => YES_OR_NO.test(answer.text)) : undefined;
      return reply && this.#line('answered', place, 0.5, reply);
    }
    if (reading.promise > LEAST.promise && EXCUSES.test(text)) return undefined;
    const leastPromise = SPEAKS_OF_SELF.test(text) ? LEAST.promise : LEAST.others;
    if (reading.promise > Math.max(leastPromise, TAKES_ON.test(text) ? 0 : LEAST.unsaid))
      return this.#line('promised', place, reading.promise);
    const isOneWay = isOffered || isRefused || IS_OTHER_WAY.test(text);
    const isChatter = reading.chat > MOST_CHAT_ALONE;
    if (reading.decision > LEAST.decision && !isHistory(text) && !ONLY_SELF.test(text) && !isOneWay && !isChatter && isWhole(said))
      return this.#line('decided', place, reading.decision);
    if (reading.open > LEAST.open && LEAVES_OPEN.test(text)) return this.#line('open', place, reading.open);
    const least = said.figures.some(({ kind }) => kind === 'sum') ? LEAST.price : LEAST.fact;
    if (reading.fact > least && hasFigure(said) && !ONLY_SELF.test(text) && !PAST.test(text) && isWhole(said))
      return this.#line('named', place, reading.fact);
    return undefined;
  }

  /** The first thing like that which somebody else says to it. */
  #replyTo(place: number, isReply: (said: Statement) => boolean, reach = ANSWER_SENTENCES): Statement | undefined {
    const asked = this.#all[place];
    return this.#all.slice(place + 1, place + 1 + reach).find((said) => said.speaker !== asked?.speaker && isReply(said));
  }

  #line(kind: Outcome, place: number, likely: number, reply?: Statement): Candidate | undefined {
    const said = this.#all[place] as Statement;
    // "They offer us Friday. We take Thursday." tells of one thing too many, unless it is "We take that".
    const before = this.#contexts.of(place).filter(({ text }) => kind !== 'decided' || said.points || !OFFERED.test(text));
    const isAlone = !reply && before.every(({ speaker }) => speaker === said.speaker);
    if (kind === 'named' && isAlone && said.reading.chat > MOST_CHAT_ALONE) return undefined;
    const from = [...before, said, ...(reply ? [reply] : [])];
    if (!from.some((each) => saysWhat(each) || asksSomething(each)) || (said.points && before.length === 0 && !reply)) return undefined;
    const figures = from.filter(hasFigure).length + Number(kind === 'named' && NAMES_DAY.test((reply ?? said).text));
    const lastPlace = reply ? this.#all.indexOf(reply, place) : place;
    return { kind, place, lastPlace, from, weight: likely + figures / 4, text: quote(from, kind === 'promised' || reply !== undefined) };
  }
}
