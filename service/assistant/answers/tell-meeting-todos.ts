import { readPast } from '../../language/past.ts';
import { WHOLE_SESSION } from '../../listening/stretch.ts';
import type { Order } from '../abilities.ts';
import { sessionLink, todosLink } from '../links.ts';
import { kindIn } from '../request-words.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { findMeetings, subjectOf } from './which-session.ts';

/** "Show me the to-dos from the team huddle" asks for all that came up there, also for what the user hasn't accepted yet. */

const FROM_MEETING =
  /\b(?:to-?dos?|tasks?)\b.*? (?:from|of|in|at|after|out of) (?<meeting>(?:the|my|our|today['’]s|yesterday['’]s|last) .+)$/i;

const meetingIn = (sentence: string): string => FROM_MEETING.exec(sentence)?.groups?.meeting ?? '';

export const tellMeetingTodos: Order = {
  takes: ({ want, sentence }) => (want === 'find' || want === 'list' || want === 'open') && meetingIn(sentence) !== '',
  carryOut: async (request, sources, reply) => {
    const { account, wanted, now, timeZone } = request;
    const sentence = meetingIn(wanted.sentence);
    const isNamed = subjectOf(readPast(sentence, now, timeZone)?.rest ?? sentence).length > 0;
    if (!isNamed && kindIn(sentence) !== 'meeting') return false;
    // Only its name and its day tell which one is meant: in others, such a word may have come up, too.
    const asked = { ...request, wanted: { ...wanted, sentence, kind: undefined } };
    const [meeting] = findMeetings(asked, sources).meetings;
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
