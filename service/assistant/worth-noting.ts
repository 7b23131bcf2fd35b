import type { ReadWord } from '../language/reader.ts';
import { isTelling } from '../language/what-is-meant.ts';
import { isDateWord } from '../language/when.ts';

/** Tells what a later question may ask for from what is only said in passing. */

const VERBS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['VERB', 'AUX']);
const LONGEST_FRAGMENT = 5;

const isName = (word: ReadWord) => isTelling(word) && !/['’]/.test(word.text) && !isDateWord(word.text.replace(/s$/, ''));

/** Whether a text names something: without that, no question could find it again. What wasn't read may name anything. */
export const namesSomething = (text: string, read: readonly ReadWord[]): boolean =>
  /\d/.test(text) ||
  read.length === 0 ||
  read.some((word, at) => {
    // "The cleaner comes late": what a verb follows is no adjective.
    const isSubject = word.kind === 'ADJ' && VERBS.has(read[at + 1]?.kind ?? 'X');
    return (isName(word) || isSubject) && text.includes(word.text);
  });

const MOOD =
  'tired|hungry|thirsty|bored|happy|glad|sad|sick|stressed|busy|late|back|here|ready|done|confused|excited|annoyed|angry|cold|hot|fine|good|great|ok(?:ay)?|lost|going|leaving|looking|not sure';
/** Said to the assistant itself, or in passing. "You need the blue key" is about everybody. */
const PASSING = [
  /^(?!.*\d).*\bsorry\b/i,
  /\b(?:excuse m[ey]|thank(?:s| you)|thx|cheers|never ?mind|haha\w*|lol|zelu)\b/i,
  /^(?:(?!\byou).)*\b(?:you|your|you['’]\w+)\b(?! (?:can|have to|need|must|should|get|only|may|could)\b)/i,
  /(?:^|, )what an? \p{L}/iu,
  new RegExp(
    `^(?:i(?:['’]m| am| was)|i feel|feeling|we(?:['’]re| are)) (?:\\w+ly |so |very |quite |a bit |a little |just |still |too )*(?:${MOOD})\\b`,
    'i',
  ),
  /^(?:i (?:think|guess) )?i (?:\w+ )?(?:hope|wish|feel|(?:need|could use|have) (?:an?|some|another|more) (?:\w+ )?(?:break|coffee|tea|holiday|vacation|sleep|nap|drink|headache|hangover))\b/i,
  /^(?:the weather|wish me|(?:(?:i['’]m|i am|we['’]re|we are) )?off to)\b|\b(?:good)?bye\b|\b(?:see|talk to) you\b|\btalk (?:later|soon)\b/i,
];
/** Nobody asks for such things later, unless they name somebody, a day or a number. */
const VAGUE = [
  // "That was a long meeting": nobody could tell later what was.
  /^(?:it|that|this)(?:['’]s| \w+)\b/i,
  // What the user does right now, or has just done
  /^i(?:['’]m| am) (?:\w+ )?\p{L}+ing\b|^(?:i(?:['’]ve| have)? )?just \p{L}+/iu,
  /^(?:sitting|standing|lying|waiting|eating|drinking|having|watching|driving|walking|working|listening|cooking|freezing|starving)\b/i,
  /^(?:i )?(?:(?:have|need|got) to|gotta|must) (?:run|go|leave|dash|hurry)\b/i,
  /^i (?:don['’]t|do not) (?:feel|care|get it|understand)\b|^i(?:['’]ve| have) had\b|^not (?:bad|good|great|funny)\b/i,
  /^(?:somebody|someone|everybody|everyone) (?:is|are)\b/i,
  /^i could \p{L}|\b(?:hurts?|aches?|aching|(?:is|are) killing me)$/iu,
];

const isPassing = (text: string, read: readonly ReadWord[]): boolean =>
  PASSING.some((pattern) => pattern.test(text)) ||
  (VAGUE.some((pattern) => pattern.test(text)) &&
    !/\d/.test(text) &&
    !read.some((word) => isDateWord(word.text) || (word.kind === 'PROPN' && isName(word))));

/** "Soup soup": nobody says a thing twice who means it. */
const REPEATED = /(?<!\p{L})(?!(?:very|really|so|too|much|many|had|that|far|long|bye|yeah|no)\b)(?<word>\p{L}{2,}) \k<word>(?!\p{L})/iu;

/** A few words without a verb: they tell nothing, unless they name a day or a number. */
const isFragment = (text: string, read: readonly ReadWord[]): boolean =>
  ((text.match(/[\p{L}\p{N}'’-]+/gu) ?? []).length <= LONGEST_FRAGMENT || !read.some(({ kind }) => kind === 'ADP')) &&
  read.length > 0 &&
  !/[\d:\n]|['’](?:m|re|ve|ll|d)\b/.test(text) &&
  // "Dinner with Bob on Friday"
  !read.some(({ text: word }, at) => /^on$/i.test(word) && isDateWord(read[at + 1]?.text ?? '')) &&
  // "Booking number Hamburg" says nothing of anybody who books.
  !read.some(({ kind, text: word }, at) => VERBS.has(kind) && !(at === 0 && word.endsWith('ing')));

/** "The Lisbon hotel" looks for what there is about it. */
export const isLabel = (text: string, read: readonly ReadWord[]): boolean =>
  isFragment(text, read) && !text.endsWith('!') && namesSomething(text, read) && !isPassing(text, read);

/** Whether a sentence that asks for nothing tells something worth finding again. */
export const isWorthNoting = (text: string, read: readonly ReadWord[]): boolean =>
  /\p{L}{2}/u.test(text) && namesSomething(text, read) && !isFragment(text, read) && !isPassing(text, read) && !REPEATED.test(text);
