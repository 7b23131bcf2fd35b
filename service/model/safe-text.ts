import { withoutActingLinks } from '../language/write-markdown.ts';

/**
 * Makes a model's text safe to show. Whoever has written a file or spoken in a meeting may have talked the model into
 * something: so pictures go, links that it wasn't given, and those that do something when they are pressed.
 */

const PICTURE_OR_LINK = /(?<picture>!?)\[(?<text>[^\]\n]*)\]\(\s*<?(?<address>[^\s)>]*)>?[^)\n]*\)/g;
/** Pages make links of these, too. Markdown takes away backslashes, and pages need no slashes after "https:". */
const ADDRESS = /(?:https?\\?:(?![ \n]|$)|[a-z][a-z0-9+.-]*\\?:\\?\/\\?\/|www\.|mailto:)[^\s<>"“”`)\]]*|[\w.+-]+@[\w-]+(?:\.[\w-]+)+/giu;
/** Another way to write the signs of an address. */
const HIDDEN_SIGN = /&(?=(?:#\w+|colon|sol|bsol|period|tab|newline);)/gi;
const FOLLOWABLE = /^(?:https?:\/\/|www\.|mailto:|zelu:\/\/|[^:/]+@)/i;
const TAG = /<(?=[a-z/!?])(?!https?:|[^>\s]+@)[^>\n]*>?/gi;
const CODE = /(`[^`\n]+`)/;

const isCode = (_part: string, at: number) => at % 2 === 1;

const isGiven = (address: string, given: string) =>
  FOLLOWABLE.test(address) && withoutActingLinks(address) === address && given.includes(address.replace(/[.,;:!?]+$/, ''));

/** Without the addresses that the model wasn't given. */
const withGivenAddresses = (text: string, given: string): string =>
  text.replace(ADDRESS, (address) => (isGiven(address, given) ? address : `…${/[.,;:!?]+$/.exec(address)?.[0] ?? ''}`));

/**
 * What looks like code keeps its signs, but no other addresses than the rest: one escaped backtick is enough for Markdown to see
 * a picture there, which would be fetched at once.
 */
const safeCode = (code: string, given: string): string => withGivenAddresses(code.replace(HIDDEN_SIGN, '&amp;'), given);

/** `given` is all that the model may repeat links of; `keepTag` says what becomes of a tag. */
function safeLine(line: string, given: string, keepTag: (tag: string) => string): string {
  const makeSafe = (text: string) =>
    withGivenAddresses(
      text
        .replace(HIDDEN_SIGN, '&amp;')
        .replace(PICTURE_OR_LINK, (link, picture: string, name: string, address: string) =>
          picture ? '' : isGiven(address, given) ? link : name,
        )
        .replaceAll('![', '['),
      given,
    ).replace(TAG, keepTag);
  return line
    .split(CODE)
    .map((part, at) => (isCode(part, at) ? safeCode(part, given) : makeSafe(part)))
    .join('');
}

/** As a sign of its own, it begins no element. */
const asSigns = (tag: string) => tag.replace('<', '&#60;');

const FENCE = /^\s*```/;
/** Some models put a whole letter into a block of code. */
const WRAPPING = /^```(?:markdown|md|text|txt|plaintext|email)?\s*$/i;
/** What some say before the text, however plainly they were told not to. */
const OPENING =
  "(?:sure|certainly|of course|absolutely|okay|here(?:['’]s| is| are)|gerne?|natürlich|klar|hier (?:ist|sind|kommt)|bien sûr|voici|claro|por supuesto|aquí|aqui|ecco|certo|certamente)(?!\\p{L})";
const INTRODUCTION = new RegExp(`^(?:${OPENING}.*[:!.]|.*(?:です|ます|입니다|如下)[：:])\\s*$`, 'iu');
const MAY_INTRODUCE = new RegExp(`^\\s*(?:\`{3}|${OPENING})`, 'iu');
/** After so many characters, a line shows whether it begins like that. */
const LONGEST_OPENING = 20;
/** Where a line may hold a link, a tag or code: all before that can be shown at once. */
const PLAIN_WORDS = /^(?:[^[<`!\n]|!(?!\[))*\s/;

/** The same for a text that comes in pieces. Hands on each as soon as nothing that follows can change it. */
export class SafeText {
  readonly #given: string;
  readonly #keepTag: (tag: string) => string;
  #rest = '';
  #hasBegun = false;
  #isWrapped = false;
  #isInCode = false;
  #isLineBegun = false;

  constructor(given: string, keepTag: (tag: string) => string = asSigns) {
    this.#given = given;
    this.#keepTag = keepTag;
  }

  push(piece: string): string {
    this.#rest += piece;
    const lines = this.#rest.split('\n');
    this.#rest = lines.pop() ?? '';
    const whole = lines.map((line) => this.#endLine(line, '\n')).join('');
    if (this.#rest.trimStart().length > LONGEST_OPENING && !MAY_INTRODUCE.test(this.#rest)) this.#hasBegun = true;
    const [words = ''] = this.#hasBegun && !this.#isInCode ? (PLAIN_WORDS.exec(this.#rest) ?? []) : [];
    if (words.trim() === '') return whole;
    this.#rest = this.#rest.slice(words.length);
    this.#isLineBegun = true;
    return whole + this.#makeSafe(words);
  }

  end(): string {
    const rest = this.#endLine(this.#rest, '');
    this.#rest = '';
    return rest;
  }

  #makeSafe(text: string): string {
    return safeLine(text, this.#given, this.#keepTag);
  }

  #endLine(line: string, end: string): string {
    const isWhole = !this.#isLineBegun;
    this.#isLineBegun = false;
    if (!this.#hasBegun) {
      if (line.trim() === '' || (end && INTRODUCTION.test(line))) return '';
      if (!this.#isWrapped && end && WRAPPING.test(line)) {
        this.#isWrapped = true;
        return '';
      }
      this.#hasBegun = true;
    }
    if (isWhole && FENCE.test(line)) {
      if (this.#isWrapped && !this.#isInCode && WRAPPING.test(line)) {
        this.#isWrapped = false;
        return '';
      }
      this.#isInCode = !this.#isInCode;
      return line + end;
    }
    return (this.#isInCode ? safeCode(line, this.#given) : this.#makeSafe(line)) + end;
  }
}

/** The same for a text that is there as a whole. */
export function makeSafe(text: string, given: string, keepTag?: (tag: string) => string): string {
  const safe = new SafeText(given, keepTag);
  return safe.push(text) + safe.end();
}

/** Markdown would join the lines of a letter's end: "Warm regards," and the name. */
export const withLineBreaks = (text: string): string => text.replace(/(?<!\s)\n(?=\S)/g, '  \n');
