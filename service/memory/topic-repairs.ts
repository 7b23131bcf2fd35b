import { sentencesOf, wordsIn } from '../language/language.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { inSmallLetters } from './personal-facts.ts';

/** Tells what is over by now: "Tractor broke down", and days later "Tractor runs!!" */

const WELL =
  '(?:(?:works?|working|runs?|running|lives?|alive|starts?|goes|fixed|mended|repaired|sorted|solved|healed|unblocked|fine|ok(?:ay)?|better|found|turned up|back(?! (?:to the|in for|at the)(?!\\p{L}))|good as new)(?!\\p{L}))';
const MENDED = '(?:fixed|mended|repaired|sorted(?: out)?|unblocked|found|replaced)';
const NOT =
  /(?<!\p{L})(?:not|never|no|nobody|nothing|if|when|until|till|hope(?:fully)?|will|might|may|should|must|barely|hardly|to be|\p{L}+n['’]?t)(?!\p{L})|\?/iu;
const TROUBLE =
  /(?<!\p{L})(?:broken?|dead|stuck|leak\p{L}*|drip\p{L}*|squeak\p{L}*|wo['’]?nt|won['’]t|(?:does|is|did|has|can)n['’]?t|not|lost|missing|gone|stolen|burst|flat|ill|sick|poorly|lame|limp\p{L}*|hurts?|down|fails?|fell|torn|dies|stinks|smells|smok\p{L}+|blocked|faulty|useless|trouble|problem|\p{L}{3,}ed)(?!\p{L})/iu;

/** The sentence that says of one of some things that it is well again. */
export function wellAgainIn(text: string, things: readonly string[]): string | undefined {
  const thing = `(?:${things.map((each) => each.replace(/[^\p{L}\p{N}]+/gu, '.')).join('|')})`;
  const isWell = new RegExp(
    `(?<!\\p{L})${thing}(?:['’]s| is| are| has been| was)?(?: (?:now|finally|all|up and|already|just|fully|much))* ${WELL}|(?<!\\p{L})${MENDED} (?:the|my|our) (?:\\p{L}+ )?${thing}(?!\\p{L})`,
    'iu',
  );
  return sentencesOf(text)
    .flatMap(inSmallLetters)
    .find((sentence) => isWell.test(sentence) && !NOT.test(sentence));
}

/** Whether a sentence tells of something that went wrong, or happened once: neither says how things are, once all is well again. */
export const isOfTrouble = (sentence: string): boolean => TROUBLE.test(sentence);

/** What somebody waits for, lacks or expects is soon otherwise. */
const OPEN =
  /(?<!\p{L})(?:still|yet|need(?:s|ed)?|waiting|looking for|asked|hope(?:s|fully)?|(?:have|has|there['’]s|there is) no|(?:will|['’]ll|should) be (?:fine|ok(?:ay)?|great|good|fun|all right|alright))(?!\p{L})/iu;
const CLAUSES = /,? (?=(?:and|but|so) (?:i|we|they|s?he|it|there|nobody|\p{L}+ (?:still|needs?))(?!\p{L}))/iu;

/** What a sentence says that holds for longer, once more was said of the same thing: nothing, or its first clauses. */
export function settledIn(sentence: string): string | undefined {
  const clauses = sentence.split(CLAUSES);
  const open = clauses.findIndex((clause) => OPEN.test(clause));
  if (open < 0) return sentence;
  return open > 0 ? clauses.slice(0, open).join(' ') : undefined;
}

const DENIED = /(?<=[\p{L}\p{N}],? )(?:not|instead of|rather than) (?:an? |the )?(?<what>\p{L}{3,}|\d+)(?![\p{L}\p{N}])/giu;

/** "Nina wants orange, not lemon" leaves nothing of "The cake is lemon". */
export const denies = (later: string, earlier: string): boolean =>
  [...later.matchAll(DENIED)].some(({ groups: { what = '' } = {} }) => !isMostSpoken(what) && wordsIn(earlier, [what], false).length > 0);
