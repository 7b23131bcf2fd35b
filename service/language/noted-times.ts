/*
 * Turns a jotted time into plainer wording, and takes several times said at once apart.
 * asPlainTime first tries the text with few changes. If that isn't only a time, it folds the
 * lower-case text through CHANGES, where a rule works on what the rules above it have left.
 * eachTime and firstOfMany know weekdays by their full names, so short ones have to be written out
 * before. isTimeWord stands apart and judges one word by a fixed set. Nothing is kept between
 * calls: the patterns used with test or exec have no global flag, so they hold no position.
 */
import { ANY_WEEKDAY, anyOf, MONTHS, NUMBER, NUMBERS, ORDINALS, WEEKDAYS } from './date-words.ts';
import { isOnlyTime } from './moments.ts';
import { withPlainTimes } from './plain-times.ts';

/**
 * Times as people note them down: "thurs 5p", "1930", "28.01 at 9:20", "sat after lunch". Where nothing but a time can be meant, they are
 * brought into the form in which they are read everywhere; within a sentence, most of them could be something else.
 */

const SHORT_MONTHS = MONTHS.map((month) => month.slice(0, 3));
/**
 * "sept" is added by hand, as cutting a month to three letters gives "sep" and would leave the
 * four-letter form out.
 */
const ANY_MONTH = anyOf([...MONTHS, ...SHORT_MONTHS, 'sept']);
/**
 * Two letters tell all seven days apart, so "thurs" is cut to "th" and gives "thursday". What fits
 * no day comes back as it was. CHANGES takes this function as a value while the module loads, so
 * it has to stand above that list.
 */
const weekdayOf = (short: string) => WEEKDAYS.find((day) => day.startsWith(short.slice(0, 2).toLowerCase())) ?? short;
/** "3 June 0915" */
const CLOCK_BEHIND_MONTH = new RegExp(`\\b(${ANY_MONTH}),? (?!20[2-9]\\d\\b)([01]\\d|2[0-3])([0-5]\\d)\\b`, 'i');
/**
 * The group keeps the alternatives together when this is put into longer patterns. No range is
 * checked here: any one or two digits fit.
 */
const HOUR = `(?:\\d{1,2}|${NUMBER})`;

/** The hour that a part of life stands for. "After work" is later than "at lunch". */
const LIFE: readonly (readonly [said: string, hour: string])[] = [
  ['(?:right |straight )?after (?:lunch|school)', '1 pm'],
  ['(?:at |around |over |in (?:the|my) |on (?:the|my) )?(?:lunch|lunchtime|lunch ?time|lunch break|break)', 'noon'],
  [
    '(?:right |straight )?after (?:work|the shift|my shift|the office|office|close|closing|service|tea)|on (?:the|my) way home|(?:at )?tea ?time',
    '5 pm',
  ],
  ['(?:by )?(?:the )?(?:end of (?:the )?(?:work(?:ing)? )?day|close of business|cob|eod)', '5 pm'],
  ['(?:right |straight )?after (?:dinner|supper)', '7 pm'],
  ['(?:right |straight )?after breakfast', '9 am'],
  ['(?:at )?(?:dinner ?time|dinner|supper)', '6 pm'],
  ['before (?:bed|i go to bed)|(?:at )?bed ?time', '9 pm'],
  ['before lunch', '11 am'],
  ['before (?:breakfast|work|school)|on (?:the|my) way to work', '7 am'],
  ['first (?:thing|hour)', '8 am'],
  ['early', '7 am'],
];

/**
 * A string may use $1 and the like; a function gets the whole match first, then the groups, the
 * offset and the full text. A group that took no part arrives as undefined in spite of its type,
 * hence the defaults in the functions below.
 */
type Change = readonly [said: RegExp, meant: string | ((said: string, ...groups: string[]) => string)];
const pad = (digits: string) => digits.padStart(2, '0');

/**
 * The order carries meaning. "Early june" has to become "on 1 june" before LIFE turns "early" into
 * "at 7 am". "By lunch" goes to "by at noon", then "at at noon", and the rule for repeated "at"
 * leaves "at noon". "28.01" becomes "28.01.", whose last point keeps it from the clock rule
 * further down, while "17.10" passes isClock, stays and becomes "17:10" there. "The 22" first gets
 * "22th", which ordinalOf mends to "22nd". The patterns have no i flag, so they need lower-case
 * text. They are global, and replace starts each from the front.
 */
