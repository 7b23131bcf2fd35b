import { setImmediate as nextTurn } from 'node:timers/promises';
import { fileLink, recapLink, sessionLink } from '../assistant/links.ts';
import { searchFiles } from '../assistant/searches/search-files.ts';
import { type Finding, SEARCHES, type Sources } from '../assistant/searches/searches.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { othersOf } from '../calendar/people.ts';
import { prepareMeeting } from '../calendar/prepare-meeting.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { dayOf, describeClock, describeDay, toWall } from '../language/wall-clock.ts';
import { capitalized, listed } from '../language/wording.ts';
import { inQuotes, plain } from '../language/write-markdown.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { outcomesIn } from '../recaps/outcomes.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { openQuestions, understoodIn, withSpeakers } from '../recaps/speech.ts';
import { statementsIn } from '../recaps/statements.ts';
import type { JobName } from './plan.ts';
import { describeDue, UNANSWERED } from './report.ts';

/**
 * What routines can do by themselves. Each job tells what it finds in the account's data since the last run.
 * To read a meeting takes its time, so others get their turn before each.
 */

/** One run's work. Times are in seconds. */
export interface Assignment {
  readonly account: number;
  /** That of the routine. */
  readonly chat: Chat;
  readonly words: string;
  readonly since: number;
  readonly now: number;
  /** When the day begins on which it is done again. */
  readonly until: number;
  readonly timeZone: string;
  /** Of the meeting that it comes after, else of all meetings since the last run. */
  readonly recaps: readonly Recap[];
  /** The meeting that it comes before. */
  readonly meeting?: KnownMeeting | undefined;
}

/** Something that was found, in the user's words. */
export interface Line {
  readonly text: string;
  /** Where it stands, as a sentence in Markdown. */
  readonly source?: string;
  readonly todo?: string;
}

export interface Section {
  /** Leads to what was found, as a sentence in Markdown. */
  readonly lead: string;
  readonly lines: readonly Line[];
}

export type JobSources = Sources & Pick<ServiceContext, 'people' | 'speakers'>;

interface Job {
  /** What it says where there is nothing to find. */
  nothing(assignment: Assignment): string;
  find(assignment: Assignment, sources: JobSources): Promise<readonly Section[]>;
}

const MOST_DECISIONS = 12;
/** Of several words, a text has to hold more than this for it to be about them. */
const LEAST_SHARE = 0.5;

interface Meeting {
  readonly session: Session;
  /** All that was said, and what of it was understood. */
  readonly all: readonly Speech[];
  readonly clear: readonly Speech[];
}

/** Short meetings have a name, but no title that tells what they were about. */
const named = (recap: Recap, { chats }: JobSources): Recap => ({
  ...recap,
  title: recap.title || (chats.find(recap.account, recap.chat)?.title ?? ''),
});

const NO_MEETINGS = 'There were no meetings.';

/** A job that reads what was said in each meeting. */
const inMeetings = (nothing: string, lead: string, read: (meeting: Meeting, sources: JobSources) => Promise<readonly string[]>): Job => ({
  nothing: ({ recaps }) => (recaps.length > 0 ? nothing : NO_MEETINGS),
  find: async ({ account, recaps }, sources) => {
    const sections: Section[] = [];
    for (const recap of recaps) {
      await nextTurn();
      const session = sources.listenings.find(account, { listeningId: recap.listening });
      if (!session) continue;
      const all = sources.transcripts.of(account, session.id);
      const texts = await read({ session, all, clear: understoodIn(all) }, sources);
      if (texts.length > 0) sections.push({ lead: `${lead} ${recapLink(named(recap, sources))}:`, lines: texts.map((text) => ({ text })) });
    }
    return sections;
  },
});

async function promisesIn({ session, clear }: Meeting, sources: JobSources): Promise<string[]> {
  const tasks = await tasksIn(withSpeakers(session, clear, sources), sources.reader);
  const promised = await newTasks(
    tasks.filter(({ kind }) => kind !== 'need'),
    [],
    sources.reader,
  );
  const said = new Set(promised.map((task) => task.said));
  return [...said].map((sentence) => [sentence.speaker, written(sentence)].filter(Boolean).join(': '));
}

async function decisionsIn({ session, clear }: Meeting, sources: JobSources): Promise<string[]> {
  const lines = await outcomesIn(await statementsIn(withSpeakers(session, clear, sources)), MOST_DECISIONS);
  return lines.filter(({ kind }) => kind === 'decided').map(({ text }) => text);
}

const summaryOf = ({ summary }: Recap) =>
  markdownLines(summary)
    .map(({ text }) => text)
    .join(' ');

/** Whether a text holds most of the words that tell what somebody wants to know of. */
export function isAbout(text: string, wanted: string): boolean {
  const words = wordsOf(wanted);
  return words.length > 0 && wordsIn(text, words, false).length > words.length * LEAST_SHARE;
}

/** What the routines themselves have written is no news. */
const isOwn = ({ file }: Finding, { account }: Assignment, { files }: JobSources) =>
  file !== undefined && files.find(account, file.id)?.source === 'routines';

