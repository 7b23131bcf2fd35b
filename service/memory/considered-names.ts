import { escapePattern } from '../../common/escape-pattern.ts';
import type { ChatMessages } from '../chat/messages.ts';
import { isAsking, sentencesOf } from '../language/language.ts';
import { ownPartOf } from './own-words.ts';
import { isOnlyPlanned } from './understood-later.ts';

/** Finds names that somebody has only thought of: "Maybe I rename the boat Marlin". Nothing is called so until they say that it is. */

const IT = '(?:it|him|her|them|(?:the|my|our) \\p{Ll}+)(?: to| into)?';
const MORE = "(?: (?!(?:and|because|but|from|instead|next|now|or|so|then)(?!\\p{L}))\\p{L}[\\p{L}'’-]*){0,2}";
/** Whom somebody calls, they mostly ring. */
const NAMING = new RegExp(
  `(?<!\\p{L})(?:(?:[Rr]e)?nam(?:e|ing) ${IT} (?<renamed>\\p{L}[\\p{L}'’-]*${MORE})|call(?:ing)? ${IT} (?<called>\\p{Lu}[\\p{L}'’-]*${MORE}))`,
  'gu',
);
const SUGGESTED = /(?<!\p{L})(?:could|how about|shall|should|what (?:about|if))(?!\p{L})/iu;
const SETTLED =
  "(?:(?:are|be|been|is|it['’]s|now|officially) (?:now )?(?:called|named|renamed)|renamed (?:it|(?:the|my|our) \\p{L}+)(?: to)?|(?:going|went) with|(?:decided|settled) on)";
const MOST_READ = 20;

/** Those of an account that nobody has settled on since. */
export function consideredNames(account: number, messages: Pick<ChatMessages, 'search'>): string[] {
  const notes = messages.search(account, ['rename', 'renaming', 'name', 'naming', 'call', 'calling'], MOST_READ);
  const sentences = notes.flatMap(({ text }) => sentencesOf(ownPartOf(text)));
  const open = sentences.filter((sentence) => isOnlyPlanned(sentence) || isAsking(sentence) || SUGGESTED.test(sentence));
  const names = open.flatMap((sentence) => [...sentence.matchAll(NAMING)].flatMap(({ groups }) => groups?.renamed ?? groups?.called ?? []));
  return names.filter((name) => {
    const isSettled = new RegExp(`(?<!\\p{L})${SETTLED} ${escapePattern(name)}(?!\\p{L})`, 'iu');
    return !messages.search(account, name.split(' '), MOST_READ).some(({ text }) => isSettled.test(text));
  });
}

/** A text without some names, so that nothing is called by them. */
export const withoutNames = (text: string, names: readonly string[]): string =>
  names.reduce((left, name) => left.replace(new RegExp(`(?<!\\p{L})${escapePattern(name)}(?!\\p{L})`, 'giu'), '–'), text);
