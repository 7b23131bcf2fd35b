import type { PartOfSpeech } from 'wink-nlp';
import type { ReadWord } from './reader.ts';
import { isDateWord } from './when.ts';

/**
 * Whether words stand together as people write them. Where the recogniser has misheard something, they mostly don't:
 * "i have the friday was", "halibut there ever hotel tonight".
 */

/** What a word does in its sentence, as one letter. */
const LETTERS: Readonly<Partial<Record<PartOfSpeech, string>>> = {
  ...{ NOUN: 'N', PROPN: 'N', ADJ: 'J', NUM: 'M', DET: 'D', PRON: 'P' },
  ...{ VERB: 'V', AUX: 'X', ADP: 'I', CCONJ: 'C', SCONJ: 'C', INTJ: 'O' },
};
/** Words that the model takes for something else now and then, or that it doesn't tell apart. The rest only adds to others. */
const KNOWN: ReadonlyMap<string, string> = new Map(
  Object.entries({
    // Whose.
    S: 'my your our their his its',
    P: 'i he she it we they him them us me everybody everyone somebody someone nobody everything something anything nothing',
    M: 'one ones',
    J: 'last next sure',
    // When, how long, how often.
    Y: 'time times minute minutes hour hours day days week weeks weekend month months year years morning afternoon evening night way',
    // After these comes a verb.
    Z: "will would can could shall should must may might 'll 'd ca wo",
    X: "'re 've 'm",
    // Another sentence can follow these at once: "I think we go".
    K: 'think know say said says hope guess mean means told tell thought hear see',
    C: 'what who when where how why which whose and but or because if although while unless',
    I: 'for',
    V: 'cost costs',
    R: 'much many more less enough not here yet away back together so then right left though either too please today tomorrow yesterday tonight',
  }).flatMap(([letter, words]) => words.split(' ').map((word) => [word, letter] as const)),
);
/** "Until Friday", but "until we know". */
const EITHER = new Set(['before', 'after', 'until', 'as', 'since']);
const isVerb = (word: ReadWord | undefined) => word?.kind === 'VERB' || word?.kind === 'AUX';

/** No sentence has a word in that place. */
const MISPLACED = '!';

function letterOf({ text, kind, base }: ReadWord, before: string, next: ReadWord | undefined): string {
  const word = text.toLowerCase();
  switch (word) {
    case "i'm":
    case 'i’m':
      return 'PX';
    case 'let':
      return next?.text === "'s" ? 'PZ' : 'V';
    case "'s":
      if (before.endsWith('PZ')) return '';
      return next?.kind === 'CCONJ' ? MISPLACED : kind === 'PART' ? 'S' : 'X';
    case 'be':
      // "Eight o'clock aisle be the one".
      return before === '' || /[ZTX][^CVK]*$/.test(before) ? 'X' : MISPLACED;
    case 'to':
      return kind === 'ADP' ? 'I' : 'T';
    case 'there':
      return isVerb(next) ? 'P' : 'R';
    case 'its':
      // "It's ninety".
      return next?.kind === 'NUM' ? 'PX' : 'S';
    case 'that':
      if (isVerb(next)) return /[KN]$/.test(before) ? 'C' : 'P';
      return next?.kind === 'NOUN' || next?.kind === 'ADJ' ? 'D' : next?.kind === 'PRON' || next?.kind === 'DET' ? 'C' : 'P';
    case 'like':
      return /PZ?$/.test(before) ? 'V' : 'I';
    case 'first':
    case 'best':
      // "Ask him first".
      if (!next) return 'R';
  }
  if (EITHER.has(word)) return next?.kind === 'PRON' ? 'C' : 'I';
  const isParticiple = word.endsWith('ing') && word !== base;
  const letter = isDateWord(word) ? 'Y' : (KNOWN.get(word) ?? LETTERS[kind] ?? 'R');
  // "Years they'll be gone" was something else.
  if (letter === 'Y' && !isDateWord(word) && /^[CO]*$/.test(before)) return 'N';
  if (/ZR*$/.test(before) && /[NJ]/.test(letter)) return 'V';
  // "And then takes care" lacks who does.
  if (letter === 'V' && /^[JOCR]*$/.test(before) && word.endsWith('s') && word !== base) return MISPLACED;
  // "Ten minutes on fed".
  if (letter === 'V' && before.endsWith('I') && !isParticiple) return MISPLACED;
  // "The first of April".
  if (letter === 'J' && next?.text === 'of') return 'N';
  return kind === 'VERB' && isParticiple ? 'A' : letter;
}

/** From "the tickets are sixty euros" to "nvn": things and what they do, without what is only added to them. */
const gist = (read: readonly ReadWord[]): string =>
  read
    .reduce((before, word, at) => before + letterOf(word, before, read[at + 1]), '')
    .replace(/R|T[XZVK]+/g, '')
    // "Last time we …", but "Monday is fine".
    .replace(/[DSJM]*Y+(?![XZVKY])/g, 'y')
    .replace(/[DS]?[JM]*[NY]+|[DS]?J*M+|D/g, 'n')
    // "Is free", "leave the door open", "twenty minutes late".
    .replace(/(?<=[XVKPyIA]|[XV]n|JC?)J/g, '')
    .replace(/y/g, '')
    .replace(/P/g, 'n')
    .replace(/I+n/g, '')
    .replace(/[XZ]*K/g, 'k')
    .replace(/[XZ]*[XV]|X+A/g, 'v')
    .replace(/[IA]/g, '');

const TELLING = 'n(?:v|k(?:n?C?nv)?)n{0,2}';
/** "Can we say eleven", "how much money do we have". */
const ASKING = '(?:(?<=C)n)?[vZ]n[vk]?n{0,2}';
const ORDER = '[vk]n{0,2}';
const CLAUSE = `(?:${TELLING}|${ASKING}|${ORDER})`;
const SENTENCE = new RegExp(`^[JO]*C*${CLAUSE}(?:C+(?:${CLAUSE}|n{1,2}))*$`);

/** "Good idea, then we take the train". */
const LONGEST_OPENING = 3;

export function isWellFormed(read: readonly ReadWord[]): boolean {
  const then = read.findIndex(({ text }) => /^(?:then|so)$/i.test(text));
  return SENTENCE.test(gist(then <= LONGEST_OPENING ? read.slice(then + 1) : read));
}
