import type { Chat } from '../../chat/chats.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { readPast } from '../../language/past.ts';
import { isOneOf, spaced } from '../../language/phrases.ts';
import { fold } from '../../language/stem.ts';
import type { Session } from '../../listening/sessions.ts';
import { othersIn } from '../../people/speakers.ts';
import type { Recap } from '../../recaps/recaps.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { ASKING } from './asking-words.ts';

/** Finds the meetings that a request is about: the last, the named or the dated one. */

export interface Meeting {
  readonly chat: Chat;
  readonly session: Session;
  readonly recap: Recap | undefined;
}

const MOST_CHATS = 1000;
/** What names no certain meeting. */
const isGeneral = isOneOf(
  ASKING,
  `meet meeting met call session conversation discussion discuss talk speak spoken decide agree promise happen out came went miss minute hold
  held attend were team gist key important point thing result highlight version nutshell two long tl dr tldr worum ging fasse zusammen
  letztes besprochen`,
);

export const subjectOf = (sentence: string): string[] => wordsOf(sentence).filter((word) => !isGeneral(word));

/** All meetings of the account, the newest first. */
export function meetingsOf(account: number, { chats, listenings, recaps }: Sources): Meeting[] {
  const found = chats.list(account, MOST_CHATS).flatMap((chat): Meeting[] => {
    const session = chat.type === 'listening_chat' ? listenings.find(account, { chatId: chat.id }) : undefined;
    return session ? [{ chat, session, recap: recaps.find(account, { chat: chat.id }) }] : [];
  });
  return found.toSorted((a, b) => b.session.started_at - a.session.started_at);
}

/** Those that are meant, the newest first; `isCertain` where the words name a day or a subject. */
export function findMeetings({ account, wanted, now, timeZone }: Request, sources: Sources): { meetings: Meeting[]; isCertain: boolean } {
  const period = readPast(wanted.sentence, now, timeZone);
  const subject = subjectOf(period?.rest ?? wanted.sentence);
  const all = meetingsOf(account, sources);
  const then = period ? all.filter(({ session }) => session.started_at >= period.from && session.started_at < period.to) : all;
  if (subject.length === 0) return { meetings: then, isCertain: period !== undefined };
  // "The call with Paul" may have that very name, though Paul was in others since.
  const sentence = spaced(fold(wanted.sentence));
  const called = then.filter(({ chat }) => subjectOf(chat.title).length > 0 && sentence.includes(spaced(fold(chat.title))));
  const longest = Math.max(...called.map(({ chat }) => chat.title.length));
  if (called.length > 0) return { meetings: called.filter(({ chat }) => chat.title.length === longest), isCertain: true };

  const speakersOf = ({ session }: Meeting) => othersIn(sources.speakers.names(session));
  const named = (meeting: Meeting) => wordsIn([meeting.chat.title, meeting.recap?.title, ...speakersOf(meeting)].join(' '), subject).length;
  const most = Math.max(0, ...then.map(named));
  if (most > 0) return { meetings: then.filter((meeting) => named(meeting) === most), isCertain: true };
  if (wanted.kind !== 'meeting' && wanted.kind !== 'recap') return { meetings: [], isCertain: true };
  const said = new Set(sources.transcripts.search(account, subject, 10).map(({ chat }) => chat));
  return { meetings: then.filter(({ chat }) => said.has(chat.id)), isCertain: true };
}
