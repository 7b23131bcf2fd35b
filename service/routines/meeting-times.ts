import { ANY_WEEKDAY, MONTH } from '../language/date-words.ts';
import { COUNT } from '../language/moments.ts';
import { COUNTS } from '../language/when.ts';
import type { When } from './plan.ts';
import type { Groups, Piece } from './read-times.ts';

/** Reads beside which meetings a routine is to run: "ten minutes before each call with Anna", "after every back class". */

/** Whatever stands in a calendar. */
const ANY_MEETING = '(?:meetings?|calls?|sessions?|appointments?|conversations?|recordings?)';
export const KIND =
  '(?:class(?:es)?|lessons?|practices?|interviews?|workshops?|trainings?|visits?|rehearsals?|consultations?|seminars?|lectures?|tutorials?|reviews?|stand-?ups?|syncs?|check-?ins?|one-on-ones?|1:1s?)';
const TITLE = '(?:(?:dr|mrs?|ms|prof)\\.? )';
const EACH = '(?:(?:each|every|all|any|an?)(?: single)?(?: of)? )';
export const ENDS = '(?:ends?|is over|is done|has ended|finishes|stops)';
/** What an order can begin with, and so ends the words for a meeting. */
const ORDER =
  '(?:please|remind|list|tell|show|send|give|sum|summari[sz]e|let|write|nudge|ping|prepare|brief|get|pull|put|i|can|could|what|who|the)';
const WORD = `(?!${ORDER}\\b)[^\\s\u0001\\d,.;:!?“”"()*_[\\]<>\`]+`;
/** "Anyone from outside the team" can be in any meeting. */
const ANYBODY = `(?:any(?:one|body)|some(?:one|body)|every(?:one|body)|people|others)(?: (?:from|outside|who|in|at)(?: (?:the )?(?:${WORD}|\\([^()]*\\))){0,6})?`;
const IS_ANYBODY = new RegExp(`^${ANYBODY}$`, 'iu');
/** "The health insurer": more than a word only where the phrase ends. */
const WHOM = `(?:${ANYBODY}|(?:(?:the|my|our|an?) )?${TITLE}?${WORD}(?:(?: (?:and )?${WORD}){1,3}(?=\\W*$|[,:;.!?]))?)`;
/** "Write the minutes after each meeting" names no time. */
const LEAD = `(?:(?:(?!the (?:minute|hour|day)s\\b)(?<count>${COUNT}) (?<unit>minutes?|hours?|days?)|(?<soon>right|just|shortly)) )?`;
const BEFORE = '(?:before|ahead of|prior to)';

const LITTLE_WORDS = new RegExp(`^(?:(?:the|my|our|an?) )?${TITLE}?`, 'i');
/** "My lectures" */
const PLURAL = new RegExp(`(?<=\\b${KIND.replaceAll('s?', '').replace('(?:es)?', '')})(?:es|s)$`, 'i');

/** Whether the words name what stands in a calendar, and not only its subject: "back class". */
export const namesMeeting = (about: string): boolean => new RegExp(`\\b${KIND}(?: with .+)?$`, 'i').test(about);

/** Nobody can tell such meetings from others. */
const UNTOLD = new RegExp(
  `\\d|\\b(?:${ANY_WEEKDAY}s?|${MONTH})\\b|^(?:(?:long|short|big|small|important|online|video|phone|other|next|last|first|new|more|work) ?)+$`,
  'i',
);
/** Where the words for something end. */
const AFTER = `\\W*$|[,;:.!?]| ${ORDER}\\b`;
/** They come again without standing in a calendar. */
const NO_EVENT =
  /\b(?:time|hour|minute|day|night|week|month|year|season|summer|winter|spring|autumn|morning|noon|afternoon|evening|weekend|meal|breakfast|lunch|dinner|supper|tea|coffee|snack|drink|bed|sleep|work|use|meeting|call|session|appointment|conversation|with|about|for|of|on)s?$/i;
const SOON_MINUTES = 5;

function leadOf({ count = '', unit = '', soon }: Groups): number | undefined {
  if (soon) return SOON_MINUTES;
  if (!count) return undefined;
  const many = COUNTS[count.toLowerCase()] ?? (Number(count) || 1);
  return Math.round(many * (/^h/i.test(unit) ? 60 : /^d/i.test(unit) ? 24 * 60 : 1));
}

function toPiece(groups: Groups, _text = ''): Piece | undefined {
  const { side = '', kind = '', whom = '' } = groups;
  const [ofKind = '', withWhom = ''] = [kind, whom].map((words) =>
    words.trim().replace(IS_ANYBODY, '').replace(LITTLE_WORDS, '').replace(PLURAL, ''),
  );
  const about = [ofKind, withWhom].filter(Boolean).join(namesMeeting(ofKind) ? ' with ' : ' ');
  if (about && UNTOLD.test(about)) return undefined;
  const lead = leadOf(groups);
  const isAfter = !new RegExp(`^${BEFORE}`, 'i').test(side);
  if (isAfter && lead) return undefined;
  const plain: When = isAfter ? 'after-meetings' : 'before-meetings';
  const isUsual = lead === undefined || lead === 60;
  if (!about && isUsual) return { event: plain };
  return { event: { side: isAfter ? 'after' : 'before', ...(about && { about }), ...(!isUsual && { lead }) } };
}

