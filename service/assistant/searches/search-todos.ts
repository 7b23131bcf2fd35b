import type { Todo } from '../../../common/server/api/tasks.ts';
import { withRelated } from '../../language/language.ts';
import { describeDay, describeMoment } from '../../language/wall-clock.ts';
import { readPeriod } from '../../language/when.ts';
import { todosLink } from '../links.ts';
import type { Inquiry, Search, Sources } from './searches.ts';

const LIMIT = 30;

/** "When do I have to call Maria?", "Did I ever pay the bill?", "What does Anna have to do?" */
const ASKS_FOR_TASKS =
  /\b(?:(?:over)?due|deadline|promised|must i|(?:do|does|did|must|should|will|has|is) \p{L}+ (?:(?:still|also|really) )*(?:(?:have|need|got|supposed) to|promise))\b|^(?:(?:and|so|but) )?(?:did|have|had) i\b/iu;
/** "How often do I have to clean it?" asks for a rule, and "Did I write …?" for what was told. */
const ASKS_OTHERWISE = /\b(?:how|where|why|know|say|said|tell|told|write|wrote|written|put|leave|park)\b/i;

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
    const list = todosLink(account, sources, 'To-dos');
    const dueOnDay = dueThen(inquiry, sources);
    const found = [...sources.todos.search(account, withRelated(words), limit, since), ...dueOnDay];
    const unique = [...new Map(found.map((todo) => [todo.id_str, todo])).values()];
    const wanted = isQuick ? unique.filter(({ completed }) => !completed) : unique;
    const isAsked = ASKS_FOR_TASKS.test(text) && !ASKS_OTHERWISE.test(text);
    return wanted.map(({ id_str, content, completed, deadline_at, created_at, stage }) => {
      const due = deadline_at === null ? '' : `due ${describeMoment(deadline_at, now, timeZone)}`;
      const state = completed ? 'this is done' : `still open, ${due || `added on ${describeDay(created_at, now, timeZone)}`}`;
      return {
        text: content,
        subject: due,
        source: stage === 'formal' ? `${list} ${state}` : 'Suggested after a meeting, and not on your to-dos so far',
        createdAt: created_at,
        record: `todo/${id_str}`,
        todo: { id_str },
        isAsked,
        isDue: dueOnDay.some((todo) => todo.id_str === id_str),
      };
    });
  },
};
