import { ANY_WEEKDAY, NUMBER, WEEKDAY } from '../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf } from '../language/language.ts';
import { isDateWord } from '../language/when.ts';
import { isFormOfMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { areAlike, figuresIn, isIn, withoutFigures } from './days-and-numbers.ts';
import { RELATIVE, readFact, relativeIn } from './fact-forms.ts';
import { areTwo, isOwnedByOther, PAST, WISHED } from './outdated.ts';
import { isOrder, stemsIn, withoutMarks } from './taken-back.ts';

/**
 * Tells which lines may hold no longer, though nobody can say for sure what takes their place: somebody speaks of the same things
 * again, and of a change. One line too few is better than one that is untrue.
 */

/** Nobody likes to read of it among what holds. */
const LOST = 'died|passed away|(?:gave|given|give)(?= (?:\\p{L}+ )?away)';
const OVER = `${LOST}|no (?:longer|more)|any ?more|any longer|g(?:iven|iving|ave) up|stopp(?:ed|ing)|quit(?:ting)?|cancel(?:s|l?ed)?|called off|fell through|closed down|folded|put back|put off|(?:is|are|['’]s|has been|was) (?:off|over|closed|gone)|stepped down|resigned|retired|handed in|split up|broke up`;
const DENIED = new RegExp(`(?<!\\p{L})(?:not|never|no|nothing|without|${OVER}|\\p{L}+n['’]t|cannot)(?!\\p{L})`, 'iu');
/** What a shop is on Mondays counts like "not open". */
const SHUT = /(?<!\p{L})(?:shut|closed)(?!\p{L})/iu;
const ALLERGIC = /(?<!\p{L})allergic(?!\p{L})/iu;
const isDenied = (text: string): boolean => DENIED.test(text) || SHUT.test(text) || ALLERGIC.test(text);
const AGAIN = /(?<!\p{L})again(?!\p{L})/iu;
const SINCE = 'now|these days|from now on|from next \\p{L}+|since (?:last )?\\p{L}+';
/** What was given up is taken up again with these. */
const TAKEN_UP = new RegExp(
  `(?<!\\p{L})(?:again|back (?:on|to|at|in)|started|after all|turns? out|(?<!(?:was|were) )(?:fine|ok(?:ay)?)|allowed|can (?:drink|eat|have|take)|${SINCE})(?!\\p{L})`,
  'iu',
);
/** Not "the left ear", nor "on the left" */
const LEAVES = '(?<!(?:the|my|his|her) )left(?! (?:arm|ear|eye|foot|hand|hip|knee|leg|shoulder|side)(?!\\p{L}))';
const MOVED = `(?:an?|one|two|\\d+) (?:day|hour|week)s? (?:later|earlier)|change[sd]?|changing|swap(?:s|ped)?|switch(?:es|ed)?|move[sd]?|moving|replace[sd]?|instead|postponed?|rescheduled|pushed|extended|brought forward|sold|${LEAVES}|(?:goes|went|gone) up|got(?= (?:\\p{L}+ ){1,4}back)`;
const CHANGED = new RegExp(`(?<!\\p{L})(?:${OVER}|${MOVED}|${SINCE}|wrong|mistake|mixed (?:\\p{L}+ )?up|until|till)(?!\\p{L})`, 'iu');
/** Without them, it shows what a clause is about. */
const HOW = new RegExp(
  `(?<!\\p{L})(?:${OVER}|${MOVED}|${SINCE}|again|back|started|after all|turns? out|fine|ok(?:ay)?|allowed|new|another|got|ha[ds]|have|goe?s?|gone|went|up|down|off|out|only|actually|later|earlier|before|after|until|till|days?|weeks?|happening|away|open|shut|closed|please|always|what|how|why|where|when|which|who)(?!\\p{L})`,
  'giu',
);
/** "I've left Fernhill" */
const LEFT = new RegExp(`^(?:(?:i|we)(?:['’]ve| have)? )?(?:just |finally )?(?:${LEAVES}|sold|lost|dropped)(?!\\p{L})`, 'iu');
/** "I'm a vet" and "the vet has closed" are about two. */
const IS_ONE = /(?<!\p{L})(?:i['’]m|am|is) an? /iu;
/** "My husband's off on Friday" */
const IS_AWAY = new RegExp(`^(?:my|our) (?:${RELATIVE})(?: \\p{L}+)?(?:['’]s| is) (?:off|away|back|out|over|gone)(?!\\p{L})`, 'iu');
/** "Not home on Monday", for who works from home on Mondays */
const ON_ONE_DAY = new RegExp(`(?<!\\p{L})(?:on )?${WEEKDAY}(?! (?:mornings|afternoons|evenings|nights))(?!\\p{L})`, 'iu');
const FOR_GOOD = new RegExp(`(?<!\\p{L})(?:${SINCE}|any ?more|no longer|instead|${MOVED})(?!\\p{L})`, 'iu');
/** "Cooked meat for the kids", whoever eats none */
const FOR_OTHERS = /(?<!\p{L})for (?:the|my|our|\p{Lu}\p{L}+)(?!\p{L})/u;
/** "I need a new yoga mat" */
const WANTED = /(?<!\p{L}|n['’]t |not )(?:needs?|wants?|buy|bought|get|looking for|order(?:ed)?)(?!\p{L})/iu;
/** Alone, that is an order to forget it, and asks first. */
const SCRAPPED = /(?<!\p{L})(?:forget|scrap|ignore) (?:what|that|the)(?!\p{L})/iu;
const FOR_ONCE = new RegExp(
  `(?<!\\p{L})(?:today|tonight|tomorrow|yesterday|(?:till?|until) ${ANY_WEEKDAY}|(?:this|next|last) (?:time|once|week|weekend|month|morning|afternoon|evening|night|${ANY_WEEKDAY}))(?!\\p{L})`,
  'iu',
);
const EACH_WEEK = new RegExp(
  `(?<!\\p{L})(?:every|each|always|${WEEKDAY}s|${WEEKDAY} (?:mornings|afternoons|evenings|nights))(?!\\p{L})`,
  'iu',
);
const CLAUSE =
  /\s*[,;:]\s+|\s+[-–—]\s+|\s+(?:and|but|so|because|cos|cause|since|though) (?=(?:i|we|it|s?he|they|that|my|our|the)(?:['’]\p{L}+)?(?!\p{L}))/iu;
const POINTING = /(?<!\p{L})(?:it|its|that|s?he|him|her|his|they|them|their)(?:['’]\p{L}+)?(?!\p{L})/iu;
const OF_ONESELF = /^(?:i|we|im|ive)(?:['’]\p{L}+)?(?!\p{L})/iu;
const OF_OTHERS = /^(?:and |but |so )?(?:you|s?he|they)(?:['’]\p{L}+)?(?!\p{L})/iu;

const SUBJECT =
  /^(?:(?:and|but|so) )?(?:(?:the|my|our|his|her) )?(?<who>(?:[\p{L}'’-]+ ){0,3}?[\p{L}-]+)(?:['’]s| (?:is|are|was|were|has|have|had|does|do|did|can|will|wants?|says?|goes|comes?|starts?|begins?|takes?|gets?|changed|moved|switched|swapped|got|\p{L}+n['’]t))(?!\p{L})/iu;
/** "The concert's in the town hall" */
const PLACED = /(?:['’]s|(?<!\p{L})(?:is|are))(?: now)?[ #]+(?:at|behind|in|inside|near|under|with) \p{L}/iu;
/** "We keep the bikes in the cellar" */
const KEPT = /(?<!\p{L})keep (?:the|my|our) [^,;.]+ (?:at|behind|in|inside|near|under|with) \p{L}/iu;
const NOW = /(?<!\p{L})(?:now|these days)(?!\p{L})/iu;
/** "The doctor says" it */
const REPORTED = /^(?:(?:the|my|our) )?\p{L}+ (?:reckons|said|says|thinks) (?:that )?(?=\S+ \S)/iu;
/** What only one does: "I'm hosting the street party", and "Ben's hosting the street party instead" */
const ONE_DOES = /^(?:i|we)(?:['’]\p{L}+)? (?!play)(?:\p{L}+ )?the \p{L}/iu;
const INSTEAD = /(?<!\p{L})(?:instead|from now on|now)(?!\p{L})(?!.*(?<!\p{L})too(?!\p{L}))/iu;
/** "That number was wrong" */
const WRONG = /(?<!\p{L})(?:the|that|my) (?<what>[^,;.]{2,30}?) (?:(?:was|is|were|are) )?(?:wrong|out of date)(?!\p{L})/iu;
/** "I've handed in my notice at Hill School" */
const LEFT_BEHIND =
  /(?<!\p{L})(?:i|we)(?:['’]ve| have)? (?:just |finally )?(?:handed in (?:my|our) notice|resigned|retired|left|quit)(?: (?:at|from|as))? (?<what>[^,;.!]+)/iu;
const DISMISSED = /^(?<what>[^,;.!]+?) (?:let me go|sacked me|fired me|made me redundant)(?!\p{L})/iu;
/** "The no sugar thing is over" */
const TAKEN_UP_AGAIN =
  /(?=.*(?<!\p{L})(?:drop|forget|gone|history|off|over|scrap|so much for)(?!\p{L})).*(?<!\p{L})the no (?<what>[\p{L} -]{2,30}?) (?:business|experiment|plan|rule|thing)(?!\p{L})/iu;
/** "I've got a new boss" */
const NEW_ONE = /(?<!\p{L})(?:new|another|different|(?:changed|switched|swapped)(?: (?:my|our))?) (?<what>\p{L}+)/iu;

const plain = (text: string): string => text.replace(/['’]s(?!\p{L})/gu, '');
const aboutIn = (text: string): string[] => {
  const words = withoutFigures(plain(text)).replace(HOW, ' ').split(/\s+/);
  return stemsIn(words.filter((word) => !isDateWord(word.replace(/[^\p{L}]/gu, ''))).join(' '));
};

/** Whatever happens, it does so in some afternoon: that two texts name one doesn't link them. */
const isPartOfTime = (stem: string): boolean => PARTS_OF_TIME.has(stem);
const PARTS_OF_TIME = new Set(
  stemsIn(
    'morning mornings noon afternoon afternoons evening evenings night nights day week weekend month year time hour hours minute minutes',
  ),
);

/** Whether a clause gives another day, time or number than a line. */
function hasOtherFigure(clause: string, told: string, isChanged: boolean): boolean {
  const [before, after] = [figuresIn(told).figures, figuresIn(clause).figures];
  // Who works from home on Wednesdays may do so on Fridays, too.
  if (PAST.test(clause) || (!isChanged && EACH_WEEK.test(told) && EACH_WEEK.test(clause))) return false;
  return after.some((figure) => !isIn(figure, before) && before.some((each) => areAlike(each, figure)));
}

/** "No marathon for me", but not "music for work, no singing" */
const FRAGMENT = /^(?:not |no (?!(?:longer|more) )(?!.* for (?:me|us)(?!\p{L})))/iu;

/** Whether a clause that is about nothing else says the contrary of a line. */
function isContrary(clause: string, told: string): boolean {
  if (isDenied(told)) return !isDenied(clause) && TAKEN_UP.test(clause);
  const before = figuresIn(told).figures;
  // What happens again changes nothing.
  if (AGAIN.test(clause)) return false;
  return (
    (DENIED.test(clause) || LEFT.test(clause)) &&
    !FRAGMENT.test(clause) &&
    figuresIn(clause).figures.every((figure) => isIn(figure, before))
  );
}

const RELATED = /^(?:(?:and|but|so) )?(?:my|our|the) (?<who>\p{L}+) /iu;
/** "Two are off sick", "something is off" */
const UNNAMED = new RegExp(`^(?:\\d+|${NUMBER}|(?:any|every|no|some)(?:body|one|thing))$`, 'iu');
/** "The coffee thing" is about coffee. */
function subjectIn(text: string): string[] {
  const { who = '' } = SUBJECT.exec(text)?.groups ?? {};
  return UNNAMED.test(who) ? [] : stemsIn(plain(who).replace(/(?<=\S) (?:bit|business|idea|plan|stuff|thing)$/iu, ''));
}

/** With "The concert's off", where a letter stands before it */
const OVER_OR_MOVED = new RegExp(`(?:(?<!\\p{L})|(?=['’]))(?:${OVER}|${MOVED})(?!\\p{L})`, 'iu');

/** Whether both are about one thing, of which the clause says what is different: "The concert's in the town hall now" */
function isOfSameThing(clause: string, told: string, isKnown: (stem: string) => boolean): boolean {
  const [before, after] = [subjectIn(told), subjectIn(clause)];
  const isSame = after.length > 0 && after.every(isKnown);
  const isPlaced = PLACED.test(withoutFigures(told).replace(/ on /, ' ')) || KEPT.test(told);
  return (
    isSame && ((isPlaced && PLACED.test(clause) && (after.at(-1) === before.at(-1) || NOW.test(clause))) || OVER_OR_MOVED.test(clause))
  );
}

const IS_LOST = new RegExp(`(?<!\\p{L})(?:${LOST})(?!\\p{L})`, 'iu');

/** Whether a text tells of somebody's death, or whom one has given away. */
export const isLoss = (text: string): boolean => IS_LOST.test(text);

/** Whether a line is about the only one that there is: another boss takes the place of the first, and another son doesn't. */
function isOnly(told: string, other: string): boolean {
  const [thing] = stemsIn(other);
  const fact = readFact(told);
  return thing !== undefined && subjectIn(told).at(-1) === thing && (Boolean(fact?.only) || !fact?.relative);
}

const NAMED_WRONG = /(?<!\p{L})not (?:(?:the|on|at|in|by) )*$/iu;
/** So long a number is that of one thing. */
const TELLING_NUMBER = 3;

/** Whether somebody names a figure of a line as the wrong one: "My free afternoon is Friday, not Wednesday" */
function isFigureWrong(sentence: string, told: string, isKnown: (stem: string) => boolean): boolean {
  const [before, said] = [figuresIn(told).figures, figuresIn(sentence).figures];
  const wrong = said.find((figure) => NAMED_WRONG.test(sentence.slice(0, figure.start)) && isIn(figure, before));
  const isRight = said.some((figure) => figure.kind === wrong?.kind && !isIn(figure, before));
  if (!wrong || !isRight) return false;
  if (isOwnedByOther(told, sentence)) return false;
  const isOfSame = stemsIn(withoutFigures(plain(sentence))).some(isKnown);
  return isOfSame || (wrong.kind === 'number' && wrong.value.length >= TELLING_NUMBER);
}

interface Doubt {
  readonly said: string;
  /** Whether it gives another day, time or number, and the rest still holds. */
  readonly isFigure: boolean;
}

/** No single day is meant: "Thursdays since last week" */
const SINCE_THEN = /(?<!\p{L})since last \p{L}+/iu;

/** "My sister moved out yesterday" */
const HAS_CHANGED = /(?<=(?<!\p{L})(?:changed|left|moved|quit|sold|stopped|switched)(?!\p{L}).*)(?:yesterday|last \p{L}+)(?!\p{L})/iu;

/** Whether a clause tells of a single day, and not of how it is from now on. */
const isOnce = (clause: string, told: string): boolean =>
  FOR_ONCE.test(clause.replace(SINCE_THEN, '').replace(HAS_CHANGED, '')) ||
  (EACH_WEEK.test(told) && ON_ONE_DAY.test(clause) && !FOR_GOOD.test(clause));

/** Whatever else changes for Ida, "Ida's birthday is on 3 March" stays true. */
const BIRTHDAY = /(?<!\p{L})(?:birthday|bday) is(?!\p{L})/iu;
const OF_BIRTH = /(?<!\p{L})(?:birthday|bday|born)(?!\p{L})/iu;

const MOST_OF_IT = 2 / 3;
const MOST_OTHERS = 2;

/** What a later message says that makes a line doubtful. */
export function doubtOf(told: string, later: string): Doubt | undefined {
  const known = new Set(stemsIn(plain(told)));
  const isKnown = (stem: string) => known.has(stem);
  // Most lines are about something else, and to compare them thoroughly takes its time.
  if (!stemsIn(plain(later)).some(isKnown)) return undefined;
  if (BIRTHDAY.test(told) && !OF_BIRTH.test(later) && figuresIn(later).figures.length === 0) return undefined;
  const telling = [...new Set(aboutIn(told))].filter((stem) => !isFormOfMostSpoken(stem) && !isPartOfTime(stem) && !/\d/.test(stem));
  const isLasting = EACH_WEEK.test(told) || !figuresIn(told).figures.some(({ kind }) => kind === 'date' || kind === 'weekday');
  // "My son is called Paul" holds wherever he moves.
  const isNamed = relativeIn(told) !== undefined && /(?<!\p{L})(?:called|named|name)(?!\p{L})/iu.test(told);
  let named: { readonly stem: string; readonly clause: string }[] = [];
  /** Whether "it" can be what the line is about. */
  let isNamedBefore = false;
  for (const sentence of sentencesOf(later)) {
    if (isAsking(sentence) || isQuestion(sentence)) continue;
    if (isFigureWrong(sentence, told, isKnown)) return { said: sentence, isFigure: true };
    const isChanged = [CHANGED, DENIED, SCRAPPED].some((pattern) => pattern.test(sentence));
    for (const part of withoutMarks(sentence).split(CLAUSE)) {
      const clause = part.replace(REPORTED, '');
      const about = aboutIn(clause);
      const who = subjectIn(clause);
      const relative = stemsIn(RELATED.exec(clause)?.groups?.who ?? '');
      const isOfOthers = OF_ONESELF.test(told) && [who.slice(-1), relative].some((stems) => stems.length > 0 && !stems.some(isKnown));
      // "No calls before nine, that's when I drop Ben off" isn't about him.
      const isGoingOn = isNamedBefore && (POINTING.test(clause) || about.length === 0);
      // "I can take the truth" says nothing to who can't take anything spicy.
      const things = about.filter((stem) => isKnown(stem) && !isPartOfTime(stem) && (telling.length === 0 || telling.includes(stem)));
      // "Evenings are fine again", but not "It was a fine evening"
      const isOfTime = who.some(isKnown) && !PAST.test(clause);
      const isOfSame = about.every(isKnown) && (things.length > 0 || isOfTime || isGoingOn);
      named = [...named, ...about.filter(isKnown).map((stem) => ({ stem, clause }))];
      // Behind "The new girl got lost in the depot", nobody goes on about the depot.
      const isMostly = things.length >= about.length / 2 || SCRAPPED.test(clause);
      isNamedBefore ||= isMostly && things.some((stem) => !isFirstName(stem));
      if (!clause.includes(' ')) continue;
      if ((isOrder(clause) && !SUBJECT.test(clause)) || (isLasting && isOnce(clause, told))) continue;
      if (IS_AWAY.test(clause)) continue;
      if (IS_ONE.test(told) && !OF_ONESELF.test(clause) && /^the /i.test(clause)) continue;
      if (WISHED.test(clause) || /^(?:if|unless) /i.test(clause) || named.some((thing) => areTwo(thing.stem, told, thing.clause))) continue;
      if (OF_ONESELF.test(told) && OF_OTHERS.test(clause) && !isGoingOn) continue;
      if (isOfSame && hasOtherFigure(clause, told, isChanged)) return { said: sentence, isFigure: !/n['’]t|not before/iu.test(clause) };
      const over = [WRONG, LEFT_BEHIND, DISMISSED, TAKEN_UP_AGAIN].map((pattern) => aboutIn(pattern.exec(clause)?.groups?.what ?? ''));
      const isWrong = over.some((stems) => stems.length > 0 && stems.every(isKnown));
      const { what: other = '' } = NEW_ONE.exec(clause)?.groups ?? {};
      const isReplaced = other !== '' && isOnly(told, other) && !WANTED.test(clause);
      if (isNamed) {
        if (isReplaced || (isOfSame && isLoss(clause))) return { said: sentence, isFigure: false };
        continue;
      }
      // "I don't work on Wednesdays" is no more than half of "I work from home on Wednesdays".
      const isWhole = telling.length > 0 || isGoingOn || isOfTime || aboutIn(told).every((stem) => about.includes(stem));
      const isTakenOver =
        ONE_DOES.test(told) && INSTEAD.test(clause) && telling.length > 0 && telling.every((stem) => about.includes(stem));
      if (isTakenOver || (isOfSame && isWhole && isContrary(clause, told)) || isWrong || isReplaced || isOfSameThing(clause, told, isKnown))
        // "I don't teach yoga on Tuesdays, so the review is on a Monday" names no new day for yoga.
        return { said: sentence, isFigure: hasOtherFigure(DENIED.test(clause) ? clause : sentence, told, true) };
      if (AGAIN.test(clause) && !DENIED.test(told)) continue;
      const shared = telling.filter((stem) => !isFirstName(stem) && named.some((thing) => thing.stem === stem)).length;
      const others = about.filter((stem) => !isKnown(stem)).length;
      // "The museum doesn't need me on Sundays any more"
      const isOnSameDay = figuresIn(clause).figures.some((figure) => isIn(figure, figuresIn(told).figures));
      const isAbout = isGoingOn || about.some((stem) => telling.includes(stem));
      const isMostOfIt = isAbout && shared > 0 && (isOnSameDay || shared >= telling.length * MOST_OF_IT) && others <= MOST_OTHERS;
      // Who "quit" smoking and says so again has changed nothing.
      const [change = ''] = CHANGED.exec(clause) ?? [];
      const isChange = change !== '' && !told.toLowerCase().includes(change.toLowerCase());
      const isNew = isChange || (isDenied(told) && !isDenied(clause) && TAKEN_UP.test(clause) && !FOR_OTHERS.test(clause));
      if (isMostOfIt && !isOfOthers && isNew && !WANTED.test(clause)) return { said: sentence, isFigure: false };
    }
  }
  return undefined;
}

/** Whether anything that the user has said since then makes it doubtful. */
export const isDoubtedByNow = (told: string, later: readonly string[]): boolean => later.some((text) => doubtOf(told, text) !== undefined);
