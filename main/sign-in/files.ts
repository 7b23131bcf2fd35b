import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { SerialQueue } from '../../common/serial-queue.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';
import { readOwnerOnlyFile, writeOwnerOnlyFileAtomic } from '../../platform/owner-only-file.ts';
import type { AuthReports } from './reports.ts';
import { parseAuthUserInfo } from './user-info.ts';

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse((await readOwnerOnlyFile(path)) ?? 'null');
  } catch {
    return null;
  }
}

/** The file that shows the user at once at the next start, also without a network. Its changes happen one after another. */
export class CachedUser {
  readonly #path: string;
  readonly #reports: AuthReports;
  readonly #changes = new SerialQueue();
  /** What the file is known to hold, so that an unchanged profile isn't written again. */
  #written: string | undefined;

  constructor(userDataDirectory: string, reports: AuthReports) {
    this.#path = join(userDataDirectory, 'zelu-auth-user.json');
    this.#reports = reports;
  }

  async read(): Promise<AuthUserInfo | null> {
    const user = parseAuthUserInfo(await readJson(this.#path));
    if (user) this.#written = JSON.stringify(user);
    return user;
  }

  /** Stores the user while `isCurrent` holds, and answers whether it still does. A failed write doesn't keep anybody out. */
  write(user: AuthUserInfo, isCurrent: () => boolean): Promise<boolean> {
    return this.#changes.run(async () => {
      const contents = JSON.stringify(user);
      if (!isCurrent()) return false;
      if (contents === this.#written) return true;
      try {
        await writeOwnerOnlyFileAtomic(this.#path, contents);
        this.#written = contents;
      } catch (failure) {
        this.#reports.local('[auth] Failed to persist user info.', failure);
      }
      return isCurrent();
    });
  }

  clear(): Promise<void> {
    return this.#changes.run(async () => {
      this.#written = undefined;
      await rm(this.#path, { force: true }).catch((failure) => this.#reports.local('[auth] Failed to clear cached user info.', failure));
    });
  }
}

/** A session as older versions stored it. */
export interface StoredCredential {
  readonly refreshToken: string;
  readonly sessionId: string;
}

/** The credential file of older versions. It is handed to the native service once, and never written. */
export class LegacyCredentialFile {
  readonly #path: string;

  constructor(userDataDirectory: string) {
    this.#path = join(userDataDirectory, 'zelu-credentials.json');
  }

  /** The credential for this server; a file that holds none is removed. */
  async read(authOrigin: string): Promise<StoredCredential | null> {
    const stored = await readJson(this.#path);
    const { refreshToken, refreshTokenExpiresAt, sessionId, authOrigin: origin } = (stored ?? {}) as Record<string, unknown>;
    const isValid = typeof refreshToken === 'string' && refreshToken && typeof refreshTokenExpiresAt === 'number' && origin === authOrigin;
    if (isValid && typeof sessionId === 'string') return { refreshToken, sessionId };
    await this.remove().catch(() => {});
    return null;
  }

  async remove(): Promise<void> {
    await rm(this.#path, { force: true });
  }
}
