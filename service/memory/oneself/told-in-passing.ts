import { NUMBER, WEEKDAY } from '../../language/date-words.ts';
import { isQuestion } from '../../language/language.ts';
import { fold } from '../../language/stem.ts';
import { capitalized } from '../../language/wording.ts';
import { jobAlone, readFact, type SectionKey, UNREAL } from '../fact-forms.ts';
import { isForNow, isStatement, withoutSince } from '../remembered.ts';
import { stemsIn } from '../taken-back.ts';
import type { ToldClause } from './clauses-told.ts';
import { isGrumble, isLasting } from './lasting.ts';
import { EATEN, isPast, readOneself } from './read-oneself.ts';
import { isOtherHalf, isWholeLine } from './whole-lines.ts';

/** From here on, less than one of 25 lines is untrue. */
const SURE = 0.55;
/** What somebody did is mostly over: "I counted them twice". Only some of it stays true of them. */
const SURE_OF_PAST = 0.8;
/** What somebody does is mostly about that day: "I'm doing spring and summer", "We change every Friday" */
const SURE_OF_DEED = 0.95;
/** Where it has the form of a fact besides, only a joke or a story isn't one. */
const SURE_BY_FORM = 0.05;
/** "I live in Braga, not Porto" puts something right. */
const CORRECTING = /^not(?!\p{L})/iu;
/** "Call me Max, not Maximilian" */
const CALLED = /^call me \p{L}+$/iu;
/** "Tom said, I'm a nurse" */
const REPORTING = /(?<!\p{L})(?:asked|claims|reckons|said|says?|told \p{L}+|wrote)\W*$/iu;
/** "Tom says my back hurts because I sit badly": all that follows is what somebody else makes of it. */
const REPORTED =
  /^(?!(?:i|we)(?!\p{L}))(?:(?:my|our|the) )?\p{L}+(?: \p{L}+)?(?:['’]s| is| was| has| still| also| always| just)* (?:claims?|convinced|insists|reckons|said|says|swears|sure|tells|thinks|thought|told)(?!\p{L})/iu;
/** "Ben and me taking turns", "Nobody talk to me": it isn't so yet. */
const ONLY_WANTED = /(?<!\p{L})and me \p{L}+ing(?!\p{L})|^(?:every|no)(?:body|one) (?!\p{L}+(?:s|ed)(?!\p{L}))/iu;
/** Nobody could tell later what it was about: "I find them cheap" */
const POINTING =
  /(?<!\p{L})(?:it|its|them|they|these|those|this|that|there|here|you|your|s?he|him|his|her|ones?|mine|like that|such|otherwise|instead|after all)(?!\p{L})/iu;
const SELF = /(?<!\p{L})(?:i|i['’]\p{L}+|me|my|we|we['’]\p{L}+|our|us)(?!\p{L})/iu;
const OF_ONESELF = new RegExp(`${SELF.source}|^(?:allergic|been|can['’]t|don['’]t|never|no (?:${EATEN})|vegan|vegetarian)(?!\\p{L})`, 'iu');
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
    'for (?:\\p{L}+|\\d+) (?:minutes?|hours?)|for (?:\\S+ )?more (?:days?|weeks?|months?)|another|till?|until|so far|for now',
    `since (?:${NUMBER}|\\d{1,2}|${WEEKDAY}|breakfast|last|lunch|noon|this|yesterday)`,
    "(?:can['’]?t|cannot|can (?:barely|hardly)) (?:believe|come|decide|find|log in|make it|open|sleep(?=$|,)|stop|talk(?! to)|think|wait)",
    'have no (?:battery|clue|idea|internet|patience|reception|signal|time|words)',
  ].join('|')})(?![\\p{L}\\d])`,
  'iu',
);
/** Where somebody is isn't where they live: "I'm in Porto", "We're still at Ida's", "I'm home alone". Who is there "every Monday" tells a habit. */
const WHEREABOUTS =
  /^(?:[Ii]|[Ww]e)(?:['’](?:m|re)| am| are) (?:(?:all|alone|already|also|back|down|just|now|only|out|over|still|stuck|up) )*(?:(?:in|(?:at|near)(?: the)?) \p{Lu}\p{Ll}(?!\p{L}* \d)|(?:at )?home(?: alone)?$|in (?:bed|court|hospital|town)$|(?:abroad|backstage|behind|beside|downstairs|inside|next to|opposite|outside|upstairs)(?!\p{L}))(?!.*(?<!\p{L})(?:always|each|every|\p{L}+days)(?!\p{L}))/u;
/** "Tonight I can’t spell my own name", "I’m so tired I can’t see straight", "I am a little ashamed" */
const MOOD =
  /(?<!\p{L})(?:an? \p{L}+er (?:man|person|woman)|tonight|today|this (?:morning|afternoon|evening|week)|right now|at the moment|(?:so|a (?:bit|little)) \p{L}+)[\s,]*$/iu;
/** With whom, nobody could tell later: "We were flatmates when we were 19". Nobody wants to read of a death there. */
const HALF_STORY =
  /(?<!\p{L})died(?!\p{L})|^i had (?:the|last|this|that|his|her|one|it)(?!\p{L})|^we (?:were|met|had|shared|went|studied|grew up|worked)(?!\p{L})(?!.* with )/iu;
/** What came of it, nobody could tell later: "We're moving to Leeds", "I want to learn Greek" */
const PLANNED =
  /(?:['’](?:m|re|s)| am| are| is) (?:coming|considering|flying|getting (?:engaged|married)|going to|hoping|leaving|moving|planning|dropping|giving up|quitting|saving|starting|stopping|thinking|trying|visiting)(?!\p{L})|(?<!\p{L})(?:hope|plan|want|wish|would like|would love)(?:s? to| \p{L}+ to)(?! be (?:addressed|called))(?!\p{L})|['’]d (?:like|love)(?!\p{L})|['’]d (?:rather|sooner)(?!\p{L})(?!.* than (?!\p{L}+$))/iu;
/** What somebody makes of something, or would like of it, is about that: "I think the red one", "I want Porto" */
const OPINION =
  /^(?:i|we)(?: (?:also|just|now|really|still))* (?:believe|doubt|expect|guess|hope|imagine|mean|reali[sz]e|reckon|suppose|think|want|wish|wonder)(?!\p{L})(?!.*(?<!\p{L})(?:always|at most|ever|every|never|to be (?:addressed|called))(?!\p{L}))/iu;
/** "I've got 6 apples and some flour": by the weekend, that is eaten. */
const IN_STOCK = new RegExp(
  `^(?:i|we)(?:['’]ve| have| got| only| still)+ (?:(?:${NUMBER}|\\d+|an?|half|some|(?:\\p{L}+ )?\\p{L}+ of) )*(?:${EATEN})(?!\\p{L}| (?:allergy|intolerance))(?!.*(?<!\\p{L})(?:always|every|for|with)(?!\\p{L}))`,
  'iu',
);
/** "If I win, I play chess every day" */
const CONDITION = /^(?:(?:and|but|so|or|then) )?(?:if|imagine|pretend|say|suppose|supposing|unless|what if|when i was)(?!\p{L})/iu;
/** "My day off is Wednesday" */
const DAY_OFF = new RegExp(`(?<=days? off (?:is|are) (?:on )?)${WEEKDAY}$`, 'i');
const FEWEST_WORDS = 2;

/** What can stand by itself, and is said by nobody else */
const isWhole = (text: string): boolean =>
  OF_ONESELF.test(text) &&
  isWholeLine(text) &&
  !isGrumble(text) &&
  !POINTING.test(text) &&
  !OPEN.test(text) &&
  !JUST_NOW.test(text) &&
  !WHEREABOUTS.test(text) &&
  !PLANNED.test(text) &&
  !OPINION.test(text) &&
  !IN_STOCK.test(text) &&
  !ONLY_WANTED.test(text) &&
  !/["“”„]/.test(text) &&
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

/** What somebody says of themselves beside whatever they want, in their own words, apart from what is `known` of it. */
export function toldInPassing(clauses: readonly ToldClause[], known: readonly Told[]): Told[] {
  const stems = new Set(known.flatMap(({ text }) => stemsIn(text)));
  const end = clauses.findIndex(({ text }) => CONDITION.test(text) || REPORTED.test(text));
  return clauses.flatMap((clause, at) => {
    const { text } = clause;
    if (
      !isWhole(text) ||
      (CORRECTING.test(clause.after) && !CALLED.test(text)) ||
      REPORTING.test(clause.before) ||
      MOOD.test(clause.before) ||
      MOOD.test(text) ||
      HALF_STORY.test(text) ||
      isOfOther(text, clauses.slice(0, at)) ||
      isOtherHalf(clause) ||
      (end >= 0 && at >= end) ||
      stemsIn(text).some((stem) => stems.has(stem))
    )
      return [];
    const { likely, section } = readOneself(clause);
    const fact = readFact(text);
    const isSure = likely >= (fact && !fact.isUnsure ? SURE_BY_FORM : isPast(text) ? SURE_OF_PAST : isLasting(text) ? SURE : SURE_OF_DEED);
    return isSure ? { text: capitalized(jobAlone(withoutSince(text))), section: fact?.section ?? section } : [];
  });
}
