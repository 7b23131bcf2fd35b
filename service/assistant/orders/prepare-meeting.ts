import type { KnownMeeting } from '../../calendar/calendars.ts';
import { othersOf } from '../../calendar/people.ts';
import { prepareMeeting } from '../../calendar/prepare-meeting.ts';
import { titleOf } from '../../chat/messages.ts';
import type { Question, Reply } from '../../chat/reply.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { begins, equals, holds } from '../../language/phrases.ts';
import { DAY_SECONDS, describeMoment } from '../../language/wall-clock.ts';
import { readPeriod } from '../../language/when.ts';
import { quote } from '../../language/write-markdown.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { writeText } from './write-text.ts';

/** The hidden text that has a meeting prepared. */
const ORDER = /^Prepare the meeting “(?<id>.+)”\.$/s;

/** What a button sends to have a meeting prepared. What the user reads of it has no words of whoever sent the invitation. */
export function preparingAddress(
  { occurrenceId, startsAt }: { occurrenceId: string; startsAt: number },
  now: number,
  timeZone: string,
): string {
  const text = `Prepare me for my meeting ${describeMoment(startsAt, now, timeZone)}`;
  return `zelu://action/message?${new URLSearchParams({ text, hidden_text: `Prepare the meeting “${occurrenceId}”.` })}`;
}

/** Goes by the id in the hidden text alone. Answers whether there was one. */
export async function prepareNamedMeeting(question: Question, sources: Sources, reply: Reply): Promise<boolean> {
  const id = ORDER.exec(question.hiddenText)?.groups?.id;
  if (!id) return false;
  const meeting = sources.calendar.find(question.chat.account, id);
  if (!meeting || meeting.isCancelled) await reply.write('This meeting isn’t in your calendar any more.');
  else await prepare(meeting, question, sources, reply);
  return true;
}

const ASKED =
  /^(?:(?:draft|write|make|create|prepare|put together|give|get|suggest)\b.* (?:agenda|briefing|notes) for|prepare(?: me)?(?: for)?|(?:get|help) me (?:to )?(?:get )?(?:ready|prepare) for) (?:the |my |our )?(?<what>.+)$/iu;
/** "Prepare me for the site visit": only the calendar tells whether that is a meeting. */
const FOR_USER = /^(?:prepare|get|help) me\b/i;
const SEVERAL = begins('each, every, all');
const MEETING = holds('meeting, meetings, call, calls, appointment, interview, interviews, talk');
/** They say which one without being a part of its title. */
const NEXT = equals('next, upcoming, coming');
const DAYS_AHEAD = 60;

/** "Draft an agenda for the next meeting with David": the page tells what was said before, and what stayed open. */
export async function prepareAskedMeeting(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { wanted, account, question, now, timeZone } = request;
  const sentence = wanted.sentence.length > LONGEST_SENTENCE ? '' : wanted.sentence;
  const asked = ASKED.exec(sentence)?.groups?.what;
  // "Prepare the slides for the meeting" is about slides.
  const called = asked !== undefined && MEETING.test(asked.split(' for ', 1)[0] ?? '');
  if (!asked || SEVERAL.test(asked) || !(called || FOR_USER.test(sentence))) return false;
  if (!sources.calendar.isConnected(account)) {
    if (!called) return false;
    if (await writeText(request, sources, reply)) return true;
    await reply.write(
      'I can’t prepare it, as I don’t know your calendar. You can connect it under [Connectors](zelu://settings/connectors).',
    );
    return true;
  }
  const day = readPeriod(asked, now, timeZone);
  const words = wordsOf(day?.rest ?? asked).filter((word) => !MEETING.test(word) && !NEXT.test(word));
  if (!called && words.length === 0) return false;
  const meeting = sources.calendar.between(account, now, now + DAYS_AHEAD * DAY_SECONDS).find((each) => {
    const names = othersOf(account, each, sources).map(({ name, email }) => `${name} ${email}`);
    const isThen = each.startsAt > now && (!day || (each.startsAt >= day.from && each.startsAt < day.to));
    return isThen && wordsIn([each.title, ...names].join(' '), words, false).length === words.length;
  });
  if (meeting) await prepare(meeting, question, sources, reply);
  else if (!called) return false;
  else if (!(await writeText(request, sources, reply)))
    await reply.write('I can’t prepare it: I found no such meeting in your calendar for the next weeks.');
  return true;
}

async function prepare(meeting: KnownMeeting, question: Question, sources: Sources, reply: Reply): Promise<void> {
  const { chat, message, timezone: timeZone } = question;
  const { account } = chat;
  const step = {
    name: 'prepare_meeting',
    title: 'Looking through your earlier sessions',
    summarize: ({ earlier }: { earlier: readonly unknown[] }) => (earlier.length === 0 ? 'Nothing found' : `${earlier.length} found`),
  };
  const { file, gist } = await withStep(reply, step, () => prepareMeeting(account, meeting, { now: message.createAt, timeZone }, sources));
  // The message can't name the meeting, but a list of chats in which all are called alike helps nobody.
  if (meeting.title && sources.chats.find(account, chat.id)?.title === titleOf(message.text)) {
    sources.chats.rename(chat, titleOf(`Prepare “${meeting.title}”`), true);
  }
  if (!file) return reply.write('I found nothing to prepare you with: you have no earlier session with this title or these people.');
  showFileRows([file], { question }, reply);
  await reply.write([`I’ve written ${fileLink(file)} for you.`, ...gist.map((line) => `> ${quote(line)}`)].join('\n\n'));
}
