import { setImmediate as nextTurn } from 'node:timers/promises';
import { type NamedRoutine, recapLink, routineLink, sessionLink } from '../assistant/links.ts';
import { searchFiles } from '../assistant/searches/search-files.ts';
import { type Finding, SEARCHES, type Sources } from '../assistant/searches/searches.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { othersOf } from '../calendar/people.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { sourceLine } from '../language/source-line.ts';
import { DAY_SECONDS, describeClock, describeDay } from '../language/wall-clock.ts';
import { capitalized } from '../language/wording.ts';
import { plain, withSpeaker } from '../language/write-markdown.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { withoutMarks } from '../outside-agents/memory.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import type { OutcomeLine } from '../recaps/outcome-lines.ts';
import { outcomesIn } from '../recaps/outcomes.ts';
import { addressOf, type Recap, titleOf } from '../recaps/recaps.ts';
import { openQuestions, understoodIn, withSpeakers } from '../recaps/speech.ts';
import { statementsIn } from '../recaps/statements.ts';
import { eachOnce } from '../todos/each-once.ts';
import { agendaOf, preparationsOf } from './coming-meetings.ts';
import type { JobName } from './plan.ts';
import { promisedIn, userIn } from './promised.ts';
import { describeDue, leadToMeetings, MOST_TODOS, UNANSWERED } from './report.ts';
import { isAbout, subjectsIn } from './subjects.ts';
import { writeForRoutine } from './write-for-routine.ts';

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
  /** Meetings that come later are told the next time. */
  readonly meetingsUntil: number;
  readonly timeZone: string;
  /** Of the meeting that it comes after, else of all meetings since the last run. */
  readonly recaps: readonly Recap[];
  /** The meeting that it comes before. */
  readonly meeting?: KnownMeeting | undefined;
  /** Whether the user was told of late what there is to know before that one. */
  readonly isPrepared?: boolean;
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
  /** Says where the to-dos are that have no place in the message, as a sentence in Markdown. */
  readonly others?: string | undefined;
  /** The message shows it, however much else was found. */
  readonly isInMessage?: boolean;
  /** The lead is a whole text. */
  readonly isWritten?: boolean;
}

export type JobSources = Sources & Pick<ServiceContext, 'people' | 'speakers' | 'spokenTodos'>;

interface Job {
  /** What it says where there is nothing to find. Empty where that isn't worth a word. */
  nothing(assignment: Assignment, sources: JobSources): string;
  find(assignment: Assignment, sources: JobSources): Promise<readonly Section[]>;
}

const MOST_DECISIONS = 12;
const PROMISED = 'This was promised or asked for in';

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

/** There may have been others. Who has heard of one the day before would else take it for untrue. */
function tellNoMeetings({ since, now, timeZone }: Assignment): string {
  const [from, today, yesterday] = [since, now, now - DAY_SECONDS].map((moment) => describeDay(moment, now, timeZone));
  const start = from === today ? describeClock(since, timeZone) : from === yesterday ? 'yesterday' : from;
  return `I’ve listened to no meetings since ${start}.`;
}

/** A job that reads what was said in each meeting. */
const inMeetings = (
  nothing: string,
  lead: string | ((session: Session, sources: JobSources) => string),
  read: (meeting: Meeting, sources: JobSources) => Promise<readonly string[]>,
): Job => ({
  nothing: (assignment) => (assignment.recaps.length > 0 ? nothing : tellNoMeetings(assignment)),
  find: async ({ account, recaps }, sources) => {
    const sections: Section[] = [];
    for (const recap of recaps) {
      await nextTurn();
      const session = sources.listenings.find(account, { listeningId: recap.listening });
      if (!session) continue;
      const all = sources.transcripts.of(account, session.id);
      const texts = await read({ session, all, clear: understoodIn(all) }, sources);
      if (texts.length === 0) continue;
      const start = typeof lead === 'string' ? lead : lead(session, sources);
      sections.push({ lead: `${start} ${recapLink(named(recap, sources))}:`, lines: texts.map((text) => ({ text })) });
    }
    return sections;
  },
});

