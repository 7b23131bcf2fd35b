import { isDeepStrictEqual } from 'node:util';
import { RoutineError, UpdateRoutineGoalResponse } from '../../common/services/routine/routine.ts';
import type { ServiceContext } from '../context.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { listed, shorten } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { describeWhen, type RoutinePlan, type When, whenInWords } from './plan.ts';
import { type ChangedPlan, changePlan } from './read-instructions.ts';
import { describeWork, nameOf, type Work } from './read-work.ts';

/** The user gives a routine other instructions. It says in its chat what it makes of them. */

const LONGEST = 8000;
const LONGEST_QUOTE = 200;

const timeInWords = (when: When) => plain(whenInWords(describeWhen(when)));
const workInWords = ({ words, ...plan }: RoutinePlan) =>
  describeWork({ ...plan, ...(words && { words: plain(shorten(words, LONGEST_QUOTE)) }) });
const workOf = ({ jobs, words }: RoutinePlan): Work => ({ jobs, ...(words && { words }) });

function describeChange(old: RoutinePlan, { plan, unclear, choices, isTooEarly }: ChangedPlan): string {
  const isSameTime = isDeepStrictEqual(plan.when, old.when);
  const isSameWork = isDeepStrictEqual(workOf(plan), workOf(old));
  const will = `I’ll ${workInWords(plan)}`;
  if (isTooEarly) return `I can’t do that while you listen, so nothing changes: ${timeInWords(plan.when)}, ${will}.`;
  const reason = choices
    ? `I can’t tell whether you mean ${listed(choices.map(timeInWords), 'or')}`
    : unclear && `I can’t keep to “${plain(unclear)}”`;
  const odd = reason ? `${reason}, so I still run ${timeInWords(plan.when)}. ` : '';
  if (!isSameTime)
    return `I now run ${timeInWords(plan.when)}, and no longer ${timeInWords(old.when)}. ${isSameWork ? 'As before, ' : 'From now on, '}${will}.`;
  if (!isSameWork) return `${odd}From now on, ${will}${odd ? '' : ` ${timeInWords(plan.when)}`}.`;
  return odd ? `${odd}As before, ${will}.` : `This changes neither when I run nor what I do: ${timeInWords(plan.when)}, ${will}.`;
}

/** A name that says what the routine did says what it does now. One that the makers gave it stays. */
function textsFor(old: RoutinePlan, plan: RoutinePlan, { name, tagline, icon }: ReturnType<typeof nameOf>) {
  if (isDeepStrictEqual(workOf(old), workOf(plan))) return { name, tagline, icon };
  const texts = nameOf(plan);
  return name === nameOf(old).name ? texts : { name, icon, tagline: texts.tagline };
}

export function updateGoal(context: ServiceContext, account: number, id: string, text: string): UpdateRoutineGoalResponse {
  const { broker, chats, conversations, routines } = context;
  const goal = text.trim();
  if (goal === '' || goal.length > LONGEST) return UpdateRoutineGoalResponse.create({ error: RoutineError.ROUTINE_ERROR_INVALID_INPUT });
  const show = () => routines.find(account, id, spokenLanguage());
  const [routine, old] = [show(), routines.instructionsOf(account, id)];
  if (!routine || !old || routine.status === 'closed' || routine.isBuiltin) {
    return UpdateRoutineGoalResponse.create({ error: RoutineError.ROUTINE_ERROR_REJECTED });
  }
  const answer = { error: RoutineError.ROUTINE_ERROR_OK, chatId: routine.chatId };
  if (goal === old.goal) return UpdateRoutineGoalResponse.create({ ...answer, routine: { ...routine, goalFull: goal } });
  const change = changePlan(old.plan, old.goal, goal, context.model !== undefined);
  return broker.commit(() => {
    routines.instruct(account, id, { ...textsFor(old.plan, change.plan, routine), goal, plan: change.plan });
    const changed = show();
    // Nobody reads the chat of a routine that isn't on yet.
    const chat = routine.status === 'draft' ? undefined : routines.openChat(account, id);
    if (chat) {
      const rest = routine.status === 'paused' ? ' For now, I’m paused.' : '';
      const message = chats.messages.say(chat, { text: describeChange(old.plan, change) + rest });
      broker.afterCommit(() => conversations.show(chat, message));
    }
    return UpdateRoutineGoalResponse.create({ ...answer, routine: changed && { ...changed, goalFull: goal }, changed: true });
  });
}
