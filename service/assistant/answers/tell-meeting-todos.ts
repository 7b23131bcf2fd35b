import { readPast } from '../../language/past.ts';
import { WHOLE_SESSION } from '../../listening/stretch.ts';
import type { Order } from '../abilities.ts';
import { sessionLink, todosLink } from '../links.ts';
import { kindIn } from '../request-words.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { asksForOpen, hasOpen, tellOpenIn } from './tell-open.ts';
import { findMeetings, type Meeting, subjectOf } from './which-session.ts';

/** "Show me the to-dos from the team huddle" asks for all that came up there, also for what the user hasn't accepted yet. */

const THERE = / (?:from|of|in|at|after) (?<meeting>(?:the|my|our|today['’]s|yesterday['’]s|last) .+)$/i;
const meetingIn = (sentence: string): string => THERE.exec(sentence)?.groups?.meeting ?? '';

/** Only its name and its day tell which one is meant: in others, such a word may have come up, too. */
function findMeeting(sentence: string, request: Request, sources: Sources): Meeting | undefined {
  const isNamed = subjectOf(readPast(sentence, request.now, request.timeZone)?.rest ?? sentence).length > 0;
  if (!isNamed && kindIn(sentence) !== 'meeting') return undefined;
  return findMeetings({ ...request, wanted: { ...request.wanted, sentence, kind: undefined } }, sources).meetings[0];
}

/** "What is still open from the call with Paul?" asks for what is to be done and for what nobody knows yet. */
export const tellMeetingOpen: Order = {
  takes: ({ want, sentence }) =>
    (want === 'find' || want === 'list' || want === 'sum up') && asksForOpen(sentence) && meetingIn(sentence) !== '',
  carryOut: async (request, sources, reply) => {
    const meeting = findMeeting(meetingIn(request.wanted.sentence), request, sources);
    if (meeting?.recap?.status !== 'ready') return false;
    const { recap, session, chat } = meeting;
    const find = () => sources.recapTodos.of(session, WHOLE_SESSION).filter(({ completed }) => !completed);
    const todos = await withStep(reply, { name: 'find_open', title: 'Looking for what is open' }, find);
    const others = await showTodos(todos, request, reply);
    const count = todos.length === 1 ? 'One to-do is' : `${todos.length} to-dos are`;
    const lead = todos.length > 0 ? `${count} still open from ${sessionLink(chat)}.` : '';
    const isOpen = hasOpen(recap);
    await reply.write([[lead, others].filter(Boolean).join(' '), isOpen || !lead ? tellOpenIn(recap) : ''].filter(Boolean).join('\n\n'));
    return true;
  },
};

export const tellMeetingTodos: Order = {
  takes: ({ want, kind, sentence }) =>
    (want === 'find' || want === 'list' || want === 'open') && kind === 'to-do' && meetingIn(sentence) !== '',
  carryOut: async (request, sources, reply) => {
    const { account, wanted } = request;
    const meeting = findMeeting(meetingIn(wanted.sentence), request, sources);
    if (!meeting) return false;
    const step = { name: 'list_todos', title: 'Looking at what was to be done' };
    const todos = await withStep(reply, step, () => sources.recapTodos.of(meeting.session, WHOLE_SESSION));
    const link = sessionLink(meeting.chat);
    if (todos.length === 0) {
      await reply.write(`I know of no to-dos from ${link}.`);
      return true;
    }
    const others = await showTodos(todos, request, reply);
    const suggested = todos.filter(({ stage }) => stage !== 'formal').length;
    const count = todos.length === 1 ? 'One to-do' : `${todos.length} to-dos`;
    const which = suggested === todos.length ? (suggested === 1 ? 'It is' : 'They are') : suggested === 1 ? 'One is' : `${suggested} are`;
    const state = suggested > 0 ? `${which} only suggested so far, and not on your ${todosLink(account, sources)}.` : '';
    await reply.write([`${count} came up in ${link}.`, state, others].filter(Boolean).join(' '));
    return true;
  },
};
