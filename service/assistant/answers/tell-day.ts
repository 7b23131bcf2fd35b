/*
 * Tells what happened in a day, a week or since some day: sessions with their recaps, meetings
 * that weren't listened to, and to-dos that were done. carryOut first settles the period, by
 * readNews for questions about news and by readPast for the others. It gives up with false if a
 * word is left that names a meeting or a matter. Only then does it gather the three kinds and
 * write them under one heading.
 */
import { sessionsOf } from '../../calendar/held-meetings.ts';
import { wordsOf } from '../../language/language.ts';
import { readPast } from '../../language/past.ts';
import { isOneOf, mentions } from '../../language/phrases.ts';
import { markdownLines } from '../../language/read-markdown.ts';
import { DAY_SECONDS, describeClock, describeDay } from '../../language/wall-clock.ts';
import type { Period } from '../../language/when.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Recap } from '../../recaps/recaps.ts';
import type { Order } from '../abilities.ts';
import { recapLink } from '../links.ts';
import { ABOUT_MEETING } from '../request-words.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { ASKING } from './asking-words.ts';
import { readAtLarge } from './at-large.ts';
import { doneTodos, withThisWeek } from './list-todos.ts';
import { listMeetings } from './tell-agenda.ts';

const SPAN = mentions('day, week');
const SINCE = mentions('since');
/** What such a request consists of. Anything else in it names a meeting or a matter. */
const isGeneral = isOneOf(ASKING, 'since day week highlight rundown briefing far changed');

/** "What's new?", "What changed since Monday?" */
const isNews = (sentence: string): boolean => {
  const { state, rest } = readAtLarge(sentence) ?? { state: '', rest: '' };
  // "What's new with you?" is meant for the assistant and not for the calendar.
  return ['new', 'changed'].includes(state) && !rest.startsWith(' with you');
};

/** Up to now, from the day on that is named, or else from yesterday. */
function readNews(sentence: string, now: number, timeZone: string): Period | undefined {
  const [named, today, yesterday] = [sentence, 'today', 'yesterday'].map((text) => readPast(text, now, timeZone));
  const from = named ?? yesterday;
  // "What's new?" runs from the start of yesterday to the end of today's period. "What changed
  // since Monday?" starts on Monday and has the same end. A named day without "since" keeps its
  // own end.
  return (
    from &&
    today && {
      from: from.from,
      to: SINCE.test(sentence) || !named ? today.to : from.to,
      rest: named?.rest ?? sentence,
    }
  );
}

/**
 * Anything under 48 hours passes, so a day of 25 hours is still one day.
 */
const isOneDay = ({ from, to }: Period) => to - from < 2 * DAY_SECONDS;

/** What a session was about, in a line. */
function describeSession(recap: Recap, period: Period, { now, timeZone }: Request, { chats }: Sources): string {
  const { account, chat, started_at, status, summary } = recap;
  const clock = describeClock(started_at, timeZone);
  const time = isOneDay(period) ? clock : `${describeDay(started_at, now, timeZone)}, ${clock}`;
  const gist = markdownLines(summary).map(({ text }) => plain(text));
  // A recap without a title takes that of its chat, and an empty one if the chat can't be found.
  const link = recapLink({ ...recap, title: recap.title || (chats.find(account, chat)?.title ?? '') });
  // The summary goes first. Only without one does the status matter, and a recap that isn't being
  // written gets no remark.
  return `- ${time}: ${link}${gist.length > 0 ? ` – ${gist.join(' ')}` : status === 'processing' ? ' – Its recap is still being written.' : ''}`;
}

/** "Summarize my day yesterday": what was listened to, what else was in the calendar, and what was done. */
export const tellDay: Order = {
  takes: ({ want, sentence }) => isNews(sentence) || (want === 'sum up' && SPAN.test(sentence) && !ABOUT_MEETING.test(sentence)),
  carryOut: async (request, sources, reply) => {
    const { account, wanted, now, timeZone } = request;
    const { calendar, recaps, todos } = sources;
    const asked = withThisWeek(wanted.sentence);
    const named = isNews(asked) ? readNews(asked, now, timeZone) : readPast(asked, now, timeZone);
    // "Sum up my day" names no time, so today is taken.
    const period = named ?? readPast('today', now, timeZone);
    // The words are checked without those of the period. "Sum up my week with Marek" still holds a
    // name and is left to others.
    if (!period || wordsOf(named?.rest ?? asked).some((word) => !isGeneral(word))) return false;
    const { from, to } = period;
    // Meetings are searched up to now at most and must have ended. Those with a session are left
    // out, as they already stand among the sessions.
    const found = await withStep(reply, { name: 'read_day', title: 'Looking at what there was' }, () => ({
      sessions: recaps.within(account, from, to),
      meetings: calendar
        .between(account, from, Math.min(to, now))
        .filter((meeting) => meeting.endsAt <= now && sessionsOf(account, meeting, sources).length === 0),
      done: doneTodos(account, todos, period),
    }));
    const { sessions, meetings, done } = found;
    // The period ends where the next day begins, so one second less gives the last day that
    // belongs to it. A week from Monday to Monday is headed Monday to Sunday.
    const days = [from, ...(isOneDay(period) ? [] : [to - 1])].map((moment) => describeDay(moment, now, timeZone));
    // A kind without entries adds no part. If all three are empty, the sentence below stands in
    // for them.
    const parts = [
      ...(sessions.length > 0 ? [sessions.map((recap) => describeSession(recap, period, request, sources)).join('\n')] : []),
      ...(meetings.length > 0
        ? [`I didn’t listen to ${meetings.length === 1 ? 'this' : 'these'}:`, listMeetings(meetings, isOneDay(period), request, sources)]
        : []),
      ...(done.length > 0 ? [`You got ${done.length === 1 ? 'one thing' : `${done.length} things`} done.`] : []),
    ];
    const nothing = 'I know of no session and no meeting then, and you ticked nothing off.';
    // The text gives just the number of finished to-dos. The to-dos themselves are handed to
    // showTodos.
    await showTodos(done, request, reply);
    await reply.write([`**${days.join(' – ')}**`, ...(parts.length > 0 ? parts : [nothing])].join('\n\n'));
    return true;
  },
};
