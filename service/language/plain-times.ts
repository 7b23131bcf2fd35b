import { CLOCK, CLOCK_HOUR } from './clock-words.ts';
import { ANY_WEEKDAY, anyOf, MONTHS, NUMBER, ORDINALS, WEEKDAY } from './date-words.ts';
import { COUNT, isOnlyTime, readMoment } from './moments.ts';
import { anyPhrase } from './phrases.ts';

/** Brings times that are said in passing into their plain form: "tomorrow at like nine", "Friday, 8 sharp". */

const DAY = `(?:today|tomorrow|tonight|(?:next |this )?${ANY_WEEKDAY})`;
const DATE = `(?:the )?(?:\\d{1,2}(?:st|nd|rd|th)?|${anyOf(ORDINALS)})`;

/** What says a time in other words, or says nothing. */
const PLAIN: Readonly<Record<string, string>> = {
  '2moro': 'tomorrow',
  '2morrow': 'tomorrow',
  '2nite': 'tonight',
  '2day': 'today',
  b4: 'before',
  'this aft': 'this afternoon',
  everyday: 'every day',
  'in a fortnight': 'in two weeks',
  'no later than': 'by',
  'and not later': '',
  'me at lunch': 'me at noon',
  'at lunchtime': 'at noon',
  'tomorrow lunchtime': 'tomorrow at noon',
  'lunchtime tomorrow': 'tomorrow at noon',
  'me after lunch': 'me at 1 pm',
  'around lunch': 'at noon',
  'today still': 'today',
  'me day before': 'me the day before',
  'two weeks from today': 'in two weeks',
  'starting today': '',
  'starting now': '',
};
const SHORT_DAYS: Readonly<Record<string, string>> = { sat: 'saturday', sun: 'sunday', wed: 'wednesday' };

/** What people say before or behind a time, and what says nothing of it. */
const BEFORE = anyPhrase('always, later, latest, next time, first thing, starting, starting from, beginning, beginning from');
const BEHIND = `(?: will do| first thing| on the dot| sharp|(?:['’]s| is| would be) (?:fine|good|best|okay|early enough))`;

