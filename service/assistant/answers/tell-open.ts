import { wordsOf } from '../../language/language.ts';
import { isOneOf, mentions } from '../../language/phrases.ts';
import { markdownLines } from '../../language/read-markdown.ts';
import { capitalized } from '../../language/wording.ts';
import { quote } from '../../language/write-markdown.ts';
import type { Recap } from '../../recaps/recaps.ts';
import { headingsOf } from '../../recaps/text.ts';
import type { Order } from '../abilities.ts';
import { recapLink, todosLink } from '../links.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { readAtLarge } from './at-large.ts';
import { describeTodos } from './list-todos.ts';

const OPEN = 'open, unresolved, unanswered, undecided, unclear, outstanding, pending';
const isOpen = isOneOf(OPEN);
const isNow = isOneOf('right now moment');

/** Older meetings have left open what nobody asks for any more. */
const LAST_SESSIONS = 20;
const MOST_SESSIONS = 5;

const OPEN_THERE = mentions(
  `${OPEN}, missing, unsolved, next step, left to do, left to decide, left to answer, not decided, not answered, not clear`,
);
/** Whether a question about one thing, such as a meeting or a topic, asks for what is open there. */
export const asksForOpen = (text: string): boolean => OPEN_THERE.test(text);

/** What the user and Zelu have left open in a session. */
function openIn(recap: Recap): readonly string[] {
  const headings = headingsOf('open');
  const lines = markdownLines(recap.body).filter(({ heading }) => headings.has(heading));
  return lines.length > 0 ? lines.map(({ text }) => text) : recap.next_steps;
}

export const hasOpen = (recap: Recap): boolean => openIn(recap).length > 0;

export function tellOpenIn(recap: Recap): string {
  const open = openIn(recap);
  if (open.length === 0) return `Nothing stayed open in ${recapLink(recap)}.`;
  return [`This stayed open in ${recapLink(recap)}:`, open.map((line) => `- ${quote(line)}`).join('\n')].join('\n\n');
}

/** "What is still open?" asks for what is to be done, and for what the last meetings have left open. */
export const tellOpen: Order = {
  // That of a certain meeting or matter stands there.
  takes: ({ sentence }) => {
    const { state, rest } = readAtLarge(sentence) ?? { state: '', rest: '' };
    return isOpen(state) && wordsOf(rest).every(isNow);
  },
  carryOut: async (request, sources, reply) => {
    const { account, now } = request;
    const { todos, recaps } = sources;
    const find = () => ({
      own: todos.open(account),
      sessions: recaps.ofSessions(account, { time: now + 1, id: 0 }, LAST_SESSIONS).filter(hasOpen),
    });
    const { own, sessions } = await withStep(reply, { name: 'find_open', title: 'Looking for what is open' }, find);
    const others = await showTodos(own, request, reply);
    const lead = `${capitalized(describeTodos(own, todosLink(account, sources)))}.`;
    const told = sessions.slice(0, MOST_SESSIONS).map(tellOpenIn);
    await reply.write([[lead, others].filter(Boolean).join(' '), ...told].join('\n\n'));
    return true;
  },
};
