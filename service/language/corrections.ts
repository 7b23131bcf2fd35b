import { CLOCK, SURE_CLOCK } from './clock-words.ts';
import { TOMORROW, WEEKDAY } from './date-words.ts';

/** What people take back while they speak: "on Thursday, no, sorry, Friday". */

const SOUND = '(?:uh+|um(?! (?:\\d|halb|viertel))|erm|er(?=,)|hm+|ah+)';
const NO = '(?:no|nope|sorry|wait|hang on|hold on|actually|rather|or rather|i meant?|nonsense|scratch that)';
/** They say nothing, except in "um, no". */
const SOUNDS = new RegExp(`,? \\b${SOUND}(?!\\p{L})[,…]*\\s+(?!${NO}\\b)`, 'giu');
const PHRASES = /, (?:like|you know|i mean|say|let['’]s say|well|yeah|oh),\s+/giu;

const DAY = `(?:(?:next |this )?${WEEKDAY}|${TOMORROW}|today|tonight|the \\p{L}+th|(?:the )?\\d{1,2}(?:st|nd|rd|th))(?: (?:morning|afternoon|evening))?`;
const PREPOSITION = '(?:(?:on|at|to|by|for|until) )?';
/** "…, um, no, sorry, make it …" */
const BACK = `[,.…–-]* (?:${SOUND}[,…]*\\s+)*(?:(?:${NO}|make (?:it|that)|let['’]s say|better)[,.…]*\\s+)+`;
/** The same between pauses, as between any two words. */
const PLAINLY_BACK = `[,.…–-]+ (?:${SOUND}[,…]*\\s+)*(?:${NO}[,.…]+\\s+(?:${SOUND}[,…]*\\s+)*)+(?:${NO} )?`;
const WORD = "[\\p{L}\\p{N}'’:]+";

/** How what isn't a single word begins. */
const CLAUSE = "(?:i|we|you|he|she|it|they|that|this|there|one|not|don['’]t|do|leave|keep|forget|just|really|wait|sorry)";

/** Of two times, or of two words, the latter holds. */
const CORRECTED: readonly (readonly [pattern: RegExp, kept: string])[] = [
  // "In half an hour, no, in an hour": who corrects a part begins it again.
  [new RegExp(`(?<![\\p{L}\\p{N}'’])(?<again>\\p{L}+)(?: ${WORD}){1,6}${PLAINLY_BACK}(?=\\k<again>(?!\\p{L}))`, 'giu'), ''],
  // "Three bottles, no, four bottles"
  [new RegExp(`(?<!\\p{L})${WORD} (?<thing>\\p{L}{3,})${PLAINLY_BACK}(?=${WORD} \\k<thing>(?!\\p{L}))`, 'giu'), ''],
  // "Add bread, no, rolls"; but "…, no, it isn't done" takes back all of it.
  [new RegExp(`(?<=\\p{L} )\\p{L}+, no, (?=\\p{L})(?!${CLAUSE}\\b)`, 'giu'), ''],
  [new RegExp(`\\b${DAY}(?<clock> (?:at )?${CLOCK})?${BACK}${PREPOSITION}(?<day>${DAY})(?!\\p{L})`, 'giu'), '$<day>$<clock>'],
  [new RegExp(`(?<![\\p{L}\\p{N}])${CLOCK}${BACK}${PREPOSITION}(?<clock>${CLOCK})(?![\\p{L}\\p{N}])`, 'giu'), '$<clock>'],
  [
    new RegExp(
      `(?<=\\p{L} )(?!(?:can|could|must|to|will|should|say|said|be|so|am)\\b)\\p{L}+,? (?:${SOUND},? )*(?:no,? )?(?:(?:sorry|wait|i mean|rather), )+(?=\\p{L})`,
      'giu',
    ),
    '',
  ],
  [new RegExp(`(?<day>${DAY}) (?:instead of|rather than) ${PREPOSITION}${DAY}(?!\\p{L})`, 'giu'), '$<day>'],
  // "Friday, Friday at two"
  [/(?<![\p{L}\p{N}])(?<word>\p{L}{3,}), \k<word>(?![\p{L}\p{N}])/giu, '$<word>'],
  [new RegExp(`\\bnot ${PREPOSITION}${DAY},? but ${PREPOSITION}(?<day>${DAY})`, 'giu'), '$<day>'],
  [new RegExp(`(?<day>${DAY}),? (?:and )?not ${PREPOSITION}${DAY}`, 'giu'), '$<day>'],
  [new RegExp(`(?<clock>${CLOCK}), (?:and )?not ${PREPOSITION}${CLOCK}(?!\\p{L})`, 'giu'), '$<clock>'],
  [new RegExp(`\\bnot ${PREPOSITION}${DAY},? (?:but )?(?=${PREPOSITION}${DAY})`, 'giu'), ''],
];

/** "At 3 today, no wait, that's when I'm out, so at 4", "at 6:15 switch on the oven, actually make it 6": the latter clock holds. */
const LATER_CLOCK = new RegExp(
  `(?<=\\b(?:at|by|around) )(?<!\\b(?:not|can['’]?t|cannot) .*)${CLOCK}(?![\\p{L}\\p{N}])(?<between>[^.!?]*?)[,.…!–-]*\\s+(?:no,? wait|wait,? no|oh no|(?:no,? |or )?actually,? (?:make (?:it|that)|let['’]s say|better)|no,? make (?:it|that)|scratch that)(?![\\p{L}])(?:(?<=(?:make (?:it|that)|say|better))|[^.!?]*?(?=\\bat ))\\s*(?:at )?(?<clock>${CLOCK})(?![\\p{L}\\p{N}])`,
  'iu',
);

const MOMENT = `(?:${DAY}(?: (?:at )?${CLOCK})?|${CLOCK}(?: (?:on )?${DAY})?)`;
const SAY = "(?:(?:let['’]s )?say|maybe|perhaps)";
/** "Rubbish tonight at 8 not 7", "the invoice on Monday instead of Friday": who names the old time, too, moves something. */
const REPLACED: readonly (readonly [pattern: RegExp, kept: string])[] = [
  // "Call Anna, not half eleven make it one", "I can't ring them on Monday make it Tuesday"
  [
    new RegExp(`(?:,? \\bnot|(?<=\\b(?:can['’]?t|cannot|won['’]t|not)\\b[^,.]*)) ${PREPOSITION}${MOMENT},? (?=make (?:it|that)\\b)`, 'giu'),
    ' ',
  ],
  // "No, the pick-up is at half past four": what is put right was there before.
  [
    new RegExp(
      `^no,? (?:sorry,? )?(?<thing>(?:the|my|our) [^,.]+?) (?:is|are|starts?|begins?) (?<time>${PREPOSITION}${MOMENT})[\\s.!]*$`,
      'iu',
    ),
    '$<thing> $<time> instead',
  ],
  // "Friday, say ten o'clock"
  [
    new RegExp(
      `(?:(?<=${DAY}),? ${SAY} (?:at )?(?=${CLOCK}(?![\\p{L}\\p{N}]))|, ${SAY} (?=${SURE_CLOCK}(?! (?:for|with) ))|, so (?:about )?(?=${CLOCK}[\\s.!]*$))`,
      'iu',
    ),
    ' at ',
  ],
  [new RegExp(`,? (?:so )?${SAY} (?=(?:at|on|by|around) |the \\d)`, 'gi'), ' '],
  [
    new RegExp(
      `(?<=(?<![\\p{L}\\p{N}])${MOMENT}(?![\\p{L}\\p{N}]).*?),? (?:(?:and )?not|instead of|rather than) ${PREPOSITION}${MOMENT}(?=(?: please)?(?:[\\s.!]*$|,))`,
      'iu',
    ),
    ' instead',
  ],
  // "Not today, do the cat food tomorrow"
  [
    new RegExp(`^not ${PREPOSITION}${MOMENT}, (?:but )?(?<order>(?!${PREPOSITION}${MOMENT})\\p{L}+ .*${MOMENT})[\\s.!]*$`, 'iu'),
    '$<order> instead',
  ],
  [new RegExp(`\\bnot ${PREPOSITION}${MOMENT},? (?:but )?(?<time>${PREPOSITION}${MOMENT})(?![\\p{L}\\p{N}])`, 'iu'), '$<time> instead'],
];

/** Few sentences hold such a word, and the patterns take their time. */
const HINT = /^no\b|\b(?:not|instead|rather|say|so|maybe|perhaps|can['’]?t|won['’]t|cannot)\b/i;

export const asReplaced = (text: string): string =>
  HINT.test(text) ? REPLACED.reduce((replaced, [pattern, kept]) => replaced.replace(pattern, kept), text) : text;

/** Who says "6:15" and then "6" still means the same half of the day. */
function withLaterClock(said: string, ...groups: unknown[]): string {
  const { between = '', clock = '' } = groups.at(-1) as Record<string, string>;
  return `${clock}${/^\d+$/.test(clock) && /^\d+[:.]\d\d/.test(said) ? ':00' : ''}${between}`;
}

export const asCorrected = (text: string): string =>
  CORRECTED.reduce((corrected, [pattern, kept]) => corrected.replace(pattern, kept), text.replace(SOUNDS, ' '))
    .replace(LATER_CLOCK, withLaterClock)
    .replace(PHRASES, ' ')
    .replace(/ {2,}/g, ' ')
    .trim();
