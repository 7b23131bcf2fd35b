/** What people take back while they speak: "on Thursday, no, sorry, Friday". */

const FILLER = /, (?:like|you know|i mean|say|let['’]s say|well|yeah|oh),\s+|,? \b(?:uh|um(?! (?:\d|halb|viertel))|erm)\b[,…]*\s+/giu;

const DAY =
  '(?:(?:next |this )?(?:mon|tues|wednes|thurs|fri|satur|sun)day|tomorrow|today|tonight|the \\p{L}+th|(?:the )?\\d{1,2}(?:st|nd|rd|th))(?: (?:morning|afternoon|evening))?';
const HOUR = '(?:\\d{1,2}|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|noon)';
const CLOCK = `(?:(?:half past|(?:a )?quarter (?:past|to)) )?${HOUR}(?:[:.]\\d\\d)?(?: ?[ap]\\.?m\\b\\.?| o['’]clock)?`;
const PREPOSITION = '(?:(?:on|at|to|by|for|until) )?';
/** "…, no, sorry, make it …" */
const BACK =
  "[,.…–-]* (?:(?:no|nope|sorry|wait|hang on|hold on|actually|rather|or rather|i mean(?:t)?|make (?:it|that)|let['’]s say|better)[,.…]*\\s+)+";

/** Of two times, or of two words, the latter holds. */
const CORRECTED: readonly (readonly [pattern: RegExp, kept: string])[] = [
  [new RegExp(`\\b${DAY}(?<clock> (?:at )?${CLOCK})?${BACK}${PREPOSITION}(?<day>${DAY})(?!\\p{L})`, 'giu'), '$<day>$<clock>'],
  [new RegExp(`(?<![\\p{L}\\p{N}])${CLOCK}${BACK}${PREPOSITION}(?<clock>${CLOCK})(?![\\p{L}\\p{N}])`, 'giu'), '$<clock>'],
  [/(?<=\p{L} )\p{L}+,? (?:no,? )?(?:(?:sorry|wait|i mean|rather), )+(?=\p{L})/giu, ''],
  [new RegExp(`(?<day>${DAY}) instead of ${PREPOSITION}${DAY}(?!\\p{L})`, 'giu'), '$<day>'],
  // "Friday, Friday at two"
  [/(?<![\p{L}\p{N}])(?<word>\p{L}{3,}), \k<word>(?![\p{L}\p{N}])/giu, '$<word>'],
  [new RegExp(`\\bnot ${PREPOSITION}${DAY},? but ${PREPOSITION}(?<day>${DAY})`, 'giu'), '$<day>'],
  [new RegExp(`(?<day>${DAY}),? (?:and )?not ${PREPOSITION}${DAY}`, 'giu'), '$<day>'],
  [new RegExp(`(?<clock>${CLOCK}), (?:and )?not ${PREPOSITION}${CLOCK}(?!\\p{L})`, 'giu'), '$<clock>'],
  [new RegExp(`\\bnot ${PREPOSITION}${DAY},? (?:but )?(?=${PREPOSITION}${DAY})`, 'giu'), ''],
];

export const asCorrected = (text: string): string =>
  CORRECTED.reduce(
    (corrected, [pattern, kept]) => corrected.replace(pattern, kept),
    text.replace(FILLER, ' ').replace(/ {2,}/g, ' ').trim(),
  );