/** Files that the user has sent in the routine's chat since the last run are news, however old they are. They come first. */
function newsOf(assignment: Assignment, sources: JobSources): Finding[] {
  const { account, chat, words: text, since, now, timeZone } = assignment;
  const words = wordsOf(text);
  const inquiry = { account, chat: chat.id, text, now, timeZone, words };
  const sent = [...sources.chats.messages.filesOf(chat)].flatMap(([file, sentAt]) => (sentAt >= since ? file : []));
  const isSent = ({ file }: Finding) => Number(file !== undefined && sent.includes(file.id));
  const found = [
    ...(sent.length > 0 ? searchFiles.find({ ...inquiry, files: sent }, sources) : []),
    ...SEARCHES.flatMap(({ find }) => find({ ...inquiry, since }, sources)),
  ];
  const about = found.filter((finding) => {
    const { text: told, subject = '', headed = '', speaker = '', session } = finding;
    // Not all that is said in a meeting is about its title.
    const isSaid = session === undefined || wordsIn(`${speaker} ${told}`, words, false).length > 0;
    return told !== '' && isSaid && isAbout(`${headed} ${subject} ${told}`, text) && !isOwn(finding, assignment, sources);
  });
  // Recaps quote their meetings.
  const isRetold = ({ record }: Finding) => about.some(({ session }) => session !== undefined && record.startsWith(`recap/${session}/`));
  const isFirst = ({ text }: Finding, place: number, all: readonly Finding[]) =>
    !all.slice(0, place).some((other) => other.text.includes(text));
  return about
    .filter((finding) => !isRetold(finding))
    .filter(isFirst)
    .toSorted((a, b) => isSent(b) - isSent(a) || a.createdAt - b.createdAt);
}

/** All that was said in one meeting has one source, which is then told once. */
function toLine(
  { text, source, speaker, session, createdAt }: Finding,
  { account, now, timeZone }: Assignment,
  { chats }: JobSources,
): Line {
  const chat = session === undefined ? undefined : chats.find(account, session);
  if (!chat) return { text, source };
  const said = [speaker, text].filter(Boolean).join(': ');
  return { text: said, source: `This was said on ${describeDay(createdAt, now, timeZone)}, in ${sessionLink(chat)}.` };
}

/** What a run says that has found nothing. */
export const describeNothing = (jobs: readonly JobName[], assignment: Assignment): string =>
  [...new Set(jobs.map((job) => JOBS[job].nothing(assignment)))].filter(Boolean).join(' ');

export const JOBS: Readonly<Record<JobName, Job>> = {
  todos: {
    nothing: () => 'Nothing is due.',
    find: async ({ account, until }, { todos }) => {
      const due = todos.open(account).filter(({ deadline_at }) => deadline_at !== null && deadline_at < until);
      if (due.length === 0) return [];
      const lines = due.map(({ content, id_str }) => ({ text: content, todo: id_str }));
      return [{ lead: describeDue(due.length), lines }];
    },
  },
  agenda: {
    nothing: () => '',
    find: async ({ account, now, until, timeZone }, sources) => {
      const [today, end] = [now, until].map((moment) => dayOf(toWall(moment, timeZone))) as [Date, Date];
      const coming = sources.calendar.ofDays(account, today, end, timeZone).filter(({ isAllDay, endsAt }) => isAllDay || endsAt > now);
      const lines = coming.map((meeting): Line => {
        const names = othersOf(account, meeting, sources).map(({ name, email }) => plain(name || email));
        const time = meeting.isAllDay ? 'All day' : `At ${describeClock(meeting.startsAt, timeZone)}`;
        return { text: meeting.title, source: `${[time, names.length > 0 && `with ${listed(names)}`].filter(Boolean).join(', ')}.` };
      });
      return lines.length > 0 ? [{ lead: 'This is in your calendar:', lines }] : [];
    },
  },
  preparation: {
    nothing: () => '',
    find: async ({ account, meeting, now, until, timeZone }, sources) => {
      const sections: Section[] = [];
      for (const each of meeting ? [meeting] : sources.calendar.between(account, now, until)) {
        const { file, gist } = await prepareMeeting(account, each, { now, timeZone }, sources);
        if (!file || gist.length === 0) continue;
        const lead = `${each.title ? inQuotes(each.title) : 'Your meeting'} begins at ${describeClock(each.startsAt, timeZone)}:`;
        const source = `This and more stands in ${fileLink(file)}.`;
        sections.push({ lead, lines: gist.map((text) => ({ text, source })) });
      }
      return sections;
    },
  },
  meetings: {
    nothing: () => NO_MEETINGS,
    find: async ({ recaps, now, timeZone }, sources) => {
      const lines: Line[] = [];
      for (const each of recaps) {
        await nextTurn();
        const recap = named(each, sources);
        const source = `From ${recapLink(recap)}, the recap of ${describeDay(recap.started_at, now, timeZone)}.`;
        lines.push({ text: summaryOf(recap) || titleOf(recap), source });
      }
      return lines.length > 0 ? [{ lead: lines.length === 1 ? 'This was your meeting:' : 'These were your meetings:', lines }] : [];
    },
  },
  questions: inMeetings('No question stayed open.', UNANSWERED, async ({ clear, all }) => openQuestions(clear, all)),
  promises: inMeetings('Nobody has promised anything.', 'This was promised or asked for in', promisesIn),
  decisions: inMeetings('Nothing was decided.', 'This was decided in', decisionsIn),
  news: {
    nothing: ({ words }) => `There is nothing new about “${plain(words)}”.`,
    find: async (assignment, sources) => {
      const lines = newsOf(assignment, sources).map((finding) => toLine(finding, assignment, sources));
      return lines.length > 0 ? [{ lead: `This is new about “${plain(assignment.words)}”:`, lines }] : [];
    },
  },
  reminder: {
    nothing: () => '',
    find: async ({ words }) => [{ lead: plain(capitalized(words)), lines: [] }],
  },
};