const SIDE = `${LEAD}(?<side>${BEFORE}|after|following)`;
/** "Whenever a committee meeting ends" */
const WHEN = '(?<side>when(?:ever)?|once|as soon as|every time|each time)';
const WITH = `(?: (?:with|about|on|for) (?<whom>${WHOM}))`;

export const MEETING_TIMES: readonly (readonly [pattern: string, read: (groups: Groups, text: string) => Piece | undefined])[] = [
  // "After each team meeting", "before every call with Anna"
  [
    `${SIDE} (?:${EACH}(?:my |our |the )?|(?:my|our) )(?<kind>(?:${WORD} ){0,3}?)${ANY_MEETING}(?:${WITH}| ${ENDS}|(?! (?:with|about|on|in|at|for|of)\\b))`,
    toPiece,
  ],
  [`${SIDE} (?:${EACH}(?:my |our |the )?|(?:my|our) )(?<kind>(?:${WORD} ){0,3}?${KIND})${WITH}?(?! (?:in|at|of)\\b)`, toPiece],
  [
    `${WHEN} (?:${EACH}|my |our |the )?(?<kind>(?:${WORD} ){0,3}?)(?:${ANY_MEETING}|(?<title>${KIND}))${WITH}? ${ENDS}`,
    ({ title = '', kind = '', ...groups }, text) => toPiece({ ...groups, kind: `${kind}${title}` }, text),
  ],
  // "Every time I finish a call with Anna", "when I'm done with a client meeting"
  [
    `(?<side>every time|each time|when(?:ever)?|after|once|as soon as) i(?:['’]m| am| have|['’]ve)? (?:finish(?:ed)?|ended|leave|left|come out of|get out of|hang up|(?:done|finished|through) with)(?: (?:an?|any|each|every|my))? (?<kind>(?:${WORD} ){0,3}?)(?:${ANY_MEETING}|(?<title>${KIND}))${WITH}?`,
    ({ title = '', kind = '', ...groups }, text) => toPiece({ ...groups, kind: `${kind}${title}` }, text),
  ],
  // "After meetings", but not "after the meeting"
  [`${SIDE} ${ANY_MEETING.replaceAll('?', '')}(?:${WITH}| ${ENDS})?(?! (?:with|about|on|in|at|for|of)\\b)`, toPiece],
  // "In my board meetings, keep track of what I promise"
  [`(?<=^\\W*)(?<side>in|during) ${EACH}?(?:my |our )?(?<kind>(?:${WORD} ){1,3}?)${ANY_MEETING}(?=,)`, toPiece],
  // "Before anything with the insurer"
  [`${SIDE} (?:anything|everything)${WITH}`, toPiece],
  // "Before I see a patient"
  [
    `${SIDE} i(?:['’]m| am|['’]ve| have)? (?:see|seen|seeing|saw|meet|met|meeting|talk(?:ed|ing)? (?:to|with)|sp(?:eak|oke|eaking) (?:to|with)|teach|taught|interview|coach|treat) (?:${EACH}|my |our |with )?(?<whom>${WHOM})`,
    toPiece,
  ],
  // "Each time I've met the landlord"
  [
    `(?<side>every time|each time|when(?:ever)?|once|as soon as) i(?:['’]ve| have) (?:seen|met|talked (?:to|with)|spoken (?:to|with)|taught|interviewed|coached|treated) (?:${EACH}|my |our |with )?(?<whom>${WHOM})`,
    toPiece,
  ],
  // "Ahead of every wedding shoot", "after my shifts"
  [
    `${SIDE} (?:each|every|(?:my|our)(?= \\p{L}+s(?:${AFTER}))) (?<kind>(?:${WORD} ){0,2}?${WORD})(?=${AFTER})`,
    (groups) => {
      const piece = NO_EVENT.test(groups.kind ?? '') ? undefined : toPiece(groups);
      const { event } = piece ?? {};
      return typeof event === 'object' ? { event: { ...event, isTitle: true } } : piece;
    },
  ],
];

/** "Ten minutes ahead is plenty" says how long before, beside one of these. */
export const LEAD_TIMES: typeof MEETING_TIMES = [
  [
    `(?<count>${COUNT}) (?<unit>minutes?|hours?|days?) (?:ahead|before(?:hand)?|in advance|earlier)(?: (?:is|are|would be|will be|will|should) (?:\\w+ )?(?:plenty|enough|fine|good|ok|okay|great|perfect|do))?(?=\\W*$|[,;.!?])`,
    (groups) => ({ lead: leadOf(groups) ?? 0 }),
  ],
];
