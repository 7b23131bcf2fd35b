import { isFirstName } from '../people/first-names.ts';
import { asCorrected, asReplaced } from './corrections.ts';
import { MONTHS, WEEKDAYS } from './date-words.ts';
import { withoutLetter } from './letters.ts';
import { withPlainTimes } from './plain-times.ts';
import type { LanguageReader } from './reader.ts';
import { withTimeInOrder } from './time-in-order.ts';
import { withTopicInside } from './topic-first.ts';

/** What people type in a hurry, as they mean it. Only words that steer a request are mended: all others are the user's own. */

const SHORT_FORMS: Readonly<Record<string, string>> = {
  ...{ whats: "what's", wheres: "where's", whos: "who's", whens: "when's", hows: "how's", thats: "that's", its: 'its', lets: "let's" },
  ...{ im: "I'm", ive: "I've", ill: 'ill', dont: "don't", doesnt: "doesn't", didnt: "didn't", cant: "can't", couldnt: "couldn't" },
  ...{ isnt: "isn't", wont: "won't", havent: "haven't", hasnt: "hasn't", wasnt: "wasn't", youre: "you're", ur: "you're" },
  ...{
    u: 'you',
    r: 'are',
    pls: 'please',
    plz: 'please',
    tmrw: 'tomorrow',
    tmr: 'tomorrow',
    tomo: 'tomorrow',
    tonite: 'tonight',
    nite: 'night',
    wkend: 'weekend',
    rmd: 'remind',
    abt: 'about',
    til: 'till',
    wanna: 'want to',
    hwo: 'how',
    wich: 'which',
    bday: 'birthday',
    wen: 'when',
    wat: 'what',
    teh: 'the',
    remindme: 'remind me',
    adn: 'and',
  },
  ...{
    mon: 'monday',
    tue: 'tuesday',
    tues: 'tuesday',
    weds: 'wednesday',
    thu: 'thursday',
    thur: 'thursday',
    thurs: 'thursday',
    fri: 'friday',
  },
  ...{
    theyre: "they're",
    theyll: "they'll",
    hes: "he's",
    shes: "she's",
    theres: "there's",
    gotta: 'have to',
    cos: 'because',
    coz: 'because',
    bc: 'because',
    cuz: 'because',
  },
  ...{
    gimme: 'give me',
    lemme: 'let me',
    gonna: 'going to',
    todos: 'to-dos',
    todo: 'to-do',
    mtg: 'meeting',
    appt: 'appointment',
    elec: 'electricity',
  },
};

/** "Jule" is nobody's July. */
const LONGEST_NICKNAME = 4;

/** Words that say what is wanted, when, and of which kind. Of two that are as near, the first is taken: "munday" is no Sunday. */
const STEERING =
  `what when where which that this have does with there about again please thanks tomorrow today tonight yesterday morning afternoon evening week weekend month
  ${WEEKDAYS.slice(1).join(' ')} sunday ${MONTHS.filter(({ length }) => length > LONGEST_NICKNAME).join(' ')}
  remind reminder remember forget delete remove cancel move postpone change cross open show list tick finish finished complete done overdue everything
  summarize summarise summary recap document meeting meetings interview interviews appointment birthday address number password`.split(
    /\s+/,
  );
/** They are near too many other words, so only letters that changed places are mended: "wuold". */
const HELPERS = ['would', 'could', 'should'];
const SHORTEST = 4;
const LONGEST_NAME = 6;

/** Whether one becomes the other by so many slips: a letter too many, missing, wrong, or two that changed places. */
export function isSlip(one: string, other: string, slips = 1): boolean {
  if (slips === 0 || Math.abs(one.length - other.length) > slips) return one === other;
  let begin = 0;
  while (begin < one.length && one[begin] === other[begin]) begin++;
  const [rest, otherRest] = [one.slice(begin), other.slice(begin)];
  if (rest === otherRest) return true;
  const isSwapped = rest[0] === otherRest[1] && rest[1] === otherRest[0];
  return (
    (isSwapped && isSlip(rest.slice(2), otherRest.slice(2), slips - 1)) ||
    isSlip(rest.slice(1), otherRest.slice(1), slips - 1) ||
    isSlip(rest.slice(1), otherRest, slips - 1) ||
    isSlip(rest, otherRest.slice(1), slips - 1)
  );
}

/** "Lisa is" begins with a name, but "Delte the" with an order. */
const ORDERED = /^ (?:the|my|me|our|it|that|this|all)\b/i;

const lettersOf = (text: string) => [...text].toSorted().join('');

function mend(word: string, isKnown: boolean, after: string): string {
  const small = word.toLowerCase();
  if (Object.hasOwn(SHORT_FORMS, small)) return SHORT_FORMS[small] ?? word;
  // "Lisa" is no list.
  if (isKnown || isFirstName(small) || small.length < SHORTEST || WEEKDAYS.includes(small.replace(/s$/, ''))) return word;
  const near = (slips: number) => STEERING.filter((steering) => steering.length >= slips * SHORTEST && isSlip(small, steering, slips));
  const helper = HELPERS.find((each) => lettersOf(each) === lettersOf(small) && isSlip(small, each));
  if (helper) return helper;
  // "Waht is" is no name.
  const isName = /^\p{Lu}/u.test(word) && small.length < LONGEST_NAME && !ORDERED.test(after);
  const one = near(1).filter((steering) => !isName || lettersOf(steering) === lettersOf(small));
  // "Tommorow"
  return one.find(({ length }) => length === small.length) ?? one[0] ?? near(2)[0] ?? word;
}

/** A longer text was pasted, and says what it says. */
const LONGEST = 500;
/** Words within quotes, addresses and names stay. */
const PLAIN_WORD =
  /(?<![\p{L}\p{N}'’@./_-])[\p{Ll}]+(?![\p{L}\p{N}'’@/_-]|\.\p{L})|^\p{Lu}\p{Ll}+(?![\p{L}\p{N}'’-])|(?<= )\p{Lu}\p{Ll}{2,}day(?![\p{L}\p{N}-])/gu;

/** "When dose it begin": what was typed is a word, too. */
const DOES = /(?<=\b(?:what|when|where|why|how|who) )dose\b/gi;

/** The English words of a text, written small. Few names are among them. */
export async function knownIn(text: string, reader: Pick<LanguageReader, 'read'>): Promise<ReadonlySet<string>> {
  const [read = []] = await reader.read([text.toLowerCase()]);
  return new Set(read.flatMap(({ text: word, isKnown }) => (isKnown ? word : [])));
}

export async function asMeant(written: string, reader: Pick<LanguageReader, 'read'>): Promise<string> {
  if (written.length > LONGEST) return written;
  const text = withoutLetter(written);
  const known = await knownIn(text, reader);
  const mended = text.replace(PLAIN_WORD, (word, at: number) => mend(word, known.has(word.toLowerCase()), text.slice(at + word.length)));
  return withTopicInside(withTimeInOrder(asCorrected(asReplaced(withPlainTimes(mended.replace(DOES, 'does'))))), reader);
}
