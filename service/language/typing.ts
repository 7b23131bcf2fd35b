import { asCorrected } from './corrections.ts';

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
    abt: 'about',
    wanna: 'want to',
  },
  ...{ gimme: 'give me', lemme: 'let me', gonna: 'going to', todos: 'to-dos', todo: 'to-do', mtg: 'meeting', appt: 'appointment' },
};

/** Words that say what is wanted, when, and of which kind. */
const STEERING =
  `remind reminder tomorrow today tonight yesterday monday tuesday wednesday thursday friday saturday sunday january february april
  august september october november december morning afternoon evening weekend week month summarize summarise summary delete remove cancel
  forget remember meeting meetings interview interviews please where which when what who thanks again about overdue
  everything appointment recap document birthday address number password move postpone change cross finish finished complete done`.split(
    /\s+/,
  );

const WORDS = new Set(STEERING);
/** What looks like a mistyped one, but is a word of its own. */
const OTHERS = new Set(
  `weak weeks months about above chance charge changed changes moved moves mover movie love gone dome cone tone lone bone one dune dune's there were then than
  whit while whose whom white wheat that chat hat whip heat hen wheel house mothers mother months mouth moth crass cress cloth across loss boss
  pleased pleasure again gain against regain rewind mind minder remainder recaps number numbers member timber cumber removed removes reminded reminds deleted deletes
  dose hat eth dna dan pat dad dear wear were here ware her his forgot forgets evenings mornings mourning sundae fryday finishes completed completes competed compete
  cancels cancelled canceled documents addresses addressed passwords thank friend thinks tanks wants walk talk meting melting seating meetings`.split(
    /\s+/,
  ),
);
const SHORTEST = 4;
/** Shorter ones are easily other words with one letter changed, but hardly ever with two that changed places. */
const SHORT_STEERING = 'open list show what when where there with this that have does move mark add put the and'.split(' ');

/** Whether two letters beside each other have changed places. */
function isSwap(one: string, other: string): boolean {
  const at = [...one].findIndex((letter, index) => letter !== other[index]);
  return at >= 0 && one[at] === other[at + 1] && one[at + 1] === other[at] && one.slice(at + 2) === other.slice(at + 2);
}

/** Whether one becomes the other by one slip: a letter too many, missing, wrong, or two that changed places. */
export function isSlip(one: string, other: string): boolean {
  if (one === other || Math.abs(one.length - other.length) > 1) return false;
  let begin = 0;
  while (begin < one.length && one[begin] === other[begin]) begin++;
  const [rest, otherRest] = [one.slice(begin), other.slice(begin)];
  const isSwapped = rest[0] === otherRest[1] && rest[1] === otherRest[0] && rest.slice(2) === otherRest.slice(2);
  return isSwapped || rest.slice(1) === otherRest.slice(1) || rest.slice(1) === otherRest || rest === otherRest.slice(1);
}

function mend(word: string): string {
  const small = word.toLowerCase();
  if (Object.hasOwn(SHORT_FORMS, small)) return SHORT_FORMS[small] ?? word;
  const swapped = SHORT_STEERING.find((known) => known.length === small.length && isSwap(small, known));
  if (swapped && !OTHERS.has(small)) return swapped;
  if (small.length < SHORTEST || WORDS.has(small) || OTHERS.has(small)) return word;
  return STEERING.find((known) => known.length >= SHORTEST && known[0] === small[0] && isSlip(small, known)) ?? word;
}

/** A longer text was pasted, and says what it says. */
const LONGEST = 500;

/** Words within quotes, addresses and names stay. */
export const asMeant = (text: string): string =>
  text.length > LONGEST
    ? text
    : asCorrected(text).replace(
        /(?<![\p{L}\p{N}'’@./_-])[\p{Ll}]+(?![\p{L}\p{N}'’@/_-]|\.\p{L})|^\p{Lu}\p{Ll}+(?![\p{L}\p{N}'’-])/gu,
        mend,
      );
