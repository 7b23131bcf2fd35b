import { MONTH, WEEKDAY } from '../language/date-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { figuresIn, isIn, withoutFigures } from './days-and-numbers.ts';
import { isRelation } from './fact-forms.ts';
import { stemsIn } from './taken-back.ts';

/**
 * Tells what is over by what somebody says: "The choir's off", "We handed the allotment back". People seldom end a thing with the
 * words with which they told of it.
 */

const THING = "(?:(?:the|that|this|our|my) )?(?<what>\\p{L}[\\p{L}'’-]*(?: [\\p{L}\\d][\\p{L}\\d'’-]*){0,4}?)";
const SEASON = 'spring|summer|autumn|winter|season|term|year';
/** What may stand behind the thing: when it ends, why, and who has it now */
const END = `(?: (?:${[
  'after all|any ?more|any longer|for (?:good|now)|at last|altogether|now|then|yesterday|today|last \\p{L}+',
  `this (?:month|${SEASON})|at the end of .+|(?:from|in|since) (?:the )?(?:${MONTH}|${SEASON}|next \\p{L}+|last \\p{L}+)`,
  '(?:to|for) (?:an?|the|my|our|some\\p{L}*|\\p{L}+)(?!\\p{L}).*|(?:till?|until|because|cos|as|so|and|but) .+',
].join('|')}))*\\s*(?:[,;.!]|$)`;
const SELF = "^(?:(?:i|we)(?:['’](?:ve|m|re)| have| am| are)? )?(?:(?:just|finally|already|also|now) )*";

const saying = (before: string, behind = ''): RegExp =>
  new RegExp(`${before}${THING}(?: (?:bit|business|idea|plan|stuff|thing))?${behind}${END}`, 'iu');

const ENDED = `(?:${[
  '(?:dropp|stopp|scrapp|cancell?|ditch|finish|quitt)(?:ed|ing)|quit|(?:gave|given|giving) up|(?:resign|retir)(?:ed|ing) from',
  '(?:pull|back|opt)(?:ed|ing) out of|stepp(?:ed|ing) down (?:from|as)|(?:(?:said|told \\p{L}+) )?no (?:to|about)|turned down|decided against|got rid of',
  '(?:not|no longer) (?:going to )?\\p{L}+(?:ing)?(?=.* (?:after all|any ?more|any longer|from now on))|no longer \\p{L}+ing',
].join('|')})(?: (?:doing|going to|being|in|into|on|to|at|for|with))?`;
const OVER = 'off(?: the table)?|over|finished|cancell?ed|called off|scrapped|disbanded|axed|a no|history|not happening|not going ahead';
const IS = "(?:['’]s| is| are| has been| have been| was| got)(?: (?:all|now|just))*";

const ENDINGS = [
  saying(`${SELF}(?:not|no longer) (?=(?!doing|going)\\p{L}+ing (?:after all|any ?more|any longer))`),
  saying(`${SELF}${ENDED} `),
  // Whoever makes such things or deals in them goes on with it.
  saying(`${SELF}(?:sold|left|gave|given)(?: off)? (?=(?:the|my|our) )`),
  saying(
    "^(?:(?:i|we|they)(?:['’](?:ve|re)| have| are)? )?(?:hand|g[ai]v|took|tak|pass|put|call)(?:ed|en?|ing)? ",
    ' (?:back|over|away|off|a miss)',
  ),
  saying(
    '^(?:(?:so|well|ok(?:ay)?|sadly|apparently),? )*(?!(?:my|our|his|her|their) )',
    `(?:${IS} (?:${OVER})| can wait| folded| fell through)`,
  ),
  saying('(?:^|, |says )no (?:more )?', ` (?:for (?:me|us)|this (?:${SEASON})|after all)`),
  saying('^(?:forget|scrap|ignore) (?:about )?the (?=[^,;.!]+ (?:bit|idea|plan|stuff|thing)(?!\\p{L}))'),
  // "Nadia runs the book club from now on"
  saying(
    '^(?!(?:i|we)(?!\\p{L}))(?:\\p{L}+ ){1,2}?(?:chairs|does|has|hosts|leads|organises|runs|teaches|(?:is taking|has taken|takes|took) over) ',
    ` (?:now|instead|from (?:now|next|${MONTH}).*)`,
  ),
];

/** The choir can be off for a week. */
const FOR_ONCE = new RegExp(
  `(?<!\\p{L})(?:today|tonight|tomorrow|(?:this|next) (?:time|once|week|weekend|morning|afternoon|evening|${WEEKDAY}))(?!\\p{L})`,
  'iu',
);

/** The things that may be over. Whoever is "off" has a day off. */
function overIn(sentence: string): string[] {
  if (FOR_ONCE.test(sentence)) return [];
  const things = ENDINGS.flatMap((ending) => ending.exec(sentence)?.groups?.what ?? []);
  return things.filter((what) => !isFirstName(what) && !isRelation(what));
}

const OF_ONESELF = /(?<!\p{L})(?:i|we|my|our)(?!\p{L})/iu;
/** What was so once stays so, and who gives up meat eats none. */
const STAYS =
  /(?<!\p{L})(?:born|grew up|(?:am|['’]m|come) from|studied|used to|allergic|not|never|no|without|any ?more|given up|gave up|stopped|quit|\p{L}+n['’]t|breed|build|buy|design|grow|make|mend|rear|repair|restore|sell|tune)(?!\p{L})/iu;

/** Whether somebody says that what they told of is over, whatever they call it now. */
export function isOver(told: string, later: string): boolean {
  if (!OF_ONESELF.test(told) || STAYS.test(told)) return false;
  const before = figuresIn(told).figures;
  const known = new Set(stemsIn(told));
  const clauses = [later, ...later.split(/[,;] (?:(?:and|but|so) )?/i).slice(1)];
  return clauses.flatMap(overIn).some((what) => {
    const stems = stemsIn(withoutFigures(what));
    const isOnOtherDay = figuresIn(what).figures.some((figure) => !isIn(figure, before));
    return !isOnOtherDay && stems.length > 0 && stems.every((stem) => known.has(stem));
  });
}
