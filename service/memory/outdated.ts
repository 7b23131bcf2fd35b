import type { ChatMessages } from '../chat/messages.ts';
import { withoutLead } from '../language/clauses.ts';
import { ANY_WEEKDAY, MONTH, NUMBER, WEEKDAY } from '../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf } from '../language/language.ts';
import { fold, stemOf } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { isFormOfMostSpoken, isMostSpoken, rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { areAlike, type Figure, figuresIn, isIn, KINDS, type Kind, withoutFigures } from './days-and-numbers.ts';
import { isOver } from './given-up.ts';
import { isInOwnWords } from './own-words.ts';
import { stemsIn } from './taken-back.ts';
import { MEASURE } from './topic-words.ts';

/**
 * Tells what no longer holds since somebody has said something else of the same thing. They seldom call that a correction: "I have
 * choir on Tuesdays", and days later "Choir has moved, it's Mondays from now on".
 */

/** With these, something is other than it was. */
const CHANGED =
  /(?<!\p{L})(?:now|moved?|moves|changed?|instead|from now on|these days|(?:a|an|one|two|\d+) (?:day|hour|week)s? (?:later|earlier)|only|until|till|switched|swapped|pushed|postponed|rescheduled|brought forward|no (?:longer|more)|any ?more|after all|actually|turns? out|went up|gone up|put up|back to|cancelled|canceled|called off|given up|gave up|stopped|quit|not|\p{L}+n['’]t)(?!\p{L})/iu;
/** "New chimney sweep! She's called Petra." */
const NEW = /(?<!\p{L})(?:new|another|different)(?!\p{L})/iu;
const CHANGES = new RegExp(`${CHANGED.source}|${NEW.source}`, 'giu');
const DENIED =
  /(?<!\p{L})(?:not|never|no (?:longer|more)|any ?more|cancelled|canceled|called off|given up|gave up|stopped|quit|\p{L}+n['’]t)(?!\p{L})/iu;
/** That somebody "rang" is only how one knows, and "of course" tells nothing. */
const ASIDE = /(?<!\p{L})(?:rang|phoned|texted|e-?mailed|got in touch|of course|by the way|obviously|apparently)(?!\p{L})/giu;
/** What is so for once changes nothing that comes again and again. */
const FOR_ONCE = new RegExp(
  `(?<!\\p{L})(?:today|tonight|tomorrow|yesterday|this (?:time|once|week|weekend|month|${WEEKDAY})|(?:next|last) (?:week|weekend|time|${WEEKDAY}))(?!\\p{L})`,
  'iu',
);
const ADDED = /(?<!\p{L})(?:also|too(?! \p{L})|as well)(?!\p{L})/iu;
const MONEY = /(?<!\p{L})(?:euros?|pounds?|dollars?|quid|bucks)(?!\p{L})|[€£$]/iu;
/** "One of the kids isn't well" */
const PART = /^(?:one|two|some|half|most) of /iu;
const AGAIN_AND_AGAIN = new RegExp(`(?<!\\p{L})(?:every|each|always|${WEEKDAY}s|on weekdays|from now on)(?!\\p{L})`, 'iu');
export const PAST = /(?<!\p{L})(?:was|were)(?!\p{L})/iu;
const IN_TOWN = /(?<!\p{L})in \p{Lu}/u;
/** One can be hopeless with cables and with children, and get a headache from both. */
const OF_MANY = /(?<!\p{L})(?:from|with)(?!\p{L})/iu;
const OTHERS = /^(?:the|my|our|his|her|their) (?<who>\p{L}+) \p{L}/iu;
/** "She has two kids" */
const OTHERS_HAVE = /(?:^|, )(?:s?he|they)(?:['’](?:s|ve) got| has| have)(?!\p{L})/iu;
/** "I wanna live in a lighthouse" */
export const WISHED = /(?<!\p{L})(?:wanna|wants? to|wish|would like to|hopes? to)(?!\p{L})/iu;
/** What somebody wants done besides tells nothing. "Put", "move" and "push" do. */
const ORDER =
  /^(?:please|add|ask|book|bring|buy|call|can|check|could|delete|do|find|get|give|let|make|remember to|remind|ring|search|see|send|set|show|tell|turn|write)(?!\p{L})/iu;
/** "She's called Petra", after "New chimney sweep!" */
const GOES_ON = /^(?:and |but |so )?(?:it|s?he|they|that|his|her|its|their)(?:['’]\p{L}+)?(?!\p{L})/iu;

const PLACED = 'in|at|behind|under|above|below|beside|near|inside|from|next to|on top of|on|with';
const DETERMINER = 'the|an?|my|our|his|her|their|your';
const PLACE = new RegExp(
  `(?<!\\p{L})(?:${PLACED}) (?:(?:${DETERMINER}) )?(?<place>(?!(?:${DETERMINER}|${ANY_WEEKDAY}s?|${MONTH}|${NUMBER}|half|quarter|noon|case|fact)(?!\\p{L}))\\p{L}[\\p{L}'’-]*(?: (?!(?:${PLACED}|and|or|so|is|are|was|has|now|to|from|by|for|until|because|any|instead|again)(?!\\p{L}))\\p{L}[\\p{L}'’-]*)?)`,
  'giu',
);

const MOST_LATER = 20;

interface Said {
  /** What it is said of, besides names and places: what few sentences hold. */
  readonly things: readonly string[];
  readonly names: readonly string[];
  readonly places: readonly string[];
  readonly figures: Readonly<Record<Kind, readonly string[]>>;
}

const isName = (word: string): boolean => /^\p{Lu}\p{Ll}/u.test(word) && (isFirstName(word) || !isMostSpoken(word)) && !isDateWord(word);

/** What a text says, with those figures that can stand in the place of one told earlier. */
function read(text: string, earlier: string): Said {
  const found = figuresIn(text);
  const told = figuresIn(earlier).figures.filter(({ kind }) => kind === 'number');
  const isOfOther = (figure: Figure) => figure.kind === 'number' && told.length > 0 && !told.some((each) => areAlike(each, figure));
  const valuesOf = (kind: Kind) => found.figures.filter((each) => each.kind === kind && !isOfOther(each)).map(({ value }) => value);
  const figures = { weekday: valuesOf('weekday'), date: valuesOf('date'), time: valuesOf('time'), number: valuesOf('number') };
  const places: string[] = [];
  const rest = found.rest.replace(/['’]s(?!\p{L})/gu, '');
  for (const { groups } of rest.matchAll(PLACE)) places.push(...rareWordsOf(groups?.place ?? '').map(stemOf));
  const words = rareWordsOf(rest.replace(PLACE, '@').replace(CHANGES, '#').replace(ASIDE, '#')).filter((word) => !MEASURE.test(word));
  // A sentence begins with a capital, whatever it begins with.
  const [first] = text.match(/\p{L}+/u) ?? [];
  const names = words.filter((word) => isName(word) && (word !== first || isFirstName(word)));
  return { things: words.filter((word) => !names.includes(word)).map(stemOf), names: names.map(fold), places, figures };
}

const without = (some: readonly string[], others: readonly string[]) => some.filter((each) => !others.includes(each));
const areApart = (some: readonly string[], others: readonly string[]) =>
  some.length > 0 && others.length > 0 && without(some, others).length === some.length;

/** "Red" for the gate in "the code of the red gate", "Hugo" for his passport */
function whichOf(thing: string, text: string): string | undefined {
  const words = text.replace(/['’]s(?!\p{L})/gu, '').match(/\p{L}[\p{L}-]*/gu) ?? [];
  const before = words[words.findIndex((word) => stemOf(word) === thing) - 1] ?? '';
  if (/^(?:his|her|their)$/i.test(before)) return fold(before);
  return /^(?:my|our)$/i.test(before) ? 'my' : rareWordsOf(before.replace(CHANGES, '')).map(stemOf)[0];
}

/** "Of the red gate" and "of the blue gate" */
export function areTwo(thing: string, one: string, other: string): boolean {
  const [which, whichOther] = [whichOf(thing, one), whichOf(thing, other)];
  const isOf = (word: string, text: string) => (text.match(/\p{L}+/gu) ?? []).some((each) => stemOf(each) === word);
  return which !== undefined && whichOther !== undefined && which !== whichOther && !isOf(which, other) && !isOf(whichOther, one);
}

/**
 * Whether one of two sentences says something else, of which only everyday words tell what they are about. Then all of these have to
 * come back: "We meet in room 4", "We meet in room 6 now"
 */
function isOtherwiseInPlain(later: string, earlier: string, [before, after]: readonly [Said, Said]): boolean {
  const [things, said] = [earlier, later].map((text) => [...new Set(stemsIn(withoutFigures(text).replace(CHANGES, '#')))]);
  if (!things?.length || !said || without(things, said).length > 0 || without(said, things).length > 0) return false;
  if (areApart(after.names, before.names) || things.some((thing) => areTwo(thing, earlier, later))) return false;
  const isSameKind = KINDS.every((kind) => after.figures[kind].length === 0 || before.figures[kind].length > 0);
  return isSameKind && KINDS.some((kind) => areApart(after.figures[kind], before.figures[kind]));
}

/** "She's called Petra", "it's with Petra now", but not "Petra has stopped eating meat" */
const IS_CALLED = /(?:called|named|is|are|now|['’]s|at|by|for|from|in|to|with) (?:(?:Dr|Mrs?|Ms)\.? )?\p{Lu}/u;

/** "He isn't moving to Leipzig", after "We're moving in May", but not "She has moved me to Fridays" */
const OTHERS_DO = /^(?!.*(?<!\p{L})(?:i|me|my|we|us|our)(?!\p{L}))(?:.*[.!?] )?(?:(?:and|but|so) )?s?he(?!\p{L})/iu;

/** "The neighbours have three cats now", after "We have two cats" */
function isOfOthers(later: string, earlier: string): boolean {
  if (OTHERS_HAVE.test(later) || OTHERS_DO.test(later)) return true;
  const [who] = stemsIn(OTHERS.exec(later)?.groups?.who ?? '');
  return who !== undefined && !stemsIn(earlier).includes(who);
}

const OWNED = /(?<!\p{L})(?!(?:it|that|there|here|what|who)['’])(?<owner>\p{L}+)['’]s(?= \p{L}+ (?:is|was|has|moved)(?!\p{L}))/iu;

/** "Mum's afternoon is Friday, not Wednesday", where nobody spoke of her */
export function isOwnedByOther(told: string, later: string): boolean {
  const owner = stemsIn(OWNED.exec(later)?.groups?.owner ?? '');
  return owner.length > 0 && !stemsIn(told).some((stem) => owner.includes(stem));
}

/** "Apologise once, not five times" */
const ONLY_DENIED = /^not [^,;]+$/iu;

/** Whether a sentence says something else of what another one is about. */
function isOtherwise(later: string, earlier: string): boolean {
  if (isOwnedByOther(earlier, later) || ONLY_DENIED.test(later)) return false;
  const [before, after] = [read(earlier, earlier), read(later, earlier)];
  // "I wake up at 7 today" changes nothing that has no day.
  if (FOR_ONCE.test(later) && before.figures.date.length + before.figures.weekday.length === 0) return false;
  // Who works from home on Wednesdays may do so on Fridays, too.
  const isEachWeek = [earlier, later].every((text) => AGAIN_AND_AGAIN.test(text)) && after.figures.weekday.length > 0;
  if (ADDED.test(later) || PART.test(later) || (isEachWeek && !CHANGED.test(later))) return false;
  if (before.things.length === 0) return isOtherwiseInPlain(later, earlier, [before, after]);
  const shared = after.things.filter((thing) => before.things.includes(thing));
  const telling = before.things.filter((thing) => !isFormOfMostSpoken(thing));
  const isWhole = without(telling, after.things).length === 0;
  const isNamed = before.names.some((name) => after.names.includes(name));
  if (shared.length === 0 || (telling.length === 0 && !isNamed && shared.length < Math.min(before.things.length, 2))) return false;
  const others = without(after.things, before.things);
  const isChanged = CHANGED.test(later);
  if ((PAST.test(later) && !isChanged) || (OF_ONESELF.test(earlier) && isOfOthers(later, earlier))) return false;
  if (shared.some((thing) => areTwo(thing, earlier, later))) return false;
  if (others.length > 0 && !(isChanged && isWhole)) return false;
  if (AGAIN_AND_AGAIN.test(earlier) && !AGAIN_AND_AGAIN.test(later) && (!isChanged || FOR_ONCE.test(later))) return false;

  const isOtherFigure = KINDS.some((kind) => {
    const [old, said] = [before.figures[kind], after.figures[kind]];
    return isChanged ? old.length > 0 && without(said, old).length > 0 : areApart(said, old);
  });
  const isOtherName = areApart(after.names, before.names);
  // The choir of one child isn't that of the other.
  const isNumber = KINDS.every((kind) => kind === 'number' || !areApart(after.figures[kind], before.figures[kind]));
  // "The chairs cost 3 euros each", after "We need 40 chairs for the wedding"
  if (isOtherFigure && isNumber && !isChanged && (!isWhole || MONEY.test(later) !== MONEY.test(earlier))) return false;
  // "The French exam is on 9 May" is another one.
  if (isOtherFigure) return !isOtherName && (isChanged || without(after.names, before.names).length === 0);
  if (isOtherName) return IS_CALLED.test(later) && isWhole && (isChanged || NEW.test(later));
  // Who lives in Porto can live above a bakery.
  if (areApart(after.places, before.places) && (isChanged || !OF_MANY.test(earlier)))
    return isWhole && OF_ONESELF.test(earlier) === OF_ONESELF.test(later) && IN_TOWN.test(later) === IN_TOWN.test(earlier);
  const isSame = others.length === 0 && without(before.things, after.things).length === 0;
  return isChanged && isSame && !FOR_ONCE.test(later) && DENIED.test(later) !== DENIED.test(earlier);
}

const OF_ONESELF = /(?<!\p{L})(?:i|we)(?!\p{L})/iu;
const FEWER = /(?<!\p{L})(?:just|only|no longer|any ?more|from now on)(?!\p{L})/iu;
const CLAUSE = /[,;] (?:(?:and|but|so) )?| (?:and|but|so) (?=(?:i|we|it)(?!\p{L}))| (?:till?|until|since|because) /iu;

/** "Just Mondays for me now", after "I work Mondays and Thursdays": which days still hold, nobody knows for sure. */
const isOnFewerDays = (told: string, later: string): boolean =>
  OF_ONESELF.test(told) &&
  later.split(CLAUSE).some((clause) => {
    if (!FEWER.test(clause) || FOR_ONCE.test(clause) || isAsking(clause)) return false;
    const daysIn = (text: string) => new Set(figuresIn(text).figures.flatMap(({ kind, value }) => (kind === 'weekday' ? value : [])));
    const [before, after] = [daysIn(told), daysIn(clause)];
    const known = new Set(stemsIn(told));
    const isOfSame = stemsIn(withoutFigures(clause).replace(CHANGES, '').replace(FEWER, '')).every((stem) => known.has(stem));
    return after.size > 0 && after.size < before.size && [...after].every((day) => before.has(day)) && isOfSame;
  });

const CANCELLED = /(?<!\p{L}|n['’]t |not )(?:cancell?ed|called off|fell through)(?!\p{L})/iu;
/** Whatever was to take place can be called so. */
const OCCASION = /(?<!\p{L})(?:appointments?|bookings?|dates?|events?|meetings?|slots?|visits?)(?!\p{L})/giu;

/** "The vet has cancelled Pudding's appointment", after "Pudding has the vet on 12 March" */
function isCancelled(told: string, later: string): boolean {
  if (!CANCELLED.test(later) || FOR_ONCE.test(later)) return false;
  const [plan, said] = [figuresIn(told), figuresIn(later)];
  const isSameDay = said.figures.every((figure) => isIn(figure, plan.figures));
  if (plan.figures.length === 0 || !isSameDay) return false;
  const about = [CANCELLED, OCCASION, /['’]s(?!\p{L})/gu].reduce((text, word) => text.replace(word, ''), said.rest);
  const stems = new Set(stemsIn(about));
  const known = new Set(stemsIn(told));
  return stems.size >= 2 && [...stems].every((stem) => known.has(stem));
}

const GONE_DAY =
  /(?<!\p{L})(?:forget|drops?|ignore|kills|not(?: on)?|scrap) (?:about )?the (?<refused>\d{1,2})(?:st|nd|rd|th)(?!\p{L})|(?<!\p{L})the (?<lost>\d{1,2})(?:st|nd|rd|th)(?:['’]s| is) (?:dead|gone|off|out|over)(?!\p{L})/giu;

/** What takes the place of a plan whose day is gone: "Forget the 16th, we move on the 23rd", after "We're moving on 16 January" */
function insteadOfDay(told: string, later: string): string | undefined {
  const days = [...later.matchAll(GONE_DAY)].flatMap(({ groups }) => groups?.refused ?? groups?.lost ?? []);
  if (days.length === 0) return undefined;
  const { figures, rest } = figuresIn(told);
  if (!figures.some(({ kind, value }) => kind === 'date' && days.includes(value))) return undefined;
  const about = new Set(stemsIn(rest));
  const parts = sentencesOf(later).flatMap((sentence) => sentence.split(/, /));
  const same = parts.filter((part) => stemsIn(withoutFigures(part)).some((stem) => about.has(stem)));
  const isNewDay = ({ kind, value }: Figure) => kind === 'date' && !days.includes(value);
  return same.length > 0 ? (same.find((part) => figuresIn(part).figures.some(isNewDay)) ?? '') : undefined;
}

/** "Anna called and the regatta is on the 11th": who says so is no part of it. */
const REPORT =
  /^(?:(?!(?:i|we)(?!\p{L}))\p{L}[\p{L}'’-]* ){1,3}(?:(?:just|has|have) )*(?:called|rang|phoned|texted|e-?mailed|messaged|wrote|says|said)(?: (?:me|us|back|just now|earlier|today|yesterday))*(?:,? (?:and|that|to say(?: that)?)|[,:]) (?=\S)/iu;

/** "I got a new locker, the code is 6042" is about no other code. */
const NAMING = /(?<!\p{L})(?:an?|the|my|our|his|her|their) \p{L}/iu;

/** What a text says otherwise, from where it does: "Annoying, they come for the bins on Fridays" */
function otherwiseIn(text: string, told: string): string | undefined {
  const parts = text.split(/(?<=,) /);
  const begin = parts.findIndex((part) => isOtherwise(part, told));
  const isOfOther = NAMING.test(parts.slice(0, begin).join(' '));
  if (begin >= 0 && !isOfOther) return parts.slice(begin).join(' ');
  return isOtherwise(text, told) ? text : undefined;
}

/**
 * What a later message says in place of what somebody has told, in its own words. Nothing where both hold, and an empty text where
 * the new one holds no longer than its day.
 */
export function insteadNow(told: string, later: string): string | undefined {
  // Most texts are about something else, and to compare them thoroughly takes its time.
  const about = new Set([later, later.replace(/['’]s(?!\p{L})/gu, '')].flatMap(stemsIn));
  if (!stemsIn(told).some((stem) => about.has(stem))) return undefined;
  const sentences = sentencesOf(later);
  for (const [at, whole] of sentences.entries()) {
    const next = sentences[at + 1] ?? '';
    const sentence = whole.replace(REPORT, '');
    const isGone = [isOver, isOnFewerDays, isCancelled].some((isSo) => isSo(told, sentence));
    if (isGone && !isAsking(sentence)) return '';
    const said =
      otherwiseIn(sentence, told) ??
      (whole === sentence ? undefined : otherwiseIn(whole, told)) ??
      (GOES_ON.test(next) ? otherwiseIn(`${sentence} ${next}`, told) : undefined);
    if (!said || WISHED.test(said) || isAsking(said) || isQuestion(said) || ORDER.test(withoutLead(said))) continue;
    return FOR_ONCE.test(said) ? '' : capitalized(said.replace(REPORT, ''));
  }
  return insteadOfDay(told, later);
}

/** What takes the place of it by all that the user has told since, where the newest counts. */
export function insteadByNow(told: string, later: readonly string[]): string | undefined {
  for (const text of later) {
    const now = insteadNow(told, text);
    if (now !== undefined) return now;
  }
  return undefined;
}

/** What users have said themselves since then that may be about the same, the newest first. */
export const saidSince = (account: number, told: string, since: number, messages: Pick<ChatMessages, 'search'>): string[] =>
  messages
    // "It's 172 now, not 180" names nothing else.
    .search(account, [...rareWordsOf(told), ...figuresIn(told).figures.map(({ text }) => text)], MOST_LATER, undefined, since + 1)
    .toSorted((one, other) => other.createdAt - one.createdAt)
    .flatMap(({ text }) => (isInOwnWords(text) ? text : []));
