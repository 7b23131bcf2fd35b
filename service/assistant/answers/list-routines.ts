import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { wordsOf } from '../../language/language.ts';
import type { Order } from '../abilities.ts';
import { routineLink } from '../links.ts';
import { describeTimes } from '../orders/ask-routine.ts';

/** "Which routines do I have?" */

const ASKED = /\b(?:my|any|all|which|what|many|list|show|see|the) (?:me )?(?!are |is |can |do )(?:\w+ )?routines\b/i;
/** Anything else asks for something about them. */
const OWN_WORDS =
  /^(?:routines?|list|show|see|have|got|own|active|on|off|running|runs?|works?|working|paused|enabled|turned|set|made|created|times?|next|now)$/i;

/** Each with its times, as a list. */
export const nameRoutines = (routines: readonly RoutineEntry[]): string =>
  routines.map((routine) => `- ${routineLink(routine)} ${routine.status === 'paused' ? 'is paused' : describeTimes(routine)}`).join('\n');

export const listRoutines: Order = {
  takes: ({ want, sentence }) =>
    (want === 'find' || want === 'list' || want === 'open') &&
    ASKED.test(sentence) &&
    wordsOf(sentence).every((word) => OWN_WORDS.test(word)),
  carryOut: async ({ account }, { routines }, reply) => {
    const own = routines.list(account).filter(({ status }) => status !== 'draft');
    await reply.write(`You have ${own.length === 1 ? 'one routine' : `${own.length} routines`}:\n\n${nameRoutines(own)}`);
    return true;
  },
};
