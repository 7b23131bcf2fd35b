/*
 * Answers requests to sum up or open a meeting. findMeetings picks the meetings and tells whether
 * it is certain of them. Opening shows a card for the first one, while summing up writes what
 * describe says of it, or of all of them where the sentence asks for a day or several meetings.
 */
import { mentions } from '../../language/phrases.ts';
import { describeDay } from '../../language/wall-clock.ts';
import { wholeOf } from '../../recaps/recaps.ts';
import type { Order } from '../abilities.ts';
import { sessionLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { findMeetings, type Meeting } from './which-session.ts';

function describe(meeting: Meeting, { now, timeZone }: Request): string {
  const { recap, session } = meeting;
  const day = describeDay(session.started_at, now, timeZone);
  // Checked before the recap, since a session without an end is still running, whatever its recap
  // says.
  if (!session.end_at) return `${sessionLink(meeting.chat)} is still going on. Its recap comes when it has ended.`;
  if (recap?.status === 'processing') return `The recap of ${sessionLink(meeting.chat)} is still being written.`;
  // Covers a session without any recap as well as one with another status.
  if (recap?.status !== 'ready') return `There is no recap of ${sessionLink(meeting.chat)}, but all that was said is there.`;
  return `This is the recap of ${sessionLink(meeting.chat)} on ${day}:\n\n${wholeOf(recap)}`;
}

const SEVERAL = mentions('today, yesterday, week, meetings');
/** "What was said about “budget for marketing”?" is about a matter, however a meeting is called. */
const ABOUT_MATTER = /\babout [“"]/;

/** "Sum up my last meeting", "What did we talk about today?" */
export const sumUp: Order = {
  takes: ({ want, kind }, text) => {
    const isMeeting = kind === 'recap' || kind === 'meeting';
    // A request that names a recap or a meeting is taken even with a quoted matter in it. Without
    // such a kind, the quote after "about" keeps it out.
    return want === 'sum up' ? isMeeting || !ABOUT_MATTER.test(text) : want === 'open' && isMeeting;
  },
  carryOut: async (request: Request, sources: Sources, reply) => {
    const { wanted, question } = request;
    const step = { name: 'find_recap', title: 'Looking for the recap' };
    const { meetings, isCertain } = await withStep(reply, step, () => findMeetings(request, sources));
    const [first, ...others] = meetings;
    if (!first) {
      // The user didn't speak of a meeting, so nothing is written and false is returned. Where
      // findMeetings is uncertain, they are told that none was found.
      if (wanted.kind !== 'meeting' && wanted.kind !== 'recap' && isCertain) return false;
      await reply.write('I found no such meeting.');
      return true;
    }
    if (wanted.want === 'open') {
      const dataSource = { listening_chat_id: first.chat.id };
      await reply.add({ cardId: `recap-${question.message.id}`, type: 'ListeningRecapCard', dataSource });
      await reply.write(`Here is ${sessionLink(first.chat)} of ${describeDay(first.session.started_at, request.now, request.timeZone)}.`);
      return true;
    }
    // Both are needed. Without certainty, further hits are mere candidates, and one recap is
    // enough.
    const isOfDay = isCertain && SEVERAL.test(wanted.sentence);
    // The last of the found meetings is told first, and the first one last.
    const all = isOfDay ? [first, ...others].reverse() : [first];
    await reply.write(all.map((meeting) => describe(meeting, request)).join('\n\n'));
    return true;
  },
};
