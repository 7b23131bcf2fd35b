import { randomBytes } from 'node:crypto';
import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE picture (
    name TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account,
    content BLOB NOT NULL
  ) STRICT;
  CREATE INDEX picture_by_account ON picture (account)`,
];

const NAME_BYTES = 16;
const PATH = '/picture/';
const ADDRESS = new RegExp(`^http://${PRODUCT_WEB_HOST}:\\d+(${PATH}[\\w-]+)$`);

export const isPicturePath = (path: string): boolean => path.startsWith(PATH);

/** What to keep of a picture's address: the site's port can change. */
export const toPicturePath = (address: string): string => ADDRESS.exec(address)?.[1] ?? address;

/** Where pages find it now. */
export const toPictureAddress = (path: string, port: number): string =>
  isPicturePath(path) ? `http://${PRODUCT_WEB_HOST}:${port}${path}` : path;

/** Photos that users show of somebody, on the service's web site under names that nobody can guess. */
export class Pictures {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'pictures', MIGRATIONS);
    this.#store = store;
  }

  add(account: number, content: Uint8Array): string {
    const name = randomBytes(NAME_BYTES).toString('base64url');
    this.#store.prepare('INSERT INTO picture VALUES (?, ?, ?)').run(name, account, content);
    return PATH + name;
  }

  find(name: string): Uint8Array | undefined {
    return this.#store.prepare<[string], Buffer>('SELECT content FROM picture WHERE name = ?').pluck().get(name);
  }

  /** Removes a picture of the account. Other addresses are nobody's picture here. */
  remove(account: number, path: string): void {
    this.#store.prepare('DELETE FROM picture WHERE account = ? AND name = ?').run(account, path.slice(PATH.length));
  }
}
