import type { TimelineCapture } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { catchUp, migrate } from '../store.ts';
import { contentTypeOf } from './content-type.ts';
import type { StoredFile } from './files.ts';
import { type Link, Links, type WrittenText } from './links.ts';
import { isMadeByZelu } from './texts.ts';

/** A row for each tab that shows a thing, so that every page of every tab is one look into an index. */
const MIGRATIONS = [
  `CREATE TABLE listed_file (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    tab TEXT NOT NULL,
    kind TEXT NOT NULL,
    ref TEXT NOT NULL,
    chat INTEGER NOT NULL,
    name TEXT NOT NULL,
    changed_at INTEGER NOT NULL,
    UNIQUE (account, kind, ref, tab)
  ) STRICT;
  CREATE INDEX listed_file_by_change ON listed_file (account, tab, changed_at, id);
  CREATE INDEX listed_file_by_name ON listed_file (account, tab, name, id);
  CREATE INDEX listed_file_by_chat ON listed_file (chat) WHERE chat > 0`,
];

export const FILE_TABS = ['recent', 'uploads', 'notes', 'recordings', 'links', 'photos', 'listening_recaps'] as const;
export type FileTab = (typeof FILE_TABS)[number];

const SORTS = {
  updated_at_desc: { column: 'changed_at', direction: 'DESC', comes: '<' },
  updated_at_asc: { column: 'changed_at', direction: 'ASC', comes: '>' },
  title_asc: { column: 'name', direction: 'ASC', comes: '>' },
} as const;
export type FileSort = keyof typeof SORTS;
export const FILE_SORTS = Object.keys(SORTS) as FileSort[];

/** Names something in the list: a stored file or a link by its id, a recap by its key, a note by the id of its capture. */
export interface ListedName {
  readonly kind: 'file' | 'recap' | 'note' | 'link';
  readonly ref: string;
}

interface Entry extends ListedName {
  readonly account: number;
  readonly tabs: readonly FileTab[];
  readonly name: string;
  /** In milliseconds. */
  readonly changedAt: number;
  /** The chat with which it goes. Files tell of their end themselves. */
  readonly chat?: number;
}

export interface ListedRow extends ListedName {
  readonly id: number;
  /** Without capitals and accents. */
  readonly name: string;
  readonly changed_at: number;
}

/** Names the last row of a page: where it stands, and its id. */
const CURSOR = /^(\d{1,16})-(.*)$/s;
export const isCursor = (cursor: string): boolean => CURSOR.test(cursor);

/** As pages name it. A file is known by the id of its resource. */
export const fileIdOf = ({ kind, ref }: ListedName): string => (kind === 'file' ? ref : `${kind}:${ref}`);

export function listedNameOf(fileId: string): ListedName {
  const [, kind, ref = ''] = /^(recap|note|link):(.+)$/s.exec(fileId) ?? [];
  return kind ? { kind: kind as ListedName['kind'], ref } : { kind: 'file', ref: fileId };
}

const MILLISECONDS = 1000;

function tabsOf(file: StoredFile): FileTab[] {
  const [type] = contentTypeOf(file).split('/');
  const isUpload = file.source !== 'captures' && !isMadeByZelu(file);
  return [
    ...(isUpload ? (['uploads'] as const) : []),
    ...(type === 'image' ? (['photos'] as const) : []),
    ...(type === 'audio' || type === 'video' ? (['recordings'] as const) : []),
  ];
}

/** A note that is a file is listed as that. */
const isNote = ({ captureType, resourceId }: TimelineCapture) => captureType === 'note' && !resourceId;

/** Only what somebody said is written down, and only once the session has ended. */
const isListed = ({ status, content_state, end_at }: Recap) => end_at > 0 && status !== 'failed' && content_state !== 'no_signal';

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'files' | 'recaps' | 'timelines' | 'chats'>;

/** All that stands in the accounts' lists of files, kept in step with what it shows: both are in one write. */
export class ListedFiles {
  readonly links: Links;
  readonly #sources: Sources;

