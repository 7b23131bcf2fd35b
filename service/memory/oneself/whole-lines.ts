import { RELATIVE, SPOKEN } from '../fact-forms.ts';
import type { ToldClause } from './clauses-told.ts';
import { HABITS, TASTES } from './lasting.ts';

/** Tells lines that say something by themselves from what was cut off a sentence: "When my mother", of "When my mother and my sister sing". */

/** "When my mother visits" waits for the rest. */
const BEGUN = /^(?:although|because|how|if|than|that|though|till|until|when(?:ever)?|where|whether|which|while|who(?:se)?|why)(?!\p{L})/iu;
const OF_OWN = /^(?:my|our)(?!\p{L})/iu;

/** "My son's in Canada" and "My son's deaf", but not "My son's school" */
const IS = `['’](?:re|ve|s (?:${[
  '\\d|(?:allergic|always|an?|at|been|from|in|not|on|the|with)(?!\\p{L})',
  `(?:autistic|blind|coeliac|deaf|diabetic|dyslexic|going|ill|pregnant|vegan|vegetarian|\\p{L}+ed|${SPOKEN})$`,
  '(?!(?:evening|meeting|wedding)(?!\\p{L}))\\p{L}+ing \\S',
].join('|')}))`;
/** "My wife teaches chemistry", but not "My two kids at home" */
const DOES = `(?!(?:${RELATIVE}|kid|parent|twin)s(?!\\p{L}))\\p{L}+(?:ed|s)(?= )`;
const VERB = [
  "am|are|can|cannot|did|do|had|has|have|is|was|were|will|\\p{L}+n['’]t|cant|doesnt|dont",
  'agree|bring|came|come|gave|give|go|got|grew|hurt|left|lost|made|make|need|split|taught|went',
  ...[HABITS, TASTES],
].join('|');
const WITH_VERB = new RegExp(`^\\p{L}+ [^,;]*?(?:${IS}| (?:${DOES}|(?:${VERB})(?!\\p{L})))`, 'iu');

const isOnlySubject = (text: string): boolean => OF_OWN.test(text) && !WITH_VERB.test(text);

/** What "I" or "Never" begins has its verb, or needs none. */
export const isWholeLine = (text: string): boolean => !BEGUN.test(text) && !isOnlySubject(text);

/** "My sister sing", behind "When my mother" */
export const isOtherHalf = ({ text, before }: ToldClause): boolean => OF_OWN.test(text) && isOnlySubject(before.replace(BEGUN, '').trim());
