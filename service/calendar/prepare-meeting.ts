import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { recapLink } from '../assistant/links.ts';
import type { ServiceContext } from '../context.ts';
import { fileNameOf } from '../files/file-name.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { fold } from '../language/stem.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { othersIn } from '../people/speakers.ts';
import type { Recap } from '../recaps/recaps.ts';
import type { KnownMeeting } from './calendars.ts';
import { type MeetingSources, meetingOf } from './held-meetings.ts';
import { othersOf } from './people.ts';

/**
 * Writes the page with which somebody goes into a meeting. Whoever has sent the invitation has written its title, its place
 * and the names in it: these are only shown, and never read for what they say.
 */

export type PrepareSources = MeetingSources &
  Pick<ServiceContext, 'chats' | 'files' | 'identity' | 'preparations' | 'recapTodos' | 'speakers'>;

/** When and where it is written. */
interface Moment {
  readonly now: number;
  readonly timeZone: string;
}

/** What was written, with what it is based on. */
export interface PreparedMeeting {
  readonly file: { readonly id: string; readonly name: string };
  readonly earlier: readonly Recap[];
  /** The most important of it, as plain text. */
  readonly gist: readonly string[];
}

interface EarlierSession {
  readonly recap: Recap;
  readonly open: readonly string[];
}

const MOST_EARLIER = 3;
/** Nobody remembers what was before. */
const LOOKED_THROUGH = 200;
/** So many sessions are looked at before others get their turn. */
const SLICE = 20;
const MOST_IN_GIST = 3;

const nameOf = ({ name, email }: MeetingPerson): string => name || email;

/** The last sessions with this title, of this series or with one of these people, the newest first. */
export async function findEarlier(account: number, meeting: KnownMeeting, sources: PrepareSources): Promise<Recap[]> {
  const { chats, listenings, recaps, speakers } = sources;
  const invited = othersOf(account, meeting, sources);
  const emails = new Set(invited.map(({ email }) => email).filter(Boolean));
  const names = new Set(invited.map(({ name }) => fold(name)).filter(Boolean));
  const isInvited = ({ name, email = '' }: { readonly name: string; readonly email?: string }) =>
    emails.has(email) || names.has(fold(name));
  const title = fold(meeting.title);

  const isRelated = ({ listening, chat, title: recapTitle }: Recap): boolean => {
    const session = listenings.find(account, { listeningId: listening });
    if (!session || session.started_at >= meeting.startsAt) return false;
    const held = meetingOf(session, sources);
    if (held?.occurrenceId === meeting.occurrenceId) return false;
    const titles = [held?.title, recapTitle, chats.find(account, chat)?.title];
    if (held?.seriesId === meeting.seriesId || titles.some((each) => each && fold(each) === title)) return true;
    const present = othersIn(speakers.names(session)).map((name) => ({ name }));
    return [...present, ...(held ? othersOf(account, held, sources) : [])].some(isInvited);
  };

  const earlier: Recap[] = [];
  for (const [at, recap] of recaps.latest(account, LOOKED_THROUGH).entries()) {
    if (at % SLICE === 0) await nextTurn();
    if (recap.content_state !== 'no_signal' && isRelated(recap)) earlier.push(recap);
    if (earlier.length === MOST_EARLIER) break;
  }
  return earlier;
}

/** What of a session is still to be done, and the questions that nobody answered there. */
function openIn({ account, listening, next_steps }: Recap, { listenings, recapTodos }: PrepareSources): string[] {
  const session = listenings.find(account, { listeningId: listening });
  const todos = session ? recapTodos.of(session, WHOLE_SESSION) : [];
  return [...todos.flatMap(({ completed, content }) => (completed ? [] : content)), ...next_steps];
}

const summaryOf = ({ summary }: Recap): string[] => markdownLines(summary).map(({ text }) => text);

function write(
  account: number,
  meeting: KnownMeeting,
  earlier: readonly EarlierSession[],
  { now, timeZone }: Moment,
  sources: PrepareSources,
): string {
  const { title, startsAt, endsAt, place } = meeting;
  const day = describeDay(startsAt, now, timeZone);
  const time = `${day}, ${describeClock(startsAt, timeZone)} – ${describeClock(endsAt, timeZone)}`;
  const people = othersOf(account, meeting, sources).map((person) => plain(nameOf(person)));
  const told = earlier.map(({ recap }) => {
    const lines = summaryOf(recap).map((line) => `- ${plain(line)}`);
    const source = `**${recapLink(recap)}**, ${describeDay(recap.started_at, now, timeZone)}`;
    return [source, lines.join('\n') || 'Its recap has no summary.'].join('\n\n');
  });
  const open = earlier.flatMap(({ recap, open }) => open.map((each) => `- ${plain(each)} (${recapLink(recap)})`));
  const parts = [
    `# ${plain(title)}`,
    [time, plain(place)].filter(Boolean).join(' · '),
    people.length > 0 ? `With ${listed(people)}.` : '',
    '## What was said before',
    ...(told.length > 0
      ? [...told, '## Still open', open.join('\n') || 'Nothing stayed open.']
      : ['You have no earlier session with this title or these people.']),
  ];
  return `${parts.filter(Boolean).join('\n\n')}\n`;
}

/** Writes the page for a meeting. It takes the place of the one that was written before. */
export async function prepareMeeting(
  account: number,
  meeting: KnownMeeting,
  moment: Moment,
  sources: PrepareSources,
): Promise<PreparedMeeting> {
  const { files, preparations } = sources;
  const { occurrenceId } = meeting;
  const earlier = await findEarlier(account, meeting, sources);
  const sessions = earlier.map((recap) => ({ recap, open: openIn(recap, sources) }));
  const content = Buffer.from(write(account, meeting, sessions, moment, sources));
  const open = sessions.flatMap((session) => session.open);
  const gist = [...open, ...earlier.flatMap(summaryOf)].slice(0, MOST_IN_GIST);
  const note = (resource: string) => preparations.put(account, occurrenceId, { resource, gist: gist.join('\n') });

  const before = preparations.find(account, occurrenceId);
  const origin = { cause: 'updated', turns: 0, chat: null } as const;
  const replaced = before && (await files.publish(account, before.resource, content, origin, () => note(before.resource)));
  if (replaced) return { file: replaced, earlier, gist };
  const name = fileNameOf(meeting.title || 'Meeting');
  const id = await files.add(account, { name, type: 'md', source: 'meetings', source_id: occurrenceId, tag: '', content }, note);
  return { file: { id, name }, earlier, gist };
}
