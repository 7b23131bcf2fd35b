import { formatterIn, toWall } from '../../common/wall-clock.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import type { Portrait } from '../memory/documents.ts';
import { readSource, type SourceStores } from '../memory/sources.ts';
import { nameInSentence } from '../memory/topic-name.ts';
import { stemmer } from '../memory/topic-words.ts';
import type { Topic } from '../memory/topics.ts';
import { now } from '../store.ts';
import { count } from '../timeline/topics.ts';
import type { Encounter } from './encounters.ts';
import type { Answers } from './guests.ts';
import type { KnownPerson } from './people.ts';

/** The last meetings tell what somebody is about by now. */
const MOST_READ = 20;
const FEWEST_MEETINGS = 2;
/** What comes up once in a talk isn't what that was about. */
const FEWEST_MENTIONS = 2;

type Sources = SourceStores & Pick<ServiceContext, 'topics'>;

/** Whether Zelu has listened to it. Whom a calendar alone names was only invited. */
export const isHeard = ({ chat }: Pick<Encounter, 'chat'>): boolean => chat !== undefined;

/** "May 12", with the year where it is another one. */
export function dayInWords(moment: number): string {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const isThisYear = toWall(moment, timeZone).getUTCFullYear() === toWall(now(), timeZone).getUTCFullYear();
  return formatterIn(timeZone, { month: 'long', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) }).format(moment * 1000);
}

/** What most of the sessions with somebody were about; nothing where that differs. */
function subjectOf({ account, name }: KnownPerson, encounters: readonly Encounter[], sources: Sources): string | undefined {
  // One meeting tells what it was about by its title.
  if (encounters.length < FEWEST_MEETINGS) return undefined;
  const { topics } = sources;
  const chats = encounters.flatMap(({ chat }) => chat ?? []).slice(-MOST_READ);
  const sessions = chats.map((chat) => ({ account, kind: 'session', ref: String(chat) }) as const);
  // What was said in one of many meetings tells nothing of the others.
  const isMost = (times: number) => times * 2 > Math.min(encounters.length, MOST_READ);
  const own = fold(name).split(' ');
  const found = sessions.flatMap((session) => topics.ofSource(session));
  const shared = [...new Map(found.map((topic) => [topic.id, topic])).values()].filter(
    ({ id, title }) => isMost(found.filter((topic) => topic.id === id).length) && !own.includes(fold(title)),
  );
  if (shared.length === 0) return undefined;

  const stemOf = stemmer();
  const mentions = sessions.map((session) => {
    const { passages = [] } = readSource(session, sources) ?? {};
    return count((passages.join(' ').match(/\p{L}+/gu) ?? []).map(stemOf));
  });
  const timesAbout = (topic: Topic) => {
    const [word = ''] = topics.wordsOf(topic);
    return mentions.filter((counts) => (counts.get(stemOf(word)) ?? 0) >= FEWEST_MENTIONS).length;
  };
  const [most] = shared.map((topic) => ({ topic, times: timesAbout(topic) })).toSorted((one, other) => other.times - one.times);
  return most && isMost(most.times) ? nameInSentence(most.topic, topics) : undefined;
}

const inMeetings = (count: number, more = '') => (count === 1 ? `one ${more}meeting` : `${count} ${more}meetings`);
const howOften = (count: number) => (count === 1 ? 'once' : `${count} times`);
const when = (count: number, last: string, moment: number) => `${count === 1 ? '' : `${last} `}on ${dayInWords(moment)}`;

interface Known {
  readonly encounters: readonly Encounter[];
  readonly answers: Answers;
  /** What the user calls them: "sister" */
  readonly relation: string | undefined;
}

/** Says who somebody is in the user's words, counts what there is, and concludes nothing: whom Zelu saw twice may be anybody. */
export function portraitOf(person: KnownPerson, { encounters, answers, relation }: Known, sources: Sources): Portrait {
  // A calendar knows who was to come, not who came.
  const [heard, invited] = [encounters.filter(isHeard), encounters.filter((encounter) => !isHeard(encounter))];
  const [last, lastInvited] = [heard.at(-1), invited.at(-1)];
  const subject = last && subjectOf(person, heard, sources);
  const about = subject ? `, mostly about ${subject}` : '';
  const howMany = inMeetings(heard.length);
  const met = last && `You met in ${howMany} that Zelu knows of, ${when(heard.length, 'the last', last.starts_at)}${about}.`;
  const toHowMany = inMeetings(invited.length, last ? 'other ' : '');
  const asked = lastInvited && `You were both invited to ${toHowMany}, ${when(invited.length, 'the last', lastInvited.starts_at)}.`;
  const { times, last_at } = answers;
  const answered = times > 0 && `You answered their messages ${howOften(times)}, ${when(times, 'last', last_at)}.`;
  const who = relation && `${person.name.split(' ', 1)[0]} is your ${relation}.`;
  return {
    text: [who, met, asked, answered].filter(Boolean).join(' '),
    highlights: [relation, met && howMany, asked && toHowMany, answered && howOften(times), subject].filter(
      (each) => typeof each === 'string',
    ),
  };
}
