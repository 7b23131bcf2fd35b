import { ChatMessage } from '../../common/services/chat/chat.ts';
import type { Broker } from '../broker.ts';
import { anyOf } from '../full-text.ts';
import { shorten } from '../language/wording.ts';
import { now, prepareWrite, type Store, writeLightly } from '../store.ts';
import type { Chat, Chats } from './chats.ts';
import type { Card } from './reply.ts';

interface Row {
  readonly id: number;
  readonly role: string;
  readonly text: string;
  readonly created_at: number;
  /** What else the message holds, as a message of its own. */
  readonly more: Uint8Array;
}

/** What the user told in a chat, as a search finds it. */
export interface Note {
  readonly messageId: string;
  readonly chatId: string;
  readonly chatType: string;
  readonly chatTitle: string;
  readonly text: string;
  /** In seconds. */
  readonly createdAt: number;
}

/** What grows of an answer, and what it belongs to. */
type AnswerSoFar = Pick<ChatMessage, 'text' | 'tools' | 'cardsJson' | 'listening'>;

/** How a run ended. One that the service didn't live to end has failed. */
export type RunOutcome = 'success' | 'interrupted' | 'error';

/** A message of the user that was taken in. */
export interface Asked {
  readonly question: ChatMessage;
  /** It was there already, and its run had failed. */
  readonly isAgain: boolean;
  /** The id of the half answer that it makes obsolete. */
  readonly dropped?: string;
}

interface RunRow {
  readonly question: number;
  readonly answer: number | null;
  readonly outcome: RunOutcome;
}

/** A message that the user sent soon before or after another one. */
export interface NearMessage extends Pick<ChatMessage, 'id' | 'text' | 'createAt'> {
  readonly isNote: number;
}

const NEAR_SECONDS = 30 * 60;
const MOST_NEAR = 4;
/** So many messages of all users are looked through. */
const NEAR_IDS = 100;

const ID_DIGITS = 16;
const TITLE_LENGTH = 60;

/** Messages come in the order of their ids; `place` orders those that belong to one id. */
export const sortKey = (id: string, place = 1): string => `${id.padStart(ID_DIGITS, '0')}${place}`;
/** Comes after all that is stored. */
export const LAST_SORT_KEY = '9'.repeat(ID_DIGITS + 1);

const toMessage = ({ id, role, text, created_at, more }: Row): ChatMessage => ({
  ...ChatMessage.decode(more),
  id: String(id),
  role,
  text,
  createAt: created_at,
  sortKey: sortKey(String(id)),
});

const toMore = (message: Partial<ChatMessage>): Uint8Array =>
  ChatMessage.encode(ChatMessage.create({ ...message, id: '', role: '', text: '', createAt: 0, sortKey: '' })).finish();

/** A link that has the user ask this in a chat. */
export const askingAddress = (text: string): string => `zelu://action/message?${new URLSearchParams({ text })}`;

/** A chat's title from what it begins with: whole words of the first line. */
export function titleOf(text: string): string {
  const [line = ''] = text.trim().split('\n', 1);
  return shorten(line.replace(/\s+/g, ' '), TITLE_LENGTH);
}

/** The messages of all chats, and how the runs that answered them ended. */
export class ChatMessages {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #chats: Chats;
  /** Asked for each row of long lists. */
  readonly #find;
  readonly #findAgain;
  readonly #noteWrites: ((account: number, id: string) => void)[] = [];
  readonly #writes: ((chat: Pick<Chat, 'id' | 'account'>, message: ChatMessage) => void)[] = [];

