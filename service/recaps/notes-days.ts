import { WEEKDAYS } from '../language/date-words.ts';
import { dayOf, toWall } from '../language/wall-clock.ts';
import { capitalized } from '../language/wording.ts';
import type { Session } from '../listening/sessions.ts';
import type { Notes } from './notes.ts';

/** Whoever was away reads notes a day later, when "tomorrow" is another day. "Today" is that of the talk, which stands above them. */

/** Before a day, some words need no "on". */
const TOMORROW = /\b(?:(by|until|till|from|for|before|after|since|on|starting|than|not) )?tomorrow(['’]s)?(?!\p{L})/giu;

/** "On Friday" for "tomorrow", as seen from the moment when it was said. */
export function withDays(text: string, saidAt: number, timeZone: string): string {
  const day = capitalized(WEEKDAYS[dayOf(toWall(saidAt, timeZone), 1).getUTCDay()] ?? '');
  // "Tomorrow, Friday the 15th"
  if (text.includes(day)) return text;
  return text.replace(TOMORROW, (whole, lead = '', whose = '') => {
    const before = lead || (whose ? '' : whole.startsWith('T') ? 'On' : 'on');
    return `${before} ${day}${whose}`.trim();
  });
}

/** The notes of a session as they are read later. */
export function withDaysOf({ started_at, time_zone }: Pick<Session, 'started_at' | 'time_zone'>, notes: Notes): Notes {
  const tell = (text: string, startMs: number) => withDays(text, started_at + startMs / 1000, time_zone);
  return {
    ...notes,
    summary: tell(notes.summary, 0),
    lines: notes.lines.map((line) => ({ ...line, text: tell(line.text, line.startMs) })),
  };
}