const CHANGES: readonly Change[] = [
  [/^(?:starting|start|beginning|from|latest|maybe|only|so|say|still|ok|already|sometime|some time|one (?:day|night))(?: |,)+/g, ''],
  [/,? (?:already|latest|at the latest|itself|sharp|or so|instead|some ?time|on the dot|precisely)(?= |$)/g, ''],
  [/\b(?:wk|wks)\b/g, 'week'],
  [/\b(?:wkend|wknd|weekend day)\b/g, 'weekend'],
  [/\bmornin\b|\bmorn\b/g, 'morning'],
  [/\bnite\b/g, 'night'],
  [/(?<=\d)ish\b/g, ''],
  [/\b(?:tmrw|tmr|tmw|tomo|tommorow|tomorow|tommorrow)\b/g, 'tomorrow'],
  [/\b(?:from )?mon?(?:day)? ?(?:to|till|thru|through|-|–) ?fri?(?:day)?\b/g, 'every weekday'],
  [new RegExp(`\\b${ANY_WEEKDAY}\\b(?!s)|\\bweds?\\b`, 'g'), weekdayOf],
  // "After 2/9", "22.1", "on the 15.9."
  [
    /\b(?:the )?(3[01]|[12]?\d)\.(0?[1-9]|1[0-2])(?=$| |,)/g,
    (said, day = '', month = '') => (isClock(day, month) ? said : `${day}.${month}.`),
  ],
  // "19h", "10h30", "5:30a", "445a", "8 a.m.", "20 uhr"
  [
    /\b(\d{1,2}) ?h(?:rs)?(?: ?([0-5]\d))?\b(?! (?:before|earlier|ago|ahead))(?<!\bin \d+ ?h)/g,
    (_, hour = '', minutes = '') => `${pad(hour)}:${minutes || '00'}`,
  ],
  [
    /\b(\d{1,2})[:. ]?([0-5]\d)? ?([ap])(?:\.? ?m\b\.?|\b(?!\.))/g,
    (_, hour, minutes, half) => `${hour}${minutes ? `:${minutes}` : ''} ${half}m`,
  ],
  [/\b(\d{1,2})(?:[:.](\d\d))? uhr\b/g, (_, hour = '', minutes = '') => `${pad(hour)}:${minutes || '00'}`],
  [new RegExp(CLOCK_BEHIND_MONTH, 'g'), '$1 at $2:$3'],
  // "1930", "8 30", "17.50"
  [new RegExp(`(?<!${ANY_MONTH} |[\\d.:/-])([01]\\d|2[0-3])([0-5][05])(?![\\d.:/]| ${ANY_MONTH})`, 'g'), '$1:$2'],
  [/(?<![\d.:/])(\d{1,2})[. ]([0-5]\d)(?![\d.:/])/g, '$1:$2'],
  [new RegExp(`\\b(ten|five|twenty|quarter) (?:of|til|till) (?=${HOUR}\\b)`, 'g'), '$1 to '],
  [/\bin half (?:an )?hour\b/g, 'in half an hour'],
  [/^in (\d+)$/g, 'in $1 minutes'],
  [/^(\d+) (?=min|hour)(?!.*(?:before|earlier|ahead))/g, 'in $1 '],
  [/\b(?:in )?mid(?: of|dle of|-| )+(?=\p{L})/gu, 'on 15 '],
  [new RegExp(`\\b(?:in )?(?:the )?(?:first (?:week|days|half)|start|beginning|early)(?: of| in)? (?=${ANY_MONTH}\\b)`, 'g'), 'on 1 '],
  [new RegExp(`\\b(?:in )?(?:the )?second week(?: of| in)? (?=${ANY_MONTH}\\b)`, 'g'), 'on 8 '],
  [new RegExp(`\\b(?:in )?(?:the )?last week(?: of| in)? (?=${ANY_MONTH}\\b)`, 'g'), 'on 24 '],
  [new RegExp(`^(?:in )?(?=${ANY_MONTH}$)`, 'g'), 'on 1 '],
  [/\bchristmas eve\b/g, '24 december'],
  [/\bchristmas(?: day)?\b/g, '25 december'],
  [/\b(?:each|all|always on)(?: the)? (?=day|month|week|morning|evening|night|year|\d|\p{L}+day)/gu, 'every '],
  [/\bevery (\p{L}+day)s\b/gu, 'every $1'],
  [/\bnightly\b/g, 'every night'],
  [/\bhalf (?:a )?year\b/g, '6 months'],
  // "First monday of every month"
  [/^(?=(?:first|second|third|fourth|last) \p{L}+day (?:of|in) (?:the|every) month)/gu, 'the '],
  // "On every first"
  [
    /^(?:on )?(?:every|each) (?:the )?(?:(first)|(\d{1,2})(?:st|nd|rd|th))$/g,
    (_, first, day = '1') => `on the ${ordinalOf(first ? '1' : day)} of every month`,
  ],
  [/\bevery month,? (?:on )?(?:the )?(\d{1,2})(?:st|nd|rd|th)\b/g, '$1 every month'],
  [/(?:\bon )?(?:\bthe )?\b(\d{1,2})(?:st|nd|rd|th)?(?: of)? every month\b/g, (_, day = '') => `on the ${ordinalOf(day)} of every month`],
  // A to-do has no last day.
  [/ (?:thru|through) (?:the )?(?:end of )?[\p{L}\d]+$/gu, ' every week'],
  [/^(?!.*\bevery\b)(.*?),? for (?:the next )?\w+ days$/g, '$1 every day'],
  [
    / (?:till|until|thru|through) (?:next |the |end of )*(?:\p{L}+day|\d+\w*|\p{L}+)$|,? \w+ times$|,? (?:for|during) (?:the )?(?:next )?(?:\w+ )?(?:days|weeks|months)\b|(?<=\bevery .*) this (?:week|month)\b/gu,
    (said, ...rest) => (/every|s\b/.test(String(rest.at(-1))) ? '' : said),
  ],
  ...LIFE.map(([said, hour]): Change => [new RegExp(`(?<![\\p{L}\\p{N}])(?:${said})(?![\\p{L}\\p{N}])`, 'gu'), `at ${hour}`]),
  // "Between 8 and 12", "1 till 3", "8-12"
  [
    new RegExp(
      `(?:\\b(?:between|from) )?(?:\\bat )?(?<![\\d:.]|to |past )\\b(?!(?:five|ten|twenty|5|10|20|25) to )(${HOUR}(?::\\d\\d)?(?: [ap]m)?)(?: ?[-–] ?| (?:and|to|till|until) )${HOUR}(?::\\d\\d)?( [ap]m)?(?![\\p{L}\\d:]| (?:past|to|of|in|at))`,
      'gu',
    ),
    (said, from = '', half = '') => (/^\S+ and/.test(said) ? said : `at ${from}${/m$/.test(from) ? '' : half}`),
  ],
  [
    new RegExp(
      `\\b(?:not before|before|after|from|as of|around|about|like|by|until|till|for|at|@) (?=(?:at )?(?:${HOUR}(?::\\d\\d)?(?: [ap]m)?(?=$| (?:on|in the|at night|today|tomorrow|tonight|\\p{L}+day))|\\d+:|\\d+ [ap]m|noon|midnight|half |quarter |ten (?:to|past) |five (?:to|past) ))`,
      'gu',
    ),
    'at ',
  ],
  [/\bat (?:at )+/g, 'at '],
  // "The 22", "28th 19:30", "by 6th"
  [
    new RegExp(
      `(?<!${ANY_MONTH} |every )(?:\\b(?:on|by|from|until|till|to|for) )?\\b(?:the )?(\\d{1,2})(?:st|nd|rd|th)(?! (?:of |${ANY_MONTH}))`,
      'g',
    ),
    'the $1th',
  ],
  [new RegExp(`(?<=^|on |by |before |for |to )the (\\d{1,2})(?![\\d:.]|st|nd|rd|th| (?:of |${ANY_MONTH}))`, 'g'), 'the $1th'],
  [/\b(\d+)th\b/g, (_, day = '') => ordinalOf(day)],
  [
    new RegExp(
      `(?<!(?:weeks?|days?|hours?|months?|minutes?) )\\bbefore (?:on )?(?=(?:next |this )?(?:the \\d|\\d+(?:[./]\\d| (?:of )?${ANY_MONTH})|${ANY_MONTH}\\b|\\p{L}+day\\b|(?:the )?end of))`,
      'gu',
    ),
    '1 day before ',
  ],
  [/^(?:still )?this week$/g, 'at the end of this week'],
  [/^(?:by|until|till|from|for|to|latest) (?=(?:next |this )?(?:\p{L}+day|tomorrow|today|tonight|the |weekend|next))/gu, 'on '],
  [/^(?:on )?(?:the )?weekend\b/g, 'this weekend'],
  [/^(\d{1,2}) (?=(?:on )?(?:\p{L}+day|tomorrow|tonight|in the|every)\b)/gu, 'at $1 '],
  [
    new RegExp(
      `(?<=(?:${anyOf(WEEKDAYS)}|tomorrow|today|tonight|night|day|weekdays?|morning|afternoon|evening),? )(?=${HOUR}(?::\\d\\d)?(?: [ap]m)?$)`,
      'g',
    ),
    'at ',
  ],
  [new RegExp(`^(?=${HOUR}$)`, 'g'), 'at '],
];