/** "We've decided to close the street, and I'll tell the police" takes something on, too. */
const SAYS_SO = /\b(?:we|it|that)(?:['’](?:ve|s)| have| has| was| is)?(?: (?!not|never)\p{L}+)? (?:decided|agreed|settled)\b/iu;

async function decisionsIn({ session, clear }: Meeting, sources: JobSources): Promise<string[]> {
  const lines = await outcomesIn(await statementsIn(withSpeakers(session, clear, sources)), MOST_DECISIONS);
  const isDecided = ({ kind, text }: OutcomeLine) => kind === 'decided' || (kind === 'promised' && SAYS_SO.test(text));
  return lines.filter(isDecided).map(({ text }) => text);
}

const summaryOf = ({ summary }: Recap) =>
  markdownLines(summary)
    .map(({ text }) => text)
    .join(' ');

/** What the routines themselves have written is no news. */
const isOwn = ({ file }: Finding, { account }: Assignment, { files }: JobSources) =>
  file !== undefined && files.find(account, file.id)?.source === 'routines';

/** Files that the user has sent in the routine's chat since the last run are news, however old they are. */
const sentSince = ({ chat, since }: Assignment, { chats }: JobSources): string[] =>
  [...chats.messages.filesOf(chat)].flatMap(([file, sentAt]) => (sentAt >= since ? file : []));

function newsAbout(subject: string, sent: readonly string[], assignment: Assignment, sources: JobSources): Finding[] {
  const { account, chat, since, now, timeZone } = assignment;
  const words = wordsOf(subject);
  const inquiry = { account, chat: chat.id, text: subject, now, timeZone, words };
  const found = [
    ...(sent.length > 0 ? searchFiles.find({ ...inquiry, files: sent }, sources) : []),
    ...SEARCHES.flatMap(({ find }) => find({ ...inquiry, since }, sources)),
  ];
  return found.filter((finding) => {
    const { text: told, subject: about = '', headed = '', speaker = '', session } = finding;
    // Not all that is said in a meeting is about its title.
    const isSaid = session === undefined || wordsIn(`${speaker} ${told}`, words, false).length > 0;
    return told !== '' && isSaid && isAbout(`${headed} ${about} ${told}`, subject) && !isOwn(finding, assignment, sources);
  });
}

/** What stands in files that were sent comes first. */
function newsOf(assignment: Assignment, sources: JobSources): Finding[] {
  const sent = sentSince(assignment, sources);
  const isSent = ({ file }: Finding) => Number(file !== undefined && sent.includes(file.id));
  const about = subjectsIn(assignment.words).flatMap((subject) => newsAbout(subject, sent, assignment, sources));
  const sessions = new Set(about.flatMap(({ session }) => session ?? []));
  // Recaps quote their meetings, and suggest to-dos for what was said there.
  const isRetold = ({ record, todo }: Finding) =>
    sessions.has(Number(/^recap\/(\d+)\//.exec(record)?.[1])) || (todo && sessions.has(sources.spokenTodos.chatOf(todo.id_str) ?? 0));
  const isFirst = ({ text }: Finding, place: number, all: readonly Finding[]) =>
    !all.slice(0, place).some((other) => other.text.includes(text));
  return about
    .filter((finding) => !isRetold(finding))
    .filter(isFirst)
    .toSorted((a, b) => isSent(b) - isSent(a) || a.createdAt - b.createdAt);
}

/** All that was said in one meeting has one source, which is then told once. What somebody asks there is no news without the reply. */
function toLine(
  { text, replies = [], source, speaker, session, createdAt }: Finding,
  { account, now, timeZone }: Assignment,
  { chats, listenings }: JobSources,
): Line {
  const chat = session === undefined ? undefined : chats.find(account, session);
  if (!chat) return { text, source };
  const said = [{ speaker, text }, ...replies.slice(0, 1)].map(withSpeaker).join(' – ');
  const at = listenings.find(account, { chatId: chat.id })?.started_at ?? createdAt;
  return { text: said, source: sourceLine({ place: sessionLink(chat), at }, now, timeZone) };
}

const summaryLine = (recap: Recap, { now, timeZone }: Assignment): Line => ({
  text: summaryOf(recap),
  source: sourceLine({ place: recapLink(recap), at: recap.started_at }, now, timeZone),
});

/** The meetings that were held about nothing else: all that came of them is news, whether or not somebody has named the subject. */
const meetingsAbout = ({ recaps, words }: Assignment, sources: JobSources): Recap[] =>
  recaps
    .map((recap) => named(recap, sources))
    .filter((recap) => summaryOf(recap) !== '' && subjectsIn(words).some((subject) => isAbout(recap.title, subject)));

const tellOthers = (count: number, where: NamedRoutine): string =>
  `You’ll find ${count === 1 ? 'the other one' : `the ${count} others`} in ${routineLink(where)}.`;

/** What a text can be made of: the meetings, what is new about what its instructions name, and the open to-dos. */
function notesFor(assignment: Assignment, sources: JobSources): string[] {
  const { account, recaps, now, timeZone } = assignment;
  const meetings = recaps.toReversed().map((recap) => {
    const { title, summary, body, started_at } = named(recap, sources);
    return `Meeting “${title}” on ${describeDay(started_at, now, timeZone)}:\n${summary}\n\n${body}`;
  });
  const news = newsOf(assignment, sources).filter(({ isOfApps }) => !isOfApps);
  const told = news.map((finding) => `${withoutMarks(finding.source)}\n${withSpeaker(finding)}`);
  const due = (time: number | null) => (time === null ? '' : `, due ${describeDay(time, now, timeZone)}`);
  const todos = sources.todos.open(account).map(({ content, deadline_at }) => `- ${content}${due(deadline_at)}`);
  return [...meetings, ...told, ...(todos.length > 0 ? [`Open to-dos of the user:\n${todos.slice(0, MOST_TODOS).join('\n')}`] : [])];
}

/** Whether the calendar says that there was nothing to listen to. */
function hadNoMeetings({ account, recaps, since, now }: Assignment, sources: JobSources): boolean {
  const { calendar } = sources;
  const isMet = (meeting: KnownMeeting) => meeting.startsAt >= since && othersOf(account, meeting, sources).length > 0;
  return recaps.length === 0 && calendar.isConnected(account) && !calendar.between(account, since, now).some(isMet);
}

/** What a run says of the jobs that have found nothing. Beside others, it's not worth a word that there were no meetings. */
export function describeNothing(jobs: readonly JobName[], assignment: Assignment, sources: JobSources, isAlone: boolean): string {
  const told = new Set(jobs.map((job) => JOBS[job].nothing(assignment, sources)));
  if (!isAlone && hadNoMeetings(assignment, sources)) told.delete(tellNoMeetings(assignment));
  return [...told].filter(Boolean).join(' ');
}

export const JOBS: Readonly<Record<JobName, Job>> = {
  todos: {
    nothing: () => 'Nothing is due.',
    find: async ({ account, until }, { reader, routines, todos }) => {
      const due = await eachOnce(
        todos.open(account).filter(({ deadline_at }) => deadline_at !== null && deadline_at < until),
        reader,
      );
      if (due.length === 0) return [];
      const lines = due.map(({ content, id_str }) => ({ text: content, todo: id_str }));
      const rest = due.length - MOST_TODOS;
      const others = rest > 0 ? tellOthers(rest, routines.forTodos(account)) : undefined;
      return [{ lead: describeDue(due.length), lines, others, isInMessage: true }];
    },
  },
  agenda: {
    nothing: ({ account }, { calendar }) => (calendar.isConnected(account) ? 'Nothing is in your calendar.' : ''),
    find: async (assignment, sources) => agendaOf(assignment, sources),
  },
  preparation: {
    nothing: () => '',
    find: preparationsOf,
  },
  meetings: {
    nothing: tellNoMeetings,
    find: async (assignment, sources) => {
      const { recaps, now, timeZone } = assignment;
      const lines: Line[] = [];
      for (const each of recaps) {
        await nextTurn();
        const recap = named(each, sources);
        const none = `[The recap of ${describeDay(recap.started_at, now, timeZone)}](${addressOf(recap)}) has no summary.`;
        lines.push(summaryOf(recap) ? summaryLine(recap, assignment) : { text: titleOf(recap), source: none });
      }
      return lines.length > 0 ? [{ lead: leadToMeetings(lines.length), lines }] : [];
    },
  },
  questions: inMeetings('No question stayed open.', UNANSWERED, async ({ session, clear, all }, sources) =>
    (await openQuestions(clear, all)).filter((question) => !isAnsweredLater(question, session, sources)),
  ),
  promises: inMeetings('Nobody has promised anything.', PROMISED, ({ session, clear }, sources) => promisedIn(session, clear, sources)),
  'own-promises': inMeetings(
    'You have promised nothing.',
    // Around one microphone, anybody can be the user.
    (session, sources) => (userIn(session, sources) ? 'You promised this, or were asked for it, in' : PROMISED),
    ({ session, clear }, sources) => promisedIn(session, clear, sources, 'user'),
  ),
  'promises-of-others': inMeetings('Nobody has promised you anything.', PROMISED, ({ session, clear }, sources) =>
    promisedIn(session, clear, sources, 'others'),
  ),
  decisions: inMeetings('Nothing was decided.', 'This was decided in', decisionsIn),
  news: {
    nothing: ({ words }) => `There is nothing new about “${plain(words)}”.`,
    find: async (assignment, sources) => {
      const held = meetingsAbout(assignment, sources);
      // What was said there tells less than its summary.
      const isHeld = ({ session, record }: Finding) => held.some(({ chat }) => session === chat || record.startsWith(`recap/${chat}/`));
      const news = newsOf(assignment, sources).filter((finding) => !isHeld(finding));
      // A reply already stands beside its question.
      const told = new Set(news.flatMap(({ session, replies = [] }) => (session === undefined ? [] : (replies[0]?.text ?? []))));
      const others = news.filter(({ text, replies = [] }) => replies.length > 0 || !told.has(text));
      const lines = [
        ...held.map((recap) => summaryLine(recap, assignment)),
        ...others.map((finding) => toLine(finding, assignment, sources)),
      ];
      return lines.length > 0 ? [{ lead: `This is new about “${plain(assignment.words)}”:`, lines }] : [];
    },
  },
  reminder: {
    nothing: () => '',
    find: async ({ words }) => [{ lead: plain(capitalized(words)), lines: [] }],
  },
  text: {
    nothing: () => 'I can’t write this now: it takes a language model, and I run without one.',
    find: async (assignment, sources) => {
      const text = await writeForRoutine(assignment, notesFor(assignment, sources), sources);
      return text ? [{ lead: text, lines: [], isWritten: true }] : [];
    },
  },
};
