import { escapePattern } from '../../common/escape-pattern.ts';
import { formatterIn } from '../../common/wall-clock.ts';
import { readWhen } from '../language/when.ts';

/** Reads on which day somebody was born, as people tell it in passing: "Silke turns 50 on Tuesday". */

const FROM = '(?: from (?:the |my )?\\p{L}+)?';
const IS_BIRTHDAY = "['’]?s (?:\\d{2}(?:st|nd|rd|th) )?(?:birthday|bday)(?:['’]s| is)?";
const TURNS = `${FROM}(?: turns| is turning| will be|['’]ll be| is|['’]?s) \\d{1,3}`;

/** "Birthday: February 17", by what was said on a day */
export function birthdayToldIn(names: readonly string[], sentences: readonly string[], saidAt: number): string | undefined {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  for (const name of names) {
    const told = new RegExp(`(?<!\\p{L})${escapePattern(name)}(?:${IS_BIRTHDAY}|${TURNS}),? (?<day>[^,;.!?]+)`, 'iu');
    for (const sentence of sentences) {
      const found = told.exec(sentence);
      const day = found?.groups?.day ?? '';
      const isTold = found !== null && !/^(?:how|is|was|what|when|which)(?!\p{L})/iu.test(sentence);
      const when = isTold && /^(?:on|next|this|the|today|tomorrow|\d)/i.test(day) && readWhen(day, saidAt, timeZone);
      if (when && when.hasDay) return `Birthday: ${formatterIn(timeZone, { month: 'long', day: 'numeric' }).format(when.at * 1000)}`;
    }
  }
  return undefined;
}
