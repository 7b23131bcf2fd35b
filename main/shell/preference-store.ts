import { join } from 'node:path';
import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import { patchPreferences, toZeluPreferences, toZeluPreferencesPatch, type ZeluPreferences } from '../../common/preferences.ts';
import { JsonFile } from '../../platform/json-file.ts';
import { rejectForUser } from '../../platform/write-failure.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import { isServerOverride, normalizeServerOverride, normalizeWebViewBaseUrl, type ServerOverride } from './server-config.ts';

const logger = createLogger('preferences');

/** The file may hold any record: each field that can't be used takes its default. */
const StoredPreferences = v.pipe(
  v.unknown(),
  v.check((stored) => !Array.isArray(stored)),
  v.record(v.string(), v.unknown()),
);
type StoredPreferences = v.InferOutput<typeof StoredPreferences>;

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
  readonly #file: JsonFile<StoredPreferences>;
  readonly #changes = new SerialQueue();
  readonly #listeners = new Listeners<[ZeluPreferences]>((failure) => logger.error('A follower of the preferences failed:', failure));
  #state: State;

  static async load(userDataDirectory: string): Promise<PreferenceStore> {
    const path = join(userDataDirectory, 'zelu-preference.json');
    const file = new JsonFile(path, StoredPreferences, { keepDamagedAs: join(userDataDirectory, 'zelu-preference.damaged.json') });
    const stored = await file.read();
    if (file.isDamaged) logger.warn(`The preferences can't be read, so the defaults are in force: ${path}`);
    return new PreferenceStore(file, toState(stored ?? {}));
  }

  private constructor(file: JsonFile<StoredPreferences>, state: State) {
    this.#file = file;
    this.#state = state;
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
    return this.#changes.run(async () => {
      const next = { ...this.#state, ...change(this.#state) };
      const { preferences, webViewBaseUrlOverride, serverOverride } = next;
      // What is undefined is absent from the file.
      await this.#file.write({
        ...preferences,
        webViewBaseUrlOverride: webViewBaseUrlOverride ?? undefined,
        serverOverride: serverOverride ?? undefined,
      });
      this.#state = next;
      this.#listeners.emit(next.preferences);
      return next.preferences;
    });
  }
}

function toState(stored: StoredPreferences): State {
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
  requests.handle('preferences.update', (patch) => store.update(patch).catch(rejectForUser));
  store.subscribe((preferences) => pages.broadcast('preferences.onChanged', preferences));
}
