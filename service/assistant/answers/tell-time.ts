import { describeClock, describeDay } from '../../language/wall-clock.ts';
import type { Order } from '../abilities.ts';

const ASKED =
  /^(?:do you know )?(?:(?:what|which|how) (?:time|day|date|late)(?: of the week)? (?:is it|it is|is today|do we have)|what(?:['’]?s| is) (?:the|today['’]s) (?:time|date|day)|wie spät ist es)(?: today| (?:right )?now| of the week)*$/i;

/** "What time is it?" */
export const tellTime: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async ({ now, timeZone }, _, reply) => {
    await reply.write(`It’s ${describeClock(now, timeZone)} on ${describeDay(now, now, timeZone)}.`);
    return true;
  },
};