  constructor(sources: Sources) {
    const { store, broker, files, recaps, timelines, chats } = sources;
    migrate(store, 'listed files', MIGRATIONS);
    this.links = new Links(store);
    this.#sources = sources;
    files.writeAlso((account, id) => this.#showFile(account, id));
    recaps.writeAlso((recap) => this.#showRecap(recap));
    timelines.captures.writeAlso((account, capture, time) => this.#showNote(account, capture, time));
    chats.messages.writeAlso(({ id: chat, account }, { id, text, createAt: time }) =>
      this.#readLinks({ account, place: `message/${id}`, chat, text, time }),
    );
    chats.clearAlso(({ account, id }) => this.#clearChat(account, id));
    catchUp(store, 'lists of old files', () => broker.commit(() => this.#listAll()));
  }

  /** The rows of a tab, from behind the one that the cursor names. */
  rows(account: number, tab: FileTab, sort: FileSort, cursor?: string): IterableIterator<ListedRow> {
    const { column, direction, comes } = SORTS[sort];
    const [, id, place = ''] = CURSOR.exec(cursor ?? '') ?? [];
    const rows = this.#sources.store.prepare<[object], ListedRow>(
      `SELECT id, kind, ref, name, changed_at FROM listed_file WHERE account = :account AND tab = :tab
       ${id ? `AND (${column}, id) ${comes} (:place, :id)` : ''} ORDER BY ${column} ${direction}, id ${direction}`,
    );
    return rows.iterate({ account, tab, ...(id && { id: Number(id), place: column === 'name' ? place : Number(place) }) });
  }

  /** How many things there are in all. */
  count(account: number): number {
    const count = this.#sources.store.prepare<[number], number>("SELECT count(*) FROM listed_file WHERE account = ? AND tab = 'recent'");
    return count.pluck().get(account) ?? 0;
  }

  cursorOf(row: ListedRow, sort: FileSort): string {
    return `${row.id}-${row[SORTS[sort].column]}`;
  }

  /** Deletes a link, or takes off a note whose capture is deleted with it. Answers whether it was there. */
  remove(account: number, name: ListedName): boolean {
    return this.#sources.broker.commit(() => {
      if (name.kind === 'link') this.links.delete(account, name.ref);
      if (name.kind === 'note') this.#readLinks({ account, place: `note/${name.ref}`, chat: 0, text: '', time: 0 });
      return this.#remove(account, name);
    });
  }

  #put({ account, kind, ref, tabs, name, changedAt, chat = 0 }: Entry): void {
    const put = this.#sources.store.prepare(
      `INSERT INTO listed_file (account, tab, kind, ref, chat, name, changed_at)
       VALUES (:account, :tab, :kind, :ref, :chat, :name, :changedAt)
       ON CONFLICT (account, kind, ref, tab) DO UPDATE SET name = excluded.name, changed_at = excluded.changed_at, chat = excluded.chat`,
    );
    for (const tab of ['recent', ...tabs]) put.run({ account, tab, kind, ref, chat, name: fold(name), changedAt });
    this.#tell(account, { kind, ref }, 'updated');
  }

  #remove(account: number, { kind, ref }: ListedName): boolean {
    const remove = this.#sources.store.prepare('DELETE FROM listed_file WHERE account = ? AND kind = ? AND ref = ?');
    const { changes } = remove.run(account, kind, ref);
    if (changes > 0) this.#tell(account, { kind, ref }, 'deleted');
    return changes > 0;
  }

  /** Pages follow all that is listed as they follow files, which tell of themselves. */
  #tell(account: number, name: ListedName, $case: 'updated' | 'deleted'): void {
    if (name.kind !== 'file') this.#sources.broker.emit(account, 'resource', $case, fileIdOf(name), {});
  }

  #showFile(account: number, id: string): void {
    const name = { kind: 'file', ref: id } as const;
    const file = this.#sources.files.find(account, id);
    if (file) this.#put({ ...name, account, tabs: tabsOf(file), name: file.name, changedAt: file.updated_at * MILLISECONDS });
    else this.#remove(account, name);
  }

  #showRecap(recap: Recap): void {
    const { account, key, chat, updated_at: changedAt } = recap;
    const name = { kind: 'recap', ref: String(key) } as const;
    if (isListed(recap)) this.#put({ ...name, account, tabs: ['listening_recaps'], name: titleOf(recap), changedAt, chat });
    else this.#remove(account, name);
  }

  #showNote(account: number, capture: TimelineCapture, time: number): void {
    if (!isNote(capture)) return;
    const { captureId: ref, title, text } = capture;
    const chat = Number(capture.chatId);
    this.#put({ kind: 'note', ref, account, tabs: ['notes'], name: title || text, changedAt: time * MILLISECONDS, chat });
    this.#readLinks({ account, place: `note/${ref}`, chat, text, time });
  }

  #readLinks(text: WrittenText): void {
    for (const link of this.links.read(text)) this.#showLink(text.account, link);
  }

  #showLink(account: number, id: number): void {
    const name = { kind: 'link', ref: String(id) } as const;
    const link = this.links.find(account, id);
    if (link) this.#put({ ...name, account, tabs: ['links'], name: titleOfLink(link), changedAt: link.created_at * MILLISECONDS });
    else this.#remove(account, name);
  }

  #clearChat(account: number, chat: number): void {
    const find = this.#sources.store.prepare<[number], ListedName>("SELECT kind, ref FROM listed_file WHERE chat = ? AND tab = 'recent'");
    for (const name of find.all(chat)) this.#remove(account, name);
    for (const link of this.links.clearChat(chat)) this.#showLink(account, link);
  }

  /** What was there before there was this list, the oldest first. */
  #listAll(): void {
    const { store, recaps, timelines } = this.#sources;
    const files = store.prepare<[], { account: number; id: string }>('SELECT account, id FROM resource ORDER BY updated_at, rowid');
    for (const { account, id } of files.all()) this.#showFile(account, id);
    const written = store.prepare<[], { account: number; key: number }>('SELECT account, key FROM recap ORDER BY updated_at');
    for (const { account, key } of written.all()) {
      const recap = recaps.findByKey(account, key);
      if (recap) this.#showRecap(recap);
    }
    const captures = store.prepare<[], { account: number; capture: string }>('SELECT account, capture FROM capture_words ORDER BY seq');
    for (const { account, capture } of captures.all()) {
      const found = timelines.captures.find(account, capture);
      if (found) this.#showNote(account, found, found.updatedAt);
    }
    const messages = store.prepare<[], WrittenText>(
      `SELECT account, 'message/' || id AS place, chat, text, created_at AS time FROM chat_message WHERE role = 'user' ORDER BY id`,
    );
    for (const text of messages.all()) this.#readLinks(text);
  }
}

/** The address as people say it. */
export const titleOfLink = ({ address }: Pick<Link, 'address'>): string => address.replace(/^https?:\/\/(?:www\.)?|\/$/g, '');
