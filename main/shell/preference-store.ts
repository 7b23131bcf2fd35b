import { existsSync } from 'node:fs';
import { readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { patchPreferences, toZeluPreferences, toZeluPreferencesPatch, type ZeluPreferences } from '../../common/preferences.ts';
import { SerialQueue } from '../../common/serial-queue.ts';
import { writeOwnerOnlyFileAtomic } from '../../platform/owner-only-file.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import { isServerOverride, normalizeServerOverride, normalizeWebViewBaseUrl, type ServerOverride } from './server-config.ts';

const logger = createLogger('preferences');

interface State {
  readonly preferences: ZeluPreferences;
  /** Only the application itself changes these two; a page's patch never reaches them. */
  readonly webViewBaseUrlOverride: string | null;
  readonly serverOverride: ServerOverride;
}

/**
 * Keeps the preferences in memory and in one file. A change is first written, then current, then told;
 * changes wait for each other, and each builds on the state that is current when its turn comes.
 */
export class PreferenceStore {
  readonly #path: string;
  readonly #damagedPath: string;
  readonly #writes = new SerialQueue();
  readonly #listeners = new Listeners<[ZeluPreferences]>((failure) => logger.error('A follower of the preferences failed:', failure));
  #state: State;
  /** The file holds something that couldn't be read and is kept before the first write. */
  #damaged: boolean;

  static async load(userDataDirectory: string): Promise<PreferenceStore> {
    const path = join(userDataDirectory, 'zelu-preference.json');
    const stored = await readStored(path);
    if (stored === 'damaged') logger.warn(`The preferences can't be read, so the defaults are in force: ${path}`);
    return new PreferenceStore(userDataDirectory, path, stored);
  }

  private constructor(userDataDirectory: string, path: string, stored: Readonly<Record<string, unknown>> | 'damaged') {
    this.#path = path;
    this.#damagedPath = join(userDataDirectory, 'zelu-preference.damaged.json');
    this.#damaged = stored === 'damaged';
    this.#state = toState(stored === 'damaged' ? {} : stored);
  }

  get(): ZeluPreferences {
    return this.#state.preferences;
  }

  /** Takes over what is acceptable in any value, and answers the preferences in force afterwards. */
  update(patch: unknown): Promise<ZeluPreferences> {
    return this.#change(({ preferences }) => ({ preferences: patchPreferences(preferences, toZeluPreferencesPatch(patch)) }));
  }

  get serverOverride(): ServerOverride {
    return this.#state.serverOverride;
  }

  /** Saves the choice of servers for the next start; null means production. */
  async setServerOverride(override: ServerOverride): Promise<void> {
    await this.#change(() => ({ serverOverride: normalizeServerOverride(override) }));
  }

  get webViewBaseUrlOverride(): string | null {
    return this.#state.webViewBaseUrlOverride;
  }

  async setWebViewBaseUrlOverride(address: string | null): Promise<void> {
    await this.#change(() => ({ webViewBaseUrlOverride: address === null ? null : normalizeWebViewBaseUrl(address) }));
  }

  subscribe(listener: (preferences: ZeluPreferences) => void): Disposer {
    return this.#listeners.add(listener);
  }

  #change(change: (state: State) => Partial<State>): Promise<ZeluPreferences> {
    return this.#writes.run(async () => {
      const next = { ...this.#state, ...change(this.#state) };
      await this.#write(next);
      this.#state = next;
      this.#listeners.emit(next.preferences);
      return next.preferences;
    });
  }

  async #write({ preferences, webViewBaseUrlOverride, serverOverride }: State): Promise<void> {
    if (this.#damaged && existsSync(this.#path)) await rename(this.#path, this.#damagedPath);
    this.#damaged = false;
    // What is undefined is absent from the file.
    const file = {
      ...preferences,
      webViewBaseUrlOverride: webViewBaseUrlOverride ?? undefined,
      serverOverride: serverOverride ?? undefined,
    };
    await writeOwnerOnlyFileAtomic(this.#path, JSON.stringify(file));
  }
}

async function readStored(path: string): Promise<Readonly<Record<string, unknown>> | 'damaged'> {
  try {
    const stored: unknown = JSON.parse(await readFile(path, 'utf8'));
    return typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? { ...stored } : 'damaged';
  } catch (failure) {
    return (failure as NodeJS.ErrnoException).code === 'ENOENT' ? {} : 'damaged';
  }
}

function toState(stored: Readonly<Record<string, unknown>>): State {
  const { serverOverride, webViewBaseUrlOverride } = stored;
  return {
    preferences: toZeluPreferences(stored),
    serverOverride: isServerOverride(serverOverride) ? valueOrNull(() => normalizeServerOverride(serverOverride)) : null,
    webViewBaseUrlOverride:
      typeof webViewBaseUrlOverride === 'string' ? valueOrNull(() => normalizeWebViewBaseUrl(webViewBaseUrlOverride)) : null,
  };
}

function valueOrNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}

export function registerPreferencesIpc(requests: RequestRegistry, pages: PageBroadcast, store: PreferenceStore): void {
  requests.handle('preferences.get', () => store.get());
  requests.handle('preferences.update', (patch) => store.update(patch));
  store.subscribe((preferences) => pages.broadcast('preferences.onChanged', preferences));
}
