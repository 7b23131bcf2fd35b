import { anyOf, GERMAN_NUMBERS, NUMBERS, numbered } from './date-words.ts';

/** What a time of the day looks like, and what it says: for all who look for one in a text. */

export interface Clock {
  /** Minutes since midnight. */
  readonly minutes: number;
  /** Neither "pm" nor the way it is written says which half of the day it is. */
  readonly isVague: boolean;
}

const NUMBER_WORDS: Readonly<Record<string, number>> = {
  ...numbered(NUMBERS),
  ...numbered(GERMAN_NUMBERS),
  ...{ half: 30, quarter: 15, viertel: 15, fifteen: 15, twenty: 20, zwanzig: 20, 'twenty-five': 25, thirty: 30, 'forty-five': 45 },
};
const numberOf = (text: string) => NUMBER_WORDS[text.toLowerCase().replace(/^a /, '')] ?? Number.parseInt(text, 10);

/** "9", "nine" */
export const CLOCK_HOUR = `(?:\\d{1,2}|${anyOf([...NUMBERS, ...GERMAN_NUMBERS])})`;
const MINUTE = '(?:fifteen|thirty|forty-five)';
const DISTANCE = '(?:half|(?:a )?quarter|viertel|five|ten|twenty(?:-five)?|fünf|zehn|zwanzig)';
const HALF_OF_DAY = "(?:[ap]\\.?m\\b\\.?|o['’]clock|uhr\\b)";

/** "Half past nine", "quarter to 5", "10 past 8", "at 5 to 4", "half 7", "halb acht" */
const BESIDE = `(?:${DISTANCE} (?:past|after|to|before|nach|vor) ${CLOCK_HOUR}|\\d{1,2} past ${CLOCK_HOUR}|(?<=\\bat )(?:5|10|20|25) to ${CLOCK_HOUR}\\b|hal[fb] ${CLOCK_HOUR})`;
const NAMED = '(?:noon|midday|mittags?|midnight|mitternacht)';

/** All that can be a time. A number alone is one only where the words around it say so. */
export const CLOCK = `(?:${BESIDE}|${NAMED}|${CLOCK_HOUR}(?:[:.h]\\d{2}| ${MINUTE})?(?: ?${HALF_OF_DAY}| ?h\\b|-?ish\\b)?)`;

/** A time wherever it stands: "9:30", "9 pm", but neither "10" nor version "2.14". */
export const SURE_CLOCK = `(?:${BESIDE}|${NAMED}|${CLOCK_HOUR}(?:[:h]\\d{2}| ${MINUTE})(?: ?${HALF_OF_DAY})?|${CLOCK_HOUR}(?:\\.\\d{2})? ?${HALF_OF_DAY})`;

const READ_BESIDE = new RegExp(`^(?<distance>${DISTANCE}|\\d{1,2}) (?<side>past|after|to|before|nach|vor) (?<hour>${CLOCK_HOUR})`, 'iu');
const READ_HALF = new RegExp(`^(?<which>hal[fb]) (?<hour>${CLOCK_HOUR})`, 'iu');
const READ_HOUR = new RegExp(`^(?<hour>${CLOCK_HOUR})(?:[:.h](?<digits>\\d{2})| (?<words>${MINUTE}))?(?: ?(?<half>[ap]\\.?m|uhr))?`, 'iu');

const clock = (hour: string, minutes: number, isExact = false): Clock => ({
  minutes: numberOf(hour) * 60 + minutes,
  isVague: !isExact && numberOf(hour) <= 12 && !hour.startsWith('0'),
});

/** What a text that `CLOCK` fits says, or nothing where there is no such time: "25:00". */
export function readClock(text: string): Clock | undefined {
  if (/^(?:noon|midday|mittag)/i.test(text)) return { minutes: 12 * 60, isVague: false };
  if (/^(?:midnight|mitternacht)/i.test(text)) return { minutes: 24 * 60, isVague: false };
  const beside = READ_BESIDE.exec(text)?.groups;
  if (beside) {
    const { distance = '', side = '', hour = '' } = beside;
    return clock(hour, numberOf(distance) * (/^(?:to|before|vor)$/i.test(side) ? -1 : 1));
  }
  const half = READ_HALF.exec(text)?.groups;
  // "Half seven" is after seven, and "halb sieben" before it.
  if (half) return clock(half.hour ?? '', /^half$/i.test(half.which ?? '') ? 30 : -30);
  const { hour = '', digits, words, half: part = '' } = READ_HOUR.exec(text)?.groups ?? {};
  const [hours, minutes] = [numberOf(hour), numberOf(digits ?? words ?? '0')];
  if (!(hours <= 24) || minutes > 59) return undefined;
  if (!/^[ap]/i.test(part)) return clock(hour, minutes, part !== '');
  if (hours > 12 || hours === 0) return undefined;
  return { minutes: ((hours % 12) + (/^p/i.test(part) ? 12 : 0)) * 60 + minutes, isVague: false };
}
