/** The words for days, months and numbers, and the patterns that find them. */

const list = (words: string) => words.split(/\s+/);
/** Longer words come first, as some begin with a shorter one: "januar" and "january". */
export const anyOf = (words: readonly string[]): string => `(?:${words.toSorted((a, b) => b.length - a.length).join('|')})`;

/** From Sunday on, as `Date` counts them. */
export const WEEKDAYS: readonly string[] = list('sunday monday tuesday wednesday thursday friday saturday');
export const GERMAN_WEEKDAYS: readonly string[] = list('sonntag montag dienstag mittwoch donnerstag freitag samstag');
export const WEEKDAY: string = anyOf(WEEKDAYS);
/** "Mon", "Thurs", "Friday" */
export const ANY_WEEKDAY = '(?:sun|mon|tue(?:s)?|wed(?:nes)?|thu(?:rs?)?|fri|sat(?:ur)?)(?:day)?';

export const TOMORROW = '(?:tomorrow|tmrw|tmr|tomo)';

export const MONTHS: readonly string[] = list('january february march april may june july august september october november december');
export const GERMAN_MONTHS: readonly string[] = list('januar februar märz april mai juni juli august september oktober november dezember');
export const MONTH: string = anyOf(MONTHS);

/** From one on, as far as a clock counts. */
export const NUMBERS: readonly string[] = list('one two three four five six seven eight nine ten eleven twelve');
export const GERMAN_NUMBERS: readonly string[] = list('eins zwei drei vier fünf sechs sieben acht neun zehn elf zwölf');
export const NUMBER: string = anyOf(NUMBERS);
/** "five", "40" */
export const countInWords = (count: number): string => NUMBERS[count - 1] ?? String(count);

/** "first" to "thirty-first" */
export const ORDINALS: readonly string[] = list(
  `first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth
  nineteenth twentieth twenty-first twenty-second twenty-third twenty-fourth twenty-fifth twenty-sixth twenty-seventh twenty-eighth twenty-ninth
  thirtieth thirty-first`,
);

/** What number each word stands for, where the first one stands for this. */
export const numbered = (words: readonly string[], first = 1): Readonly<Record<string, number>> =>
  Object.fromEntries(words.map((word, at) => [word, at + first]));

/** "21st" for "21" */
export const ordinal = (day: string): string => `${day}${['st', 'nd', 'rd'][Number(/(?<!1)[123]$/.exec(day)?.[0]) - 1] ?? 'th'}`;
