import { withoutLead } from '../../language/clauses.ts';
import { begins } from '../../language/phrases.ts';
import { plain } from '../../language/write-markdown.ts';
import { routineCard } from '../../routines/routine-card.ts';
import { type Template, templatesByName } from '../../routines/templates.ts';
import type { Order } from '../abilities.ts';
import { withStep } from '../show-step.ts';
import { describeRoutine, describeTimes } from './ask-routine.ts';
import { readSwitch, withoutPointing } from './read-switch.ts';

const LONGEST_ORDER = 200;
/** Said of a routine that there is already. */
const AGAIN = begins('resume, unpause, continue');

function readTemplate(text: string): Template | undefined {
  // "Set up" is said of a new one, as "turn on" is.
  const order = text.length > LONGEST_ORDER ? '' : withoutLead(text.trim()).replace(/^set up\b/i, 'turn on');
  const { isOn, named } = readSwitch(order) ?? {};
  if (!isOn || !named || AGAIN.test(order)) return undefined;
  return [...templatesByName].find(([name]) => withoutPointing(name) === named)?.[1];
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
