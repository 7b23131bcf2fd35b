import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { readOwnerOnlyFile, writeOwnerOnlyFileAtomic } from '../owner-only-file.ts';

/** A session as this device holds it. */
export interface Credentials {
  readonly userId: number;
  readonly analyticsUserId: string;
  readonly sessionId: string;
  readonly refreshToken: string;
  /** Empty until the first refresh of imported credentials. */
  readonly accessToken: string;
}

/** The file that keeps the session over restarts. */
export class CredentialFile {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  /** Nothing where there is no file, or one that can't be used. */
  async read(): Promise<Credentials | undefined> {
    try {
      const { userId, analyticsUserId, sessionId, refreshToken, accessToken } = JSON.parse((await readOwnerOnlyFile(this.#path)) ?? '{}');
      if (!refreshToken && !accessToken) return undefined;
      const text = (value: unknown) => (typeof value === 'string' ? value : '');
      return {
        userId: Number(userId) || 0,
        analyticsUserId: text(analyticsUserId),
        sessionId: text(sessionId),
        refreshToken: text(refreshToken),
        accessToken: text(accessToken),
      };
    } catch {
      return undefined;
    }
  }

  async write(credentials: Credentials): Promise<void> {
    await mkdir(dirname(this.#path), { recursive: true, mode: 0o700 });
    await writeOwnerOnlyFileAtomic(this.#path, JSON.stringify(credentials));
  }

  async remove(): Promise<void> {
    await rm(this.#path, { force: true });
  }
}
