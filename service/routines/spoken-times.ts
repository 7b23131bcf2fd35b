import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { CLOCK, SURE_CLOCK } from '../language/clock-words.ts';
import { ANY_WEEKDAY, anyOf, NUMBER, NUMBERS } from '../language/date-words.ts';

/** How people say times beside those that are written: "at seven twenty", "first thing every morning", "at noon sharp". */

export const EVERY = '(?:every(?: single)?|each)';

const DAY = `${ANY_WEEKDAY}s?\\b`;
const WEEK_DAYS = `(?:${DAY}|(?:week|work(?:ing)? ?)days?\\b)`;
const SEVERAL = '(?:once|twice|thrice|[\\w-]+ times) (?:a|per|every|each)';
const MONTH_DAY = '(?:the )?\\d{1,2}(?:st|nd|rd|th)';
const TWO_WEEKS = '(?:every (?:two|2|second|other) weeks?|fortnightly|bi-?weekly|(?:once )?(?:a|every|each|per) fortnight)';

/** Typed in a hurry, or said in more words than it needs. */
const SAID: readonly (readonly [said: RegExp, usual: string])[] = [
  [/\b(?:evry|evey|evrey|eveyr|everry|evvery)\b/gi, 'every'],
  [/\bhrs?\b/gi, 'hours'],
  [/\bmins?\b/gi, 'minutes'],
  [/(?<![\p{L}'’])['’]?til\b/giu, 'until'],
  // "Every morning, 9ish"
  [/\b(?:(?:at|by|around|about) )?(\d{1,2}(?:[:.]\d\d)?)[ -]?ish\b/gi, 'at $1'],
  [/\b(?:an? )?quarter(?:[ -]| of an )hour\b/gi, '15 minutes'],
  [/\bhalf(?:[ -]an?)?[ -]hour (?=before|ahead|prior|earlier|in advance)/gi, '30 minutes '],
  [/(?<=\b(?:meeting|call|session|conversation|lesson|class|interview))['’]s (?=over|done|finished|ended|running|going|on\b)/gi, ' is '],
  // "Tuesday Thursday 9 am"
  [new RegExp(`(?<=\\b${DAY}) (?=${DAY})`, 'gi'), ' and '],
  // "…, and that every time, not just today"
  [
    /[\s,;.!–-]+(?:and )?(?:(?:do )?(?:it|that|this) )?(?:(?:every|each)(?: single)? time|always)(?:,? (?:and )?not (?:just|only) (?:\w+ )?\w+)?(?=[\s.!]*$)/gi,
    '',
  ],
  // It begins with the next one in any case.
  [
    new RegExp(
      `,? ?\\b(?:starting|beginning|from) (?:(?:on |with )?(?:today|tomorrow|now|(?:this|the coming|the next|next) (?:week|month|${ANY_WEEKDAY})|${ANY_WEEKDAY}(?= on(?:wards?)?\\b)))(?: on(?:wards?)?)?\\b,?`,
      'gi',
    ),
    '',
  ],
  [/\band again (?=(?:at|in|on) )/gi, 'and '],
  [new RegExp(`(?<=\\b${DAY}) ?(?:\\+|\\bn\\b) ?(?=${DAY})`, 'gi'), ' and '],
  // "At dinner time, 7.15 pm"
  [
    new RegExp(
      `\\b(?:at|around|over|after|before) (?:\\w+ )?(?:breakfast|lunch|dinner|supper|tea|bed|night)(?: ?time)?[\\s,(–-]+(?:at |around )?(?=${SURE_CLOCK})`,
      'gi',
    ),
    'at ',
  ],
  // "On market days (Fridays)"
  [new RegExp(`\\bon (?:\\w+ )?days \\((?:on )?(${DAY}(?:(?:,| and|, and) ${DAY})*)\\)`, 'gi'), 'on $1'],
  // "A recap of the week's meetings, Saturday 10 am"
  [new RegExp(`(?<=\\b(?:the|my|our) week['’]?s .*)\\b(?:on )?(${ANY_WEEKDAY})\\b(?=,? (?:at )?${CLOCK})`, 'gi'), 'every $1'],
  // "The gist of the tenant meetings right afterwards"
  [
    /\b(?:of|from|in) (?:the |my |our |all |each |every )*((?:[\p{L}-]+ ){0,2}?(?:meeting|call|session|lesson|class)(?:es|s)?),? (?:(?:right|straight|immediately|directly|shortly|just) )?after(?:wards?| them| it)\b/giu,
    'of the $1 after each $1',
  ],
  // "If somebody is late with something, remind me on the next day" wants to be told.
  [
    /(?<=(?:^|[.!?] )(?:when(?:ever)?|if|as soon as) (?!(?:i|we)\b)[^.!?]+,? )(?:remind|ping|nudge) me(?=(?: (?:at|on|in|the|every|each|right) [^:,]*)?[\s.!]*$)(?!.* (?:to|of|about|that)\b)/gi,
    'tell me',
  ],
  // "When somebody is late with something, tell me the next morning at 7"
  [
    /\b(?:on )?the (?:(?:next|following) (morning|day|evening|(?:work(?:ing)?|business|school) ?day)|(morning|day|evening|night) (?:after|before)\b)(?<=(?:^|[.!?] )(?:when(?:ever)?|if|as soon as|once|every time|each time) (?![^.!?]*\bremind)[^.!?]*)/gi,
    'every $1$2',
  ],
  // "Tomorrow and every day after that"
  [/\b(?:(?:from|starting) )?(?:today|tomorrow),? and (?=(?:then )?every\b)/gi, ''],
  [/(?<=\bevery \w+) (?:after that|thereafter)\b|\bfrom (?:now|then) on,?/gi, ''],
  // "At the end of each working day, half past five"
  [
    new RegExp(`\\bat the end of (?:every|each|the) (?=(?:(?:work(?:ing)?|school|business) )?day,? (?:at ${CLOCK}|${SURE_CLOCK}))`, 'gi'),
    'every ',
  ],
  // "Twice a month, on the 1st and the 15th", "three times a day: 8, 1 and 7"
  [
    new RegExp(`\\b${SEVERAL} month[,:]? (?:(?:so|on|say|namely),? )*(${MONTH_DAY}(?:(?:,| and|, and) ${MONTH_DAY})*)`, 'gi'),
    'on $1 of each month',
  ],
  [new RegExp(`\\b${SEVERAL} day[,:]? (?:(?:so|at|say|namely),? )*(?=${CLOCK}(?:,| and) )`, 'gi'), 'every day at '],
  // "Get me ready for my meetings half an hour before they start"
  [
    /\b(for|on|about) (?:(?:my|our|the|all|each|every|any)(?: of)? )*((?:[\p{L}-]+ ){0,2}?(?:meeting|call|session|lesson|class)(?:es|s)?),? ((?:\d+|[\w-]+) (?:minutes?|hours?) before) (?:they|it|each|each one|each of them)(?: (?:starts?|begins?))?(?=\W*$|[,;.])/giu,
    '$1 them $3 each $2',
  ],
  // "Brief me for my lessons with Anna, 20 minutes ahead"
  [
    /\b(prepare|brief) me (?:for|on|about) (?:(?:my|the|our|all|each|every|any)(?: of)? )*(?![^.]*\b(?:today|tonight|tomorrow|this|next)\b)(?=[^,.]+,? (?:\d+|[\w-]+) (?:minutes?|hours?) (?:before|ahead|beforehand|in advance|earlier)\b(?! (?:each|every|my|the)\b (?!time)))/gi,
    '$1 me before each ',
  ],
  // "Twice a week is plenty"
  [/,? (?:is|are|would be|will be) (?:\w+ )?(?:plenty|enough|fine|good|ok(?:ay)?|great|perfect)(?: for me)?(?=[\s.!]*$)/gi, ''],
  // "Wednesday afternoon, a quarter past three, every week"
  [new RegExp(`\\b(?:on )?(${ANY_WEEKDAY})\\b(?=[^.!?]{1,40}\\b(?:${EVERY} week|weekly)\\W*$)`, 'gi'), 'every $1'],
  // "Sum up the week for me, Friday at four"
  [
    new RegExp(
      `(?<=\\b(?:sum up|summari[sz]e|(?:summary|recap|review|overview) of|recap|review|look back (?:on|at)) (?:the|my|our) week\\b.*)\\b(?:on )?(${ANY_WEEKDAY})\\b(?=,? (?:at )?${CLOCK})`,
      'gi',
    ),
    'every $1',
  ],
  [/(?<=\bremind me) (?:at once|right away|straight away|immediately|directly)(?= (?:to|of|about)\b)/gi, ''],
  // "Twice a week, so Tuesday and Friday": the days say it all.
  [new RegExp(`\\b${SEVERAL} week,?(?: (?:so|that is|i\\.e\\.|say|namely|meaning))?,? (?:on )?(?=${DAY}(?:,| and) )`, 'gi'), 'every '],
  // "Every two weeks on Friday", "Fridays, every two weeks"
  [new RegExp(`\\b${TWO_WEEKS},? (?:on )?(?:an? )?(?=${DAY})`, 'gi'), 'every other '],
  [new RegExp(`\\b(?:on |every )?(${DAY}),? ${TWO_WEEKS}\\b`, 'gi'), 'every other $1'],
];
/** "Every hour on weekdays, from 9 to 5", "10 to 6 every 2 hours" */
const STEP = new RegExp(`\\b(?:${EVERY} (?:(?:\\d+|${NUMBER}) )?(?:half(?: an)? hour|hours?|minutes?)|hourly)\\b`, 'i');
const RANGE = new RegExp(
  `,? ?(?:\\b(?:from|between) |(?<=^|(?:${WEEK_DAYS}|hours?|minutes?|hourly),? ))(?<from>${CLOCK}) ?(?:to|and|until|till|-|–) ?(?<to>${CLOCK})(?![\\w:])`,
  'i',
);
function withRangeBehind(text: string): string {
  const { from, to } = (STEP.test(text) && RANGE.exec(text)?.groups) || {};
  return from && to ? text.replace(RANGE, ' ').replace(STEP, `$& from ${from} to ${to}`).replace(/\s+/g, ' ').trim() : text;
}

/** "At quarter to nine list my to-dos, no wait, make that half past eight" */
const CORRECTION = new RegExp(
  `[\\s,.…–-]+(?:(?:no|sorry|wait|actually|oh|hang on|or rather|i mean)[,.…]* )+(?:(?:make|say) (?:it|that) |i meant? )?(?:at )?(?<clock>${CLOCK})(?=[\\s.!]*$)`,
  'i',
);
function withLastClock(text: string): string {
  const { 0: correction = '', groups } = CORRECTION.exec(text) ?? {};
  const before = correction && text.slice(0, text.indexOf(correction));
  const old = new RegExp(`(?<=\\bat )${CLOCK}|\\b${SURE_CLOCK}`, 'i');
  return old.test(before) ? before.replace(old, groups?.clock ?? '') : text;
}

/** Moments of the day that have an hour for everybody. */
const LUNCH = /\bat lunch(?: ?time)?\b/gi;
/** They only say how early. */
const AT_ONCE = /\b(?:first thing|right|bright and early)(?: on)?,? (?=(?:every|each|in the|after) )/gi;
/** "At eight o'clock sharp" */
const SHARP = /(?<=\d|clock|[ap]m|noon) (?:sharp|on the dot|precisely|exactly)\b/gi;
/** "Seven twenty", "eight-fifteen", "seven oh five" */
export const SPOKEN_MINUTES = [
  'oh five',
  'ten',
  'fifteen',
  'twenty',
  'twenty-five',
  'thirty',
  'thirty-five',
  'forty',
  'forty-five',
  'fifty',
  'fifty-five',
];
const SPOKEN_CLOCK = new RegExp(`\\b(at|by|around) (${NUMBER})[ -](${anyOf(SPOKEN_MINUTES)})\\b(?![ -]\\p{L}+s\\b)`, 'giu');
/** "Every morning at 7 and every evening at 9": each time has a part of the day for itself. */
const PART_AND_CLOCK = new RegExp(
  `\\b(?:(?:${EVERY}|in the) )?(morning|afternoon|evening|night)s?,? at (${CLOCK})(?! ?(?:in the|at night))`,
  'giu',
);

/** "In the evening at 8.40" */
const CLOCK_OF_PART = new RegExp(
  `(?<!every )\\bin the (morning|afternoon|evening),? at (${CLOCK})(?! ?(?:in the|at night|[ap]\\.?m))`,
  'giu',
);

/** The same in words that patterns can find. Nobody says a time in what is longer than a sentence. */
export function inUsualWords(text: string): string {
  if (text.length > LONGEST_SENTENCE) return text;
  const plain = withRangeBehind(SAID.reduce((said, [words, usual]) => said.replace(words, usual), withLastClock(text)))
    .replace(
      SPOKEN_CLOCK,
      (_, at, hour, minutes) =>
        `${at} ${NUMBERS.indexOf(hour.toLowerCase()) + 1}:${String((SPOKEN_MINUTES.indexOf(minutes.toLowerCase()) + 1) * 5).padStart(2, '0')}`,
    )
    .replace(LUNCH, 'at noon')
    .replace(AT_ONCE, '')
    .replace(SHARP, '');
  if ((plain.match(PART_AND_CLOCK)?.length ?? 0) < 2) return plain.replace(CLOCK_OF_PART, 'at $2 in the $1');
  let isFirst = true;
  return plain.replace(PART_AND_CLOCK, (_, part, clock) => {
    const days = isFirst ? 'every day ' : '';
    isFirst = false;
    return `${days}at ${clock} ${part === 'night' ? 'at night' : `in the ${part}`}`;
  });
}
