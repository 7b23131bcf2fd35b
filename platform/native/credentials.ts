import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '../json-file.ts';

const text = v.fallback(v.string(), '');

const Credentials = v.pipe(
  v.object({
    userId: v.fallback(v.number(), 0),
    analyticsUserId: text,
    sessionId: text,
    refreshToken: text,
    /** Empty until the first refresh of imported credentials. */
    accessToken: text,
  }),
  v.check(({ refreshToken, accessToken }) => refreshToken !== '' || accessToken !== ''),
);
/** A session as this device holds it. */
export type Credentials = Readonly<v.InferOutput<typeof Credentials>>;

/** The file that keeps the session over restarts. */
export class CredentialFile extends JsonFile<Credentials> {
  readonly #directory: string;

  constructor(path: string) {
    super(path, Credentials);
    this.#directory = dirname(path);
  }

  override async write(credentials: Credentials): Promise<void> {
    await mkdir(this.#directory, { recursive: true, mode: 0o700 });
    await super.write(credentials);
  }
}
