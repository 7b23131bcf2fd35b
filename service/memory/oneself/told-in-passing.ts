import { NUMBER, WEEKDAY } from '../../language/date-words.ts';
import { isQuestion } from '../../language/language.ts';
import { fold } from '../../language/stem.ts';
import { capitalized } from '../../language/wording.ts';
import { jobAlone, RELATIVE, readFact, type SectionKey, UNREAL } from '../fact-forms.ts';
import { isForNow, isStatement, withoutSince } from '../remembered.ts';
import { stemsIn } from '../taken-back.ts';
import type { ToldClause } from './clauses-told.ts';
import { isLasting } from './lasting.ts';
import { EATEN, readOneself } from './read-oneself.ts';
import { isOtherHalf, isWholeLine } from './whole-lines.ts';

/** From here on, hardly one of 30 lines is untrue. */
const SURE = 0.52;
/** What somebody does is mostly about that day: "I'm doing spring and summer", "We change every Friday" */
const SURE_OF_DEED = 0.58;
/** Where it has the form of a fact besides, only a joke or a story isn't one. */
const SURE_BY_FORM = 0.05;
/** "I live in Braga, not Porto" puts something right. */
const CORRECTING = /^not(?!\p{L})/iu;
/** "Call me Max, not Maximilian" */
const CALLED = /^call me \p{L}+$/iu;
/** "Tom said, I'm a nurse" */
const REPORTING = /(?<!\p{L})(?:asked|claims|reckons|said|says?|told \p{L}+|wrote)\W*$/iu;
/** Nobody could tell later what it was about: "I find them cheap", but "I'm the one who cooks in this house" */
const POINTING =
  /(?<!\p{L})(?:it|its|them|they|these|those|this(?! (?:family|flat|house)(?!\p{L}))|that|there|here|your|s?he|him|his|her|ones?(?! (?:of|who)(?!\p{L}))|mine|like that|such|otherwise|instead|after all)(?!\p{L})/iu;
