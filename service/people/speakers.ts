import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { ERROR_SPEAKER_CHANGED, ERROR_SPEAKER_UNNAMED } from '../../common/server/errors.ts';
import { UNKNOWN_SPEAKER } from '../../common/speakers.ts';
import type { Broker } from '../broker.ts';
import { ApiFailure } from '../http.ts';
import { sayAsPages } from '../i18n/texts.ts';
import { fold } from '../language/stem.ts';
import type { Session } from '../listening/sessions.ts';
import { isCall, type Speech, type Transcripts } from '../listening/transcripts.ts';
import type { Recaps } from '../recaps/recaps.ts';
import { migrate, type Store } from '../store.ts';
import type { People, Person } from './people.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE speaker_name (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    speaker INTEGER NOT NULL,
    paragraph INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    UNIQUE (listening, speaker, paragraph)
  ) STRICT;
  CREATE INDEX speaker_name_by_person ON speaker_name (person);
  CREATE TABLE speaker_write (
    account INTEGER NOT NULL,
    key TEXT NOT NULL,
    answer TEXT NOT NULL,
    PRIMARY KEY (account, key)
  ) STRICT, WITHOUT ROWID`,
];

export const speakerLabel = (speaker: number | undefined): string => (speaker ? `speaker_${speaker}` : UNKNOWN_SPEAKER);

/** The speaker's number; nothing for the unknown one. */
const speakerOf = (label: string): number | undefined => Number(/^speaker_([1-9]\d{0,5})$/.exec(label)?.[1]) || undefined;

/** Who is meant: all that one speaker says, or one paragraph of somebody unknown. */
export interface SpeakerRef {
  readonly label: string;
  readonly paragraph?: number | undefined;
}

interface Row {
  /** 0 where a paragraph is named. */
  readonly speaker: number;
  /** 0 where a speaker is named. */
  readonly paragraph: number;
  readonly person: number;
}

export interface SpeakerNames {
  readonly bySpeaker: ReadonlyMap<string, Person>;
  readonly byParagraph: ReadonlyMap<number, Person>;
  /** The user's own name, where only they are at the microphone. */
  readonly ofUser: ReadonlyMap<string, string>;
  /** What the program of the meeting calls them. */
  readonly inMeeting: ReadonlyMap<string, string>;
}

/** What to call a speaker; nothing where nobody knows. Whom the user has named is called by that. */
export function speakerName({ bySpeaker, ofUser, inMeeting }: Omit<SpeakerNames, 'byParagraph'>, speaker: number | undefined) {
  const label = speakerLabel(speaker);
  return bySpeaker.get(label)?.name ?? ofUser.get(label) ?? inMeeting.get(label);
}

/** The same for texts, where nobody is without a name: "Speaker 2", as transcripts say it. */
export const speakerInWords = (names: Omit<SpeakerNames, 'byParagraph'>, speaker: number | undefined): string =>
  speakerName(names, speaker) ?? (speaker ? sayAsPages('recap.speaker', { index: speaker }) : sayAsPages('recap.speakerFallback'));

/** The same for each paragraph of a session, where the user can be "You". */
export function whoSays(speech: readonly Speech[], names: SpeakerNames): (said: Pick<Speech, 'speaker' | 'source'>) => string | undefined {
  const isUserAlone = isCall(speech);
  return ({ speaker, source }) =>
    names.bySpeaker.get(speakerLabel(speaker))?.name ?? (isUserAlone && source === 'microphone' ? 'You' : speakerName(names, speaker));
}

/** What to call everybody besides the user. */
export function othersIn({ bySpeaker, inMeeting }: Pick<SpeakerNames, 'bySpeaker' | 'inMeeting'>): string[] {
  const named = [...bySpeaker.values()].flatMap(({ name, is_self }) => (is_self ? [] : name));
  // Where a meeting's program names speakers, the first is the user.
  const shown = [...inMeeting].flatMap(([label, name]) => (bySpeaker.has(label) || label === speakerLabel(1) ? [] : name));
  return [...new Set([...named, ...shown])];
}

/** A write that is repeated with its key is answered as the first time. */
export interface Write {
  readonly session: Session;
  readonly speaker: SpeakerRef;
  readonly key: string;
}

export interface SpeakersOptions {
  readonly store: Store;
  readonly broker: Broker;
  readonly people: People;
  readonly transcripts: Transcripts;
  readonly recaps: Recaps;
}

/** Who the speakers of all listening sessions are, as their users have said it. */
export class Speakers {
  readonly #options: SpeakersOptions;
  readonly #named = new Listeners<[session: Session]>((failure) => logger.error('A listener to names of speakers failed:', failure));

  constructor(options: SpeakersOptions) {
    migrate(options.store, 'speakers', MIGRATIONS);
    this.#options = options;
  }

  /** Hears of each session whose speakers got other names, within the write. */
  onNamed(listener: (session: Session) => void): Disposer {
    return this.#named.add(listener);
  }

  names({ id, account }: Pick<Session, 'id' | 'account'>): SpeakerNames {
    const { people, transcripts } = this.#options;
    const named = this.#rows(id).flatMap((row) => {
      const person = people.find(account, row.person);
      return person ? [{ ...row, person }] : [];
    });
    const isUserNamed = named.some(({ speaker, person }) => speaker && person.is_self);
    const user = isUserNamed ? undefined : transcripts.userIn({ id });
    const ownName = people.nameOfUser(account);
    return {
      bySpeaker: new Map(named.filter(({ speaker }) => speaker).map(({ speaker, person }) => [speakerLabel(speaker), person])),
      byParagraph: new Map(named.filter(({ paragraph }) => paragraph).map(({ paragraph, person }) => [paragraph, person])),
      ofUser: new Map(user && ownName ? [[speakerLabel(user), ownName]] : []),
      inMeeting: new Map([...transcripts.namesInMeeting({ id })].map(([speaker, name]) => [speakerLabel(speaker), name])),
    };
  }

  /** Which speaker the user is, where that is known. */
  userIn({ id, account }: Pick<Session, 'id' | 'account'>): number | undefined {
    const { people, transcripts } = this.#options;
    const named = this.#rows(id).find(({ speaker, person }) => speaker && people.find(account, person)?.is_self);
    return named?.speaker ?? transcripts.userIn({ id });
  }

  /** The listenings in which somebody speaks whose name has that text, in whatever case. */
  listeningsOf(account: number, name: string): number[] {
    const find = this.#options.store.prepare<[number, string], number>(
      'SELECT DISTINCT listening FROM speaker_name JOIN person ON person.id = person WHERE speaker_name.account = ? AND instr(folded_name, ?)',
    );
    return find.pluck().all(account, fold(name));
  }

  /** Whom the user last found in another session behind a name that a meeting's program had given. */
  foundBehind({ id, account }: Pick<Session, 'id' | 'account'>, name: string): Person | undefined {
    // In this order: few speakers have names, but much is said.
    const find = this.#options.store.prepare<[number, number, string], number>(
      `SELECT person FROM speaker_name CROSS JOIN utterance USING (listening, speaker)
       WHERE speaker_name.account = ? AND listening <> ? AND name = ? AND name <> '' ORDER BY speaker_name.id DESC LIMIT 1`,
    );
    const person = find.pluck().get(account, id, name);
    return person === undefined ? undefined : this.#options.people.find(account, person);
  }

  /** Names a speaker. `findPerson` answers nobody when the person is gone. */
  assign(write: Write, findPerson: () => Person | undefined): Person {
    return this.#once(write, () => {
      const { session, speaker } = write;
      const number = this.#check(session, speaker);
      const person = findPerson();
      if (!person) throw new ApiFailure(ERROR_SPEAKER_CHANGED, 'this person is gone');
      this.#forget(session, number, speaker.paragraph);
      const insert = this.#options.store.prepare(
        'INSERT INTO speaker_name (account, listening, speaker, paragraph, person) VALUES (?, ?, ?, ?, ?)',
      );
      insert.run(session.account, session.id, number ?? 0, number ? 0 : speaker.paragraph, person.id);
      return person;
    });
  }

  unassign(write: Write): void {
    this.#once(write, () => {
      const { session, speaker } = write;
      const number = this.#check(session, speaker);
      const isForgotten =
        this.#forget(session, number, speaker.paragraph) > 0 ||
        (number !== undefined && this.#options.transcripts.refuseName(session, number));
      if (!isForgotten) throw new ApiFailure(ERROR_SPEAKER_UNNAMED, 'this speaker has no name');
      return null;
    });
  }

  // What follows from a change of the people themselves

  /** Who speaks there has said more, or less. */
  touch(listening: number): void {
    const touch = this.#options.store.prepare(
      'UPDATE person SET is_stale = 1 WHERE id IN (SELECT person FROM speaker_name WHERE listening = ?)',
    );
    touch.run(listening);
  }

  /** Has one person be all whom others were. */
  merge(target: Pick<Person, 'id'>, others: readonly Pick<Person, 'id'>[]): void {
    const move = this.#options.store.prepare('UPDATE speaker_name SET person = ? WHERE person = ?');
    for (const { id } of others) move.run(target.id, id);
  }

  /** Takes all names of somebody away. */
  forgetPerson({ id }: Pick<Person, 'id'>): void {
    this.#options.store.prepare('DELETE FROM speaker_name WHERE person = ?').run(id);
  }

  sessionsOf({ id }: Pick<Person, 'id'>): Session[] {
    const find = this.#options.store.prepare<[number], Session>(
      'SELECT * FROM listening WHERE id IN (SELECT listening FROM speaker_name WHERE person = ?) ORDER BY started_at',
    );
    return find.all(id);
  }

  /** Tells of other names of a session's speakers, within the write that changes them. */
  tell(session: Session): void {
    const { broker, recaps } = this.#options;
    const { account, chat } = session;
    this.#named.emit(session);
    const snapshot = { listeningId: String(session.id), chatId: String(chat), startedAt: session.started_at, endAt: session.end_at };
    broker.emit(account, 'listening', 'messageReady', String(session.id), { snapshot });
    for (const { id: recapId, kind: recapKind } of recaps.list(account, chat)) {
      if (recapId)
        broker.emit(account, 'listening', 'summaryReady', String(session.id), { snapshot, recapId, recapKind, recapUpdated: true });
    }
  }

  #once<T>({ session, key }: Write, write: () => T): T {
    const { store, broker } = this.#options;
    const { account } = session;
    const find = store.prepare<[number, string], string>('SELECT answer FROM speaker_write WHERE account = ? AND key = ?').pluck();
    const known = find.get(account, key);
    if (known !== undefined) return JSON.parse(known);
    return broker.commit(() => {
      // Also those whose names go.
      this.touch(session.id);
      const answer = write();
      this.touch(session.id);
      store.prepare('INSERT INTO speaker_write (account, key, answer) VALUES (?, ?, ?)').run(account, key, JSON.stringify(answer));
      this.tell(session);
      return answer;
    });
  }

  /** Answers the speaker's number, or nothing for a paragraph of somebody unknown. */
  #check(session: Session, { label, paragraph }: SpeakerRef): number | undefined {
    const { transcripts } = this.#options;
    const number = speakerOf(label);
    const isThere = number
      ? transcripts.hasSpeaker(session, number)
      : label === UNKNOWN_SPEAKER && paragraph !== undefined && transcripts.paragraph(session, paragraph) !== undefined;
    if (!isThere) throw new ApiFailure(ERROR_SPEAKER_CHANGED, 'this speaker is gone');
    return number;
  }

  /** Removes the names of a speaker, also those of paragraphs from before the speaker was told from others. */
  #forget(session: Session, speaker: number | undefined, paragraph = 0): number {
    const { store, transcripts } = this.#options;
    const remove = store.prepare('DELETE FROM speaker_name WHERE listening = ? AND speaker = ? AND paragraph = ?');
    if (!speaker) return remove.run(session.id, 0, paragraph).changes;
    const paragraphs = this.#rows(session.id).filter(
      (row) => row.paragraph && transcripts.paragraph(session, row.paragraph)?.speaker === speaker,
    );
    return paragraphs.reduce(
      (count, row) => count + remove.run(session.id, 0, row.paragraph).changes,
      remove.run(session.id, speaker, 0).changes,
    );
  }

  #rows(listening: number): Row[] {
    return this.#options.store
      .prepare<[number], Row>('SELECT speaker, paragraph, person FROM speaker_name WHERE listening = ? ORDER BY id')
      .all(listening);
  }
}
