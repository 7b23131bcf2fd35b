import { setImmediate as nextTurn } from 'node:timers/promises';
import { createLogger } from '../../common/logger.ts';
import { meetingOf } from '../calendar/held-meetings.ts';
import type { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { catchUp, type Position } from '../store.ts';
import type { Recap } from './recaps.ts';

const logger = createLogger('service');

/** The session of a meeting is called as the calendar calls that, unless its user has named it. */

type Sources = Pick<ServiceContext, 'broker' | 'calendar' | 'chats' | 'listenings' | 'recaps'>;

export function nameAsMeeting(session: Session, sources: Sources): void {
  const { broker, chats, recaps } = sources;
  const chat = chats.find(session.account, session.chat);
  const title = chat?.named_by === 'zelu' && meetingOf(session, sources)?.title;
  if (!title) return;
  const recap = recaps.find(session.account, { chat: chat.id });
  broker.commit(() => {
    if (recap?.status === 'ready' && recap.title !== title) recaps.rename(recap, title);
    if (chat.title !== title) chats.rename(chat, title, true);
  });
}

/** So many are looked at before others get their turn. */
const SOME = 20;

function* endedSessions(account: number, { listenings, recaps }: Sources): Generator<Session> {
  let after: Position = { time: Number.MAX_SAFE_INTEGER, id: 0 };
  let some: Recap[];
  do {
    some = recaps.ofSessions(account, after, SOME);
    for (const { listening, end_at: time, key: id } of some) {
      after = { time, id };
      const session = listenings.find(account, { listeningId: listening });
      if (session) yield session;
    }
  } while (some.length === SOME);
}

/** Names the sessions that are there already: once, and whenever a calendar is connected or changes. */
export function followMeetingNames(context: ServiceContext): void {
  const { calendar, store } = context;
  async function nameAll(account: number): Promise<void> {
    let count = 0;
    for (const session of endedSessions(account, context)) {
      nameAsMeeting(session, context);
      if (++count % SOME > 0) continue;
      await nextTurn();
      if (!store.open) return;
    }
  }
  const follow = (account: number) => {
    nameAll(account).catch((failure) => logger.error('Sessions could not be named after their meetings:', failure));
  };
  calendar.onChange(follow);
  let accounts: readonly number[] = [];
  catchUp(store, 'names of old sessions', () => {
    accounts = store.prepare<[], number>("SELECT DISTINCT account FROM calendar WHERE state = 'shown'").pluck().all();
  });
  // What this service doesn't get to is named with the next change.
  accounts.forEach(follow);
}
