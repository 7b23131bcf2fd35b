import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { escapePattern } from '../../common/escape-pattern.ts';
import { MONTHS, WEEKDAYS } from '../language/date-words.ts';
import { namesIn, wordsIn, wordsOf } from '../language/language.ts';
import { isOneOf } from '../language/phrases.ts';
import { splitExplanation } from '../language/talk/explained-by.ts';

/** Tells what concerns a meeting: what names somebody who comes, or the same thing as its title. */

/** What can stand in the title of any meeting. Two reviews have nothing in common. */
const isCommon = isOneOf(
  `meeting meet call talk chat catch sync check kick kickoff off up review retro retrospective plan planning prep preparation briefing
  debrief discussion discuss workshop session interview presentation demo visit appointment coffee lunch dinner breakfast drinks team group
  staff project topic work status update report weekly daily monthly quarterly week day month year quarter stand standup new next first
  second last final quick short big small follow intro introduction welcome brainstorm question idea thing notes agenda back night weekend
  ${WEEKDAYS.join(' ')} ${MONTHS.join(' ')}`,
);

/** The words of a title that say what the meeting is about. */
const thingIn = (title: string, people: readonly MeetingPerson[] = []): string[] => {
  const names = people.map(({ name }) => name).join(' ');
  return wordsOf(title).filter((word) => !isCommon(word) && !/^\d/.test(word) && wordsIn(names, [word], false).length === 0);
};

/** "Harbour museum: script" and "Harbour museum: opening" */
export function isSameThing(title: string, other: string): boolean {
  const [few = [], many = []] = [thingIn(title), thingIn(other)].toSorted((a, b) => a.length - b.length);
  return few.length > 0 && wordsIn(many.join(' '), few, false).length === few.length;
}

/** "Gregor" and "Voss" are Gregor Voss, but "Gregor Lind" and "Ida Voss" aren't. */
function patternOf({ name }: MeetingPerson): RegExp | undefined {
  const [first = '', ...others] = name.split(' ');
  if (!/^\p{Lu}/u.test(first)) return undefined;
  const last = escapePattern(others.join(' '));
  if (!last) return new RegExp(`(?<!\\p{L})${escapePattern(first)}(?!\\p{L})`, 'u');
  return new RegExp(
    `(?<!\\p{L})${escapePattern(first)}(?!\\p{L})(?: ${last}(?!\\p{L})|(?! \\p{Lu}))|(?<!\\p{L}|\\p{Lu}\\p{L}+ )${last}(?!\\p{L})`,
    'u',
  );
}

/** "Northern Screen Fund": none of these words names it alone. */
const LONG_NAME = /\p{Lu}\p{L}+(?: \p{Lu}\p{L}+){2,}/gu;

/** Of single words, only names connect: a budget is something else wherever people talk of one. */
export function concerns(title: string, people: readonly MeetingPerson[]): (text: string) => boolean {
  const patterns = people.flatMap((person) => patternOf(person) ?? []);
  const thing = thingIn(title, people);
  const ofLongNames = wordsOf((title.match(LONG_NAME) ?? []).join(' '));
  return (text) => {
    // What explains a task was said by somebody else.
    const [own] = splitExplanation(text);
    if (patterns.some((pattern) => pattern.test(own))) return true;
    const shared = wordsIn(own, thing, false);
    const alone = shared.filter((word) => !ofLongNames.includes(word));
    return shared.length > 1 || wordsIn(namesIn(wordsOf(own), own).join(' '), alone, false).length > 0;
  };
}
