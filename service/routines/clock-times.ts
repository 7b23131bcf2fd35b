import { readClock } from '../language/clock-words.ts';

/** What a time of the day can mean, in minutes after midnight. */

export const HOUR = 60;
export const DAY = 24 * HOUR;
export const DAYTIME = '(?:morning|noon|midday|afternoon|evening|night)';

/** "At three" is in the afternoon, "at eight" in the morning. Between them, nobody can tell. */
const FIRST_UNSURE = 6;
export const FIRST_MORNING = 7;

/** "Half nine" is half past nine to some, and half past eight to others. */
const HALF = /^(?:at )?half (?!past\b|after\b)/i;

/** In minutes after midnight, all that a time can mean. */
export function timesOf(text: string, partOfDay = '', firstMorning = FIRST_MORNING): number[] {
  if (HALF.test(text)) {
    const later = timesOf(text.replace(HALF, 'half past '), partOfDay, firstMorning).at(-1) ?? 0;
    return [later - HOUR, later];
  }
  const clock = readClock(text);
  if (!clock) return [];
  const { minutes, isVague } = clock;
  const [morning, evening] = [minutes % DAY, minutes + DAY / 2];
  const part = /(?:morning|afternoon|evening|night)$/i.exec(text)?.[0] ?? partOfDay;
  if (!isVague) return [morning];
  if (minutes >= DAY / 2) return [/night/i.test(part) ? minutes - DAY / 2 : minutes];
  if (/morning/i.test(part)) return [morning];
  if (/afternoon|evening/i.test(part) || (/night/i.test(part) && minutes >= FIRST_UNSURE * HOUR)) return [evening];
  if (part || morning >= firstMorning * HOUR) return [morning];
  return morning >= FIRST_UNSURE * HOUR ? [morning, evening] : [evening];
}

/** "At 8, 1 and 7" goes on through the day: the last one is in the evening. */
export function inTheirOrder(times: readonly (readonly number[])[], clocks: readonly string[]): readonly (readonly number[])[] {
  let last = -1;
  const ordered = times.map((each, at) => {
    const clock = clocks[at] ?? '';
    const isOpen = readClock(clock)?.isVague && !new RegExp(`${DAYTIME}$`, 'i').test(clock);
    const halves = isOpen ? [...each, ...each.map((time) => (time + DAY / 2) % DAY)] : each;
    const next = halves.filter((time) => time > last);
    last = next.length > 0 ? Math.min(...next) : DAY;
    return [last];
  });
  return last < DAY ? ordered : times;
}
