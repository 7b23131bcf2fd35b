import { ANY_WEEKDAY } from '../../language/date-words.ts';
import { readMoment, splitTime } from '../../language/moments.ts';
import type { LanguageReader } from '../../language/reader.ts';

/** Takes two things apart that each have a day of their own: "Buy milk tomorrow and bread on Friday". */

const DAY = `(?:today|tomorrow|tonight|${ANY_WEEKDAY})`;
/** The first ends with its time, and the second begins or ends with another day. */
const TWO = new RegExp(
  `^(?<lead>.*?\\b(?:remind me(?: to)?|(?:have|need) to) |)(?<one>.+ ${DAY}(?: (?:at|by) \\S+(?: ?[ap]m)?)?),? and (?:then )?(?:(?<day>on ${DAY}) (?:to )?)?(?<other>.+)$`,
  'iu',
);
/** "… and ask whether he comes on Friday": that day belongs to something else. */
const WITHIN = /\b(?:that|whether|if|when|who|which|what|where|from|about|for|of|until|till|before|after|remind)\b/i;

/** The two orders, each with all that it needs, or nothing where there is but one. */
export async function splitOrders(text: string, reader: Pick<LanguageReader, 'read'>): Promise<readonly [string, string] | undefined> {
  const { lead = '', one = '', day, other = '' } = TWO.exec(text)?.groups ?? {};
  const second = day ? `${other} ${day}` : other;
  const [first, last] = [one, second].map((order) => splitTime(order)?.rest ?? '');
  if (!first || !last || WITHIN.test(other) || !readMoment(second, 0, 'UTC')?.hasDay) return undefined;
  // "… and bread on Friday" is to be bought, too.
  const [alone = [], ordered = []] = await reader.read([last, `I have to ${last}`]);
  const isDeed = (last.includes(' ') ? ordered[3] : alone[0])?.kind === 'VERB';
  const verb = isDeed ? '' : `${first.split(' ', 1)[0]} `;
  return [lead + one, lead + verb + second];
}
