import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { wordsOf } from '../../language/language.ts';
import { isOneOf } from '../../language/phrases.ts';
import type { Order } from '../abilities.ts';
import { routineLink } from '../links.ts';
import { describeTimes } from '../orders/ask-routine.ts';
import { ASKING } from './asking-words.ts';

/** "Which routines do I have?" */

/** "What are routines?" asks for none of them. */
const ASKED = /(?<!\b(?:are|is|can|do) )\broutines\b/i;
/** Anything else asks for something about them. */
const isGeneral = isOneOf(ASKING, 'routine own active running run work working paused enabled turn set made create time');

/** Each with its times, as a list. */
export const nameRoutines = (routines: readonly RoutineEntry[]): string =>
  routines.map((routine) => `- ${routineLink(routine)} ${routine.status === 'paused' ? 'is paused' : describeTimes(routine)}`).join('\n');

export const listRoutines: Order = {
  takes: ({ want, sentence }) =>
    (want === 'find' || want === 'list' || want === 'open') && ASKED.test(sentence) && wordsOf(sentence).every(isGeneral),
  carryOut: async ({ account }, { routines }, reply) => {
    const own = routines.list(account).filter(({ status }) => status !== 'draft');
    await reply.write(`You have ${own.length === 1 ? 'one routine' : `${own.length} routines`}:\n\n${nameRoutines(own)}`);
    return true;
  },
};
