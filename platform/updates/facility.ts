import { createHash } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { gt, valid } from 'semver';
import * as v from 'valibot';
import type { ReleaseInformation, SignedRelease } from '../../common/release-feed.mjs';
import { withDeadline } from '../deadline.ts';
import { isRunning } from '../is-running.mjs';
import { readShortText } from '../short-text.ts';
import { unpack } from '../unpack.ts';
import { readSignedRelease } from './signed-release.mjs';

/** What a feed tells of its newest release. Of one that isn't signed, nothing is sure. */
export type FoundInformation = Partial<ReleaseInformation>;

export interface UpdateCheck {
  readonly information: FoundInformation;
  /** It is newer than what runs. */
  readonly isUpdate: boolean;
}

/** A release that has been downloaded and unpacked. */
export interface UnpackedUpdate {
  readonly directory: string;
  readonly release: SignedRelease;
}

interface Reports {
  checking: [];
  available: [information: FoundInformation];
  'not-available': [information: FoundInformation];
  /** Comes for each whole percent. */
  progress: [progress: { readonly percent: number }];
  cancelled: [information: FoundInformation];
  downloaded: [information: FoundInformation];
  error: [error: unknown, message?: string];
}

export interface UpdateFacilityOptions {
  readonly currentVersion: string;
  /** The file with the key that releases must be signed with. */
  readonly publicKeyFile: string;
  readonly cacheDirectory: string;
  readonly fetch: typeof fetch;
  /** Says what takes the place of this version once Zelu has ended; nothing takes that back. */
  readonly installAtEnd: (update: UnpackedUpdate | undefined) => Promise<void>;
  /** Ends Zelu, and has it start again as that version. */
  readonly restart: (version: string) => Promise<void>;
}

const Published = v.object({ information: v.string(), signature: v.string() });
/** It stands in messages to the user, also where nobody has signed it. */
const Version = v.pipe(
  v.string(),
  v.check((text) => text.trim() === '' || valid(text) !== null),
);
const Information = v.looseObject({ version: v.optional(Version) });

/** Names the feed for developers, in the folder from which Zelu was started. */
const DEVELOPMENT_CONFIGURATION = 'dev-app-update.yml';
const INFORMATION_TIMEOUT_MS = 30_000;
/** A download of which nothing has come for so long comes no more. */
const STALL_MS = 60_000;

const within = (feed: string, path: string) => new URL(path, feed.endsWith('/') ? feed : `${feed}/`);

/** Gets newer versions from a feed, and has them installed when Zelu ends. It takes only what the makers have signed. */
export class UpdateFacility extends EventEmitter<Reports> {
  /** A check then asks the feed for developers where there is no other. */
  usesDevelopmentFeed = false;
  readonly #options: UpdateFacilityOptions;
  readonly #folders: string;
  readonly #disposal = new AbortController();
  #feed: string | undefined;
  #found: { readonly package: URL; readonly release: SignedRelease; readonly information: ReleaseInformation } | undefined;
  /** The version that takes the place of this one. Later checks may have found others. */
  #staged: string | undefined;

  constructor(options: UpdateFacilityOptions) {
    super();
    this.#options = options;
    this.#folders = join(options.cacheDirectory, 'zelu-updates');
  }

  setFeed(address: string): void {
    this.#feed = address;
  }

  /** Answers null when no feed is known. */
  check(): Promise<UpdateCheck | null> {
    return this.#reported(this.#check());
  }

  /** Downloads what the last check has found. What was downloaded before no longer counts, whatever comes of this. */
  download(): Promise<void> {
    return this.#reported(this.#download());
  }

  /** Installs what has been downloaded, and starts it. */
  quitAndInstall(): Promise<void> {
    return this.#reported(this.#options.restart(this.#staged ?? ''));
  }

  /** Gives up what is being downloaded. */
  dispose(): void {
    this.#disposal.abort();
  }

  /** Each step that fails is told of as well, unless it was given up. */
  async #reported<T>(step: Promise<T>): Promise<T> {
    try {
      return await step;
    } catch (failure) {
      if (!this.#disposal.signal.aborted) this.emit('error', failure);
      throw failure;
    }
  }

