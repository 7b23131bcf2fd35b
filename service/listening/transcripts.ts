import type { CaptureChannel } from '../../common/capture.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { plainWords } from '../../common/plain-words.ts';
import { ListeningTranscriptEvent } from '../../common/services/listening.ts';
import { sleep } from '../../common/time.ts';
import { anyBeginning, anyOf } from '../full-text.ts';
import { oneSentence, type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { migrate, type Store, writeLightly } from '../store.ts';
import { plainNames } from './meeting-names.ts';
import type { Session } from './sessions.ts';
import { type Place, type Sound, Sounds } from './sounds.ts';
import { WHOLE_SESSION } from './stretch.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE utterance (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    words TEXT NOT NULL,
    start_ms INTEGER NOT NULL,
    end_ms INTEGER NOT NULL,
    source TEXT NOT NULL
  ) STRICT;
  CREATE INDEX utterance_by_time ON utterance (listening, start_ms);
  CREATE TABLE recognised (
    run TEXT PRIMARY KEY REFERENCES listening_run ON DELETE CASCADE,
    account INTEGER NOT NULL,
    number INTEGER NOT NULL,
    offset INTEGER NOT NULL
  ) STRICT`,
  `CREATE VIRTUAL TABLE utterance_text USING fts5(
    words, content = 'utterance', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  INSERT INTO utterance_text (utterance_text) VALUES ('rebuild');
  CREATE TRIGGER utterance_text_added AFTER INSERT ON utterance BEGIN
    INSERT INTO utterance_text (rowid, words) VALUES (new.id, new.words);
  END;
  CREATE TRIGGER utterance_text_removed AFTER DELETE ON utterance BEGIN
    INSERT INTO utterance_text (utterance_text, rowid, words) VALUES ('delete', old.id, old.words);
  END`,
  `ALTER TABLE utterance ADD COLUMN speaker INTEGER;
  CREATE INDEX utterance_by_voice ON utterance (listening, source, speaker)`,
  "ALTER TABLE utterance ADD COLUMN sentences TEXT NOT NULL DEFAULT ''",
  `ALTER TABLE utterance ADD COLUMN name TEXT NOT NULL DEFAULT '';
  CREATE INDEX utterance_by_name ON utterance (listening, name, source, speaker) WHERE name <> '';
  CREATE TABLE refused_name (
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    speaker INTEGER NOT NULL,
    PRIMARY KEY (listening, speaker)
  ) STRICT, WITHOUT ROWID`,
];

/** What one side said without a pause. Times are milliseconds since the session began. */
export interface Speech {
  /** In small letters but for the user's own terms, without punctuation. */
  readonly words: string;
  /** The same words as the sentences that they make, each with its written form. Whoever shows or reads what was said takes these. */
  readonly sentences: readonly Sentence[];
  readonly startMs: number;
  readonly endMs: number;
  /** The channel that was louder meanwhile. */
  readonly source: CaptureChannel;
  /** Who said it, counted from 1, as long as voices can be told apart. */
  readonly speaker?: number | undefined;
  /** What the meeting's program calls them, if it was there. */
  readonly name?: string | undefined;
}

/** The sentences of all that was said, each with the channel that brought it, and who said it. */
export const sayingsIn = (speech: readonly Speech[]): (Sentence & Pick<Speech, 'source' | 'speaker'>)[] =>
  speech.flatMap(({ sentences, source, speaker }) => sentences.map((sentence) => ({ ...sentence, source, speaker })));

/** Whether both sides of a call are heard. Then only the user is at the microphone. */
export const isCall = (speech: readonly Speech[]): boolean => new Set(speech.map(({ source }) => source)).size > 1;

/** Without its sentences, it counts as one. */
export type NewSpeech = Omit<Speech, 'sentences'> & Partial<Pick<Speech, 'sentences'>>;

export type Paragraph = Speech & { readonly id: number };

/** A stretch of a transcript, whose paragraphs are what was said without a pause. */
export interface TranscriptPage {
  readonly offset: number;
  readonly paragraphs: readonly Paragraph[];
  /** How many there are in all. */
  readonly total: number;
  /** Differs whenever the transcript has changed. */
  readonly revision: string;
}

/** Something that was said, as a search finds it. */
export interface Saying {
  readonly words: string;
  readonly sentences: readonly Sentence[];
  readonly startMs: number;
  /** The chat of the session. */
  readonly chat: number;
  readonly title: string;
  /** When the session began, in seconds. */
  readonly sessionStartedAt: number;
}

/** Where in a session something was said. */
export interface ParagraphPlace {
  readonly id: number;
  readonly listening: number;
  readonly startMs: number;
}

/** An uninterrupted recording. */
export interface Run {
  readonly run: string;
  readonly account: number;
}

/** The session that something was said in. */
type Spoken = Pick<Session, 'id' | 'account'>;

interface Row {
  readonly id: number;
  readonly words: string;
  /** As JSON; empty where nobody knew them. */
  readonly sentences: string;
  readonly start_ms: number;
  readonly end_ms: number;
  readonly source: CaptureChannel;
  readonly speaker: number | null;
  /** Empty where nobody knows it. */
  readonly name: string;
}

/** The speakers of a session, by the channels that brought their words. */
type Voices = Partial<Record<CaptureChannel, number>>;

const BOTH_CHANNELS = { microphone: 1, systemAudio: 2 } as const satisfies Voices;

/** "$4,000" is found where it was said. */
const asSaid = (words: readonly string[]) => words.flatMap((word) => (/\d/.test(word) ? [word, plainWords(word)] : word));

const toSpeech = (said: NewSpeech): Speech => ({ ...said, sentences: said.sentences ?? [oneSentence(said)] });

function toParagraph({ id, words, sentences, start_ms, end_ms, source, speaker, name }: Row, voices: Voices): Paragraph {
  const known = speaker ?? voices[source];
  const read = sentences ? { sentences: JSON.parse(sentences) as Sentence[] } : {};
  return {
    id,
    ...toSpeech({ words, startMs: start_ms, endMs: end_ms, source, ...read, ...(known && { speaker: known }), ...(name && { name }) }),
  };
}

/** So long a device may take to deliver the sound of a moment. */
const DELIVERY_MS = 1500;
const LOOK_AGAIN_MS = 500;
/** Users often mark a sentence just after its end. */
const JUST_SAID_MS = 5000;

const NO_DRAFT = ListeningTranscriptEvent.create();

/** What was said in all listening sessions, and what is being said now. */
export class Transcripts {
  readonly #store: Store;
  readonly #sounds: Sounds;
  readonly #canRecognise: () => boolean;
  readonly #keepsSound: () => boolean;
  readonly #followers = new Map<number, Listeners<[ListeningTranscriptEvent]>>();
  readonly #drafts = new Map<number, string>();
  readonly #said = new Listeners<[session: Spoken, speech: readonly Speech[]]>((failure) => logger.error('A listener failed:', failure));
  readonly #whole = new Listeners<[session: Session]>((failure) => logger.error('A listener failed:', failure));

  /** `keepsSound` is for those who want to listen to a recording. */
  constructor(store: Store, canRecognise: () => boolean, keepsSound = () => false) {
    migrate(store, 'transcripts', MIGRATIONS);
    this.#store = store;
    this.#sounds = new Sounds(store);
    this.#canRecognise = canRecognise;
    this.#keepsSound = keepsSound;
  }

  /** Hears of all that is said in sessions, once it is stored. */
  onSaid(listener: (session: Spoken, speech: readonly Speech[]) => void): Disposer {
    return this.#said.add(listener);
  }

  /** Hears of a session that has ended once all of it is recognised, before whoever waits for that goes on. */
  onWhole(listener: (session: Session) => void): Disposer {
    return this.#whole.add(listener);
  }

  /** Takes what was said in a session, and answers it with its speakers. All speech comes through here. */
  add(session: Spoken, speech: readonly NewSpeech[]): Speech[] {
    const insert = this.#store.prepare(
      `INSERT INTO utterance (account, listening, words, sentences, start_ms, end_ms, source, speaker, name)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    );
    const store = (said: NewSpeech): Speech => {
      const { words, sentences, startMs, endMs, source, name = '' } = said;
      const speaker = said.speaker ?? (name && source === 'systemAudio' ? this.#numberOf(session.id, name) : undefined);
      const read = sentences ? JSON.stringify(sentences) : '';
      insert.run(session.account, session.id, words, read, startMs, endMs, source, speaker ?? null, name);
      return toSpeech({ ...said, speaker });
    };
    const stored = this.#store.transaction(() => speech.map(store))();
    // Within a larger write it isn't certain yet.
    if (!this.#store.inTransaction) this.#said.emit(session, stored);
    return stored;
  }

  /** Each name of a meeting is a speaker of its own. Else to name one would be to name all who are heard from there. */
  #numberOf(listening: number, name: string): number {
    const find = this.#store.prepare<[number, string], number>(
      "SELECT speaker FROM utterance WHERE listening = ? AND name = ? AND name <> '' AND source = 'systemAudio' LIMIT 1",
    );
    const last = this.#store.prepare<[number], number | null>('SELECT max(speaker) FROM utterance WHERE listening = ?').pluck();
    return find.pluck().get(listening, name) ?? Math.max(last.get(listening) ?? 0, ...Object.values(BOTH_CHANNELS)) + 1;
  }

  /** What the program of a meeting calls its speakers, by their numbers, where the user agrees. */
  namesInMeeting({ id: listening }: Pick<Session, 'id'>): Map<number, string> {
    const find = this.#store.prepare<[number], Pick<Row, 'name' | 'source' | 'speaker'>>(
      "SELECT DISTINCT name, source, speaker FROM utterance WHERE listening = ? AND name <> ''",
    );
    const names = new Map(find.all(listening).map(({ name, source, speaker }) => [speaker ?? BOTH_CHANNELS[source], name]));
    const refused = this.#store.prepare<[number], number>('SELECT speaker FROM refused_name WHERE listening = ?').pluck();
    if (names.size > 0) for (const speaker of refused.all(listening)) names.delete(speaker);
    return plainNames(names);
  }

  /** Which speaker is the user: the only one at the microphone of a call. */
  userIn({ id: listening }: Pick<Session, 'id'>): number | undefined {
    const find = this.#store.prepare<[number], Pick<Row, 'source' | 'speaker'>>(
      'SELECT DISTINCT source, speaker FROM utterance WHERE listening = ?',
    );
    const heard = find.all(listening);
    const [own, ...others] = heard.filter(({ source }) => source === 'microphone');
    if (!own || others.length > 0 || heard.length === 1) return undefined;
    return own.speaker ?? this.#voices(listening).microphone;
  }

  /** In the order in which it was said: all of it, or what began within that time. */
  of(account: number, listening: number, { fromMs = 0, toMs = Number.MAX_SAFE_INTEGER } = {}): Speech[] {
    const find = this.#store.prepare<[number, number, number, number], Row>(
      'SELECT * FROM utterance WHERE account = ? AND listening = ? AND start_ms BETWEEN ? AND ? ORDER BY start_ms, id',
    );
    const voices = this.#voices(listening);
    return find.all(account, listening, fromMs, toMs).map((row) => {
      const { id, ...speech } = toParagraph(row, voices);
      return speech;
    });
  }

  paragraph({ id: listening }: Pick<Session, 'id'>, id: number): Paragraph | undefined {
    const row = this.#store.prepare<[number, number], Row>('SELECT * FROM utterance WHERE id = ? AND listening = ?').get(id, listening);
    return row && toParagraph(row, this.#voices(listening));
  }

  /** Who has said it, where that is known by now. */
  speakerOf({ id }: Pick<Session, 'id'>, { speaker, source }: Speech): number | undefined {
    return speaker ?? this.#voices(id)[source];
  }

  hasSpeaker({ id: listening }: Pick<Session, 'id'>, speaker: number): boolean {
    if (Object.values(this.#voices(listening)).includes(speaker)) return true;
    return this.#store.prepare('SELECT id FROM utterance WHERE listening = ? AND speaker = ?').get(listening, speaker) !== undefined;
  }

  /** Takes away what the meeting's program calls a speaker, also from now on. Answers false when that was nothing. */
  refuseName(session: Spoken, speaker: number): boolean {
    if (!this.namesInMeeting(session).has(speaker)) return false;
    this.#store
      .prepare('INSERT INTO refused_name (account, listening, speaker) VALUES (?, ?, ?)')
      .run(session.account, session.id, speaker);
    return true;
  }

  /** Speakers are told apart by the channels that brought them, unless the words came with their speakers. */
  #voices(listening: number): Voices {
    // Where a meeting's program names somebody, there is a call.
    if (this.#store.prepare("SELECT 1 FROM utterance WHERE listening = ? AND name <> '' LIMIT 1").get(listening)) return BOTH_CHANNELS;
    const sources = this.#store.prepare<[number], { speaker: number | null }>(
      'SELECT source, max(speaker) AS speaker FROM utterance WHERE listening = ? GROUP BY source',
    );
    const heard = sources.all(listening);
    return heard.length > 1 && heard.every(({ speaker }) => speaker === null) ? BOTH_CHANNELS : {};
  }

  /** So many paragraphs from that one on, or the last ones; of the whole session, or of a stretch of it. */
  page({ id }: Pick<Session, 'id'>, limit: number, from?: number, { startMs, endMs } = WHOLE_SESSION): TranscriptPage {
    const stretch = { id, startMs, endMs };
    const isWithin = 'listening = :id AND start_ms >= :startMs AND start_ms < :endMs';
    const count = this.#store.prepare<[object], { total: number; newest: number | null }>(
      `SELECT count(*) AS total, max(id) AS newest FROM utterance WHERE ${isWithin}`,
    );
    const { total = 0, newest = 0 } = count.get(stretch) ?? {};
    const offset = from ?? Math.max(0, total - limit);
    const find = this.#store.prepare<[object], Row>(
      `SELECT * FROM utterance WHERE ${isWithin} ORDER BY start_ms, id LIMIT :limit OFFSET :offset`,
    );
    const voices = this.#voices(id);
    const paragraphs = find.all({ ...stretch, limit, offset }).map((row) => toParagraph(row, voices));
    return { offset, paragraphs, total, revision: `${newest ?? 0}.${Object.keys(voices).length}` };
  }

  /** What was said with any of the words, in all sessions or in that of one chat. The best comes first. */
  search(account: number, words: readonly string[], limit: number, chat?: number, since = 0): Saying[] {
    if (words.length === 0) return [];
    const find = this.#store.prepare<[object], Row & Omit<Saying, 'words' | 'sentences' | 'startMs'>>(
      `SELECT utterance.*, listening.chat, listening.started_at AS sessionStartedAt, chat.title
       FROM utterance_text JOIN utterance ON utterance.id = utterance_text.rowid
         JOIN listening ON listening.id = utterance.listening JOIN chat ON chat.id = listening.chat
       WHERE utterance_text MATCH :words AND utterance.account = :account AND (:chat IS NULL OR listening.chat = :chat)
         AND listening.started_at + start_ms / 1000 >= :since
       ORDER BY bm25(utterance_text), utterance.id DESC LIMIT :limit`,
    );
    const rows = find.all({ words: anyOf(asSaid(words)), account, limit, chat: chat ?? null, since });
    return rows.map(({ chat, title, sessionStartedAt, ...row }) => {
      const { words, sentences, startMs } = toParagraph(row, {});
      return { words, sentences, startMs, chat, title, sessionStartedAt };
    });
  }

  /** The paragraphs with a word that begins like one of these. They can be tens of thousands. */
  holding(account: number, beginnings: readonly string[]): ParagraphPlace[] {
    const find = this.#store.prepare<[string, number], ParagraphPlace>(
      `SELECT utterance.id, listening, start_ms AS startMs FROM utterance_text JOIN utterance ON utterance.id = utterance_text.rowid
       WHERE utterance_text MATCH ? AND account = ?`,
    );
    return find.all(anyBeginning(beginnings), account);
  }

  /** In how many sessions the word was said. */
  countSessions(account: number, word: string): number {
    const count = this.#store.prepare<[string, number], { sessions: number }>(
      `SELECT count(DISTINCT listening) AS sessions FROM utterance_text JOIN utterance ON utterance.id = utterance_text.rowid
       WHERE utterance_text MATCH ? AND account = ?`,
    );
    return count.get(anyOf([word]), account)?.sessions ?? 0;
  }

  /** The sentence that was being spoken at that moment, or had just ended; empty when there was none. Waits until it is recognised. */
  async sentenceAt(listening: number, milliseconds: number): Promise<string> {
    await this.heardUntil(listening, milliseconds);
    return this.saidAt(listening, milliseconds);
  }

  /** The same, of what is recognised by now. */
  saidAt(listening: number, milliseconds: number): string {
    const find = this.#store.prepare<[number, number, number], Row>(
      'SELECT * FROM utterance WHERE listening = ? AND start_ms <= ? AND end_ms >= ? ORDER BY start_ms DESC LIMIT 1',
    );
    const row = find.get(listening, milliseconds, milliseconds - JUST_SAID_MS);
    const said = row && toParagraph(row, {}).sentences.findLast(({ startMs }) => startMs <= milliseconds);
    return said ? written(said) : '';
  }

  /** Waits until all that was said up to that moment of the session is recognised, unless there is nobody to do that. */
  async heardUntil(listening: number, milliseconds: number): Promise<void> {
    await sleep(DELIVERY_MS);
    while (this.#canRecognise() && this.#isComing(listening, milliseconds)) await sleep(LOOK_AGAIN_MS);
    const session = this.#session(listening);
    if (session?.end_at && milliseconds >= (session.end_at - session.started_at) * 1000) this.#whole.emit(session);
  }

  // How far recordings are recognised

  /** The place in a run from which on nothing is recognised yet. */
  placeIn(run: string): Place {
    const find = this.#store.prepare<[string], Place>('SELECT number, offset FROM recognised WHERE run = ?');
    return find.get(run) ?? { number: 0, offset: 0 };
  }

  /**
   * Keeps what was recognised together with the place up to which it was: no word is lost or comes twice.
   * Nobody needs the sound before that place any more.
   */
  advance(session: Session, run: string, place: Place, speech: readonly NewSpeech[]): void {
    const before = this.placeIn(run);
    if (speech.length === 0 && isEqual(place, before)) return;
    const write = (): Speech[] => {
      const put = this.#store.prepare('INSERT OR REPLACE INTO recognised (run, account, number, offset) VALUES (?, ?, ?, ?)');
      put.run(run, session.account, place.number, place.offset);
      if (!this.#keepsSound()) this.#sounds.drop(run, before, place);
      return speech.length > 0 ? this.add(session, speech) : [];
    };
    if (speech.length === 0) return void writeLightly(this.#store, this.#store.transaction(write));
    this.#said.emit(session, this.#store.transaction(write)());
  }

  /** The runs with sound that nobody has listened to yet, the oldest first. */
  unrecognised(): Run[] {
    const runs = this.#store.prepare<[], Run>('SELECT run, account FROM listening_run ORDER BY rowid').all();
    return runs.filter(({ run }) => this.#next(run));
  }

  #next(run: string): Sound | undefined {
    return this.#sounds.after(run, this.placeIn(run));
  }

  #session(listening: number): Session | undefined {
    return this.#store.prepare<[number], Session>('SELECT * FROM listening WHERE id = ?').get(listening);
  }

  /** Whether sound of that moment is still to be recognised, or on its way here. */
  #isComing(listening: number, milliseconds: number): boolean {
    const session = this.#session(listening);
    if (!session) return false;
    const runs = this.#store.prepare<[number], Run>('SELECT run, account FROM listening_run WHERE listening = ?').all(listening);
    const moment = session.started_at * 1000 + milliseconds;
    return (
      (session.end_at === 0 && session.link_stage === 'syncing') || runs.some(({ run }) => (this.#next(run)?.time ?? Infinity) <= moment)
    );
  }

  // What is being said

  follow(account: number, emit: (event: ListeningTranscriptEvent) => void): Disposer {
    const followers = this.#followers.get(account) ?? new Listeners((failure) => logger.error('A follower failed:', failure));
    this.#followers.set(account, followers);
    emit({ ...NO_DRAFT, partialTail: this.#drafts.get(account) ?? '' });
    return followers.add(emit);
  }

  /** Tells those who follow the account what has become final, and what may still change. */
  tell(account: number, words: readonly string[], draft: string): void {
    const followers = this.#followers.get(account);
    if (words.length > 0) followers?.emit({ ...NO_DRAFT, finalTokens: words.map((text) => ({ text, speaker: '' })) });
    else if (draft === (this.#drafts.get(account) ?? '')) return;
    this.#drafts.set(account, draft);
    followers?.emit({ ...NO_DRAFT, partialTail: draft });
  }
}
