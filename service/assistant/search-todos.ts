import type { Todo } from '../../common/server/api/tasks.ts';
import { withRelated } from '../language/language.ts';
import { describeDay, describeMoment } from '../language/wall-clock.ts';
import { readPeriod } from '../language/when.ts';
import type { Inquiry, Search, Sources } from './abilities.ts';
import { TODOS_LINK } from './links.ts';

const LIMIT = 30;

/** "When do I have to call Maria?", "Did I ever pay the bill?", "What does Anna have to do?" */
const ASKS_FOR_TASKS =
  /\b(?:does|did|must|should|will|has) \p{L}+ (?:still )?(?:have to|need to|got to|promise)\b|\b(?:do|did|must|should|have|had|can) i (?:(?:still|ever|already|really|also|want|have|need|got) )*(?!(?:say|tell|write|put|leave|park|told|written)\b)\p{L}/iu;

/** "What do I have on Friday?" */
function dueThen({ account, text, now, timeZone }: Inquiry, { todos }: Sources): Todo[] {
  const period = readPeriod(text, now, timeZone);
  if (!period) return [];
  const isThen = ({ deadline_at }: Todo) => deadline_at !== null && deadline_at >= period.from && deadline_at < period.to;
  return todos.open(account).filter(isThen);
}

export const searchTodos: Search = {
  name: 'search_todos',
  place: 'your to-dos',
  find: (inquiry, sources) => {
    const { account, text, words, now, timeZone, limit = LIMIT, isQuick, since } = inquiry;
    const dueOnDay = dueThen(inquiry, sources);
    const found = [...sources.todos.search(account, withRelated(words), limit, since), ...dueOnDay];
    const unique = [...new Map(found.map((todo) => [todo.id_str, todo])).values()];
    const wanted = isQuick ? unique.filter(({ completed }) => !completed) : unique;
    return wanted.map(({ id_str, content, completed, deadline_at, created_at }) => {
      const due = deadline_at === null ? '' : `, due ${describeMoment(deadline_at, now, timeZone)}`;
      const state = completed ? 'which is done' : `added on ${describeDay(created_at, now, timeZone)}${due}`;
      return {
        text: content,
        subject: deadline_at === null ? '' : describeMoment(deadline_at, now, timeZone),
        source: `One of your ${TODOS_LINK}, ${state}.`,
        createdAt: created_at,
        record: `todo/${id_str}`,
        todo: { id_str },
        // Who asks for a day wants to know what is due then, and who asks what they have to do what they wrote down for it.
        isTold: ASKS_FOR_TASKS.test(text) || dueOnDay.some((todo) => todo.id_str === id_str),
      };
    });
  },
};
