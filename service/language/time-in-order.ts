import { isOnlyTime } from './moments.ts';

/** Puts the time of a reminder where orders have theirs: "They come on the 12th, so two days before that remind me to clean". */

const ORDER = /[\s,]+(?=(?:please )?remind me (?:to|of|about|that)(?!\p{L}))/iu;
const BORDER = /(?:[,;:.!?–-]\s*|\s)(?:(?:so|and|but|then|please|from now on)[\s,]+)+|[,;:.!?]\s+/giu;
/** "The Friday before that", "that evening": what was told says which one. */
const POINTERS: readonly (readonly [pointer: RegExp, day: string])[] = [
  [/(?<=\b(?:before|after))(?: (?:that|it|then))?(?=,| at\b|$)/i, ' friday'],
  [/ (?:earlier|sooner)$/i, ' before friday'],
  [/^(?:on )?that (?=day|morning|afternoon|evening|night)/i, 'in the '],
  [/^in the day/i, 'on friday'],
];
const saysOnlyWhen = (text: string) => isOnlyTime(POINTERS.reduce((time, [pointer, day]) => time.replace(pointer, day), text));

/** "On Thursday I must, at three, sign the papers", "I need to, before the meeting, print them" */
const INSIDE = /(?<=\bi (?:must|should|have to|need to|want to)), (?<aside>(?:at|on|in|by|before|after) [^,.]+), (?<deed>\p{L}[^,.]*)/iu;

export function withTimeInOrder(said: string): string {
  const text = said.replace(INSIDE, ' $<deed> $<aside>');
  const order = ORDER.exec(text);
  if (!order) return text;
  const before = text.slice(0, order.index);
  for (const { 0: border, index } of before.matchAll(BORDER)) {
    const time = before.slice(index + border.length);
    if (index === 0 || !time || !saysOnlyWhen(time)) continue;
    const [please = '', deed = ''] = text.slice(order.index + order[0].length).split(/(?<=remind me)(?= )/i);
    return `${before.slice(0, index)}, ${please} ${time}${deed}`;
  }
  return text;
}
