import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import type { Reply } from '../../chat/reply.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import { deletedBy, deletionCard } from '../../routines/routine-card.ts';
import type { Order } from '../abilities.ts';
import { nameRoutines } from '../answers/list-routines.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { YES } from './answer-which.ts';
import { meantRoutines } from './which-routine.ts';

/** "Delete the routine Contoso": what is deleted doesn't come back, so a card asks first. */

const goneFor = ({ name, shared }: RoutineEntry): string =>
  `${inQuotes(name)} is gone for good. Its chat and what it has made stay${shared ? ', and so do the links that you have shared' : ''}.`;

const isKept = ({ name }: RoutineEntry): string => `${inQuotes(name)} can’t be deleted. If you don’t want it, say “Pause ${plain(name)}”.`;

/** Asks on a card for each, and says what becomes of it. */
async function askToDelete(routines: readonly RoutineEntry[], { account, question }: Request, sources: Sources, reply: Reply) {
  const answers: string[] = [];
  for (const [at, routine] of routines.entries()) {
    if (routine.status === 'draft') {
      sources.routines.setStatus(account, routine.id, 'closed');
      answers.push(`All right, I won’t turn ${inQuotes(routine.name)} on.`);
    } else {
      await reply.add(deletionCard(`delete-${question.message.id}${at > 0 ? `-${at}` : ''}`, routine.id));
      answers.push(`Press “Delete” in ${routines.length > 1 ? 'its' : 'the'} card, and ${goneFor(routine)}`);
    }
  }
  return answers;
}

export const deleteRoutine: Order = {
  takes: ({ want }) => want === 'remove',
  carryOut: async (request, sources, reply) => {
    const meant = meantRoutines(request, sources);
    if (!meant) return false;
    const { routines, isEach } = meant;
    const own = routines.filter(({ isBuiltin }) => !isBuiltin);
    if (routines.length === 0 || (own.length > 1 && !isEach)) {
      const known = own.length > 0 ? own : sources.routines.list(request.account).filter(({ status }) => status !== 'draft');
      const question = own.length > 0 ? 'Which of these shall I delete?' : 'I found no such routine. These are yours:';
      await reply.write(`${question}\n\n${nameRoutines(known)}`);
      return true;
    }
    const asked = await askToDelete(own, request, sources, reply);
    await reply.write([...asked, ...routines.filter(({ isBuiltin }) => isBuiltin).map(isKept)].join('\n\n'));
    return true;
  },
};

/** "Yes", after cards have asked. */
export const agreeToDelete: Order = {
  takes: (_, text) => YES.test(text),
  carryOut: async ({ question, account }, { chats, routines }, reply) => {
    const [asked] = chats.messages.recent(question.chat, 1, Number(question.message.id));
    const ids = asked?.role === 'assistant' ? asked.cardsJson.flatMap((card) => deletedBy(card) ?? []) : [];
    const gone = ids.flatMap((id) => routines.setStatus(account, id, 'closed') ?? []);
    if (gone.length === 0) return false;
    await reply.write(gone.map(goneFor).join('\n\n'));
    return true;
  },
};
