import { withoutLead } from '../language/clauses.ts';
import { isAsking, sentencesOf, wordsIn } from '../language/language.ts';
import { isFirstName } from '../people/first-names.ts';
import { inSmallLetters } from './personal-facts.ts';
import { isStatement, toRemember } from './remembered.ts';

/** Tells which sentences still say something when nobody remembers what was said around them. */

const POINTER =
  /\b(?:s?he|him|hers?|his|they|them|theirs?|it|its|th(?:is|ese|ose)|there|ones?|that(?! (?:i|we|you|s?he|they|the|an?|my|our)\b))(?!\p{L})/iu;
/** "Landlord: they have found somebody" says who "they" are. */
const THING = /(?<!\p{L})(?:the|an?|my|our|your) \p{L}|(?<=\S )\p{Lu}\p{L}|^[\p{L} ]{3,40}: /u;

/** "I'll bring them to her", but not "Anna says that she comes" */
export function pointsAtUnnamed(sentence: string): boolean {
  const pointer = POINTER.exec(sentence);
  if (!pointer) return false;
  const before = sentence.slice(0, pointer.index);
  return !THING.test(before) && !(before.match(/\p{L}+/gu) ?? []).some(isFirstName);
}

const PLANNED =
  /\b(?:might|(?<!(?:\d|st|nd|rd|th|of) )may(?= \p{Ll})|maybe|perhaps|not sure|think(?:s|ing) (?:of|about)|considering|planning to|(?:want|hope)s? to|would like to)(?!\p{L})/iu;

/** Whether something is only thought of: what came of it is said later. */
export const isOnlyPlanned = (sentence: string): boolean => PLANNED.test(sentence);

/** Who "I" is in a meeting or a file, its words don't say. */
const OF_ONE = /(?<!\p{L})(?:i|me|my|mine)(?!\p{L})/iu;

/** "I never said four" only takes something back. */
const OF_WORDS = /^(?:i|we)(?: (?:just|never|only)| didn['’]?t)? (?:said|say|meant|mean)(?!\p{L})/iu;

/** "Anna won" tells nobody what. */
const FEWEST_WORDS = 4;

/** What a passage says of something for good, in whole sentences that name it by one of the words. */
export function lastingIn(passage: string, words: readonly string[], { isOwn }: { readonly isOwn: boolean }): string[] {
  return sentencesOf(passage)
    .flatMap(inSmallLetters)
    .flatMap((sentence) => {
      const text = toRemember(sentence) ?? withoutLead(sentence);
      const isClear =
        text.split(' ').length >= FEWEST_WORDS &&
        // A heading in capitals tells nothing.
        /\p{Ll}/u.test(text) &&
        !isAsking(text) &&
        isStatement(text) &&
        !pointsAtUnnamed(text) &&
        !isOnlyPlanned(text) &&
        !OF_WORDS.test(text) &&
        (isOwn || !OF_ONE.test(text));
      return isClear && wordsIn(text, words).length > 0 ? [text] : [];
    });
}
