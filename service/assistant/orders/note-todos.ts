import { say } from '../../i18n/texts.ts';
import { countInWords } from '../../language/date-words.ts';
import { plain } from '../../language/write-markdown.ts';
import { todosLink } from '../links.ts';
import { withStep } from '../show-step.ts';
import type { Skill } from '../skills.ts';
import { showTodos } from '../todo-card.ts';
import { LONGEST_ORDER, readTask } from './read-wishes.ts';
import { carryOutWish } from './take-todos.ts';

const MOST_LINES = 100;
/** "- ", "3. " and "[ ] " belong to the list, not to what is to be done. */
const LIST_MARK = /^\s*(?:(?:[-*+•]|\d{1,3}[.)])\s+)?(?:\[[ x]?\]\s+)?/i;

const linesAtOnce = (most: number | null): number => Math.min(most ?? MOST_LINES, MOST_LINES);

/** Makes a to-do of each line, whatever it says. */
export const noteTodos: Skill = {
  id: 'todos',
  command: '/todos',
  get title() {
    return say('skill.todos.title');
  },
  get summary() {
    return say('skill.todos.summary');
  },
  icon: 'list-todo',
  searches: [],
  examples: ['Call the dentist tomorrow at 10', 'Book the train to the fair', 'Water the plants'],
  describe: ({ most }) => [
    'Makes a to-do of each line, whatever it says',
    'Takes the day and the time from the line',
    `Takes at most ${countInWords(linesAtOnce(most))} lines at once`,
  ],
  carryOut: async (request, sources, reply, { most }) => {
    const mostLines = linesAtOnce(most);
    const lines = request.text.split('\n').map((line) => line.replace(LIST_MARK, '').trim());
    const tasks = lines.filter(Boolean);
    if (tasks.length === 0) return reply.write('Write behind the command what is to be done, each thing on a line of its own.');
    if (tasks.length > mostLines) return reply.write(`These are ${tasks.length} lines. I take ${countInWords(mostLines)} at once.`);
    if (tasks.some(({ length }) => length > LONGEST_ORDER)) return reply.write('One of these lines is too long for a to-do.');
    const step = { name: 'create_todo', title: 'Adding to your to-dos' };
    const done = await withStep(reply, step, () =>
      tasks.map((task) => carryOutWish({ ...readTask(task), isReminder: false }, request, sources)),
    );
    const todos = new Map(done.flatMap(({ todo }) => (todo ? [[todo.id_str, todo]] : [])));
    const others = await showTodos([...todos.values()], request, reply);
    const refusals = done.flatMap(({ todo, answer }, index) => (todo ? [] : `“${plain(tasks[index] ?? '')}”: ${answer}`));
    const count = todos.size === 1 ? 'One thing is' : `${todos.size} things are`;
    const added = todos.size > 0 && `${count} on your ${todosLink(request.account, sources)}. ${others}`.trim();
    await reply.write([added, ...refusals].filter(Boolean).join('\n\n'));
  },
};