/** "My mum sold her car": whose it was, the same line says. */
const POINTING_BACK = new RegExp(
  `(?<=^(?:my|our) (?:\\p{L}+ )?(?:${RELATIVE})(?!\\p{L}).*)(?<! by) (?:s?he|him|his|her|their|they)(?!\\p{L})`,
  'giu',
);
const SELF = /(?<!\p{L})(?:i|i['’]\p{L}+|me|my|we|we['’]\p{L}+|our|us)(?!\p{L})/iu;
/** Whose mum it is, nobody needs to say: "Mum has glaucoma" */
const PARENT = /^(?:mum|mummy|mam|maman|mama|mom|dad|daddy|papa|nan|nana|gran|granny|grandma|grandpa|grandad)(?=(?:['’]s)? \p{L})/iu;
const withOwner = (clause: ToldClause): ToldClause => ({
  ...clause,
  text: clause.text.replace(PARENT, (parent) => `my ${parent.toLowerCase()}`),
});
/** "My mother has glaucoma, drops twice a day": a list of keywords may stand behind it. */
const BEFORE_COMMA = /^(?<first>[^,]+ [^,]+ [^,]+), (?!(?:but|except|if|not|or|till?|unless|until|when)(?!\p{L}))/iu;
const LISTING = /, .*(?<!\p{L})(?:and|or)(?!\p{L})/iu;
const withoutRest = (clause: ToldClause): ToldClause => ({ ...clause, text: BEFORE_COMMA.exec(clause.text)?.groups?.first ?? '' });
const OF_ONESELF = new RegExp(
  `${SELF.source}|(?<!\\p{L})always(?!\\p{L})|^(?:(?:${NUMBER}|\\d+) years (?:as|at|in|on|\\p{L}+ing)|allergic|been|can['’]t|don['’]t|never|no (?:${EATEN})|vegan|vegetarian)(?!\\p{L})`,
  'iu',
);
/** "The cat gets half a tin, and never any milk": what has no subject is said of the one before. */
const isOfOther = (text: string, before: readonly ToldClause[]): boolean =>
  !SELF.test(text) && before.some((clause) => isStatement(clause.text)) && !before.some((clause) => SELF.test(clause.text));
/** What is yet to come or to be done, or was only begun to be said */
const OPEN =
  /^(?:i|we)(?:['’]ll| will|(?:['’]ve| have)? got to| have to| must| need to| should)(?!\p{L})|(?<!\p{L})(?:am|and|been|did|do|doing|is|never|not|nothing|or|so|seen|the|then|to|was)$/iu;
/** "I'm driving", "I've been up since four", "I'm only in till my knee is better" */
const JUST_NOW = new RegExp(
  `(?<!\\p{L})(?:${[
    "(?:i['’]m|i am|we['’]re|we are) \\p{L}+ing$",
    'for (?:\\p{L}+|\\d+) (?:minutes?|hours?)|for (?:\\S+ )?more (?:days?|weeks?|months?)|another|(?<!days )(?:till?|until)|so far|for now',
    `since (?:${NUMBER}|\\d{1,2}|${WEEKDAY}|breakfast|last|lunch|noon|this|yesterday)`,
    "(?:can['’]?t|cannot|can (?:barely|hardly)) (?:believe|come|decide|find|log in|make it|open|sleep(?=$|,)|stop|talk(?! to)|think|wait)",
    'have no (?:battery|clue|idea|internet|patience|reception|signal|time|words)',
  ].join('|')})(?![\\p{L}\\d])`,
  'iu',
);
/** "If I win, I play chess every day" */
const CONDITION = /^(?:(?:and|but|so|or|then) )?(?:if|imagine|pretend|say|suppose|supposing|unless|what if|when i was)(?!\p{L})/iu;
/** "My day off is Wednesday" */
const DAY_OFF = new RegExp(`(?<=days? off (?:is|are) (?:on )?)${WEEKDAY}$`, 'i');
const FEWEST_WORDS = 2;
const OF_RELATIVE = new RegExp(`^(?:my|our) (?:\\p{L}+ )?(?:${RELATIVE})(?!\\p{L})`, 'iu');

/** What can stand by itself, and is said by nobody else */
const isWhole = (text: string): boolean =>
  OF_ONESELF.test(text) &&
  isWholeLine(text) &&
  !POINTING.test(text.replace(POINTING_BACK, '')) &&
  !OPEN.test(text) &&
  !JUST_NOW.test(text) &&
  !/["“”„]|['’]$/.test(text) &&
  !isQuestion(text) &&
  !isForNow(text.replace(DAY_OFF, '')) &&
  !UNREAL.test(text) &&
  text.split(' ').length >= FEWEST_WORDS;

/** Whether what has the form of a fact is one, by the clause that says it. */
export function isMeant(fact: string, clauses: readonly ToldClause[]): boolean {
  const saying = clauses.filter(({ text }) => text && fold(fact).includes(fold(text)));
  return saying.length === 0 || saying.some((clause) => readOneself(clause).likely >= SURE_BY_FORM);
}

interface Told {
  readonly text: string;
  readonly section: SectionKey;
}

/** What somebody says of themselves beside whatever they want, in their own words, apart from what is `known` of it, if it is at least so likely. */
export function toldInPassing(clauses: readonly ToldClause[], known: readonly Told[], least = 0): Told[] {
  const stems = new Set(known.flatMap(({ text }) => stemsIn(text)));
  const end = clauses.findIndex(({ text }) => CONDITION.test(text));
  const toldBy = (clause: ToldClause, at: number): Told | undefined => {
    const { text } = clause;
    if (
      !isWhole(text) ||
      (CORRECTING.test(clause.after) && !CALLED.test(text)) ||
      REPORTING.test(clause.before) ||
      isOfOther(text, clauses.slice(0, at)) ||
      isOtherHalf(clause) ||
      (end >= 0 && at >= end) ||
      stemsIn(text).some((stem) => stems.has(stem))
    )
      return undefined;
    const { likely, section } = readOneself(clause);
    const fact = readFact(text);
    const isSure = likely >= Math.max(least, fact && !fact.isUnsure ? SURE_BY_FORM : isLasting(text) ? SURE : SURE_OF_DEED);
    return isSure
      ? { text: capitalized(jobAlone(withoutSince(text))), section: fact?.section ?? (OF_RELATIVE.test(text) ? 'people' : section) }
      : undefined;
  };
  return clauses.map(withOwner).flatMap((clause, at) => {
    const rest = withoutRest(clause);
    // But for "My son can't eat nuts, sesame or egg"
    const isFirstEnough = OF_RELATIVE.test(clause.text) && !LISTING.test(clause.text);
    const [one, other] = isFirstEnough ? [rest, clause] : [clause, rest];
    return toldBy(one, at) ?? toldBy(other, at) ?? [];
  });
}
