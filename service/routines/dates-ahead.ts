import { anyOf, ORDINALS } from '../language/date-words.ts';
import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { readWhen } from '../language/when.ts';

const DATE = new RegExp(`(?<!\\p{L})the (?:${anyOf(ORDINALS)}|\\d{1,2}(?:st|nd|rd|th))(?!\\p{L}| of)`, 'iu');

/** The moment that somebody names, in seconds. "By the eleventh", said on the eleventh, leaves a month: who means today says so. */
export function readAhead(text: string, saidAt: number, timeZone: string): number | undefined {
  const at = readWhen(text, saidAt, timeZone)?.at;
  if (at === undefined || !DATE.test(text)) return at;
  const wall = toWall(at, timeZone);
  if (dayOf(wall).getTime() !== dayOf(toWall(saidAt, timeZone)).getTime()) return at;
  wall.setUTCMonth(wall.getUTCMonth() + 1);
  return fromWall(wall, timeZone);
}
