import type { Todo } from '../../common/server/api/tasks.ts';
import { isQuestion, wordsOf } from '../language/language.ts';
import { DAY_SECONDS, describeDay } from '../language/wall-clock.ts';
import { type Period, readPeriod } from '../language/when.ts';
import type { Order } from './abilities.ts';
import { TODOS_LINK } from './links.ts';
import { withStep } from './steps.ts';
import { showTodos } from './todo-card.ts';

const ASKED = [
  /\b(?:have|need|got|is there|anything|something|left) (?:left )?to do\b/i,
  /\b(?:(?:must|should|shall) i|i (?:must|should|have to|need to)) do\b/i,
  /\b(?:to-?dos?|to do list|tasks|reminders|task list|aufgaben)\b/i,
  /\bon my (?:list|plate|agenda)\b/i,
  /\b(?:over)?due\b/i,
  /\bwas (?:muss|soll|habe) ich\b.*\b(?:tun|machen|erledigen|vor)\b/i,
];
/** Nothing but to-dos can be found by such a day: what the user tells names its date. */
const DAY = /\b(?:today|tonight|tomorrow|(?:this|next) week|heute|morgen|(?:diese|nächste) woche)\b/i;
/** What such a question consists of. Anything else in it asks for certain to-dos, which a search finds. */
const OWN_WORDS =
  /^(?:to-?dos?|do|tasks?|reminders?|list|plate|agenda|due|overdue|left|open|current|next|now|day|week|happening|coming|planned|plans?|aufgaben|offen|tun|machen|erledigen|vor)$/i;

function describePeriod({ from, to }: Period, now: number, timeZone: string): string {
  if (to - from < 2 * DAY_SECONDS) return ` for ${describeDay(from, now, timeZone)}`;
  return from <= now ? ' this week' : ' next week';
}

/** "What do I have to do tomorrow?" */
export const listTodos: Order = {
  goesOn: true,
  isMeant: (text) => isQuestion(text) && [...ASKED, DAY].some((pattern) => pattern.test(text)),
  carryOut: async (request, { todos }, reply) => {
    const { account, text, earlier, now, timeZone } = request;
    const period = readPeriod(text, now, timeZone) ?? readPeriod(earlier, now, timeZone);
    const topics = [text, earlier].map((asked) => readPeriod(asked, now, timeZone)?.rest ?? asked);
    if (wordsOf(topics.join(' ')).some((word) => !OWN_WORDS.test(word))) return false;

    const isAsked = ({ deadline_at }: Todo) => {
      if (!period) return true;
      // What should have been done already belongs to today.
      const from = period.from <= now ? 0 : period.from;
      return deadline_at !== null && deadline_at >= from && deadline_at < period.to;
    };
    const open = await withStep(reply, { name: 'list_todos', title: 'Looking at your to-dos' }, () => todos.open(account).filter(isAsked));
    const during = period ? describePeriod(period, now, timeZone) : '';
    if (open.length === 0) {
      await reply.write(`There is nothing on your ${TODOS_LINK}${during}.`);
      return true;
    }
    const others = await showTodos(open, request, reply);
    const count = open.length === 1 ? 'one thing' : `${open.length} things`;
    await reply.write(`You have ${count} to do${during}. ${others}`.trim());
    return true;
  },
};
