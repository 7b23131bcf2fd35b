import { escapePattern } from '../../common/escape-pattern.ts';
import { formatterIn } from '../../common/wall-clock.ts';
import { MONTH } from '../language/date-words.ts';
import { readWhen } from '../language/when.ts';

/** Reads on which day somebody was born, as people tell it in passing: "Silke turns 50 on Tuesday". */

const FROM = '(?: from (?:the |my )?\\p{L}+)?';
const IS_BIRTHDAY = "['’]?s (?:\\d{2}(?:st|nd|rd|th) )?(?:birthday|bday)(?:['’]s| is)?";
const TURNS = `${FROM}(?: turns| is turning| will be|['’]ll be| is|['’]?s) (?:1[01]\\d|\\d{1,2})(?!\\d)`;

const ASKED = /^(?:how|is|was|what|when|which)(?!\p{L})/iu;

/** "Birthday: February 17", by what was said on a day */
export function birthdayToldIn(names: readonly string[], sentences: readonly string[], saidAt: number): string | undefined {
  const own = names.map((name) => escapePattern(name)).join('|');
  const told = new RegExp(
    `(?<!\\p{L}|(?:the|an?) )(?:${own})(?:${IS_BIRTHDAY}|${TURNS}),? (?<day>(?:on|next|this|the|today|tomorrow|\\d|${MONTH} \\d)[^,;.!?]*)`,
    'iu',
  );
  for (const sentence of sentences) {
    const day = ASKED.test(sentence) ? undefined : told.exec(sentence)?.groups?.day;
    if (!day) continue;
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    const when = readWhen(day, saidAt, timeZone);
    if (when?.hasDay) return `Birthday: ${formatterIn(timeZone, { month: 'long', day: 'numeric' }).format(when.at * 1000)}`;
  }
  return undefined;
}
