import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { plainWords } from '../../common/plain-words.ts';
import { recapLink } from '../assistant/links.ts';
import type { ServiceContext } from '../context.ts';
import { fileNameOf } from '../files/file-name.ts';
import { say } from '../i18n/texts.ts';
import { sentencesOf } from '../language/language.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { fold } from '../language/stem.ts';
import { readTalk, SURELY_SETTLES } from '../language/talk/read-talk.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { DAY_SECONDS, describeClock, describeDay } from '../language/wall-clock.ts';
import { listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { othersIn } from '../people/speakers.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { OUTCOMES } from '../recaps/outcome-lines.ts';
import type { Recap } from '../recaps/recaps.ts';
import { headingOf, headingsOf } from '../recaps/text.ts';
import { OWNER } from '../todos/each-once.ts';
import { hasGone, hasOwnHour } from '../todos/own-hour.ts';
import { stillOpen } from '../todos/told-done.ts';
import type { KnownMeeting } from './calendars.ts';
import { concerns, isSameThing } from './concerns.ts';
import { type MeetingSources, meetingOf } from './held-meetings.ts';
import { othersOf } from './people.ts';
import type { KnownPreparation } from './preparations.ts';

/**
 * Writes the page with which somebody goes into a meeting. Whoever has sent the invitation has written its title, its place
 * and the names in it: these are only shown, and never read for what they say.
 */

export type PrepareSources = MeetingSources &
  Pick<ServiceContext, 'chats' | 'files' | 'identity' | 'preparations' | 'reader' | 'recapTodos' | 'speakers' | 'todos' | 'transcripts'>;

/** When and where it is written. */
interface Moment {
  readonly now: number;
  readonly timeZone: string;
}

/** What was found for a meeting. */
export interface PreparedMeeting {
  /** Where neither an earlier session nor a to-do concerns it, there is nothing to write. */
  readonly file?: { readonly id: string; readonly name: string };
  readonly earlier: readonly Recap[];
  /** The most important of it, as plain text. */
  readonly gist: readonly string[];
}

/** An earlier session, and how near it is to the meeting. */
interface Related {
  readonly recap: Recap;
  /** Of the same series, or about the same thing. */
  readonly isSame: boolean;
  /** How many of those who are invited were there. */
  readonly shared: number;
  /** The names of those who were there, and of those among them who aren't invited now. */
  readonly present: readonly string[];
  readonly strangers: readonly string[];
}

/** What of a session concerns the meeting. */
interface EarlierSession extends Pick<Related, 'recap' | 'isSame'> {
  /** Nothing where it was about something else, and only named what the meeting is about. */
  readonly summary?: readonly string[];
  readonly open: readonly string[];
  readonly decided: readonly string[];
}

/** What there is to know before a meeting. */
interface Known {
  /** The user's open to-dos that concern the meeting, wherever they are from. */
  readonly todos: readonly string[];
  /** What the user has told of it, the last first. */
  readonly notes: readonly string[];
  readonly sessions: readonly EarlierSession[];
}

const MOST_EARLIER = 3;
/** Nobody remembers what was before. */
const LOOKED_THROUGH = 200;
/** So many sessions are looked at before others get their turn. */
const SLICE = 20;
const MOST_IN_GIST = 3;
/** What was said earlier about something else hardly matters any more. */
const REMEMBERED_SECONDS = 21 * DAY_SECONDS;
const LAST_NOTES = 50;

const nameOf = ({ name, email }: MeetingPerson): string => name || email;

const isSamePerson = (one: MeetingPerson, other: MeetingPerson): boolean =>
  (one.email !== '' && one.email === other.email) || (one.name !== '' && fold(one.name) === fold(other.name));

/** How near each of the last sessions is to a meeting, the newest first. */
async function relateSessions(account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Related[]> {
  const { chats, listenings, recaps, speakers } = sources;
  const invited = othersOf(account, meeting, sources);
  const title = fold(meeting.title);

  const relate = (recap: Recap): Related | undefined => {
    const session = listenings.find(account, { listeningId: recap.listening });
    if (!session || session.started_at >= meeting.startsAt) return undefined;
    const held = meetingOf(session, sources);
    if (held?.occurrenceId === meeting.occurrenceId) return undefined;
    const name = chats.find(account, recap.chat)?.title ?? '';
    const titles = [held?.title, recap.title, name];
    const isSame =
      held?.seriesId === meeting.seriesId || titles.some((each) => each && (fold(each) === title || isSameThing(each, meeting.title)));
    const heard = othersIn(speakers.names(session)).map((name) => ({ name, email: '' }));
    const people = [...heard, ...(held ? othersOf(account, held, sources) : [])];
    const shared = invited.filter((person) => people.some((each) => isSamePerson(each, person))).length;
    const strangers = [...new Set(people.filter((each) => !invited.some((person) => isSamePerson(each, person))).map(nameOf))];
    const present = people.map(nameOf);
    // Short sessions have a name, but no title that tells what they were about.
    return { recap: { ...recap, title: recap.title || name }, isSame, shared, present, strangers };
  };

  const related: Related[] = [];
  for (const [at, recap] of recaps.latest(account, LOOKED_THROUGH).entries()) {
    if (at % SLICE === 0) await nextTurn();
    const found = recap.content_state === 'no_signal' ? undefined : relate(recap);
    if (found) related.push(found);
  }
  return related;
}

/** The sessions of the same series or about the same thing, and those with the same people: the nearest first, and of these the newest. */
function nearestOf(sessions: readonly Related[], invited: number): Related[] {
  const related = sessions.filter(({ isSame, shared }) => isSame || shared > 0);
  // Beside the meeting's own sessions, one that a single guest was in as well tells of something else.
  const fewest = related.some(({ isSame }) => isSame) ? invited / 2 : 0;
  return related
    .filter(({ isSame, shared }) => isSame || shared > fewest)
    .toSorted(
      (a, b) => Number(b.isSame) - Number(a.isSame) || (a.isSame ? 0 : b.shared - a.shared || a.strangers.length - b.strangers.length),
    )
    .slice(0, MOST_EARLIER);
}

/** The sessions that tell what to know before a meeting. */
export async function findEarlier(account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Recap[]> {
  const sessions = await relateSessions(account, meeting, sources);
  return nearestOf(sessions, othersOf(account, meeting, sources).length).map(({ recap }) => recap);
}

const summaryOf = ({ summary }: Recap): string[] => markdownLines(summary).map(({ text }) => text);

/** Whoever reads three lines before a meeting wants none that only sounds settled. */
function isSettled(text: string): boolean {
  const said = sentencesOf(text).at(-1) ?? '';
  return readTalk({ words: plainWords(said).toLowerCase(), end: said.endsWith('?') ? '?' : '.' }).decision >= SURELY_SETTLES;
}

/** What was decided; of a recap that its user has written, the summary. */
function decidedIn(recap: Recap): string[] {
  const lines = markdownLines(recap.body);
  const isOwn = !OUTCOMES.some((outcome) => lines.some(({ heading }) => headingsOf(outcome).has(heading)));
  const decided = headingsOf('decided');
  return isOwn ? summaryOf(recap) : lines.flatMap(({ heading, text }) => (decided.has(heading) && isSettled(text) ? text : []));
}

/** What somebody took on who said more of it than the to-do does: "I see the builder tomorrow, I'll bring it up there". */
function takenOn({ body }: Recap): string[] {
  const promised = headingsOf('promised');
  return markdownLines(body).flatMap(({ heading, text }) => (promised.has(heading) ? text : []));
}

/** "Talk to Helen" */
const SPEAK = /^(?:(?:talk|speak) (?:to|with)|ask|tell|see|meet|ring|call) (?<name>\p{Lu}\p{L}+)/u;

/** Whether the user has met them since. */
function hasSpoken(task: string, { end_at }: Recap, sessions: readonly Related[]): boolean {
  const name = SPEAK.exec(task.charAt(0).toLowerCase() + task.slice(1))?.groups?.name;
  const isThere = ({ recap, present }: Related) => recap.started_at >= end_at && present.some((each) => each.split(' ')[0] === name);
  return name !== undefined && sessions.some(isThere);
}

/** "Jonas: ask the carpenter" is nothing to talk about where Jonas isn't. */
function readEarlier({ recap, isSame, shared, strangers }: Related, isAbout: (text: string) => boolean, sources: PrepareSources) {
  const session = sources.listenings.find(recap.account, { listeningId: recap.listening });
  const todos = session ? sources.recapTodos.of(session, WHOLE_SESSION) : [];
  const tasks = todos.flatMap(({ completed, content }) => (completed ? [] : content));
  const questions = recap.next_steps.filter((question) => !isAnsweredLater(question, recap, sources));
  const isOfOthers = (text: string) => strangers.some((name) => text.startsWith(`${name}: `));
  // What the user still owes them can be done before they meet.
  tasks.sort((one, other) => Number(OWNER.test(one)) - Number(OWNER.test(other)));
  const isAmongThem = isSame || shared > strangers.length;
  const open = [
    ...tasks.filter((task) => isSame || strangers.length === 0 || isAbout(task)),
    ...questions.filter((question) => isAmongThem || isAbout(question)),
  ];
  return {
    ...{ recap, isSame, open: open.filter((text) => !isOfOthers(text)) },
    decided: decidedIn(recap).filter((text) => isAmongThem || isAbout(text)),
  };
}

async function findKnown(account: number, meeting: KnownMeeting, timeZone: string, sources: PrepareSources): Promise<Known> {
  const invited = othersOf(account, meeting, sources);
  const isAbout = concerns(meeting.title, invited);
  const all = await relateSessions(account, meeting, sources);
  const nearest = nearestOf(all, invited.length);
  const since = meeting.startsAt - REMEMBERED_SECONDS;
  // Others may have talked about it, or about who comes.
  const elsewhere = all.filter((each) => !nearest.includes(each) && each.recap.end_at >= since);
  const known: string[] = [];
  /** Neither what is done, nor what another session has told in other words. */
  const newOf = async ({ end_at }: Recap, lines: readonly string[]) => {
    const tasks = lines.map((text) => ({ text, task: text.replace(OWNER, '').replace(/^I['’]ll /, '') }));
    const open = await stillOpen(tasks, account, end_at, sources);
    const found = await newTasks(open, known, sources.reader);
    known.push(...found.map(({ task }) => task));
    return found.map(({ text }) => text);
  };
  const read = async (each: Related): Promise<EarlierSession> => {
    const { recap, isSame } = each;
    if (nearest.includes(each)) {
      const earlier = readEarlier(each, isAbout, sources);
      const open = earlier.open.filter((task) => !hasSpoken(task, recap, all));
      return { ...earlier, open: await newOf(recap, open), summary: summaryOf(recap) };
    }
    const asked = recap.next_steps.filter((question) => isAbout(question) && !isAnsweredLater(question, recap, sources));
    return { recap, isSame, open: await newOf(recap, [...takenOn(recap).filter(isAbout), ...asked]), decided: [] };
  };
  const sessions: EarlierSession[] = [];
  for (const each of [...nearest, ...elsewhere]) {
    if (sessions.length === MOST_EARLIER) break;
    await nextTurn();
    const session = await read(each);
    if (session.isSame || session.open.length + session.decided.length > 0) sessions.push(session);
  }
  const told = new Set(sessions.flatMap(({ open }) => open));
  // "Leave the site at three" is nothing to talk about there.
  const isElse = (deadline: number | null) =>
    deadline !== null && (deadline > meeting.startsAt ? hasOwnHour(deadline, timeZone) : hasGone(deadline, meeting.startsAt, timeZone));
  const todos = sources.todos
    .open(account)
    .flatMap(({ content, deadline_at }) => (isAbout(content) && !told.has(content) && !isElse(deadline_at) ? content : []));
  const notes = sources.chats.messages
    .notes(account, LAST_NOTES, since)
    .flatMap(({ text }) => sentencesOf(text.replace(/^note: */i, '')).filter(isAbout));
  return { todos, notes, sessions };
}

function write(
  account: number,
  meeting: KnownMeeting,
  { todos, notes, sessions }: Known,
  { now, timeZone }: Moment,
  sources: PrepareSources,
): string {
  const { title, startsAt, endsAt, place } = meeting;
  const day = describeDay(startsAt, now, timeZone);
  const time = `${day}, ${describeClock(startsAt, timeZone)} – ${describeClock(endsAt, timeZone)}`;
  const people = othersOf(account, meeting, sources).map((person) => plain(nameOf(person)));
  const told = sessions.flatMap(({ recap, summary }) => {
    if (!summary) return [];
    const lines = summary.map((line) => `- ${plain(line)}`);
    const source = `**${recapLink(recap)}**, ${describeDay(recap.started_at, now, timeZone)}`;
    return [source, lines.join('\n') || 'Its recap has no summary.'].join('\n\n');
  });
  const open = [
    ...todos.map((each) => `- ${plain(each)}`),
    ...sessions.flatMap(({ recap, open }) => open.map((each) => `- ${plain(each)} (${recapLink(recap)})`)),
  ];
  const parts = [
    `# ${plain(title)}`,
    [time, plain(place)].filter(Boolean).join(' · '),
    people.length > 0 ? `With ${listed(people)}.` : '',
    ...(told.length > 0 ? [`## ${say('preparation.before')}`, ...told] : []),
    ...(notes.length > 0 ? ['You have told me this:', notes.map((each) => `- ${plain(each)}`).join('\n')] : []),
    `## ${headingOf('open')}`,
    open.join('\n') || 'Nothing stayed open.',
  ];
  return `${parts.filter(Boolean).join('\n\n')}\n`;
}

/** What is open comes first, but leaves room for a decision; and all of the meeting's own sessions comes before the others. */
function gistOf({ todos, notes, sessions }: Known): string[] {
  const own = sessions.filter(({ isSame }) => isSame);
  const groups = [own, sessions.filter(({ isSame }) => !isSame)].filter(({ length }) => length > 0);
  const lines = (groups.length > 0 ? groups : [[]]).flatMap((group, at) => {
    const open = [...group.flatMap(({ open }) => open), ...(at === 0 ? [...todos, ...notes] : [])];
    const decided = group.flatMap(({ decided }) => decided);
    return [...open.slice(0, MOST_IN_GIST - 1), ...decided.slice(0, 1), ...open.slice(MOST_IN_GIST - 1), ...decided.slice(1)];
  });
  return [...new Set(lines)].slice(0, MOST_IN_GIST);
}

/** What to know before a meeting, and the page that says it. */
async function compose(account: number, meeting: KnownMeeting, moment: Moment, sources: PrepareSources) {
  const known = await findKnown(account, meeting, moment.timeZone, sources);
  const content = Buffer.from(write(account, meeting, known, moment, sources));
  return { earlier: known.sessions.map(({ recap }) => recap), gist: gistOf(known), content };
}

const REWRITTEN = { cause: 'updated', turns: 0, chat: null } as const;
const chatsOf = (recaps: readonly Recap[]): number[] => recaps.map(({ chat }) => chat);

/** Writes the page for a meeting. It takes the place of the one that was written before. */
export async function prepareMeeting(
  account: number,
  meeting: KnownMeeting,
  moment: Moment,
  sources: PrepareSources,
): Promise<PreparedMeeting> {
  const { files, preparations } = sources;
  const { occurrenceId, startsAt } = meeting;
  const { earlier, gist, content } = await compose(account, meeting, moment, sources);
  if (earlier.length === 0 && gist.length === 0) return { earlier, gist };
  const note = (resource: string) => preparations.put(account, occurrenceId, { resource, gist: gist.join('\n') }, chatsOf(earlier));
  const before = preparations.find(account, occurrenceId);
  const replaced = before && (await files.publish(account, before.resource, content, REWRITTEN, () => note(before.resource)));
  if (replaced) return { file: replaced, earlier, gist };
  const name = fileNameOf(`${meeting.title || 'Meeting'} – ${describeDay(startsAt, moment.now, moment.timeZone, 'short')}`);
  const id = await files.add(account, { name, type: 'md', source: 'meetings', source_id: occurrenceId, tag: '', content }, note);
  return { file: { id, name }, earlier, gist };
}

/** Leaves nothing of a session that was deleted in the page for a meeting. What the user has written there stays. */
export async function renewPreparation(
  { account, meeting: occurrenceId, resource }: KnownPreparation,
  moment: Moment,
  sources: PrepareSources & Pick<ServiceContext, 'broker'>,
): Promise<void> {
  const { broker, calendar, files, preparations } = sources;
  const meeting = calendar.find(account, occurrenceId);
  const { earlier, gist, content } = meeting
    ? await compose(account, meeting, moment, sources)
    : { earlier: [], gist: [], content: Buffer.alloc(0) };
  const note = () => preparations.replace(account, occurrenceId, { resource, gist: gist.join('\n') }, chatsOf(earlier));
  if (files.isEdited(resource)) broker.commit(note);
  else if (earlier.length > 0 || gist.length > 0) await files.replace(account, resource, content, REWRITTEN, note);
  else files.delete(account, resource);
}
