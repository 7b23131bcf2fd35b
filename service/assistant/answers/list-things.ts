/*
 * Answers questions that ask for meetings, files or notes as a group, with a count and a linked or
 * quoted list. `takes` settles by wording whether the question is such a one. `carryOut` then has
 * `linesOf` gather the entries inside a visible step and writes them out as one message. Meetings
 * come from `findMeetings`, while notes and files are read from their stores and narrowed to the
 * period that the question names.
 */
import { readPast } from '../../language/past.ts';
import { isOneOf } from '../../language/phrases.ts';
import { describeClock, describeDay } from '../../language/wall-clock.ts';
import { quote } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink, sessionLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { findMeetings, subjectOf } from './which-session.ts';

const MOST = 20;

/** "Which meetings did I have this week?" asks for all of them, "Which meeting was about Prague?" too. */
const LISTS =
  /^when (?:was|were|did)\b|^what (?:did|have) i\b|^(?:which|what(?! (?:is|was|did))|how many|all|any|list|show|open|read|view|count|give|do i have|did i have|have i|tell me)\b.*\b(?:meetings?|calls|sessions|files|documents|notes)\b/i;

/**
 * For files and notes, whatever `subjectOf` leaves of the question has to be among these words.
 * One other word, such as "Prague", makes `takes` decline, as nothing here searches by subject.
 */
const isGeneral = isOneOf('note file document pdf written noted told upload add store save yesterday recently');

interface Line {
  readonly at: number;
  readonly text: string;
}

function linesOf(request: Request, sources: Sources, reply: Parameters<Order['carryOut']>[2]): Line[] {
  const { account, wanted, now, timeZone } = request;
  const { kind, sentence } = wanted;
  if (kind === 'meeting') {
    const { meetings } = findMeetings(request, sources);
    // "When was my last meeting?"
    const isOne = /\b(?:last|latest|previous)\b(?! (?:week|month))/i.test(sentence);
    // One meeting is simply the first, so this counts on the newest standing first. "Last week"
    // and "last month" don't count as asking for one.
    return (isOne ? meetings.slice(0, 1) : meetings).map(({ chat, session: { started_at: at } }) => ({
      at,
      text: `${sessionLink(chat)}, ${describeDay(at, now, timeZone)} at ${describeClock(at, timeZone)}`,
    }));
  }
  const period = readPast(sentence, now, timeZone);
  // The end is exclusive: what happened exactly at `period.to` is left out. Without a period
  // everything passes.
  const isThen = ({ at }: Line) => !period || (at >= period.from && at < period.to);
  if (kind === 'note')
    return sources.chats.messages
      .notes(account, MOST)
      .map(({ text, createdAt }) => ({ at: createdAt, text: quote(text) }))
      .filter(isThen);
  const files = sources.files.recent(account, MOST);
  // The rows go into the reply beside the written list, so both pass the same time filter.
  // `isThen` reads only `at`, which is why the text can be empty here.
  showFileRows(
    files.filter(({ created_at }) => isThen({ at: created_at, text: '' })),
    request,
    reply,
  );
  return files.map((file) => ({ at: file.created_at, text: fileLink(file) })).filter(isThen);
}

/** "Which meetings did I have this week?", "What files do I have?" */
export const listThings: Order = {
  takes: ({ want, kind, sentence }) =>
    (want === 'find' || want === 'list' || want === 'open') &&
    (kind === 'meeting' || kind === 'file' || kind === 'note') &&
    LISTS.test(sentence) &&
    (kind === 'meeting' || subjectOf(sentence).every(isGeneral)),
  carryOut: async (request, sources, reply) => {
    const title = `Looking at your ${request.wanted.kind}s`;
    const lines = await withStep(reply, { name: 'list_things', title }, () => linesOf(request, sources, reply));
    // Nothing found writes no message and returns false, so the user isn't told "0 files".
    if (lines.length === 0) return false;
    const shown = lines.slice(0, MOST).map(({ text }) => `- ${text}`);
    // Counts all lines, though at most 20 are listed: 25 meetings give "25 meetings" above 20
    // links.
    const count = lines.length === 1 ? `one ${request.wanted.kind}` : `${lines.length} ${request.wanted.kind}s`;
    await reply.write(`You have ${count}${request.wanted.kind === 'meeting' ? ' here' : ''}:\n\n${shown.join('\n')}`);
    return true;
  },
};
