import { WEEKDAY } from '../language/date-words.ts';
import { isSchedule, meetingTimeOf, type When } from './plan.ts';
import { readTimes } from './read-times.ts';

/** Offers times to which a routine can keep where the user has named one to which it can't: "before bed", "twice a day". */

/** What the words mostly mean, as they could be written. */
const MEANT: readonly (readonly [words: RegExp, times: readonly string[]])[] = [
  [/\bevery (?:\w+ )?minutes?\b/i, ['every 15 minutes']],
  [
    /\b(?:twice|few times|couple of times|several times) (?:a|per|each|every) week\b/i,
    ['on Mondays and Thursdays', 'on Tuesdays and Fridays'],
  ],
  [/\b(?:thrice|(?:three|3) times) (?:a|per|each|every) week\b/i, ['on Mondays, Wednesdays and Fridays']],
  [/\bbi-?weekly\b/i, ['every other Monday', 'on Mondays and Thursdays']],
  [/\b(?:fortnight(?:ly)?|every (?:other|second|two|2) weeks?)\b/i, ['every other Monday']],
  [/\b(?:regularly|now and then|from time to time|some \w+)\b/i, ['on Mondays', 'every day']],
  [/\b(?:twice|few times|couple of times|several times) (?:a|per|each|every) day\b/i, ['every day at 8 am and 7 pm']],
  [/\b(?:thrice|(?:three|3) times) (?:a|per|each|every) day\b/i, ['every day at 8 am, 1 pm and 7 pm']],
  [/\bend of .*\b(?:work(?:ing)?|week|school) ?day/i, ['on weekdays at 5 pm', 'on weekdays at 6 pm']],
  [/\b(?:end of (?:the|each|every|my) (?:\p{L}+ )?day|after (?:work|school))\b/iu, ['every day at 5 pm', 'every day at 6 pm']],
  [/\b(?:bed|bedtime|sleep)\b/i, ['at 9 pm', 'at 10 pm']],
  [/\bafter lunch\b/i, ['at 1 pm', 'at 2 pm']],
  [/\bbefore lunch\b/i, ['at 11:30 am']],
  [/\b(?:lunch|lunch ?time)\b/i, ['at noon', 'at 1 pm']],
  [/\b(?:breakfast|before (?:work|school)|sunrise|dawn)\b/i, ['at 7 am', 'at 8 am']],
  [/\b(?:dinner|supper|tea|sunset|dusk|home)\b/i, ['at 6 pm', 'at 7 pm']],
  [/\b(?:before|ahead of)\b.*\b(?:meeting|call|session)/i, ['before each meeting']],
  [/\b(?:after|when|if)\b.*\b(?:meeting|call|session)/i, ['after each meeting']],
  [/\bfirst\b.*\bmonth\b/i, ['on the 1st of each month']],
  [/\blast\b.*\bmonth\b/i, ['on the last day of each month']],
];
/** Nearly what somebody wants who writes "every other Friday" or "every two weeks". */
const ODD_STEP = /\b(?<every>every|each) [\w-]+ (?<unit>\p{L}+?)s?(?!\p{L})/iu;

/** "Friday at 2 pm", said of what is to be done again and again, is every Friday. */
const ONE_DAY = new RegExp(`(?<!\\S)(?=${WEEKDAY} (?:(?:morning|afternoon|evening),? )?(?:at )?\\d)`, 'i');

export function weeklyIn(text: string): When | undefined {
  if (!ONE_DAY.test(text)) return undefined;
  const { when, isExact } = readTimes(text.replace(ONE_DAY, 'every '));
  return isExact && when && isSchedule(when) ? when : undefined;
}

export function nearTimes(text: string, unclear: string): When[] {
  const weekly = weeklyIn(text);
  if (weekly) return [weekly];
  const timesIn = (other: string) => {
    const { when, choices = [] } = readTimes(other);
    return when ? [when] : choices;
  };
  const [other] = timesIn(text.replace(unclear, ''));
  if (other === 'while-listening') return [other];
  // "After choir practice" names what comes again.
  const event = timesIn(unclear.replace(/\b(after|before) (?:the |my )?/i, '$1 each ')).filter((when) => meetingTimeOf(when));
  if (event.length > 0) return event;
  const [, meant = []] = MEANT.find(([words]) => words.test(unclear)) ?? [];
  const named = meant.flatMap((time) => {
    // "Every weekday after work" names its days.
    const beside = timesIn(text.replace(unclear, time.replace(/^every day /, '')));
    return beside.length > 0 ? beside : timesIn(time.startsWith('at ') ? `every day ${time}` : time);
  });
  if (named.length > 0) return named;
  // "Every 2nd and 4th Tuesday"
  const day = new RegExp(`\\b${WEEKDAY}\\b`, 'i').exec(unclear)?.[0];
  const step = day ? text.replace(unclear, `every ${day}`) : text.replace(ODD_STEP, '$<every> $<unit>');
  const [near = timesIn(text.replace(unclear, ''))[0]] = timesIn(step);
  return near ? [near] : [];
}
