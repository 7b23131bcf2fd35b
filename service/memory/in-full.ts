import { NUMBERS, ORDINALS, ordinal } from '../language/date-words.ts';
import { capitalized } from '../language/wording.ts';

/** Writes out what people type in a hurry, as it is to be read on a page: "im from hull, dont drink" */

const NOT = /(?<!\p{L})(?<verb>ca|could|did|do|does|had|has|have|is|should|was|wo|would)nt(?!\p{L})/giu;
/** "Im Mai" is German. */
const I_AM = /(?<!\p{L})[Ii](?<verb>m|ve)(?!\p{L}| \p{Lu})/gu;
const I_WOULD = /(?<!\p{L})[Ii]d(?= (?:rather|sooner|love|like|say)(?!\p{L}))/gu;
const ARE = /(?<!\p{L})(?<who>they|you)(?<verb>re|ve)(?!\p{L})/giu;
const IS = /(?<!\p{L})(?<who>s?he|that|there)s(?!\p{L})/giu;
const ONESELF = /(?<![\p{L}\p{N}.'’@/_-])i(?=['’](?:m|ve|ll|d)(?!\p{L})|[ ,]|$)/gu;

/** "The ELEVENTH", but neither "the first time" nor "the second shelf" */
const DAY_IN_WORDS = new RegExp(
  `(?<=(?<!\\p{L})the )(?<day>${ORDINALS.toReversed().join('|')})(?=[\\s.!]*$|[,;.!]| (?:of|not|and|instead|now|at)(?!\\p{L}))`,
  'giu',
);
const inFigures = (word: string): string => ordinal(`${ORDINALS.indexOf(word.toLowerCase()) + 1}`);

/** What people live in besides places: "in fear", "in trainers" */
const NO_PLACE = `(?:an?|the|my|our|your|his|her|their|this|that|one|${NUMBERS.join('|')}|bliss|chaos|debt|anger|denial|dirt|doubt|dread|exile|fear|hell|hope|pain|shame|silence|luxury|misery|peace|poverty|sin|squalor|style|town|halls|care|rented|shared|sheltered|bed|church|home|school|work|\\p{L}+(?:[^s]s|tion|ment|ness|ity|ing))`;
/** Who writes without capitals does so with places, too. */
const PLACE = new RegExp(
  `(?<=(?<!\\p{L})(?:i|we|i['’]?m|my \\p{L}+(?: \\p{L}+)?) (?:(?:now|just|still|also) )?(?:live|lives|living|grew up|based|was born|were born) in |(?<!\\p{L})(?:i['’]?m|i am|we['’]re|we are) from )(?!${NO_PLACE}(?!\\p{L}))\\p{Ll}{3,}(?=[,.!]|$| (?:and|but|now|since|with|so|btw|originally|these days)(?!\\p{L}))`,
  'giu',
);

/** "My husband's a roofer", but neither "my sister's 3 kids" nor "my mum's 70th" */
const RELATIVE_IS =
  /['’]s(?= (?:an? |allergic |(?:deaf|diabetic|married|retired|vegan|vegetarian)(?!\p{L})|in an? |\d{1,2}(?=[\s.!]*$|[,;]| (?:and|but|so)(?!\p{L}))))(?<=(?<!\p{L})(?:my|our) (?:other )?\p{L}+['’]s)/giu;

/** "Wife is Ida": of whom there is one, nobody needs to say whose. */
const ONLY_ONE = /(?<=^|[.!;] )(?:wife|husband|partner|girlfriend|boyfriend)(?=(?:['’]s| is) )/giu;

export const inFull = (text: string): string =>
  text
    .replace(NOT, "$<verb>n't")
    .replace(I_AM, "I'$<verb>")
    .replace(I_WOULD, "I'd")
    .replace(ARE, "$<who>'$<verb>")
    .replace(IS, "$<who>'s")
    .replace(ONESELF, 'I')
    .replace(ONLY_ONE, (who) => `My ${who.toLowerCase()}`)
    .replace(RELATIVE_IS, ' is')
    .replace(DAY_IN_WORDS, inFigures)
    .replace(PLACE, capitalized);