/**
 * Only a last 1, 2 or 3 without a 1 before it has an ending of its own: "22" finds "2", takes
 * index 1 and gives "22nd". For "12" or "20" nothing is found, the index is NaN, and "th" steps
 * in.
 */
const ordinalOf = (day: string) => `${day}${['st', 'nd', 'rd'][Number(/(?<!1)[123]$/.exec(day)?.[0]) - 1] ?? 'th'}`;

/** "22.1" is a day, and "17.50" isn't. */
const isClock = (hour: string, minutes: string) => minutes.length === 2 && Number(minutes) % 5 === 0 && Number(hour) < 24;

/**
 * What comes back from the second way isn't held against isOnlyTime again, so a result is no proof
 * that the text was a time. It is also in lower case then, whereas the first way leaves capitals
 * to withPlainTimes.
 */
export function asPlainTime(said: string): string {
  // Full hours such as "9h" become "09:00" at once. "2h before" and "in 2h" are spans and not
  // clocks, so the look ahead and the look behind leave them alone. "10h30" doesn't fit here, as
  // no word ends after its "h"; CHANGES reads it.
  const plain = withPlainTimes(
    said.replace(/\b(\d{1,2}) ?(?:h|uhr)\b(?! (?:before|earlier|ago))(?<!\bin \d+ ?h)/gi, (_, hour = '') => `${pad(hour)}:00`),
  );
  // "3 June 0915" names no year.
  if (isOnlyTime(plain) && !CLOCK_BEHIND_MONTH.test(plain)) return plain;
  // Starts again from what was said, not from the plain text above, so that the rules see the
  // notes untouched.
  const small = said.toLowerCase().trim();
  // Both arms make the same call because the type of replace has one signature for strings and
  // another for functions, and accepts no union of the two.
  const text = CHANGES.reduce(
    (time, [pattern, meant]) => (typeof meant === 'string' ? time.replace(pattern, meant) : time.replace(pattern, meant)),
    small,
  );
  // The rules may leave double blanks or blanks at the ends where they took words out, so these go
  // last, after withPlainTimes has seen the new wording.
  return withPlainTimes(text).replace(/\s+/g, ' ').trim();
}

