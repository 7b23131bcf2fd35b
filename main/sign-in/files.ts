import { join } from 'node:path';
import * as v from 'valibot';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { isEqual } from '../../common/equal.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';
import { JsonFile } from '../../platform/json-file.ts';
import type { AuthReports } from './reports.ts';
import { CachedUserInfo } from './user-info.ts';

/** The file that shows the user at once at the next start, also without a network. Its changes happen one after another. */
export class CachedUser {
  readonly #file: JsonFile<AuthUserInfo>;
  readonly #reports: AuthReports;
  readonly #changes = new SerialQueue();
  /** What the file is known to hold, so that an unchanged profile isn't written again. */
  #written: AuthUserInfo | undefined;

  constructor(userDataDirectory: string, reports: AuthReports) {
    this.#file = new JsonFile(join(userDataDirectory, 'zelu-auth-user.json'), CachedUserInfo);
    this.#reports = reports;
  }

  async read(): Promise<AuthUserInfo | null> {
    const user = await this.#file.read();
    if (user) this.#written = user;
    return user ?? null;
  }

  /** Stores the user while `isCurrent` holds, and answers whether it still does. A failed write doesn't keep the user from signing in. */
  write(user: AuthUserInfo, isCurrent: () => boolean): Promise<boolean> {
    return this.#changes.run(async () => {
      if (!isCurrent()) return false;
      if (isEqual(user, this.#written)) return true;
      try {
        await this.#file.write(user);
        this.#written = user;
      } catch (failure) {
        this.#reports.local('[auth] Failed to persist user info.', failure);
      }
      return isCurrent();
    });
  }

  clear(): Promise<void> {
    return this.#changes.run(async () => {
      this.#written = undefined;
      await this.#file.remove().catch((failure) => this.#reports.local('[auth] Failed to clear cached user info.', failure));
    });
  }
}

/** A session as older versions stored it, with the server that it belongs to. */
const StoredCredential = v.object({
  refreshToken: v.pipe(v.string(), v.nonEmpty()),
  refreshTokenExpiresAt: v.number(),
  sessionId: v.string(),
  authOrigin: v.string(),
});
type StoredCredential = v.InferOutput<typeof StoredCredential>;

/** The credential file of older versions. It is handed to the native service once, and never written. */
export class LegacyCredentialFile {
  readonly #file: JsonFile<StoredCredential>;

  constructor(userDataDirectory: string) {
    this.#file = new JsonFile(join(userDataDirectory, 'zelu-credentials.json'), StoredCredential);
  }

  /** The credential for this server; a file that holds none is removed. */
  async read(authOrigin: string): Promise<Pick<StoredCredential, 'refreshToken' | 'sessionId'> | null> {
    const stored = await this.#file.read();
    if (stored?.authOrigin === authOrigin) return { refreshToken: stored.refreshToken, sessionId: stored.sessionId };
    await this.remove().catch(() => {});
    return null;
  }

  remove(): Promise<void> {
    return this.#file.remove();
  }
}
