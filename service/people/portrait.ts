import { formatterIn, toWall } from '../../common/wall-clock.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import type { Portrait } from '../memory/documents.ts';
import { nameInSentence } from '../memory/topic-name.ts';
import type { Topic } from '../memory/topics.ts';
import { now } from '../store.ts';
import type { Answers } from './guests.ts';
import type { KnownPerson } from './people.ts';
import type { Encounter } from './person-documents.ts';

/** The last meetings tell what somebody is about by now. */
const MOST_READ = 50;

/** "May 12", with the year where it is another one. */
export function dayInWords(moment: number): string {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const isThisYear = toWall(moment, timeZone).getUTCFullYear() === toWall(now(), timeZone).getUTCFullYear();
  return formatterIn(timeZone, { month: 'long', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) }).format(moment * 1000);
}

/** What most of the sessions with somebody were about; nothing where that differs. */
function subjectOf({ account, name }: KnownPerson, encounters: readonly Encounter[], { topics }: Pick<ServiceContext, 'topics'>) {
  const heard = encounters.flatMap(({ chat }) => chat ?? []).slice(-MOST_READ);
  const found = new Map<number, { readonly topic: Topic; readonly count: number }>();
  for (const chat of heard) {
    for (const topic of topics.ofSource({ account, kind: 'session', ref: String(chat) }))
      found.set(topic.id, { topic, count: (found.get(topic.id)?.count ?? 0) + 1 });
  }
  const own = fold(name).split(' ');
  const others = [...found.values()].filter(({ topic, count }) => count * 2 > heard.length && !own.includes(fold(topic.title)));
  const [most] = others.toSorted((one, other) => other.count - one.count);
  return most && nameInSentence(most.topic, topics);
}

const howOften = (count: number) => (count === 1 ? 'once' : `${count} times`);
const when = (count: number, moment: number) => `${howOften(count)}, ${count === 1 ? '' : 'last '}on ${dayInWords(moment)}`;

/** Counts what there is, and concludes nothing. */
export function portraitOf(
  person: KnownPerson,
  encounters: readonly Encounter[],
  answers: Answers,
  sources: Pick<ServiceContext, 'topics'>,
): Portrait {
  const last = encounters.at(-1);
  const subject = last && subjectOf(person, encounters, sources);
  const met = last ? [`You met ${when(encounters.length, last.starts_at)}${subject ? `, mostly about ${subject}` : ''}.`] : [];
  const answered = answers.times > 0 ? [`You answered their messages ${when(answers.times, answers.last_at)}.`] : [];
  const counts = [encounters.length, answers.times].filter((count) => count > 0).map(howOften);
  return { text: [...met, ...answered].join(' '), highlights: [...new Set(counts), ...(subject ? [subject] : [])] };
}