/**
 * Only the names in WEEKDAYS count here; "mon wed fri" is found once CHANGES has written the days
 * out.
 */
const DAY = anyOf(WEEKDAYS);
/** "Mondays and Thursdays", "mon wed fri" */
const SOME_DAYS = new RegExp(`(?:\\b(?:every|on) )?\\b${DAY}s?(?:(?:,? (?:and|n|&) |, ?| )(?:on )?${DAY}s?)+\\b`, 'i');
/**
 * The look ahead at the end keeps a match from stopping inside a word or a longer number, and
 * needs the u flag for its letters. A bare number fits too, so eachTime has to check what it made
 * of it.
 */
const SOME_CLOCK = `(?:at )?\\b(?:${HOUR}(?::\\d\\d)?(?: ?[ap]\\.?m\\b\\.?)?(?: (?:in the (?:morning|afternoon|evening)|at night))?|noon|(?:in the )?(?:morning|evening|night))(?![\\p{L}\\d:])`;
/** "8 am and 8 pm", "at 9, 13 and 18" */
const SOME_CLOCKS = new RegExp(`${SOME_CLOCK}(?:, ${SOME_CLOCK})*,? and ${SOME_CLOCK}`, 'iu');

/** Each single time of those that are said at once: "Mondays and Thursdays at 9", "7 in the morning and 7 at night". */
export function eachTime(time: string): readonly string[] {
  // Days are taken apart before clocks. Each new text names one day in place of the list, and goes
  // through the function again, so that two days with two clocks give four times.
  const days = SOME_DAYS.exec(time)?.[0];
  if (days) {
    // A plural or "every" anywhere in the list makes all its days come again: "Mondays and
    // Thursdays at 9" gives "every Monday at 9" and "every Thursday at 9". Otherwise each day is
    // meant once.
    const lead = /every|s\b/i.test(days) ? 'every' : 'on';
    const names = days.match(new RegExp(DAY, 'gi')) ?? [];
    return names.flatMap((day) => eachTime(time.replace(days, `${lead} ${day}`)));
  }
  const clocks = SOME_CLOCKS.exec(time)?.[0];
  // "At 9, 13 and 18" is split into "at 9", "13" and "18", and the last two get the "at" that was
  // said only once. A bare "evening" becomes "in the evening".
  const each = clocks
    ?.split(/,? and |, /)
    .map((clock) => clock.replace(/^(?:at )?(?=\d|noon|\p{L}+ in)/iu, 'at ').replace(/^(?=morning|evening|night)/i, 'in the '));
  const times = each?.map((clock) => time.replace(clocks ?? '', clock)) ?? [];
  // All or nothing: if one of the new texts isn't only a time, the whole stays as it was. The list
  // therefore holds at least one entry.
  return times.length > 1 && times.every(isOnlyTime) ? times : [time];
}

