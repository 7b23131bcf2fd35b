/** Numbers as people say them: "twenty-one", "nineteen eighty-seven". */

const UNDER_TWENTY =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const TENS = '_ _ twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
const SCALES = [
  [1_000_000_000, 'billion'],
  [1_000_000, 'million'],
  [1000, 'thousand'],
  [100, 'hundred'],
] as const;
/** Longer ones are no numbers that anybody says in one. */
const MOST = 1_000_000_000_000;

const digitsInWords = (digits: string): string => Array.from(digits, (digit) => UNDER_TWENTY[Number(digit)]).join(' ');

function wholeInWords(number: number): string {
  if (number < 20) return UNDER_TWENTY[number] ?? '';
  const [size, name] = SCALES.find(([size]) => number >= size) ?? [10];
  const count = Math.floor(number / size);
  const first = name ? `${wholeInWords(count)} ${name}` : TENS[count];
  const rest = number % size;
  return rest > 0 ? `${first}${name ? ' ' : '-'}${wholeInWords(rest)}` : `${first}`;
}

/** As it is written, without commas: "4000", "1.5". What begins with a zero is said digit by digit. */
export function numberInWords(written: string): string {
  const [whole = '', decimals] = written.split('.');
  const said = /^0\d/.test(whole) || Number(whole) >= MOST ? digitsInWords(whole) : wholeInWords(Number(whole));
  return decimals ? `${said} point ${digitsInWords(decimals)}` : said;
}

/** "Twenty twenty-seven", "two thousand five". */
export function yearInWords(year: number): string {
  const [century, rest] = [Math.floor(year / 100), year % 100];
  if (century % 10 === 0 && rest < 10) return wholeInWords(year);
  return `${wholeInWords(century)} ${rest === 0 ? 'hundred' : rest < 10 ? `oh ${UNDER_TWENTY[rest]}` : wholeInWords(rest)}`;
}

const ORDINALS: Readonly<Record<string, string>> = {
  ...{ one: 'first', two: 'second', three: 'third', five: 'fifth', eight: 'eighth', nine: 'ninth', twelve: 'twelfth' },
};

export const ordinalInWords = (number: number): string =>
  wholeInWords(number).replace(/\w+$/, (last) => ORDINALS[last] ?? (last.endsWith('y') ? `${last.slice(0, -1)}ieth` : `${last}th`));
