import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Todo } from '../../common/server/api/tasks.ts';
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
import { SURELY_SETTLES } from '../language/talk/read-talk.ts';
import { DAY_SECONDS, dayOf, describeClock, describeDay, fromWall, toWall } from '../language/wall-clock.ts';
import { capitalized, listed } from '../language/wording.ts';
import { inQuotes, plain, withSpeaker } from '../language/write-markdown.ts';
import type { Session } from '../listening/sessions.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import { withoutMarks } from '../outside-agents/memory.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { addressOf, type Recap, titleOf } from '../recaps/recaps.ts';
import { openQuestions, understoodIn, withSpeakers } from '../recaps/speech.ts';
import { eachOnce } from '../todos/each-once.ts';
import { hasGone } from '../todos/own-hour.ts';
import { notToldDone, toldSince } from '../todos/told-done.ts';
import { askedInVain } from './asked-in-vain.ts';
import { type ChangedDate, changedDates } from './changed-dates.ts';
import { absencesOf, agendaOf, preparationsOf } from './coming-meetings.ts';
import { duePromises } from './due-promises.ts';
import { typedSince } from './kept-since.ts';
import { notesAhead } from './notes-ahead.ts';
import { openMatters } from './open-matters.ts';
import { outOfTouch } from './out-of-touch.ts';
import type { JobName } from './plan.ts';
import { promisedIn, userIn, YOU } from './promised.ts';
import { describeDue, leadToMeetings, MOST_TODOS, UNANSWERED } from './report.ts';
import { statusOf } from './status.ts';
import { isAbout, subjectsIn } from './subjects.ts';
import { type Weighed, weighedIn } from './worth-telling.ts';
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
  /** When it is done again, where it has set times. */
  readonly next?: number | undefined;
  /** Meetings that come later are told the next time. */
  readonly meetingsUntil: number;
  readonly timeZone: string;
  /** Of the meeting that it comes after, else of all meetings since the last run. */
  readonly recaps: readonly Recap[];
  /** The meeting that it comes before. */
  readonly meeting?: KnownMeeting | undefined;
  /** Whom or what it is to be about, where the routine is only for some meetings. */
  readonly about?: string | undefined;
  /** Whether the user was told of late what there is to know before that one. */
  readonly isPrepared?: boolean;
}