/**
 * The text begins and ends right at a word. A blank there would make split yield an empty string,
 * and an empty word would count as a time word.
 */
const OTHER_WORDS =
  `at on in by to of from until till since before after for the a an and n to this that next last coming every each all other second first once twice
  today tonight tomorrow tmrw tmr tomo tommorow tomorow day days weekday weekdays week weeks wk wks weekend wkend wknd month months year years yearly
  daily weekly monthly hour hours hrs hr h minute minutes min mins am pm a.m. p.m. a p m uhr thru through straight right o'clock oclock noon midday midnight morning mornin afternoon
  evening eve night nite nights mornings evenings lunch lunchtime break work school dinner supper breakfast tea teatime dinnertime bed bedtime office
  service home way my shift close closing business thing early late later latest earlier beforehand advance ahead about around like ish past half
  quarter sharp some sometime time times now fortnight couple few end start beginning middle mid weds wed fr mo christmas between as soon go ago
  another itself already still or so exactly th st nd rd quarterly annually fifteen twenty twenty-five thirty forty forty-five fifty ninety`.split(
    /\s+/,
  );
/**
 * The added "s" covers plurals without listing them. Lookups are made in lower case, so a new word
 * has to be written that way. Words that begin with a digit or "@" needn't be listed, as
 * isTimeWord accepts them beforehand.
 */
const TIME_WORDS: ReadonlySet<string> = new Set(
  [...OTHER_WORDS, ...NUMBERS, ...ORDINALS, ...MONTHS, ...SHORT_MONTHS, 'sept', ...WEEKDAYS].flatMap((word) => [word, `${word}s`]),
);
const SHORT_DAY = new RegExp(`^${ANY_WEEKDAY}s?$`, 'i');

/** Whether a word can be a part of what says when: no time holds one of the others. */
export const isTimeWord = (word: string): boolean => /^[\d@]/.test(word) || TIME_WORDS.has(word.toLowerCase()) || SHORT_DAY.test(word);

/**
 * "Every second Monday of the month" comes once a month, not every two weeks, so the look ahead
 * leaves it to the next pattern.
 */
const EVERY_OTHER = new RegExp(`\\b(?:on )?every (?:other|second) (${anyOf(WEEKDAYS)})\\b(?! (?:of|in) )`, 'i');
const ONCE_A_MONTH = new RegExp(
  `\\b(?:on )?(?:every|the) (first|second|third|fourth|last) (${anyOf(WEEKDAYS)}) (?:of|in) (?:the|every) month\\b`,
  'i',
);

/** The first time of what comes every other Tuesday, or on the first Monday of the month. Nothing where another reader knows it. */
export function firstOfMany(time: string): string | undefined {
  // "Every other tuesday at 5 pm" becomes "on tuesday at 5 pm", and "on the first monday of the
  // month" becomes "the first monday of this month".
  const first = time.replace(EVERY_OTHER, 'on $1').replace(ONCE_A_MONTH, 'the $1 $2 of this month');
  // Comparing the texts is enough, since neither pattern fits its own result: whatever matched has
  // also changed.
  return first === time ? undefined : first;
}
