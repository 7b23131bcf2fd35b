import { createLogger } from '../../common/logger.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { ServiceContext } from '../context.ts';
import { wordsIn } from '../language/language.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { written, writtenAll } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { splitPasted } from '../memory/own-words.ts';
import { understoodIn } from '../recaps/speech.ts';
import { migrate, now } from '../store.ts';
import { isClearPromise, ON_A_DAY } from './clear-promises.ts';
import { isDeclined, isLeftOpen, isOnlySaid, isOver, isTakenBack, isTakenOn, keptBy, wordsOfPromise } from './kept-promises.ts';
import type { KnownPerson } from './people.ts';
import { othersIn } from './speakers.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE spoken_promise (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    speaker INTEGER NOT NULL,
    paragraph INTEGER NOT NULL,
    start_ms INTEGER NOT NULL,
    text TEXT NOT NULL
  ) STRICT;
  CREATE INDEX spoken_promise_by_listening ON spoken_promise (listening);
  CREATE TABLE promise_reading (
    listening INTEGER PRIMARY KEY REFERENCES listening ON DELETE CASCADE,
    account INTEGER NOT NULL
  ) STRICT`,
  // No search finds the mails that users paste, nor what they say beside an order.
  `CREATE TABLE kept_promise (
    promise INTEGER NOT NULL REFERENCES spoken_promise ON DELETE CASCADE,
    message INTEGER NOT NULL REFERENCES chat_message ON DELETE CASCADE,
    account INTEGER NOT NULL,
    PRIMARY KEY (promise, message)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX kept_promise_by_message ON kept_promise (message)`,
];

/** So many sentences on, people talk about something else. */
const NEAR = 10;

/** So much of what was said since is looked through. */
const MOST_LATER = 20;
/** Nobody waits for what somebody said many promises ago, and to look what came of each takes its time. */
const MOST_OPEN = 20;
/** The same for the meetings in which the user has promised something. */
const LAST_SESSIONS = 30;
/** So many of the last ones may be kept by what the user says next. */
const MOST_WAITING = 200;

const isPromise = ({ text }: Pick<SpokenPromise, 'text'>): boolean => isClearPromise(text) && !isOnlySaid(text);

export interface SpokenPromise {
  readonly id: number;
  /** The sentence as it was said. */
  readonly text: string;
  /** In seconds. */
  readonly said_at: number;
}

interface WaitingPromise extends Pick<SpokenPromise, 'id' | 'text'> {
  readonly listening: number;
  /** Who has given it. */
  readonly name: string;
}

type Sources = Pick<
  ServiceContext,
  'identity' | 'store' | 'chats' | 'broker' | 'listenings' | 'transcripts' | 'recaps' | 'speakers' | 'reader'
>;

/** What people have promised in the sessions in which the user has named them, each sentence word for word. */
export class SpokenPromises {
  readonly #sources: Sources;
  /** One session after the other: to read one keeps the language reader busy. */
  #last: Promise<void> = Promise.resolve();

  constructor(sources: Sources) {
    migrate(sources.store, 'spoken promises', MIGRATIONS);
    this.#sources = sources;
  }

  /** Reads each session once it is over and somebody in it has a name. */
  begin(): void {
    const { store, broker, chats, listenings, recaps, speakers } = this.#sources;
    chats.messages.writeAlso(({ account }, message) => this.#hear(account, message));
    const readLater = (session: Session | undefined) => {
      if (session && session.end_at > 0) broker.afterCommit(() => this.read(session));
    };
    speakers.onNamed(readLater);
    recaps.writeAlso(({ account, listening, id, status }) => {
      if (id !== '' || status === 'processing') return;
      speakers.touch(listening);
      readLater(listenings.find(account, { listeningId: listening }));
    });
    const unread = store.prepare<[], Session>(
      `SELECT * FROM listening WHERE end_at > 0 AND id IN (SELECT listening FROM speaker_name)
         AND id NOT IN (SELECT listening FROM promise_reading) ORDER BY id DESC`,
    );
    for (const session of unread.all()) this.read(session);
  }

  /** Has the pages of people follow what the user says of a promise, or pastes. */
  #hear(account: number, { id, text }: Pick<ChatMessage, 'id' | 'text'>): void {
    const { store, identity, speakers } = this.#sources;
    const find = store.prepare<[number, number], WaitingPromise>(
      `SELECT DISTINCT promise.id, promise.text, promise.listening, person.name FROM spoken_promise promise
         JOIN speaker_name ON speaker_name.listening = promise.listening
           AND (promise.speaker = speaker_name.speaker AND promise.speaker > 0 OR promise.paragraph = speaker_name.paragraph)
         JOIN person ON person.id = speaker_name.person
       WHERE promise.account = ? ORDER BY promise.id DESC LIMIT ?`,
    );
    const { pasted } = splitPasted(text, identity.accounts.profile(account));
    const keep = store.prepare('INSERT OR IGNORE INTO kept_promise VALUES (?, ?, ?)');
    const isKept = keptBy(pasted || text);
    for (const promise of find.all(account, MOST_WAITING)) {
      if (!isKept(promise.text, promise.name)) continue;
      keep.run(promise.id, id, account);
      speakers.touch(promise.listening);
    }
  }

  /** Those that can still be understood on their own, and that somebody may still wait for. */
  of(person: Pick<KnownPerson, 'id' | 'account' | 'name'>): SpokenPromise[] {
    return this.given(person)
      .slice(-MOST_OPEN)
      .filter((promise) => this.#isOpen(person.account, promise, person.name));
  }

  /** Those that were kept, too. */
  given({ id }: Pick<KnownPerson, 'id'>): SpokenPromise[] {
    const find = this.#sources.store.prepare<[number], SpokenPromise>(
      `SELECT DISTINCT promise.id, text, listening.started_at + start_ms / 1000 AS said_at
       FROM speaker_name JOIN listening ON listening.id = speaker_name.listening
         JOIN spoken_promise promise ON promise.listening = speaker_name.listening
           AND (promise.speaker = speaker_name.speaker AND promise.speaker > 0 OR promise.paragraph = speaker_name.paragraph)
       WHERE person = ? ORDER BY said_at`,
    );
    return find.all(id).filter(isPromise);
  }

  /** Whether it may still be kept, by all that was said and written since. */
  #isOpen(account: number, { id, text, said_at }: SpokenPromise, name: string): boolean {
    const { chats, store, transcripts } = this.#sources;
    const isKept = store.prepare<[number]>('SELECT 1 FROM kept_promise WHERE promise = ?').get(id) !== undefined;
    if (isKept || isOver(text, said_at, now())) return false;
    const words = wordsOfPromise(text);
    const isKeptIn = (later: readonly string[]) => later.some((each) => keptBy(each)(text, name));
    return !(
      isKeptIn(chats.messages.search(account, words, MOST_LATER, undefined, said_at + 1).map((note) => note.text)) ||
      isKeptIn(transcripts.search(account, words, MOST_LATER, undefined, said_at + 1).map(writtenAll))
    );
  }

  /** What the user has promised somebody for a certain day: by their name, or with nobody else there. */
  ofUserTo(person: Pick<KnownPerson, 'id' | 'account' | 'name'>): SpokenPromise[] {
    return this.givenByUserTo(person)
      .slice(-MOST_OPEN)
      .filter((promise) => this.#isOpen(person.account, promise, person.name));
  }

  /** Those that the user has kept, too. */
  givenByUserTo(person: Pick<KnownPerson, 'id' | 'account' | 'name'>): SpokenPromise[] {
    const { store, speakers } = this.#sources;
    const find = store.prepare<[number, number], SpokenPromise & { readonly speaker: number }>(
      `SELECT promise.id, text, speaker, listening.started_at + start_ms / 1000 AS said_at
       FROM spoken_promise promise JOIN listening ON listening.id = listening WHERE listening = ? AND promise.account = ? ORDER BY said_at`,
    );
    const sessions = speakers.sessionsOf(person).slice(-LAST_SESSIONS);
    const promises = sessions.flatMap((session) => {
      const user = speakers.userIn(session);
      const isAlone = othersIn(speakers.names(session)).length === 1;
      const own = find.all(session.id, session.account).filter(({ speaker }) => speaker > 0 && speaker === user);
      const isToThem = ({ text }: SpokenPromise) => isAlone || wordsIn(text, [person.name.split(' ', 1)[0] ?? ''], false).length > 0;
      return own.filter((promise) => isPromise(promise) && ON_A_DAY.test(promise.text) && isToThem(promise));
    });
    return promises.map(({ speaker, ...promise }) => promise);
  }

  read(session: Session): void {
    this.#last = this.#last
      .then(() => this.#read(session))
      .catch((failure) => logger.error('The promises of a session could not be read:', failure));
  }

  /** Settles when all sessions are read that were to be read by now. */
  settled(): Promise<void> {
    return this.#last;
  }

  async #read({ id, account }: Session): Promise<void> {
    const { store, broker, listenings, recaps, transcripts, speakers, reader } = this.#sources;
    const isUnread = () =>
      store.open &&
      listenings.find(account, { listeningId: id }) !== undefined &&
      store.prepare('SELECT 1 FROM promise_reading WHERE listening = ?').get(id) === undefined;
    if (!isUnread() || !store.prepare('SELECT 1 FROM speaker_name WHERE listening = ?').get(id)) return;
    const session = listenings.find(account, { listeningId: id }) as Session;
    // Until its recap is written, not all that was said may be there.
    if (recaps.find(account, { chat: session.chat })?.status === 'processing') return;
    const { paragraphs } = transcripts.page(session, Number.MAX_SAFE_INTEGER, 0);
    const clear = new Set(understoodIn(paragraphs).flatMap(({ sentences }) => sentences));
    const sentences = paragraphs.flatMap(({ id: paragraph, speaker = 0, sentences }) =>
      sentences.filter((sentence) => clear.has(sentence)).map((sentence) => ({ ...sentence, speaker, paragraph })),
    );
    const promises = (await tasksIn(sentences, reader)).filter(({ kind }) => kind === 'promise');
    const said = new Set((await newTasks(promises, [], reader)).map((promise) => promise.said));
    const given = sentences.flatMap((sentence, at) => {
      const next = sentences[at + 1];
      const isDated = next?.paragraph === sentence.paragraph && isTakenOn(written(sentence), written(next));
      const text = isDated ? `${written(sentence)} ${written(next)}` : written(sentence);
      if (!isDated && !said.has(sentence)) return [];
      const after = sentences.slice(at + 1, at + NEAR).filter(({ speaker }) => speaker === sentence.speaker);
      const isUnwanted = next !== undefined && next.speaker !== sentence.speaker && isDeclined(written(next));
      const reply = sentences.slice(at + 1, at + NEAR).find(({ speaker }) => speaker !== sentence.speaker);
      return isUnwanted || isLeftOpen(text, reply && written(reply)) || isTakenBack(text, after.map(written))
        ? []
        : [{ ...sentence, text }];
    });
    if (!isUnread()) return;
    const add = store.prepare(
      'INSERT INTO spoken_promise (account, listening, speaker, paragraph, start_ms, text) VALUES (?, ?, ?, ?, ?, ?)',
    );
    broker.commit(() => {
      store.prepare('INSERT INTO promise_reading VALUES (?, ?)').run(id, account);
      for (const { speaker, paragraph, startMs, text } of given) add.run(account, id, speaker, paragraph, startMs, text);
      speakers.touch(id);
    });
  }
}
