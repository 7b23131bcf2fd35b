import { join } from 'node:path';
import * as v from 'valibot';
import { createLogger } from '../../common/logger.ts';
import { COPIED_ENTRIES, type CopiedEntry, type StorageCopy } from '../../common/storage-copies.ts';
import { JsonFile } from '../../platform/json-file.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { Lifecycle } from './lifecycle.ts';

const logger = createLogger('storage copies');

/** Whoever types changes an entry with each key. */
const WRITE_DELAY_MS = 300;

const Copy = v.object({
  key: v.picklist(Object.keys(COPIED_ENTRIES) as CopiedEntry[]),
  value: v.nullable(v.string()),
  changedAt: v.pipe(v.number(), v.finite()),
});
const Stored = v.object({ storageScopeId: v.string(), copies: v.array(Copy) });

/** The copies of what pages have stored, in a file that is on the disk soon after each change. */
export class StorageCopies {
  readonly #file: JsonFile<v.InferOutput<typeof Stored>>;
  readonly #storageScopeId: string;
  readonly #loading: Promise<Map<string, StorageCopy>>;
  #timer: NodeJS.Timeout | undefined;
  #lastWrite = Promise.resolve();

  constructor(userDataDirectory: string, storageScopeId: string) {
    this.#file = new JsonFile(join(userDataDirectory, 'zelu-storage-copies.json'), Stored);
    this.#storageScopeId = storageScopeId;
    this.#loading = this.#load();
  }

  async #load(): Promise<Map<string, StorageCopy>> {
    const stored = await this.#file.read();
    const isOfPresentServers = stored?.storageScopeId === this.#storageScopeId;
    const copies = stored?.copies.filter(({ key }) => isOfPresentServers || !COPIED_ENTRIES[key].isOfServers) ?? [];
    return new Map(copies.map((copy) => [copy.key, copy]));
  }

  async all(): Promise<readonly StorageCopy[]> {
    return [...(await this.#loading).values()];
  }

  async keep(copy: StorageCopy): Promise<void> {
    const copies = await this.#loading;
    // Several windows may tell of the same entry.
    if ((copies.get(copy.key)?.changedAt ?? 0) > copy.changedAt) return;
    copies.set(copy.key, copy);
    this.#timer ??= setTimeout(() => this.flush(), WRITE_DELAY_MS);
    // What the user has removed isn't to stay readable, however Zelu ends.
    if (copy.value === null) await this.flush();
  }

  /** Leaves nothing of an account that is gone. */
  async forgetAccount(): Promise<void> {
    for (const copy of await this.all())
      if (COPIED_ENTRIES[copy.key].isOfServers) await this.keep({ ...copy, value: null, changedAt: copy.changedAt + 1 });
  }

  /** Resolves when everything is on the disk. */
  flush(): Promise<void> {
    if (this.#timer) this.#lastWrite = this.#write();
    return this.#lastWrite;
  }

  async #write(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    try {
      await this.#file.write({ storageScopeId: this.#storageScopeId, copies: [...(await this.all())] });
    } catch (failure) {
      // The next change writes this one, too.
      logger.error('What pages have stored could not be copied:', failure);
    }
  }
}

export function registerStorageCopies(
  requests: RequestRegistry,
  lifecycle: Pick<Lifecycle, 'onWindowsClosed'>,
  copies: StorageCopies,
): void {
  requests.handle('storageCopies.getAll', () => copies.all());
  requests.handle(
    'storageCopies.keep',
    checked(Copy, new Error('The page sent no copy of its storage'), (copy) => copies.keep(copy)),
  );
  // The user may type until then.
  lifecycle.onWindowsClosed(() => copies.flush());
}
