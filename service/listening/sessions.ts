import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { OpenListening, type StoreSoundRequest } from '../../common/listening-line.ts';
import { createLogger } from '../../common/logger.ts';
import type { ChatMessageListening } from '../../common/services/chat/message.ts';
import { ListeningLinkStage } from '../../common/services/listening.ts';
import type { Broker } from '../broker.ts';
import type { Chat, Chats } from '../chat/chats.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { migrate, now, prepareWrite, type Store, writeLightly } from '../store.ts';
import type { Timelines } from '../timeline/timelines.ts';
import { BYTES_PER_MS, Sounds } from './sounds.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE listening (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    chat INTEGER NOT NULL,
    run TEXT NOT NULL,
    device_id TEXT NOT NULL,
    device_type TEXT NOT NULL,
    device_name TEXT NOT NULL,
    previous_device_id TEXT NOT NULL DEFAULT '',
    link_stage TEXT NOT NULL DEFAULT 'online',
    link_stage_at INTEGER NOT NULL,
    state_seq INTEGER NOT NULL DEFAULT 1,
    proactive_variant TEXT NOT NULL,
    meeting_occurrence_id TEXT NOT NULL,
    started_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    end_at INTEGER NOT NULL DEFAULT 0,
    is_abandoned INTEGER NOT NULL DEFAULT 0,
    stored_ms INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE UNIQUE INDEX listening_open ON listening (account) WHERE end_at = 0;
  CREATE INDEX listening_by_chat ON listening (chat);
  CREATE TABLE listening_run (
    run TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE
  ) STRICT;
  CREATE INDEX listening_run_by_listening ON listening_run (listening);
  CREATE TABLE listening_segment (
    run TEXT NOT NULL REFERENCES listening_run ON DELETE CASCADE,
    number INTEGER NOT NULL,
    account INTEGER NOT NULL,
    started_at INTEGER NOT NULL,
    pcm BLOB NOT NULL,
    PRIMARY KEY (run, number)
  ) STRICT`,
  `CREATE TABLE listening_sound (
    run TEXT NOT NULL REFERENCES listening_run ON DELETE CASCADE,
    number INTEGER NOT NULL,
    offset INTEGER NOT NULL,
    account INTEGER NOT NULL,
    started_at INTEGER NOT NULL,
    pcm BLOB NOT NULL,
    loudness BLOB NOT NULL,
    is_last INTEGER NOT NULL,
    PRIMARY KEY (run, number, offset)
  ) STRICT;
  INSERT INTO listening_sound SELECT run, number, 0, account, started_at, pcm, x'', 1 FROM listening_segment;
  DROP TABLE listening_segment`,
  "ALTER TABLE listening ADD COLUMN time_zone TEXT NOT NULL DEFAULT ''",
  `ALTER TABLE listening ADD COLUMN heard_at INTEGER NOT NULL DEFAULT 0;
  UPDATE listening SET heard_at = max(started_at, coalesce(
    (SELECT max(listening_sound.started_at) / 1000 FROM listening_sound JOIN listening_run USING (run) WHERE listening = id), 0
  )) WHERE end_at = 0`,
  `CREATE INDEX listening_by_start ON listening (account, started_at);
  CREATE INDEX listening_by_meeting ON listening (account, meeting_occurrence_id) WHERE meeting_occurrence_id <> ''`,
  "ALTER TABLE listening_sound ADD COLUMN speakers TEXT NOT NULL DEFAULT '[]'",
];

/** No session lasts longer, in seconds. */
export const LONGEST_SESSION = 24 * 60 * 60;

export type LinkStage = 'online' | 'syncing' | 'offline_paused';

export interface Session {
  readonly id: number;
  readonly account: number;
  readonly chat: number;
  /** The run that holds the session. */
  readonly run: string;
  readonly device_id: string;
  readonly device_type: string;
  readonly device_name: string;
  readonly previous_device_id: string;
  readonly link_stage: LinkStage;
  readonly link_stage_at: number;
  readonly state_seq: number;
  readonly started_at: number;
  readonly updated_at: number;
  /** 0 while it is open. */
  readonly end_at: number;
  /** Nobody has ended it: its owner was away for too long. */
  readonly is_abandoned: number;
  readonly stored_ms: number;
  /** The end of the last sound that has arrived; that of the session's begin before there was any. */
  readonly heard_at: number;
  /** Where it was begun; empty where the device didn't say. */
  readonly time_zone: string;
  /** The meeting that it was begun for; empty where none was named. */
  readonly meeting_occurrence_id: string;
}

export interface Device {
  readonly id: string;
  readonly type: string;
  readonly name: string;
}

export interface Start {
  readonly account: number;
  readonly run: string;
  readonly device: Device;
  readonly title: string;
  readonly proactiveVariant: string;
  readonly meetingOccurrenceId: string;
  readonly timeZone?: string;
}

/** How others name a session: by its id, or by its chat. */
interface SessionName {
  readonly listeningId?: string | number | undefined;
  readonly chatId?: string | number | undefined;
}

/** With the column that nothing reads yet. */
interface Row extends Session {
  readonly proactive_variant: string;
}

const WIRE_STAGES: Readonly<Record<LinkStage, number>> = {
  online: ListeningLinkStage.LISTENING_LINK_STAGE_ONLINE,
  syncing: ListeningLinkStage.LISTENING_LINK_STAGE_SYNCING,
  offline_paused: ListeningLinkStage.LISTENING_LINK_STAGE_OFFLINE_PAUSED,
};

/** The account's open session as the devices learn of it. */
export function toOpenListening(session: Session | undefined): OpenListening {
  if (!session) return OpenListening.create();
  return {
    listeningId: String(session.id),
    chatId: String(session.chat),
    run: session.run,
    ownerDeviceId: session.device_id,
    ownerDeviceType: session.device_type,
    ownerDeviceName: session.device_name,
    linkStage: WIRE_STAGES[session.link_stage],
    storedMilliseconds: session.stored_ms,
    lacksRecogniser: false,
    isAccountDeleted: false,
  };
}

/** Why nothing can be done with a session that isn't there, or is somebody else's. */
export const NO_SUCH_LISTENING = 'there is no such listening';

/** The listening sessions of all accounts, and their recordings. An account has at most one that is open. */
export class ListeningSessions {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #chats: Chats;
  readonly #timelines: Timelines;
  readonly #sounds: Sounds;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A listener to listening sessions failed:', failure));

  constructor(store: Store, broker: Broker, chats: Chats, timelines: Timelines) {
    migrate(store, 'listening', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#chats = chats;
    this.#timelines = timelines;
    this.#sounds = new Sounds(store);
  }

  /** Hears whose session was begun, changed or ended, once that is stored. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** The session of that id, or of that chat where no id is given. Another account's is none. */
  find(account: number, { listeningId = '', chatId = '' }: SessionName): Session | undefined {
    const find = this.#store.prepare<[number, string | number], Session>(
      `SELECT * FROM listening WHERE account = ? AND ${listeningId ? 'id' : 'chat'} = ?`,
    );
    return find.get(account, listeningId || chatId);
  }

  /** The same for requests that are refused without one. */
  require(account: number, name: SessionName): Session {
    const session = this.find(account, name);
    if (!session) throw new ApiFailure(NOT_FOUND, NO_SUCH_LISTENING);
    return session;
  }

  /** How messages name the session that their chat was made for: by its time, since its title can change. */
  referTo({ account, id }: Chat): ChatMessageListening | undefined {
    const session = this.find(account, { chatId: id });
    return session && { listeningId: String(session.id), title: '', startedAt: session.started_at };
  }

  allOpen(): Session[] {
    return this.#store.prepare<[], Session>('SELECT * FROM listening WHERE end_at = 0').all();
  }

  open(account: number): Session | undefined {
    return this.#store.prepare<[number], Session>('SELECT * FROM listening WHERE account = ? AND end_at = 0').get(account);
  }

  /** Those that were begun for a meeting, or went on while it took place. */
  duringMeeting(account: number, occurrence: string, from: number, to: number): Session[] {
    const find = this.#store.prepare<[object], Session>(
      `SELECT * FROM listening WHERE account = :account AND meeting_occurrence_id = :occurrence AND meeting_occurrence_id <> ''
       UNION SELECT * FROM listening WHERE account = :account AND started_at > :from - ${LONGEST_SESSION} AND started_at < :to
         AND (end_at = 0 OR end_at > :from)`,
    );
    return find.all({ account, occurrence, from, to });
  }

  /** The session that a run belongs to. */
  ofRun(account: number, run: string): Session | undefined {
    const find = this.#store.prepare<[string, number], Session>(
      'SELECT listening.* FROM listening JOIN listening_run ON listening = id WHERE listening_run.run = ? AND listening.account = ?',
    );
    return find.get(run, account);
  }

  /** Makes a session with its chat for the run, or hands the run the open one, from whichever device. */
  begin({ account, run, device, title, proactiveVariant, meetingOccurrenceId, timeZone = '' }: Start): Session {
    return this.#broker.commit(() => {
      const open = this.open(account);
      // An answer that got lost is asked for again.
      if (open?.run === run) return open;
      const owner = { run, device_id: device.id, device_type: device.type, device_name: device.name };
      const time = now();
      if (open) {
        this.#addRun(open, run);
        const taken = this.#change(open, { ...owner, previous_device_id: open.device_id, link_stage: 'online', link_stage_at: time });
        this.#tellStatus(taken, open.device_id === device.id ? 'resume' : 'take_over', device);
        return taken;
      }
      const chat = this.#chats.create(account, { type: 'listening_chat', title, isListed: true });
      const session = this.#insert({
        ...{ ...owner, account, chat: chat.id, time_zone: timeZone },
        ...{ proactive_variant: proactiveVariant, meeting_occurrence_id: meetingOccurrenceId },
        ...{ started_at: time, updated_at: time, link_stage_at: time, heard_at: time },
      });
      this.#addRun(session, run);
      this.#broker.emit(account, 'listening', 'sessionStarted', String(session.id), { snapshot: this.#controlSnapshot(session) });
      return session;
    });
  }

  /** Makes a session that is over already, as if some device had recorded all of it. */
  addEnded(account: number, title: string, started_at: number, seconds: number): Session {
    const end_at = started_at + seconds;
    return this.#broker.commit(() => {
      const chat = this.#chats.create(account, { type: 'listening_chat', title, isListed: true });
      this.#chats.change(chat, { start_at: started_at });
      return this.#insert({
        ...{ account, chat: chat.id, run: '', device_id: '', device_type: '', device_name: '' },
        ...{ proactive_variant: '', meeting_occurrence_id: '', stored_ms: seconds * 1000 },
        ...{ started_at, updated_at: end_at, link_stage_at: started_at, heard_at: end_at, end_at },
      });
    });
  }

  /**
   * Keeps a part of a recording, also a late one, and what comes twice once. Answers how many bytes of its segment
   * are here now, which can be fewer than were sent before a power cut; nothing when nobody wants them any more.
   */
  store(part: StoreSoundRequest): number | undefined {
    const { account, run, number, offset, pcm, isLast } = part;
    const session = this.ofRun(account, run);
    if (!session) return undefined;
    const segment = this.#sounds.segment(run, number);
    const length = Math.max(segment.held, offset + pcm.length);
    const isNews = isLast || length > segment.held;
    if (segment.isWhole || offset > segment.held || !isNews) return segment.held;
    if (isLast)
      this.#broker.commit(() => {
        const milliseconds = Math.round(length / BYTES_PER_MS);
        const heard_at = Math.min(now(), Math.max(session.heard_at, Math.ceil((part.startedAt + milliseconds) / 1000)));
        this.#sounds.add(part, segment);
        this.#change(session, { stored_ms: session.stored_ms + milliseconds, heard_at });
        if (session.end_at && heard_at > session.end_at) this.#endLater(session, heard_at);
      });
    else writeLightly(this.#store, () => this.#sounds.add(part, segment));
    return length;
  }

  setLinkStage(session: Session, stage: LinkStage, backlogSeconds = 0): Session {
    if (session.link_stage === stage) return session;
    return this.#broker.commit(() => {
      const enteredAt = now();
      const changed = this.#change(session, { link_stage: stage, link_stage_at: enteredAt });
      const isOffline = stage === 'offline_paused';
      this.#broker.emit(session.account, 'listening', 'ownerLinkStage', String(session.id), {
        snapshot: this.#contentSnapshot(changed),
        stage,
        previousStage: session.link_stage,
        backlogSeconds,
        enteredAt,
        offlineOwnerDeviceId: isOffline ? session.device_id : '',
        offlineOwnerDeviceType: isOffline ? session.device_type : '',
      });
      return changed;
    });
  }

  /** `isAbandoned` where nobody has asked for it. */
  close(session: Session, isAbandoned = false, end_at = now()): void {
    if (session.end_at) return;
    this.#broker.commit(() => {
      const closed = this.#change(session, { end_at, is_abandoned: Number(isAbandoned) });
      const chat = this.#chats.find(session.account, session.chat);
      if (chat?.end_at === 0) this.#chats.close(chat, end_at);
      this.#broker.emit(session.account, 'listening', 'sessionClosed', String(session.id), {
        snapshot: this.#controlSnapshot(closed),
        endAt: closed.end_at,
      });
    });
  }

  /** Takes back what was made for a run of which nothing came. A session that others have begun or used stays. */
  cancel(account: number, run: string): void {
    const session = this.ofRun(account, run);
    const chat = session && this.#chats.find(account, session.chat);
    if (!chat || session.stored_ms > 0) return;
    const runs = this.#store.prepare<[number]>('SELECT run FROM listening_run WHERE listening = ?').all(session.id);
    if (runs.length > 1) return;
    const [message] = this.#chats.messages.recent(chat, 1);
    const [capture] = this.#timelines.rows(session, { objectType: 'capture', limit: 1 });
    if (message || capture) this.close(session);
    else this.#chats.delete(chat);
  }

  /** For a device that went on recording while everybody thought that it was gone. */
  reopen(session: Session): void {
    if (!session.end_at || !session.is_abandoned || this.open(session.account)) return;
    this.#broker.commit(() => {
      const time = now();
      const opened = this.#change(session, { end_at: 0, is_abandoned: 0, link_stage: 'online', link_stage_at: time });
      const chat = this.#chats.find(session.account, session.chat);
      if (chat) this.#chats.change(chat, { end_at: 0 });
      this.#tellStatus(opened, 'resume', { id: opened.device_id, type: opened.device_type, name: opened.device_name });
    });
  }

  /** Ends what a chat was made for, and leaves nothing of its recording. */
  deleteOfChat(account: number, chat: number): void {
    this.#broker.commit(() => {
      const find = this.#store.prepare<[number, number], Session>('SELECT * FROM listening WHERE chat = ? AND account = ?');
      for (const session of find.all(chat, account)) {
        this.close(session);
        this.#store.prepare('DELETE FROM listening WHERE id = ?').run(session.id);
      }
    });
  }

  /** Its device has delivered only now what it had recorded until then. */
  #endLater(session: Session, end_at: number): void {
    this.#change(session, { end_at });
    const chat = this.#chats.find(session.account, session.chat);
    if (chat) this.#chats.change(chat, { end_at });
  }

  #addRun({ account, id }: Session, run: string): void {
    this.#store.prepare('INSERT INTO listening_run (run, account, listening) VALUES (?, ?, ?)').run(run, account, id);
  }

  #insert(row: Partial<Row>): Session {
    const columns = Object.keys(row);
    const write = prepareWrite<[object], Session>(
      this.#store,
      `INSERT INTO listening (${columns.join(', ')}) VALUES (${columns.map((column) => `:${column}`).join(', ')}) RETURNING *`,
    );
    return this.#written(write(row));
  }

  #change({ id }: Session, change: Partial<Session>): Session {
    const columns = Object.keys(change).map((column) => `${column} = :${column}, `);
    const write = prepareWrite<[object], Session>(
      this.#store,
      `UPDATE listening SET ${columns.join('')} updated_at = :time, state_seq = state_seq + 1 WHERE id = :id RETURNING *`,
    );
    return this.#written(write({ ...change, id, time: now() }));
  }

  #written(session: Session | undefined): Session {
    if (!session) throw new Error('The listening session was not written');
    this.#broker.afterCommit(() => this.#changes.emit(session.account));
    return session;
  }

  #tellStatus(session: Session, action: string, { id: deviceId, type: deviceType, name: deviceName }: Device): void {
    this.#broker.emit(session.account, 'listening', 'statusChanged', String(session.id), {
      snapshot: this.#controlSnapshot(session),
      action,
      requester: 'device',
      requesterInfo: { deviceId, deviceType, deviceName },
    });
  }

  #contentSnapshot(session: Session) {
    return {
      chatId: String(session.chat),
      startedAt: session.started_at,
      updatedAt: session.updated_at,
      accumulatedMs: session.stored_ms,
      endAt: session.end_at,
      listeningId: String(session.id),
    };
  }

  #controlSnapshot(session: Session) {
    const isOpen = session.end_at === 0;
    return {
      ...this.#contentSnapshot(session),
      status: isOpen ? 'recording' : 'closed',
      chatStatus: isOpen ? 'active' : 'closed',
      stateSeq: session.state_seq,
      ownerDeviceId: session.device_id,
      ownerDeviceType: session.device_type,
      ownerDeviceName: session.device_name,
      previousOwnerDeviceId: session.previous_device_id,
      ownerOnline: session.link_stage !== 'offline_paused',
      ownerLastSeenAt: session.updated_at,
      linkStage: isOpen ? session.link_stage : '',
    };
  }
}