  constructor(store: Store, broker: Broker, chats: Chats) {
    this.#store = store;
    this.#find = store.prepare<[string, number], Row>(
      'SELECT id, role, text, created_at, more FROM chat_message WHERE id = ? AND chat = ?',
    );
    this.#findAgain = store.prepare<[number, string, string]>(
      `SELECT 1 FROM chat_message WHERE chat = ? AND id > ? AND instr(more, CAST('"cardId":"run-' AS BLOB)) > 0
         AND instr(more, CAST(? AS BLOB)) > 0 LIMIT 1`,
    );
    this.#broker = broker;
    this.#chats = chats;
  }

  /** Has a feature write what follows from what users say in the write that stores it. */
  writeAlso(write: (chat: Pick<Chat, 'id' | 'account'>, message: ChatMessage) => void): void {
    this.#writes.push(write);
  }

  /** Has a feature write what follows when searches may find a message from now on, or no longer, in the write that says so. */
  noteAlso(write: (account: number, id: string) => void): void {
    this.#noteWrites.push(write);
  }

  #noted(account: number, id: string): void {
    for (const write of this.#noteWrites) write(account, id);
  }

  /** The last messages of a chat, or the last ones before one of them. The newest comes first. */
  recent({ id }: Pick<Chat, 'id'>, limit: number, before = Number.MAX_SAFE_INTEGER): ChatMessage[] {
    const rows = this.#store.prepare<[number, number, number], Row>(
      'SELECT id, role, text, created_at, more FROM chat_message WHERE chat = ? AND id < ? ORDER BY id DESC LIMIT ?',
    );
    return rows.all(id, before, limit).map(toMessage);
  }

  find({ id }: Pick<Chat, 'id'>, message: string): ChatMessage | undefined {
    const row = this.#find.get(message, id);
    return row && toMessage(row);
  }

  /** Whether a later run of the chat's routine has shown that to-do as well. */
  isShownAgain({ id }: Pick<Chat, 'id'>, message: string, todo: string): boolean {
    return this.#findAgain.get(id, message, JSON.stringify(todo)) !== undefined;
  }

  /** The files that the user has sent in a chat, with the time at which they did so last. The newest come first. */
  filesOf({ id }: Pick<Chat, 'id'>): Map<string, number> {
    const rows = this.#store.prepare<[number], Row>(
      "SELECT * FROM chat_message WHERE chat = ? AND role = 'user' AND length(more) > 0 ORDER BY id DESC",
    );
    const sent = new Map<string, number>();
    for (const { refer, createAt } of rows.all(id).map(toMessage)) {
      for (const file of refer?.resourceIds ?? []) if (!sent.has(file)) sent.set(file, createAt);
    }
    return sent;
  }

  /** The card of that id in the newest message that has one. */
  findCard({ id }: Pick<Chat, 'id'>, cardId: string): Card | undefined {
    const rows = this.#store.prepare<[number, string], Row>(
      "SELECT * FROM chat_message WHERE chat = ? AND role = 'assistant' AND instr(more, CAST(? AS BLOB)) > 0 ORDER BY id DESC",
    );
    const cards = rows.all(id, JSON.stringify(cardId)).flatMap((row) => toMessage(row).cardsJson.map((card) => JSON.parse(card)));
    return cards.find((card) => (card?.cardId ?? card?.card_id) === cardId);
  }

  /** The user's notes that hold any of the words, the best first; of all chats, or of one. */
  search(account: number, words: readonly string[], limit: number, chat?: number, since = 0): Note[] {
    if (words.length === 0) return [];
    const rows = this.#store.prepare<[object], Note>(
      `SELECT CAST(chat_message.id AS TEXT) AS messageId, CAST(chat.id AS TEXT) AS chatId, chat.type AS chatType, chat.title AS chatTitle,
         chat_message.text AS text, chat_message.created_at AS createdAt
       FROM chat_note JOIN chat_message ON chat_message.id = chat_note.rowid JOIN chat ON chat.id = chat_message.chat
       WHERE chat_note MATCH :words AND chat_message.account = :account AND (:chat IS NULL OR chat.id = :chat)
         AND chat_message.created_at >= :since
       ORDER BY bm25(chat_note), chat_message.id DESC LIMIT :limit`,
    );
    return rows.all({ words: anyOf(words), account, limit, chat: chat ?? null, since });
  }

  /** What the user told last, the newest first. */
  notes(account: number, limit: number, since = 0): Note[] {
    const rows = this.#store.prepare<[number, number, number], Note>(
      `SELECT CAST(chat_message.id AS TEXT) AS messageId, CAST(chat.id AS TEXT) AS chatId, chat.type AS chatType, chat.title AS chatTitle,
         chat_message.text AS text, chat_message.created_at AS createdAt
       FROM chat_message JOIN chat ON chat.id = chat_message.chat
       WHERE chat_message.account = ? AND is_note = 1 AND chat_message.created_at >= ? ORDER BY chat_message.id DESC LIMIT ?`,
    );
    return rows.all(account, since, limit);
  }

  /** What the user said in any chat soon after a message, the next one first; or soon before it, with the last one first. */
  near(account: number, { id, createAt }: Pick<ChatMessage, 'id' | 'createAt'>, side: 'after' | 'before'): NearMessage[] {
    const sign = side === 'after' ? 1 : -1;
    const rows = this.#store.prepare<[object], NearMessage>(
      `SELECT CAST(id AS TEXT) AS id, text, created_at AS createAt, is_note AS isNote FROM chat_message
       WHERE account = :account AND role = 'user' AND id <> :id AND id BETWEEN :from AND :to ORDER BY id * :sign LIMIT :limit`,
    );
    const [from = 0, to = 0] = [Number(id), Number(id) + sign * NEAR_IDS].toSorted((one, other) => one - other);
    const near = rows.all({ account, id: Number(id), from, to, sign, limit: MOST_NEAR });
    return near.filter((each) => Math.abs(each.createAt - createAt) <= NEAR_SECONDS);
  }

  /** The text of a message that searches may find. */
  note(account: number, id: string): string | undefined {
    const find = this.#store.prepare<[string, number], string>(
      'SELECT text FROM chat_message WHERE id = ? AND account = ? AND is_note = 1',
    );
    return find.pluck().get(id, account);
  }

  /** Lets searches find from now on what the user told in a message. */
  remember({ id }: Pick<ChatMessage, 'id'>): void {
    const remember = this.#store
      .prepare<[string], number>('UPDATE chat_message SET is_note = 1 WHERE id = ? AND is_note = 0 RETURNING account')
      .pluck();
    this.#broker.commit(() => {
      for (const account of remember.all(id)) this.#noted(account, id);
    });
  }

  /** Lets no search find a message any more, and answers its text. It stays in its chat. */
  forget(account: number, id: string): string | undefined {
    const forget = this.#store.prepare<[string, number], string>(
      'UPDATE chat_message SET is_note = 0 WHERE id = ? AND account = ? AND is_note = 1 RETURNING text',
    );
    return this.#broker.commit(() => {
      const [text] = forget.pluck().all(id, account);
      this.#noted(account, id);
      return text;
    });
  }

  /** Lets a note pass for an older one, as those need who try what comes of notes over days. */
  dateNote(account: number, text: string, created_at: number): boolean {
    const find = this.#store.prepare<[string, number], number>(
      'SELECT id FROM chat_message WHERE text = ? AND account = ? AND is_note = 1 ORDER BY id DESC LIMIT 1',
    );
    const id = find.pluck().get(text, account);
    if (id === undefined) return false;
    this.#broker.commit(() => {
      this.#store.prepare('UPDATE chat_message SET created_at = ? WHERE id = ?').run(created_at, id);
      this.#noted(account, String(id));
    });
    return true;
  }

  /** Adds a message to a chat, for readers to find it there. */
  add({ id, account }: Chat, message: Partial<ChatMessage>, isNote = false): ChatMessage {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO chat_message (account, chat, role, text, is_note, created_at, more)
       VALUES (:account, :id, :role, :text, :isNote, :time, :more) RETURNING *`,
    );
    const { role = 'assistant', text = '' } = message;
    return this.#broker.commit(() => {
      const row = insert({ account, id, role, text, isNote: Number(isNote), time: now(), more: toMore(message) });
      if (!row) throw new Error('The message was not written');
      if (isNote) this.#noted(account, String(row.id));
      const added = toMessage(row);
      if (role === 'user') for (const write of this.#writes) write({ id, account }, added);
      return added;
    });
  }

  /**
   * Takes in what the user says. The chat comes to the top of the list, and gets the title unless it has one.
   * The run counts as failed until it has ended. A message that is sent again after a failure takes the place of the
   * first one, whose half answer goes.
   */
  ask(chat: Chat, client: string, message: Partial<ChatMessage>, title: string): Asked {
    const remember = this.#store.prepare<[object]>(
      "INSERT OR REPLACE INTO chat_run (chat, client, account, question, outcome) VALUES (:chat, :client, :account, :question, 'error')",
    );
    return this.#broker.commit(() => {
      const failed = this.#failedTwin(chat, client, message);
      if (failed?.dropped) this.#store.prepare('DELETE FROM chat_message WHERE id = ?').run(failed.dropped);
      const asked = failed ?? { question: this.add(chat, { ...message, role: 'user' }), isAgain: false };
      const { question } = asked;
      remember.run({ chat: chat.id, client, account: chat.account, question: question.id });
      const listed = this.#chats.change(chat, { is_listed: 1, active_at: now() });
      if (title && !listed.title) this.#chats.rename(listed, title, true);
      this.#broker.emit(chat.account, 'chat', 'turnStarted', String(chat.id), { chatId: String(chat.id), messageId: question.id });
      return asked;
    });
  }

  /** Keeps what there is of an answer that still grows. */
  keepDraft(chat: Chat, client: string, content: AnswerSoFar, old?: ChatMessage): ChatMessage {
    const begin = () => {
      const answer = this.add(chat, content);
      this.#store.prepare('UPDATE chat_run SET answer = ? WHERE chat = ? AND client = ?').run(answer.id, chat.id, client);
      return answer;
    };
    if (!old) return writeLightly(this.#store, () => this.#broker.commit(begin));
    const draft = { ...old, ...content };
    writeLightly(this.#store, () => this.#rewrite(draft));
    return draft;
  }

  /** Ends a run, with its answer if there is any. */
  settle(chat: Chat, client: string, question: ChatMessage, outcome: RunOutcome, answer: ChatMessage | undefined): void {
    const remember = this.#store.prepare('UPDATE chat_run SET outcome = ? WHERE chat = ? AND client = ?');
    const chatId = String(chat.id);
    this.#broker.commit(() => {
      if (answer) this.#rewrite(answer);
      remember.run(outcome, chat.id, client);
      this.#chats.change(chat, answer ? { is_unread: 1, active_at: now() } : { active_at: now() });
      this.#broker.emit(chat.account, 'chat', 'turnFinished', chatId, { chatId, messageId: answer?.id ?? question.id, outcome });
      if (answer) this.#broker.emit(chat.account, 'chat', 'messageReady', chatId, { chatId, messageId: answer.id });
    });
  }

  /** Adds what the assistant says by itself. What is no news doesn't make the chat unread. */
  say(chat: Chat, message: Partial<ChatMessage>, isNews = true): ChatMessage {
    return this.#broker.commit(() => {
      const said = this.add(chat, message);
      this.#chats.change(chat, { is_listed: 1, active_at: now(), ...(isNews && { is_unread: 1 }) });
      this.#broker.emit(chat.account, 'chat', 'messageReady', String(chat.id), { chatId: String(chat.id), messageId: said.id });
      return said;
    });
  }

  /** Takes back what the assistant has said by itself. */
  remove({ id }: Pick<Chat, 'id'>, message: string): void {
    this.#store.prepare('DELETE FROM chat_message WHERE id = ? AND chat = ?').run(message, id);
  }

  /** Replaces what a message holds. */
  change(message: ChatMessage): void {
    this.#broker.commit(() => this.#rewrite(message));
  }

  /** How the last run that this client began in the chat ended. A failure counts until somebody asks something else. */
  lastOutcome(chat: Chat, client: string): RunOutcome | undefined {
    const run = this.#lastRun(chat, client);
    return run?.outcome === 'error' && run.question !== this.#lastQuestion(chat)?.id ? undefined : run?.outcome;
  }

  #lastRun({ id }: Chat, client: string): RunRow | undefined {
    return this.#store.prepare<[number, string], RunRow>('SELECT * FROM chat_run WHERE chat = ? AND client = ?').get(id, client);
  }

  #lastQuestion({ id }: Chat): Row | undefined {
    const last = this.#store.prepare<[number], Row>("SELECT * FROM chat_message WHERE chat = ? AND role = 'user' ORDER BY id DESC LIMIT 1");
    return last.get(id);
  }

  /** The same message, where it was the last one of the user and its run has failed. */
  #failedTwin(chat: Chat, client: string, message: Partial<ChatMessage>): Asked | undefined {
    const run = this.#lastRun(chat, client);
    if (run?.outcome !== 'error') return undefined;
    const row = this.#lastQuestion(chat);
    const isSame = row?.id === run.question && row.text === message.text && Buffer.compare(row.more, toMore(message)) === 0;
    return isSame ? { question: toMessage(row), isAgain: true, dropped: run.answer === null ? undefined : String(run.answer) } : undefined;
  }

  #rewrite(message: ChatMessage): void {
    const write = this.#store.prepare<[object]>('UPDATE chat_message SET text = :text, more = :more WHERE id = :id');
    write.run({ id: message.id, text: message.text, more: toMore(message) });
  }
}
