import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import { deletedBy, deletionCard } from '../../routines/routine-card.ts';
import type { Order } from '../abilities.ts';
import { nameRoutines } from '../answers/list-routines.ts';
import { YES } from './answer-which.ts';
import { meantRoutines } from './which-routine.ts';

/** "Delete the routine Contoso": what is deleted doesn't come back, so a card asks first. */

const goneFor = ({ name, shared }: RoutineEntry): string =>
  `${inQuotes(name)} is gone for good. Its chat and what it has made stay${shared ? ', and so do the links that you have shared' : ''}.`;

export const deleteRoutine: Order = {
  takes: ({ want }) => want === 'remove',
  carryOut: async (request, sources, reply) => {
    const meant = meantRoutines(request, sources);
    if (!meant) return false;
    const [routine, ...others] = meant;
    if (!routine || others.length > 0) {
      const known = routine ? meant : sources.routines.list(request.account).filter(({ status }) => status !== 'draft');
      const question = routine ? 'Which of these shall I delete?' : 'I found no such routine. These are yours:';
      await reply.write(`${question}\n\n${nameRoutines(known)}`);
    } else if (routine.isBuiltin) {
      await reply.write(`${inQuotes(routine.name)} can’t be deleted. If you don’t want it, say “Pause ${plain(routine.name)}”.`);
    } else if (routine.status === 'draft') {
      sources.routines.setStatus(request.account, routine.id, 'closed');
      await reply.write(`All right, I won’t turn ${inQuotes(routine.name)} on.`);
    } else {
      await reply.add(deletionCard(`delete-${request.question.message.id}`, routine.id));
      await reply.write(`Press “Delete” in the card, and ${goneFor(routine)}`);
    }
    return true;
  },
};

/** "Yes", after the card has asked. */
export const agreeToDelete: Order = {
  takes: (_, text) => YES.test(text),
  carryOut: async ({ question, account }, { chats, routines }, reply) => {
    const [asked] = chats.messages.recent(question.chat, 1, Number(question.message.id));
    const id = asked?.role === 'assistant' ? asked.cardsJson.map(deletedBy).find(Boolean) : undefined;
    const gone = id === undefined ? undefined : routines.setStatus(account, id, 'closed');
    if (!gone) return false;
    await reply.write(goneFor(gone));
    return true;
  },
};
