import type { Todo } from '../../common/server/api/tasks.ts';
import type { Order } from './abilities.ts';
import { isQuestion, wordsOf } from './language.ts';
import { plain, TODOS_LINK } from './markdown.ts';
import { withStep } from './steps.ts';
import { describeDay, describeMoment } from './wall-clock.ts';
import { readPeriod } from './when.ts';

const ASKED = [
  /\b(?:have|need|got|is there|anything|something|left) (?:left )?to do\b/i,
  /\b(?:must|should|shall) i do\b/i,
  /\b(?:to-?dos?|to do list|tasks|reminders|task list|aufgaben)\b/i,
  /\bon my (?:list|plate|agenda)\b/i,
  /\b(?:over)?due\b/i,
  /\bwas (?:muss|soll|habe) ich\b.*\b(?:tun|machen|erledigen|vor)\b/i,
];
/** What such a question consists of. Anything else in it asks for certain to-dos, which a search finds. */
const OWN_WORDS =
  /^(?:to-?dos?|do|tasks?|reminders?|list|plate|agenda|due|overdue|left|open|current|next|today|now|day|week|aufgaben|offen|tun|machen|erledigen|vor)$/i;

const MOST_SHOWN = 20;
const MAX_TODOS = 500;

/** "What do I have to do tomorrow?" */
export const listTodos: Order = {
  goesOn: true,
  isMeant: (text) => isQuestion(text) && ASKED.some((pattern) => pattern.test(text)),
  carryOut: async ({ account, text, earlier, now, timeZone }, { todos }, reply) => {
    const period = readPeriod(text, now, timeZone) ?? readPeriod(earlier, now, timeZone);
    const topic = earlier ? (readPeriod(earlier, now, timeZone)?.rest ?? earlier) : (period?.rest ?? text);
    if (wordsOf(topic).some((word) => !OWN_WORDS.test(word))) return false;

    const isOpen = ({ completed, stage }: Todo) => !completed && stage === 'formal';
    const isAsked = ({ deadline_at }: Todo) => {
      if (!period) return true;
      // What should have been done already belongs to today.
      const from = period.from <= now ? 0 : period.from;
      return deadline_at !== null && deadline_at >= from && deadline_at < period.to;
    };
    const open = await withStep(reply, { name: 'list_todos', title: 'Looking at your to-dos' }, () =>
      todos.list(account, { limit: MAX_TODOS, offset: 0 }).filter((todo) => isOpen(todo) && isAsked(todo)),
    );
    const isDay = period && period.to - period.from <= 25 * 60 * 60;
    const during = !period
      ? ''
      : isDay
        ? ` for ${describeDay(period.from, now, timeZone)}`
        : period.from <= now
          ? ' this week'
          : ' next week';
    if (open.length === 0) {
      await reply.write(`There is nothing on your ${TODOS_LINK}${during}.`);
      return true;
    }
    const lines = open.slice(0, MOST_SHOWN).map(({ content, deadline_at }) => {
      if (deadline_at === null) return `- ${plain(content)}`;
      return `- ${plain(content)}: ${deadline_at < now ? 'was due ' : ''}${describeMoment(deadline_at, now, timeZone)}`;
    });
    const more = open.length > MOST_SHOWN ? `\n\nThe other ${open.length - MOST_SHOWN} are on your ${TODOS_LINK}.` : '';
    const count = open.length === 1 ? 'one thing' : `${open.length} things`;
    await reply.write(`You have ${count} to do${during}:\n\n${lines.join('\n')}${more}`);
    return true;
  },
};