type Change = readonly [said: RegExp, meant: string | ((said: string, part?: string) => string)];
const TIMES: readonly Change[] = [
  [new RegExp(`(?<!\\p{L})${anyOf(Object.keys(PLAIN))}(?!\\p{L})`, 'giu'), (said) => PLAIN[said.toLowerCase()] ?? said],
  // "On sat", "sat 10 am", "sat call Anna at 11"; but "I sat there"
  [
    /(?<=\b(?:on|next|this|by|every|each|to) )(?:sat|sun|wed)\b|\b(?:sat|sun|wed)(?= (?:\d|morning|afternoon|evening|next week))|^(?:sat|sun|wed)(?= .*\bat \d)/gi,
    (said) => SHORT_DAYS[said.toLowerCase()] ?? said,
  ],
  // "Tomorrow 12.30", "at 11 30"
  [new RegExp(`(?<=\\b${DAY}(?: next week)? \\d{1,2})\\.(?=[0-5]\\d(?![\\d.]))|(?<=\\bat \\d{1,2}) (?=[0-5]\\d(?!\\S))`, 'gi'), ':'],
  [/ ?\bo ?clock\b/gi, " o'clock"],
  // "9.15 tomorrow"
  [new RegExp(`(?:\\bat )?(?<![\\d.])(\\d{1,2})\\.([0-5]\\d)(?= ${DAY}\\b)`, 'gi'), 'at $1:$2'],
  // "Today, but not before 4", "this evening. Not before eight, though"
  [
    new RegExp(`[,.]?(?: but| and)? not (?:before|until) (?=${CLOCK}(?![\\p{L}\\p{N}]))(?:(${CLOCK}),? though(?!\\p{L}))?`, 'giu'),
    (_, clock) => ` at ${clock ?? ''}`,
  ],
  [/\bon the dot of (?=\S)/gi, 'at '],
  [/\bbefore (the|this) (week|month|year) (?:is (?:over|out|up)|ends)(?!\p{L})/giu, 'by the end of $1 $2'],
  // "In two hours, please, …", "No hurry", "no date"
  [
    /, please(?=,)|(?:^|(?:[,.;!]| [-–]) *)(?:there(?:['’]s| is) )?(?:(?:absolutely|really) )?no (?:date|deadline|(?:rush|hurry|stress)(?: at all)?)(?=[.,;!]|$)| no (?:rush|hurry|stress)$/gi,
    '',
  ],
  [/\b(?:i (?:would like|want|wish|need|should like)|i['’]d like) to be reminded\b/gi, 'remind me'],
  [/,? at the (?:very )?latest\b/gi, ''],
  // "At like nine", "remind me to eat, about 4", "a reminder for 9", "when it's half past ten"
  [
    new RegExp(
      `(?: ?\\bat|,|(?<=\\b(?:me|${DAY}))) (?:like|about|around) (?=${CLOCK}(?![\\p{L}\\p{N}]))|(?<=\\breminder) for (?=\\d|${NUMBER}\\b)|,? when it(?:['’]s| is) (?=${CLOCK}(?![\\p{L}\\p{N}]))`,
      'giu',
    ),
    ' at ',
  ],
  [
    new RegExp(
      `(?:(?<!\\b(?:minutes?|hours?|days?|weeks?|months?)),? |^)(?:${BEFORE}|like(?= ${DAY})) (?=(?:(?:at|on|in|by) )?(?:${DAY}|the \\d|\\d)|(?:at|on|in|by) )`,
      'gi',
    ),
    ' ',
  ],
  [
    new RegExp(
      `(?:(?<=\\b${DAY}(?: \\p{L}+(?:ing|noon))?)|(?:\\bat )?\\b(\\d{1,2}(?::\\d\\d)?(?: ?[ap]m)?))${BEHIND}(?=[\\s,.!]|$)`,
      'giu',
    ),
    (_, clock) => (clock ? `at ${clock}` : ''),
  ],
  [new RegExp(`\\bonce a week,? (?:on )?(${WEEKDAY})s?\\b`, 'gi'), 'every $1'],
  // "Ring her, Sundays at 6", "remind me Sundays to …"
  [new RegExp(`(?<=^|, )(?=${WEEKDAY}s (?:at|remind|in the|half|quarter|\\d))|(?<=\\bremind me )(?=${WEEKDAY}s to )`, 'gi'), 'on '],
  // "Next month on the 15th", "Wednesday in two weeks"
  [new RegExp(`\\bnext month,? (?:on )?(?:the )?(\\d{1,2}(?:st|nd|rd|th)|${anyOf(ORDINALS)})\\b`, 'gi'), 'on $1 of next month'],
  [new RegExp(`\\b(?:on )?(${WEEKDAY}) in (${COUNT}) weeks\\b`, 'gi'), 'in $2 weeks on $1'],
  // "That's Friday"
  [
    new RegExp(
      `,? (?:and )?(?:that|it)['’]s (?:on )?(?=${DAY}\\b|the \\d+(?:st|nd|rd|th)\\b|\\d{1,2} ${anyOf([...MONTHS, ...MONTHS.map((month) => month.slice(0, 3))])}\\b)`,
      'gi',
    ),
    ' on ',
  ],
  // "Remind me on Friday, eight in the morning"
  [new RegExp(`, (?=${CLOCK} in the (?:morning|afternoon|evening)\\b)`, 'giu'), ' at '],
  // "The twenty eighth", as a dictation writes it
  [new RegExp(`\\b(twenty|thirty) (?=${anyOf(ORDINALS.slice(0, 9))}\\b)`, 'gi'), '$1-'],
  [new RegExp(`\\b(?:on|in) the (morning|afternoon|evening) of (${DATE})\\b`, 'gi'), 'on $2 in the $1'],
  [/(?<=\b(?:remind me|need|have) )(?:2|too) (?=\p{L})(?!hours|minutes|days|weeks|months)/giu, 'to '],
  // "It opens at eight, so remind me tomorrow at five to"
  [
    new RegExp(
      `(?<=\\bat (${CLOCK_HOUR})(?![:.\\d]|\\p{L}).*\\b${DAY} at (?:a )?(?:quarter|five|ten|twenty) to)(?=\\s*(?:$|[,.!?]))`,
      'giu',
    ),
    (_, hour) => ` ${hour}`,
  ],
  // "I have to leave by five, remind me at quarter to"
  [
    /\bat (?:a )?(quarter|five|ten|twenty) to(?=\s*(?:$|[,.!?]))/gi,
    (_, distance = '') => `${distance === 'quarter' ? '15' : distance} minutes before`,
  ],
  // "Remind me 8.15"
  [/(?<=\bremind me) (?=\d{1,2}[.:]\d\d(?!\d))/gi, ' at '],
  // "From Monday on"
  [new RegExp(`\\bfrom (${DAY}) on(?:wards)?\\b`, 'gi'), 'on $1'],
  // "In an hour's time", "an hour from now"
  [/(?<=\bin \w+ \w+)['’]s? time\b/gi, ''],
  [new RegExp(`\\b(${COUNT}) (minutes?|hours?|days?|weeks|months?) from now\\b`, 'gi'), 'in $1 $2'],
  // "It's", where nothing belongs to it
  [/(?<=, )its\b|\bits (?=(?:my|his|her|our|their|an?|the|not|on|at|in|too|very|already|only|nearly)\b)/gi, "it's "],
];

const TOLD_CLOCK = new RegExp(
  `,? (?:and )?(?:that|it|which)(?:['’]s| is|['’]ll be) (?:at|around|about) (?=${CLOCK}(?![\\p{L}\\p{N}]))`,
  'iu',
);

/** "When the class is over, that's at 5" */
function withToldClock(text: string): string {
  const { 0: said = '', index = 0 } = TOLD_CLOCK.exec(text) ?? {};
  const before = text.slice(0, index);
  return said && !readMoment(before, 0, 'UTC')?.hasClock ? `${before} at ${text.slice(index + said.length)}` : text;
}

/** In words. */
const LONGEST_THING = 6;
const ON_LIST = /^(?:on|onto) (?:my|the) (?:\S+ )?list\b/i;

/** "Friday. 4 pm. Pay the cleaner", "Nappies!! Today", "Stamps. On the list please. For Friday": who pauses there still says one thing. */
function withoutPauses(text: string): string {
  const [first = '', ...others] = text.split(/(?<=\p{L}{2})[.!]+ (?=\S)/u);
  if (others.length === 0) return text;
  const rest = withoutPauses(others.join('. '));
  if (isOnlyTime(first) || ON_LIST.test(first)) return `${first}, ${rest}`;
  return first.split(' ').length <= LONGEST_THING && (isOnlyTime(rest) || ON_LIST.test(rest)) ? `${first} ${rest}` : text;
}

export const withPlainTimes = (text: string): string =>
  TIMES.reduce(
    (plain, [said, meant]) => (typeof meant === 'string' ? plain.replace(said, meant) : plain.replace(said, meant)),
    withToldClock(withoutPauses(text)),
  ).trim();
