import { withoutLead } from '../../language/clauses.ts';
import { plain } from '../../language/write-markdown.ts';
import { routineCard } from '../../routines/routine-card.ts';
import { type Template, templatesByName } from '../../routines/templates.ts';
import type { Order } from '../abilities.ts';
import { withStep } from '../show-step.ts';
import { describeRoutine, describeTimes } from './ask-routine.ts';

const ARTICLE = '(?:(?:the|a|my|den|die|das|eine?n?|meine?n?) )?';
const NAME = `${ARTICLE}["“]?(?<name>${[...templatesByName.keys()].join('|')})["”]?(?: routine)?(?: for me)?`;
const TURN_ON = [
  new RegExp(`^(?:turn on|switch on|enable|activate|set up|aktiviere) ${NAME}[\\s.!?]*$`, 'iu'),
  new RegExp(`^(?:turn|switch|schalte?) ${NAME} (?:on|ein|an)[\\s.!?]*$`, 'iu'),
];
const LONGEST_ORDER = 200;

function readTemplate(text: string): Template | undefined {
  if (text.length > LONGEST_ORDER) return undefined;
  const order = withoutLead(text.trim().replace(/\s+/g, ' '));
  const name = TURN_ON.map((pattern) => pattern.exec(order)?.groups?.name).find(Boolean);
  return name === undefined ? undefined : templatesByName.get(name.toLowerCase());
}

/** "Turn on the morning brief" shows what that would do. It begins once the user has pressed the card's button. */
export const turnOnRoutine: Order = {
  takes: (_, text) => readTemplate(text) !== undefined,
  carryOut: async (request, { routines }, reply) => {
    const { question, account, text } = request;
    const template = readTemplate(text);
    if (!template) return false;
    const { id } = await withStep(reply, { name: 'create_routine', title: 'Preparing the routine' }, () => {
      const routine = routines.draft(account, template, `message ${question.message.id}`);
      return (routine.status === 'paused' && routines.setStatus(account, routine.id, 'active')) || routine;
    });
    await reply.add(routineCard(`routine-${question.message.id}`, id));
    const routine = routines.find(account, id);
    if (!routine) return true;
    // The words stay when the button has been pressed.
    const proposal = `Press “Create”, and “${plain(routine.name)}” ${describeTimes(routine)}.`;
    await reply.write(routine.status === 'draft' ? proposal : describeRoutine(routine, request));
    return true;
  },
};
