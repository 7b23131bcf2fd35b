import { describeClock, describeDay } from '../../language/wall-clock.ts';
import type { Order } from '../abilities.ts';

const ASKED =
  /^what(?:['’]s| is)? (?:(?:the )?(?:time|date|day)(?: (?:is it|today|now|right now|is today|of the week|today['’]s date))*|today['’]s date)$|^(?:do you know )?(?:what|which) (?:time|day|date) (?:is it|it is|do we have|have we got)\b.{0,20}$|^how late is it$|^wie spät ist es$/i;

/** "What time is it?" */
export const tellTime: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async ({ now, timeZone }, _, reply) => {
    await reply.write(`It’s ${describeClock(now, timeZone)} on ${describeDay(now, now, timeZone)}.`);
    return true;
  },
};
