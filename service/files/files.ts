import { randomInt } from 'node:crypto';
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { appendFile, type FileHandle, mkdir, open, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import { writeOwnerOnlyFileAtomic } from '../../platform/owner-only-file.ts';
import type { Broker } from '../broker.ts';
import { migrate, now, prepareWrite, type Store } from '../store.ts';
import { contentTypeOf, knownTypeOf } from './content-type.ts';
import { Documents } from './documents/documents.ts';
import { textOfHtml } from './documents/html.ts';
import { documentKindOf } from './documents/kind.ts';
import { drawSmallPicture, measurePicture, type PictureSize } from './small-picture.ts';
import { FileTexts, LARGEST_TEXT, textOf } from './texts.ts';

const MIGRATIONS = [
  `CREATE TABLE resource (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account,
    name TEXT NOT NULL,
    type TEXT NOT NULL,
    size INTEGER NOT NULL,
    source TEXT NOT NULL,
    source_id TEXT NOT NULL,
    tag TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX resource_by_source ON resource (account, source, source_id)`,
  'ALTER TABLE resource ADD COLUMN version INTEGER NOT NULL DEFAULT 1',
  `ALTER TABLE resource ADD COLUMN latest_version INTEGER NOT NULL DEFAULT 1;
  UPDATE resource SET latest_version = version;
  CREATE TABLE resource_version (
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    version INTEGER NOT NULL,
    account INTEGER NOT NULL,
    size INTEGER,
    created_at INTEGER NOT NULL,
    cause TEXT NOT NULL,
    turns INTEGER NOT NULL,
    chat TEXT,
    PRIMARY KEY (resource, version)
  ) STRICT, WITHOUT ROWID;
  WITH RECURSIVE kept (id, number) AS (
    SELECT id, 1 FROM resource UNION ALL SELECT id, number + 1 FROM kept JOIN resource USING (id) WHERE number < version
  )
  INSERT INTO resource_version
    SELECT id, number, account, NULL, iif(number = 1, created_at, updated_at), iif(number = 1, 'initial', 'updated'), 0, NULL
    FROM kept JOIN resource USING (id)`,
];

export interface StoredFile {
  readonly id: string;
  readonly name: string;
  /** In the manner of a file extension. */
  readonly type: string;
  readonly size: number;
  /** Where it comes from, such as "uploads", with the id of what it belongs to there. */
  readonly source: string;
  readonly source_id: string;
  readonly tag: string;
  readonly created_at: number;
  readonly updated_at: number;
  /** The one that is shown of its versions, which are counted from 1. */
  readonly version: number;
  readonly latest_version: number;
}

/** What has made a version: the first upload, an edit that was saved, or anything else that writes in a file. */
type VersionCause = 'initial' | 'user_edit' | 'accepted_from_draft' | 'updated';

export interface StoredVersion {
  readonly version: number;
  readonly size: number;
  readonly created_at: number;
  readonly cause: VersionCause;
  /** How many changes of a draft went into it. */
  readonly turns: number;
  /** The chat in which it was made. */
  readonly chat: string | null;
}

type VersionOrigin = Pick<StoredVersion, 'cause' | 'turns' | 'chat'>;

type FileFields = Pick<StoredFile, 'name' | 'type' | 'source' | 'source_id' | 'tag'>;

const toEventFields = ({ name, type, size, source, source_id, tag }: FileFields & Pick<StoredFile, 'size'>) => ({
  name,
  resourceType: type,
  size,
  source,
  sourceId: source_id,
  tag,
});

const ID_LENGTH = 10;
const ID_SIGNS = '0123456789abcdefghijklmnopqrstuvwxyz';
/** In small letters only: an id also names a file and a host, where capitals may not count. */
const newId = () => Array.from({ length: ID_LENGTH }, () => ID_SIGNS[randomInt(ID_SIGNS.length)]).join('');

/** Some documents of other programs are made of letters, but not of those that they show. */
const plainTextOf = (file: Pick<StoredFile, 'name' | 'type'>, content: Uint8Array) => (documentKindOf(file) ? undefined : textOf(content));

/** Nobody looks for the tags of a page. */
const searchedText = (file: Pick<StoredFile, 'name' | 'type'>, text: string) =>
  knownTypeOf(file)?.kind === 'html' ? textOfHtml(text) : text;

/** Accounts may use the same names for their uploads. */
const uploadKey = (account: number, upload: string) => `${account} ${upload}`;

interface Upload {
  readonly id: string;
  readonly size: number;
  readonly expiry: NodeJS.Timeout;
}

/** An upload that gets no part for so long is dropped: its device has gone, or signed out. */
const UPLOAD_PATIENCE_MS = 10 * 60_000;

/**
 * The files of all accounts: a row for each in the database, and its contents in a folder of the account.
 * Contents are there before their row and go after it, so that what a crash leaves is never missed.
 */
export class Files {
  /** What the files say. */
  readonly texts: FileTexts;
  /** Those of other programs, whose texts follow once they are stored. */
  readonly documents: Documents;
  readonly #directory: string;
  readonly #store: Store;
  readonly #broker: Broker;
  /** What has come so far of files that come in parts. */
  readonly #uploads = new Map<string, Upload>();
  readonly #patienceMs: number;
  /** Each file changes its version one step after the other. */
  readonly #changing = new SerialQueues<string>();
  readonly #show;
  readonly #keepVersion;
  readonly #writes: ((account: number, id: string) => void)[] = [];

  constructor(directory: string, store: Store, broker: Broker, patienceMs = UPLOAD_PATIENCE_MS) {
    migrate(store, 'files', MIGRATIONS);
    this.texts = new FileTexts(store);
    this.documents = new Documents(store, {
      pathOf: (account, { id, version }) => this.#path(account, id, version),
      publish: (account, file, text, also) => this.#publishText(account, file, text, also),
    });
    mkdirSync(directory, { recursive: true, mode: 0o700 });
    this.#directory = directory;
    this.#store = store;
    this.#broker = broker;
    this.#patienceMs = patienceMs;
    this.#show = prepareWrite<[object], StoredFile>(
      store,
      `UPDATE resource SET version = :version, latest_version = max(latest_version, :version), size = :size, updated_at = :time
       WHERE id = :id RETURNING *`,
    );
    this.#keepVersion = store.prepare(
      `INSERT INTO resource_version (resource, version, account, size, created_at, cause, turns, chat)
       VALUES (:id, :version, :account, :size, :time, :cause, :turns, :chat)`,
    );
    this.#removeLeftovers();
    this.#measureVersions();
  }

  /** Has a feature write what follows from a new, changed or deleted file in the write that makes it so. */
  writeAlso(write: (account: number, id: string) => void): void {
    this.#writes.push(write);
  }

  #runWrites(account: number, id: string): void {
    for (const write of this.#writes) write(account, id);
  }

  /**
   * Stores a file, and answers its id once it would survive a power cut. `alsoWrite` belongs to the same write: when it fails,
   * there is no file either.
   */
  async add(
    account: number,
    { content, ...fields }: FileFields & { readonly content: Uint8Array },
    alsoWrite?: (id: string) => void,
  ): Promise<string> {
    const id = newId();
    return this.#keepOnly(account, id, async () => {
      await writeOwnerOnlyFileAtomic(await this.#prepare(account, id), content);
      this.#enter(account, id, content.length, fields, plainTextOf(fields, content), alsoWrite);
    });
  }

  /** Takes the next part of a file that comes bit by bit. One that fails ends the upload, and so does one that never comes. */
  async append(account: number, upload: string, offset: number, part: Uint8Array): Promise<void> {
    const { id, size } = this.#takeUpload(account, upload) ?? { id: newId(), size: 0 };
    await this.#keepOnly(account, id, async () => {
      if (size !== offset) throw new Error('A part of the upload is missing');
      await appendFile(await this.#prepare(account, id), part, { mode: 0o600 });
    });
    const end = () => {
      this.#takeUpload(account, upload);
      void rm(this.#path(account, id), { force: true }).catch(() => {});
    };
    const expiry = setTimeout(end, this.#patienceMs).unref();
    this.#uploads.set(uploadKey(account, upload), { id, size: size + part.length, expiry });
  }

  /** Stores the file that has come in parts, like `add`. */
  async finish(account: number, upload: string, size: number, fields: FileFields, alsoWrite?: (id: string) => void): Promise<string> {
    const taken = this.#takeUpload(account, upload);
    if (!taken) throw new Error('There is no such upload');
    return this.#keepOnly(account, taken.id, async () => {
      if (taken.size !== size) throw new Error('A part of the upload is missing');
      const file = await open(this.#path(account, taken.id), 'r+');
      await file.sync().finally(() => file.close());
      const text = size > LARGEST_TEXT ? undefined : plainTextOf(fields, await readFile(this.#path(account, taken.id)));
      this.#enter(account, taken.id, size, fields, text, alsoWrite);
    });
  }

  /** Finds only files of that account. */
  find(account: number, id: string): StoredFile | undefined {
    return this.#store.prepare<[number, string], StoredFile>('SELECT * FROM resource WHERE account = ? AND id = ?').get(account, id);
  }

  read(account: number, { id, version }: StoredFile): Promise<Uint8Array> {
    return readFile(this.#path(account, id, version));
  }

  /** For those who pass the contents on bit by bit. They close it. */
  open(account: number, { id, version }: StoredFile): Promise<FileHandle> {
    return open(this.#path(account, id, version));
  }

  /** What the file says, also where it is a document that can't be edited as text. Nothing for one without a text, or with too long a one. */
  readText(account: number, file: StoredFile): Promise<string | undefined> {
    return documentKindOf(file) ? this.documents.read(account, file) : this.#readPlainText(account, file);
  }

  async #readPlainText(account: number, file: StoredFile): Promise<string | undefined> {
    return file.size > LARGEST_TEXT ? undefined : plainTextOf(file, await this.read(account, file));
  }

  /**
   * Gives a file of text its next version, which is shown from then on. What `alsoWrite` does belongs to the same write.
   * Answers nothing, and changes nothing, when the file has changed or gone since it was found, or is no file of text.
   */
  rewrite(account: number, file: StoredFile, text: string, alsoWrite?: () => void): Promise<StoredFile | undefined> {
    const { id, version } = file;
    return this.#changing.run(id, async () => {
      if (documentKindOf(file) || this.find(account, id)?.version !== version) return undefined;
      return this.#addVersion(account, id, Buffer.from(text), { cause: 'updated', turns: 0, chat: null }, alsoWrite);
    });
  }

  /** Like `rewrite`, but over whatever version is shown by then. */
  publish(account: number, id: string, content: Uint8Array, origin: VersionOrigin, alsoWrite: () => void): Promise<StoredFile | undefined> {
    return this.#changing.run(id, () => this.#addVersion(account, id, content, origin, alsoWrite));
  }

  /** Like `publish`, and leaves none of the versions before. Fails where the user has written in one of them. */
  replace(account: number, id: string, content: Uint8Array, origin: VersionOrigin, alsoWrite: () => void): Promise<StoredFile | undefined> {
    return this.#changing.run(id, () =>
      this.#addVersion(account, id, content, origin, () => {
        if (this.isEdited(id)) throw new Error('The user has written in this file');
        alsoWrite();
        this.#dropVersions(account, id);
      }),
    );
  }

  /** The newest first, or those before one of them. A negative limit means all. */
  versions(id: string, limit = -1, before = Number.MAX_SAFE_INTEGER): StoredVersion[] {
    const rows = this.#store.prepare<[string, number, number], StoredVersion>(
      'SELECT * FROM resource_version WHERE resource = ? AND version < ? ORDER BY version DESC LIMIT ?',
    );
    return rows.all(id, before, limit);
  }

  /** Whether the user has written in it. */
  isEdited(id: string): boolean {
    return this.versions(id).some(({ cause }) => cause === 'user_edit' || cause === 'accepted_from_draft');
  }

  /** Shows another version of a file. Answers nothing where there is no such file or version. */
  activate(account: number, id: string, version: number): Promise<{ previous: number; file: StoredFile } | undefined> {
    return this.#changing.run(id, async () => {
      const file = this.find(account, id);
      const size = this.#sizeOf(id, version);
      if (!file || size === undefined) return undefined;
      if (file.version === version) return { previous: version, file };
      const text = await this.#readPlainText(account, { ...file, version, size });
      const shown = this.#broker.commit(() => this.#showVersion(account, id, version, size, text));
      return shown && { previous: file.version, file: shown };
    });
  }

  /** The last files that came, the newest first. */
  recent(account: number, limit: number): StoredFile[] {
    const rows = this.#store.prepare<[number, number], StoredFile>(
      'SELECT * FROM resource WHERE account = ? ORDER BY created_at DESC, rowid DESC LIMIT ?',
    );
    return rows.all(account, limit);
  }

  /** A WebP picture for lists, drawn at the first request and kept beside the file. Fails for what can't be drawn. */
  async smallPicture(account: number, { id, version }: StoredFile): Promise<Uint8Array> {
    const path = this.#path(account, id, version);
    const kept = await readFile(`${path}.webp`).catch(() => undefined);
    if (kept) return kept;
    const picture = await drawSmallPicture(path);
    // One that can't be kept is drawn again the next time.
    await writeOwnerOnlyFileAtomic(`${path}.webp`, picture).catch(() => {});
    return picture;
  }

  /** Nothing for a file that is no picture. */
  pictureSize(account: number, file: StoredFile): Promise<PictureSize | undefined> {
    const isPicture = contentTypeOf(file).startsWith('image/');
    return isPicture ? measurePicture(this.#path(account, file.id, file.version)).catch(() => undefined) : Promise.resolve(undefined);
  }

  /** Deletes a file with all its versions, and answers it as it was. */
  delete(account: number, id: string): StoredFile | undefined {
    return this.#broker.commit(() => {
      const file = this.find(account, id);
      if (file) this.#delete(account, file);
      return file;
    });
  }

  /** Deletes all files that come from one thing, such as a listening, or those that are meant. Within a write of the caller, or as one. */
  deleteOf(account: number, source: string, sourceId: string, isMeant = (_: StoredFile): boolean => true): void {
    const find = this.#store.prepare<[number, string, string], StoredFile>(
      'SELECT * FROM resource WHERE account = ? AND source = ? AND source_id = ?',
    );
    this.#broker.commit(() => {
      for (const file of find.all(account, source, sourceId).filter(isMeant)) this.#delete(account, file);
    });
  }

  /** Removes the contents of a deleted account, whose rows have gone with it. What can't be removed now goes at the next start. */
  async removeAll(account: number): Promise<void> {
    await rm(join(this.#directory, String(account)), { recursive: true, force: true }).catch(() => {});
  }

  #delete(account: number, file: StoredFile): void {
    this.#store.prepare('DELETE FROM resource WHERE id = ?').run(file.id);
    this.#runWrites(account, file.id);
    this.#broker.emit(account, 'resource', 'deleted', file.id, { fields: toEventFields(file) });
    const versions = Array.from({ length: file.latest_version }, (_, before) => before + 1);
    this.#broker.afterCommit(() => this.#removeContents(account, file.id, versions));
  }

  async #addVersion(
    account: number,
    id: string,
    content: Uint8Array,
    origin: VersionOrigin,
    alsoWrite?: () => void,
  ): Promise<StoredFile | undefined> {
    const version = (this.find(account, id)?.latest_version ?? 0) + 1;
    if (version === 1) return undefined;
    const path = this.#path(account, id, version);
    await writeOwnerOnlyFileAtomic(path, content);
    const size = content.length;
    let file: StoredFile | undefined;
    try {
      file = this.#broker.commit(() => {
        const before = this.find(account, id);
        if (!before) return undefined;
        this.#keepVersion.run({ ...origin, id, account, version, size, time: now() });
        this.#broker.emit(account, 'editor', 'versionCreated', id, {
          resourceId: id,
          newVersion: version,
          composedFromTurns: origin.turns,
        });
        alsoWrite?.();
        return this.#showVersion(account, id, version, size, plainTextOf(before, content));
      });
      return file;
    } finally {
      if (!file) await rm(path, { force: true }).catch(() => {});
    }
  }

  /** Within a write. All but the last one. */
  #dropVersions(account: number, id: string): void {
    const drop = this.#store.prepare<[string, string], number>(
      `DELETE FROM resource_version WHERE resource = ?
         AND version < (SELECT max(version) FROM resource_version WHERE resource = ?) RETURNING version`,
    );
    const dropped = drop.pluck().all(id, id);
    this.#broker.afterCommit(() => this.#removeContents(account, id, dropped));
  }

  /** Within a write. Searches find the text of what is shown. */
  #showVersion(account: number, id: string, version: number, size: number, text = ''): StoredFile | undefined {
    const previousActive = this.find(account, id)?.version;
    const file = this.#show({ id, version, size, time: now() });
    if (!file) return undefined;
    this.texts.replace(account, id, searchedText(file, text));
    this.#runWrites(account, id);
    this.#readDocument(account, file);
    this.#broker.emit(account, 'resource', 'updated', id, { fields: toEventFields(file) });
    this.#broker.emit(account, 'editor', 'versionActivated', id, { resourceId: id, previousActive, activeVersion: version });
    return file;
  }

  /** Within a write. */
  #readDocument(account: number, file: StoredFile): void {
    if (documentKindOf(file)) this.#broker.afterCommit(() => void this.documents.read(account, file));
  }

  /** What a document says came after it was stored. By then, another version may be shown. */
  #publishText(account: number, { id, version }: StoredFile, text: string, also: () => void): void {
    this.#broker.commit(() => {
      const file = this.find(account, id);
      if (file?.version !== version) return;
      also();
      this.texts.replace(account, id, text);
      this.#runWrites(account, id);
      this.#broker.emit(account, 'resource', 'updated', id, { fields: toEventFields(file) });
    });
  }

  #sizeOf(id: string, version: number): number | undefined {
    const rows = this.#store.prepare<[string, number], { size: number }>(
      'SELECT size FROM resource_version WHERE resource = ? AND version = ?',
    );
    return rows.get(id, version)?.size;
  }

  #takeUpload(account: number, upload: string): Upload | undefined {
    const key = uploadKey(account, upload);
    const taken = this.#uploads.get(key);
    clearTimeout(taken?.expiry);
    this.#uploads.delete(key);
    return taken;
  }

  /** Answers where the contents go. */
  async #prepare(account: number, id: string): Promise<string> {
    const path = this.#path(account, id);
    await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    return path;
  }

  /** Leaves no contents behind when what stores them fails. */
  async #keepOnly(account: number, id: string, store: () => Promise<void>): Promise<string> {
    try {
      await store();
      return id;
    } catch (failure) {
      await rm(this.#path(account, id), { force: true }).catch(() => {});
      throw failure;
    }
  }

  /** Makes a file of contents that are there, and lets searches find its text. */
  #enter(account: number, id: string, size: number, given: FileFields, text: string | undefined, alsoWrite?: (id: string) => void): void {
    // A text whose ending nobody knows, such as "GPL-3", can be read and edited like others.
    const fields = text === undefined || knownTypeOf(given) ? given : { ...given, type: 'txt' };
    const insert = prepareWrite<[object], StoredFile>(
      this.#store,
      `INSERT INTO resource (id, account, name, type, size, source, source_id, tag, created_at, updated_at)
       VALUES (:id, :account, :name, :type, :size, :source, :source_id, :tag, :time, :time) RETURNING *`,
    );
    this.#broker.commit(() => {
      const time = now();
      const file = insert({ ...fields, id, account, size, time });
      this.#keepVersion.run({ id, version: 1, account, size, time, cause: 'initial', turns: 0, chat: null });
      if (text) this.texts.keep(account, id, searchedText(fields, text));
      if (file) this.#readDocument(account, file);
      this.#runWrites(account, id);
      this.#broker.emit(account, 'resource', 'created', id, { fields: toEventFields({ ...fields, size }) });
      alsoWrite?.(id);
    });
  }

  /** What can't be removed now goes at the next start. */
  #removeContents(account: number, id: string, versions: readonly number[]): void {
    for (const version of versions) {
      const path = this.#path(account, id, version);
      for (const each of [path, `${path}.webp`]) void rm(each, { force: true }).catch(() => {});
    }
  }

  #path(account: number, id: string, version = 1): string {
    return join(this.#directory, String(account), version === 1 ? id : `${id}.${version}`);
  }

  #removeLeftovers(): void {
    const kept = this.#store.prepare<[], { resource: string; account: number; version: number }>(
      'SELECT resource, account, version FROM resource_version',
    );
    const known = new Set(kept.all().map(({ resource, account, version }) => `${account}/${resource}.${version}`));
    for (const entry of readdirSync(this.#directory, { withFileTypes: true })) {
      const account = entry.name;
      if (!entry.isDirectory()) continue;
      for (const name of readdirSync(join(this.#directory, account))) {
        const [id, version = '1'] = name.replace(/\.webp$/, '').split('.');
        if (!known.has(`${account}/${id}.${version}`)) rmSync(join(this.#directory, account, name));
      }
    }
  }

  /** Notes the sizes of versions that were stored before anybody asked for them. */
  #measureVersions(): void {
    const unknown = this.#store.prepare<[], { resource: string; account: number; version: number }>(
      'SELECT resource, account, version FROM resource_version WHERE size IS NULL',
    );
    const note = this.#store.prepare('UPDATE resource_version SET size = ? WHERE resource = ? AND version = ?');
    for (const { resource, account, version } of unknown.all()) {
      const found = statSync(this.#path(account, resource, version), { throwIfNoEntry: false });
      note.run(found?.size ?? 0, resource, version);
    }
  }
}