/** Something that was found, in the user's words. */
export interface Line {
  readonly text: string;
  /** Where it stands, as a sentence in Markdown. */
  readonly source?: string;
  /** When it takes place, as the end of a sentence. */
  readonly when?: string;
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

export type JobSources = Sources & Pick<ServiceContext, 'people' | 'speakers' | 'spokenTodos' | 'store'>;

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

/** What was found in meetings, each thing below the link to its own. */
async function readMeetings(
  account: number,
  recaps: readonly Recap[],
  lead: (session: Session) => string,
  read: (meeting: Meeting, recap: Recap) => Promise<readonly (string | Line)[]>,
  sources: JobSources,
): Promise<Section[]> {
  const sections: Section[] = [];
  for (const recap of recaps) {
    await nextTurn();
    const session = sources.listenings.find(account, { listeningId: recap.listening });
    if (!session) continue;
    const all = sources.transcripts.of(account, session.id);
    const texts = await read({ session, all, clear: understoodIn(all) }, recap);
    if (texts.length === 0) continue;
    sections.push({
      lead: `${lead(session)} ${recapLink(named(recap, sources))}:`,
      lines: texts.map((text) => (typeof text === 'string' ? { text } : text)),
    });
  }
  return sections;
}

/** A job that reads what was said in each meeting. */
const inMeetings = (nothing: string, lead: string, read: (meeting: Meeting, sources: JobSources) => Promise<readonly string[]>): Job => ({
  nothing: (assignment) => (assignment.recaps.length > 0 ? nothing : tellNoMeetings(assignment)),
  find: ({ account, recaps }, sources) =>
    readMeetings(
      account,
      recaps,
      () => lead,
      (meeting) => read(meeting, sources),
      sources,
    ),
});

/** Tells what somebody has promised when it is due. */
const promisesOf = (
  whose: 'user' | 'others',
  nothing: string,
  lead: (session: Session, sources: JobSources, isOften: boolean) => string,
): Job => ({
  nothing: (assignment) => (assignment.recaps.length > 0 ? nothing : tellNoMeetings(assignment)),
  find: (assignment, sources) => {
    const { account } = assignment;
    const { recaps, isDue, isOften } = duePromises(assignment, whose, sources);
    const people = assignment.meeting ? othersOf(account, assignment.meeting, sources).map(({ name }) => name) : [];
    const met = people.length > 0 && people.every(Boolean) ? people : undefined;
    const isReminding = ({ deadline_at }: Todo) => isOften && whose === 'user' && deadline_at !== null;
    const listed = sources.todos.open(account).flatMap((todo) => (isReminding(todo) ? todo.content : []));
    return readMeetings(
      account,
      recaps,
      (session) => lead(session, sources, isOften),
      ({ session, clear }, recap) => promisedIn(session, clear, sources, { whose, met, listed, isDue: (due) => isDue(recap, due) }),
      sources,
    );
  },
});

/** "We've decided to close the street, and I'll tell the police" takes something on, too. */
const SAYS_SO = /\b(?:we|it|that)(?:['’](?:ve|s)| have| has| was| is)?(?: (?!not|never)\p{L}+)? (?:decided|agreed|settled)\b/iu;

/** Who hands a list of decisions on wants none that is none. */
const LEAST_DECIDED = 0.14;

async function decisionsIn({ session, clear }: Meeting, sources: JobSources): Promise<string[]> {
  const isSure = ({ worth, from }: Weighed) =>
    !worth || (worth.decided >= LEAST_DECIDED && from.some(({ reading }) => reading.decision >= SURELY_SETTLES));
  const isDecided = (line: Weighed) => (line.kind === 'decided' && isSure(line)) || (line.kind === 'promised' && SAYS_SO.test(line.text));
  const lines = await weighedIn(withSpeakers(session, clear, sources), MOST_DECISIONS);
  return lines.filter(isDecided).map(({ text }) => text);
}

function withYou(session: Session, speech: readonly Speech[], sources: JobSources) {
  const user = userIn(session, sources);
  return withSpeakers(session, speech, sources).map((said) => (said.speaker === user ? { ...said, speaker: YOU } : said));
}

const MOST_BESIDE = 3;

/** Who has heard of it in one meeting needn't hear of it after the next. */
const TOLD_SECONDS = 14 * DAY_SECONDS;

function newlyChanged(session: Session, clear: readonly Speech[], { account }: Assignment, sources: JobSources): ChangedDate[] {
  const changed = changedDates(withYou(session, clear, sources), session);
  if (changed.length === 0) return [];
  const earlier = sources.recaps
    .endedSince(account, session.started_at - TOLD_SECONDS)
    .flatMap(({ listening }) => sources.listenings.find(account, { listeningId: listening }) ?? [])
    .filter(({ started_at }) => started_at < session.started_at)
    .flatMap((each) => changedDates(withYou(each, understoodIn(sources.transcripts.of(account, each.id)), sources), each));
  return changed.filter(({ old, day }) => !earlier.some((other) => other.old === old && other.day === day));
}

/** Both days of something that was moved, with what else the calendar has on the new one. */
function newDay({ old, day }: ChangedDate, { account, now, timeZone }: Assignment, { calendar }: JobSources): string {
  const meetings = calendar.between(account, day, day + DAY_SECONDS).filter(({ startsAt }) => startsAt >= day);
  const named = meetings
    .slice(0, MOST_BESIDE)
    .map(({ title, startsAt }) => `${inQuotes(title || 'Untitled')} at ${describeClock(startsAt, timeZone)}`);
  const beside = named.length > 0 ? `, when your calendar has ${listed(named)}` : '';
  return `From ${describeDay(old, now, timeZone)}, to ${describeDay(day, now, timeZone)}${beside}.`;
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

const OFTEN_SECONDS = 4 * DAY_SECONDS;
const OWN_RECORD = /^message\//;

function newsAbout(subject: string, sent: readonly string[], assignment: Assignment, sources: JobSources): Finding[] {
  const { account, chat, since, now, next, timeZone } = assignment;
  const words = wordsOf(subject);
  const inquiry = { account, chat: chat.id, text: subject, now, timeZone, words };
  const found = [
    ...(sent.length > 0 ? searchFiles.find({ ...inquiry, files: sent }, sources) : []),
    ...SEARCHES.flatMap(({ find }) => find({ ...inquiry, since }, sources)),
  ];
  // Who hears of it each day knows what they have told themselves.
  const isKnown = ({ record }: Finding) => next !== undefined && next - now < OFTEN_SECONDS && OWN_RECORD.test(record);
  return found.filter((finding) => {
    if (isKnown(finding)) return false;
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

/** What a run says of the jobs that have found nothing. Beside what others found, only meetings that nobody has listened to are worth a word. */
export function describeNothing(jobs: readonly JobName[], assignment: Assignment, sources: JobSources, isAlone: boolean): string {
  const told = [...new Set(jobs.map((job) => JOBS[job].nothing(assignment, sources)))].filter(Boolean);
  const isMissing = (text: string) => text === tellNoMeetings(assignment) && !hadNoMeetings(assignment, sources);
  return (isAlone ? told : told.filter(isMissing)).join(' ');
}

/** Whether the user has said today that they have done what they are to be reminded of. Of what comes twice a day, they may have done one. */
async function isToldDone({ account, words, since, now, next, timeZone }: Assignment, sources: JobSources): Promise<boolean> {
  const midnight = fromWall(dayOf(toWall(now, timeZone)), timeZone);
  if (next === undefined || since >= midnight) return false;
  const left = await notToldDone([{ task: words }], toldSince(account, midnight, sources), 'deed', sources.reader);
  return left.length === 0;
}

/** Those of the to-dos of which the user hasn't typed since that they are done. What repeats was done for that day only. */
async function notTyped(due: readonly Todo[], { account, now, timeZone }: Assignment, sources: JobSources): Promise<Todo[]> {
  const midnight = fromWall(dayOf(toWall(now, timeZone)), timeZone);
  const typed = typedSince(account, Math.min(...due.map(({ created_at }) => created_at)), sources);
  const left: Todo[] = [];
  for (const todo of due) {
    const isSince = (at: number) => at > todo.created_at && (!todo.recurrence || at >= midnight);
    const notes = typed.flatMap(({ text, at }) => (isSince(at) ? text : []));
    left.push(...(await notToldDone([{ task: todo.content, todo }], notes, 'deed', sources.reader)).map((each) => each.todo));
  }
  return left;
}

export const JOBS: Readonly<Record<JobName, Job>> = {
  todos: {
    nothing: () => 'Nothing is due.',
    find: async (assignment, sources) => {
      const { account, until, now, timeZone } = assignment;
      const { reader, routines, todos } = sources;
      const isDue = ({ deadline_at }: Todo) => deadline_at !== null && deadline_at < until && !hasGone(deadline_at, now, timeZone);
      const due = await notTyped(await eachOnce(todos.open(account).filter(isDue), reader), assignment, sources);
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
  absences: {
    nothing: ({ account }, { calendar }) => (calendar.isConnected(account) ? 'Nobody has declined a meeting.' : ''),
    find: async (assignment, sources) => absencesOf(assignment, sources),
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
  questions: inMeetings('No question stayed open.', UNANSWERED, async ({ session, clear, all }, sources) => {
    const open = new Set([...(await openQuestions(clear, all)), ...askedInVain(sayingsIn(clear))]);
    return [...open].filter((question) => !isAnsweredLater(question, session, sources));
  }),
  promises: inMeetings('Nobody has promised anything.', PROMISED, ({ session, clear }, sources) => promisedIn(session, clear, sources)),
  // Around one microphone, anybody can be the user.
  'own-promises': promisesOf('user', 'You have promised nothing.', (session, sources) =>
    userIn(session, sources) ? 'You promised this, or were asked for it, in' : PROMISED,
  ),
  'promises-of-others': promisesOf('others', 'I know of nothing that others still owe you.', (_, _sources, isOften) =>
    isOften ? 'You’re still waiting for this from' : PROMISED,
  ),
  open: {
    nothing: () => '',
    find: openMatters,
  },
  dates: {
    nothing: () => 'No date has changed.',
    find: (assignment, sources) =>
      readMeetings(
        assignment.account,
        assignment.recaps,
        () => 'This got another date in',
        async ({ session, clear }) =>
          newlyChanged(session, clear, assignment, sources).map((changed) => ({
            text: changed.text,
            source: newDay(changed, assignment, sources),
          })),
        sources,
      ),
  },
  status: {
    nothing: () => 'I’ve heard of nothing that got done, is late or has to be settled.',
    find: statusOf,
  },
  decisions: inMeetings('Nothing was decided.', 'This was decided in', decisionsIn),
  notes: {
    nothing: () => 'You’ve noted nothing for then.',
    find: async (assignment, sources) => notesAhead(assignment, sources),
  },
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
  touch: {
    nothing: () => '',
    find: async (assignment, sources) => outOfTouch(assignment, sources),
  },
  reminder: {
    nothing: () => '',
    find: async (assignment, sources) =>
      (await isToldDone(assignment, sources)) ? [] : [{ lead: plain(capitalized(assignment.words)), lines: [] }],
  },
  text: {
    nothing: () => 'I can’t write this now: it takes a language model, and I run without one.',
    find: async (assignment, sources) => {
      const text = await writeForRoutine(assignment, notesFor(assignment, sources), sources);
      return text ? [{ lead: text, lines: [], isWritten: true }] : [];
    },
  },
};
