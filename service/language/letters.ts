import { isFirstName } from '../people/first-names.ts';

/** Some write to Zelu as to a friend: "Dear Zelu, … Kind regards, Helga". Nothing of that is asked for. */

const GREETING =
  /(?:^|(?<=[.!?] )|, )(?:(?:dear|hello|hi|hey|good (?:morning|afternoon|evening)),? )zelu(?:[,.!]+\s+(?:it(?:['’]s| is) (?:only )?me(?: again)?[,.!]+\s*)?|[^\S\n]*\n\s*|$)/giu;
const FAREWELL =
  '(?:with )?(?:(?:many|much|all|my|the|best|kind|kindest|warm|warmest|lots|of) )*(?:regards|wishes|greetings|thanks|thank you|love|yours(?: \\p{L}+)?|sincerely)(?!\\p{L})[,.!]*\\s*';
/** On a line of its own it needs no full stop before it. */
const CLOSING = new RegExp(
  `(?:(?<=[.!?])\\s*|\\s*\\n\\s*(?=${FAREWELL}))(?:${FAREWELL})*(?:(?:your |yours )(?:\\p{Ll}+ )?)?(?<signer>\\p{Lu}\\p{Ll}+)?[.!]*$`,
  'iu',
);

/** What a message to Zelu says without its greeting, closing words and signature. Letters to others stay as they are. */
export function withoutLetter(text: string): string {
  const said = text.replace(GREETING, (greeting) => (greeting.startsWith(',') ? ', ' : ''));
  if (said === text) return text;
  const { index = 0, groups: { signer = '' } = {} } = CLOSING.exec(said) ?? {};
  const isClosed = index > 0 && (!signer || isFirstName(signer));
  return (isClosed ? said.slice(0, index) : said).trim() || text;
}
