import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { migrate, type Store } from '../store.ts';

export type Claims = Readonly<Record<string, unknown>>;

const MIGRATIONS = ['CREATE TABLE signing_key (key BLOB NOT NULL) STRICT'];
const HEADER = encode({ alg: 'HS256', typ: 'JWT' });

function encode(part: unknown): string {
  return Buffer.from(JSON.stringify(part)).toString('base64url');
}

/** Makes tokens that only this service can have made, and digests of secrets that it needs to recognise but not to know. */
export class Signer {
  readonly #key: Buffer;
  readonly #now: () => number;

  /** The key is made at the first start and stays. `now` answers milliseconds. */
  constructor(store: Store, now: () => number = Date.now) {
    migrate(store, 'signing-key', MIGRATIONS);
    const stored = store.prepare<[], { key: Buffer }>('SELECT key FROM signing_key').get();
    this.#key = stored?.key ?? randomBytes(32);
    this.#now = now;
    if (!stored) store.prepare('INSERT INTO signing_key VALUES (?)').run(this.#key);
  }

  /** A JSON Web Token. `use` says what it is good for, so that no token can take another one's place. */
  sign(use: string, claims: Claims, lifetimeSeconds: number): string {
    const issued = Math.floor(this.#now() / 1000);
    const content = `${HEADER}.${encode({ ...claims, use, iat: issued, exp: issued + lifetimeSeconds })}`;
    return `${content}.${this.digest(content)}`;
  }

  /** The claims of a token that was signed here for this use and still lives. */
  verify(use: string, token: string): Claims | undefined {
    const end = token.lastIndexOf('.');
    const content = token.slice(0, end);
    const given = Buffer.from(token.slice(end + 1));
    const expected = Buffer.from(this.digest(content));
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    const claims = JSON.parse(Buffer.from(content.split('.')[1] ?? '', 'base64url').toString('utf8')) as Claims;
    return claims.use === use && Number(claims.exp) > this.#now() / 1000 ? claims : undefined;
  }

  digest(text: string): string {
    return createHmac('sha256', this.#key).update(text).digest('base64url');
  }
}