  async #check(): Promise<UpdateCheck | null> {
    const feed = this.#feed ?? (this.usesDevelopmentFeed ? await developmentFeed() : undefined);
    if (!feed) return null;
    this.emit('checking');
    this.#found = undefined;
    const answer = await this.#get(within(feed, 'latest.json'), withDeadline(this.#disposal.signal, INFORMATION_TIMEOUT_MS));
    const { release, information } = readRelease(await readShortText(answer).catch(cutOff));
    const isUpdate = !!valid(information.version) && gt(information.version as string, this.#options.currentVersion);
    if (isUpdate) {
      const signed = readSignedRelease(release, await readFile(this.#options.publicKeyFile));
      this.#found = { package: within(feed, signed.path), release, information: signed };
    }
    this.emit(isUpdate ? 'available' : 'not-available', information);
    return { information, isUpdate };
  }

  async #download(): Promise<void> {
    const found = this.#found;
    if (!found) throw new Error('No newer version has been found.');
    await this.#options.installAtEnd(undefined);
    this.#staged = undefined;
    await this.#removeOld();
    // The launcher takes it when this process has ended already.
    const folder = await mkdtemp(join(this.#folders, `${process.ppid}-`));
    try {
      const file = join(folder, 'package.zip');
      await this.#fetchPackage(found.package, found.information, file);
      const directory = join(folder, 'build');
      await unpack(file, directory);
      await rm(file);
      await this.#options.installAtEnd({ directory, release: found.release });
      this.#staged = found.information.version;
    } catch (failure) {
      await rm(folder, { recursive: true, force: true }).catch(() => {});
      if (this.#disposal.signal.aborted) this.emit('cancelled', found.information);
      throw failure;
    }
    this.emit('downloaded', found.information);
  }

  async #get(address: URL, signal = this.#disposal.signal): Promise<Response> {
    const answer = await this.#options.fetch(address, { signal }).catch((cause) => {
      throw new Error("The server for updates can't be reached.", { cause });
    });
    if (!answer.ok) throw new Error(`The server for updates answers with the status ${answer.status}.`);
    return answer;
  }

  async #fetchPackage(address: URL, { size, sha512 }: ReleaseInformation, file: string): Promise<void> {
    const stall = new AbortController();
    const patience = setTimeout(() => stall.abort(), STALL_MS).unref();
    const signal = AbortSignal.any([this.#disposal.signal, stall.signal]);
    const { body } = await this.#get(address, signal);
    const hash = createHash('sha512');
    let received = 0;
    let lastPercent = -1;
    const look = async function* (this: UpdateFacility, chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        patience.refresh();
        received += chunk.length;
        if (received > size) break;
        hash.update(chunk);
        const percent = Math.floor((received / size) * 100);
        if (percent !== lastPercent) this.emit('progress', { percent });
        lastPercent = percent;
        yield chunk;
      }
    }.bind(this);
    const output = createWriteStream(file, { flags: 'wx', mode: 0o600 });
    await pipeline(body ?? Readable.from([]), look, output, { signal }).catch((failure) => {
      // The disk has reasons of its own.
      if ('syscall' in failure) throw failure;
      cutOff(failure);
    });
    clearTimeout(patience);
    if (received !== size || hash.digest('hex') !== sha512) throw new Error("The package isn't the one that the makers have signed.");
  }

  /** Removes what earlier downloads have left, but not what another Zelu is about to install. */
  async #removeOld(): Promise<void> {
    await mkdir(this.#folders, { recursive: true, mode: 0o700 });
    for (const name of await readdir(this.#folders)) {
      const owner = Number.parseInt(name, 10);
      if (owner === process.ppid || !isRunning(owner)) await rm(join(this.#folders, name), { recursive: true, force: true });
    }
  }
}

function cutOff(cause: unknown): never {
  throw new Error('The line to the server for updates was cut off.', { cause });
}

/** In many places, the page on which guests sign in to the network answers first. */
function readRelease(text: string): { readonly release: SignedRelease; readonly information: FoundInformation } {
  try {
    const release = v.parse(Published, JSON.parse(text));
    return { release, information: v.parse(Information, JSON.parse(release.information)) };
  } catch (cause) {
    throw new Error("The server for updates gives an answer that Zelu doesn't understand.", { cause });
  }
}

async function developmentFeed(): Promise<string | undefined> {
  const text = await readFile(DEVELOPMENT_CONFIGURATION, 'utf8').catch(() => '');
  return /^url:\s*(\S+)/m.exec(text)?.[1];
}
