import { begins, holds, saidWords, setOf, type Words } from '../language/phrases.ts';
import type { ReadWord } from '../language/reader.ts';
import { isTelling } from '../language/what-is-meant.ts';
import { isDateWord } from '../language/when.ts';

/** Tells what a later question may ask for from what is only said in passing. */

const VERBS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['VERB', 'AUX']);
const NUMBER = /\d/;
const LONGEST_FRAGMENT = 5;

/** "On Mondays" names nothing, but "Mary" does. */
const isName = (word: ReadWord) => isTelling(word) && !/['’]/.test(word.text) && !isDateWord(word.text.replace(/s$/, ''));

/** Whether a text names something: without that, no question could find it again. What wasn't read may name anything. */
export const namesSomething = (text: string, read: readonly ReadWord[]): boolean =>
  NUMBER.test(text) ||
  read.length === 0 ||
  read.some((word, at) => {
    // "The cleaner comes late": what a verb follows is no adjective.
    const isSubject = word.kind === 'ADJ' && VERBS.has(read[at + 1]?.kind ?? 'X');
    return (isName(word) || isSubject) && text.includes(word.text);
  });

/** How people are, and what they then need. */
const MOODS =
  setOf(`tired hungry thirsty bored happy glad sad sick stressed ashamed busy late back here ready done confused excited annoyed angry cold hot fine good
  great ok okay lost going leaving looking sure break coffee tea holiday vacation sleep nap drink headache hangover`);
const MOOD =
  /^(?:(?:i|we) (?:am|are|was|feel|(?:could )?(?:need|use|have) (?:an?|some|another|more))|feeling) (?:(?:\w+ly|so|very|quite|a|bit|little|just|still|too|not) )*(?<mood>\p{L}+)/iu;
const isMood = (text: string) => MOODS.has(MOOD.exec(saidWords(text).join(' '))?.groups?.mood ?? '');

const SORRY = holds('sorry');

/** Said to the assistant itself, or in passing. */
const PASSING: readonly Words[] = [
  { test: (text) => SORRY.test(text) && !NUMBER.test(text) },
  { test: isMood },
  holds(`thanks/thx/cheers/nevermind/haha/lol/zelu/bye/goodbye, excuse me, thank you, never mind, see you, talk to you, talk later/soon`),
  begins('i hope/wish/feel, i really hope/wish/feel, the weather, wish me, off to, i am off to, we are off to'),
  // "You need the blue key" is about everybody.
  /^(?:(?!\byou).)*\b(?:you|your|you['’]\w+)\b(?! (?:can|have to|need|must|should|get|only|may|could)\b)|(?:^|, )what an? /i,
];
/** Nobody asks for such things later, unless they name somebody, a day or a number. */
const VAGUE: readonly Words[] = [
  // "That was a long meeting": nobody could tell later what was.
  /^(?:it|that|this)(?:['’]s| \w+)\b|^i(?:['’]m| am) (?:\w+ )?\w+ing\b|\b(?:hurts?|aches?|aching|killing me)$/i,
  begins(
    `just, i just/could, i have just/had, i have to run/go/leave, got to run/go, i do not feel/care/get/understand, not bad/good/great/funny`,
  ),
  begins(
    `sitting, standing, lying, waiting, eating, drinking, having, watching, driving, walking, working, listening, cooking, freezing,
      starving, gotta`,
  ),
];

const isPassing = (text: string, read: readonly ReadWord[]): boolean =>
  PASSING.some((pattern) => pattern.test(text)) ||
  (VAGUE.some((pattern) => pattern.test(text)) &&
    !NUMBER.test(text) &&
    !read.some((word) => isDateWord(word.text) || (word.kind === 'PROPN' && isName(word))));

/** "Soup soup": nobody says a thing twice who means it. */
const REPEATED = /(?<!\p{L})(?!(?:very|really|so|too|much|many|had|that|far|long|bye|yeah|no)\b)(?<word>\p{L}{2,}) \k<word>(?!\p{L})/iu;

/** A few words without a verb: they tell nothing, unless they name a day or a number. */
const isFragment = (text: string, read: readonly ReadWord[]): boolean =>
  (text.split(' ').length <= LONGEST_FRAGMENT || !read.some(({ kind }) => kind === 'ADP')) &&
  read.length > 0 &&
  !/[\d:\n]|['’](?:m|re|ve|ll|d)\b/.test(text) &&
  // "Dinner with Bob on Friday"
  !read.some(({ text: word }, at) => word.toLowerCase() === 'on' && isDateWord(read[at + 1]?.text ?? '')) &&
  // "Booking number Hamburg" says nothing of anybody who books.
  !read.some(({ kind, text: word }, at) => VERBS.has(kind) && !(at === 0 && word.endsWith('ing')));

/** "The Lisbon hotel" looks for what there is about it. */
export const isLabel = (text: string, read: readonly ReadWord[]): boolean =>
  isFragment(text, read) && !text.endsWith('!') && namesSomething(text, read) && !isPassing(text, read);

/** Whether a sentence that asks for nothing tells something worth finding again. */
export const isWorthNoting = (text: string, read: readonly ReadWord[]): boolean =>
  /\p{L}{2}/u.test(text) && namesSomething(text, read) && !isFragment(text, read) && !isPassing(text, read) && !REPEATED.test(text);
