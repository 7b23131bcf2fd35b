import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { recapLink } from '../assistant/links.ts';
import type { ServiceContext } from '../context.ts';
import { fileNameOf } from '../files/file-name.ts';
import { say } from '../i18n/texts.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { fold } from '../language/stem.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { othersIn } from '../people/speakers.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { OUTCOMES } from '../recaps/outcome-lines.ts';
import type { Recap } from '../recaps/recaps.ts';
import { headingOf, headingsOf } from '../recaps/text.ts';
import { OWNER } from '../todos/each-once.ts';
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
  Pick<ServiceContext, 'chats' | 'files' | 'identity' | 'preparations' | 'recapTodos' | 'speakers' | 'todos' | 'transcripts'>;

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
  /** The names of those who were there and aren't invited now. */
  readonly strangers: readonly string[];
}

/** What of a session concerns the meeting. */
interface EarlierSession extends Pick<Related, 'recap' | 'isSame'> {
  readonly open: readonly string[];
  readonly decided: readonly string[];
}

/** What there is to know before a meeting. */
interface Known {
  /** The user's open to-dos that concern the meeting, wherever they are from. */
  readonly todos: readonly string[];
  readonly sessions: readonly EarlierSession[];
}

const MOST_EARLIER = 3;
/** Nobody remembers what was before. */
const LOOKED_THROUGH = 200;
/** So many sessions are looked at before others get their turn. */
const SLICE = 20;
const MOST_IN_GIST = 3;

const nameOf = ({ name, email }: MeetingPerson): string => name || email;

const isSamePerson = (one: MeetingPerson, other: MeetingPerson): boolean =>
  (one.email !== '' && one.email === other.email) || (one.name !== '' && fold(one.name) === fold(other.name));

/** The sessions of the same series or about the same thing, and those with the same people: the nearest first, and of these the newest. */
async function findRelated(account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Related[]> {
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
    const present = [...heard, ...(held ? othersOf(account, held, sources) : [])];
    const shared = invited.filter((person) => present.some((each) => isSamePerson(each, person))).length;
    const strangers = [...new Set(present.filter((each) => !invited.some((person) => isSamePerson(each, person))).map(nameOf))];
    // Short sessions have a name, but no title that tells what they were about.
    return isSame || shared > 0 ? { recap: { ...recap, title: recap.title || name }, isSame, shared, strangers } : undefined;
  };

  const related: Related[] = [];
  for (const [at, recap] of recaps.latest(account, LOOKED_THROUGH).entries()) {
    if (at % SLICE === 0) await nextTurn();
    const found = recap.content_state === 'no_signal' ? undefined : relate(recap);
    if (found) related.push(found);
  }
  // Beside the meeting's own sessions, one that a single guest was in as well tells of something else.
  const fewest = related.some(({ isSame }) => isSame) ? invited.length / 2 : 0;
  return related
    .filter(({ isSame, shared }) => isSame || shared > fewest)
    .toSorted(
      (a, b) => Number(b.isSame) - Number(a.isSame) || (a.isSame ? 0 : b.shared - a.shared || a.strangers.length - b.strangers.length),
    )
    .slice(0, MOST_EARLIER);
}

/** The sessions that tell what to know before a meeting. */
export const findEarlier = async (account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Recap[]> =>
  (await findRelated(account, meeting, sources)).map(({ recap }) => recap);

const summaryOf = ({ summary }: Recap): string[] => markdownLines(summary).map(({ text }) => text);

/** What was decided; of a recap that its user has written, the summary. */
function decidedIn(recap: Recap): string[] {
  const lines = markdownLines(recap.body);
  const isOwn = !OUTCOMES.some((outcome) => lines.some(({ heading }) => headingsOf(outcome).has(heading)));
  const decided = headingsOf('decided');
  return isOwn ? summaryOf(recap) : lines.flatMap(({ heading, text }) => (decided.has(heading) ? text : []));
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

async function findKnown(account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Known> {
  const isAbout = concerns(meeting.title, othersOf(account, meeting, sources));
  const related = await findRelated(account, meeting, sources);
  const sessions = related
    .map((each) => readEarlier(each, isAbout, sources))
    .filter(({ isSame, open, decided }) => isSame || open.length + decided.length > 0);
  const told = new Set(sessions.flatMap(({ open }) => open));
  const todos = sources.todos.open(account).flatMap(({ content }) => (isAbout(content) && !told.has(content) ? content : []));
  return { todos, sessions };
}

function write(
  account: number,
  meeting: KnownMeeting,
  { todos, sessions }: Known,
  { now, timeZone }: Moment,
  sources: PrepareSources,
): string {
  const { title, startsAt, endsAt, place } = meeting;
  const day = describeDay(startsAt, now, timeZone);
  const time = `${day}, ${describeClock(startsAt, timeZone)} – ${describeClock(endsAt, timeZone)}`;
  const people = othersOf(account, meeting, sources).map((person) => plain(nameOf(person)));
  const told = sessions.map(({ recap }) => {
    const lines = summaryOf(recap).map((line) => `- ${plain(line)}`);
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
    `## ${headingOf('open')}`,
    open.join('\n') || 'Nothing stayed open.',
  ];
  return `${parts.filter(Boolean).join('\n\n')}\n`;
}

/** What is open comes first, but leaves room for a decision; and all of the meeting's own sessions comes before the others. */
function gistOf({ todos, sessions }: Known): string[] {
  const own = sessions.filter(({ isSame }) => isSame);
  const groups = [own, sessions.filter(({ isSame }) => !isSame)].filter(({ length }) => length > 0);
  const lines = (groups.length > 0 ? groups : [[]]).flatMap((group, at) => {
    const open = [...group.flatMap(({ open }) => open), ...(at === 0 ? todos : [])];
    const decided = group.flatMap(({ decided }) => decided);
    return [...open.slice(0, MOST_IN_GIST - 1), ...decided.slice(0, 1), ...open.slice(MOST_IN_GIST - 1), ...decided.slice(1)];
  });
  return [...new Set(lines)].slice(0, MOST_IN_GIST);
}

/** What to know before a meeting, and the page that says it. */
async function compose(account: number, meeting: KnownMeeting, moment: Moment, sources: PrepareSources) {
  const known = await findKnown(account, meeting, sources);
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
