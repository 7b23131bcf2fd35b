import { createHash, randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { lstat, mkdir, readdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { gte, lt, rcompare, valid } from 'semver';
import { createLogger } from '../../common/logger.ts';
import { isRecord, recordOf } from '../../common/loose-values.ts';
import { withDeadline } from '../../platform/deadline.ts';
import { architecture, platform } from '../../platform/desktop/system.ts';
import { readShortText } from '../../platform/short-text.ts';
import { unpack } from '../../platform/unpack.ts';

const logger = createLogger('main');

const AGENT_RELEASE_CHANNEL = 'stable';
const AGENT_BUNDLE_TARGET = `${platform()}-${architecture()}`;
/** Older agents don't say what they can do. */
const MIN_FEATURE_GATE_VERSION = '0.1.7';
const MAX_ARCHIVE_BYTES = 512 * 1024 * 1024;
const MAX_EXTRACTED_BYTES = 2 * 1024 * 1024 * 1024;
const MANIFEST_TIMEOUT_MS = 30_000;
const DOWNLOAD_TIMEOUT_MS = 5 * 60_000;

/** So begin the names of folders into which an agent is unpacked. */
const STAGING = '.staging-';

/** Which agents are meant: those of a channel, for one kind of computer. */
export interface Distribution {
  readonly channel: string;
  readonly target: string;
}

const DISTRIBUTION: Distribution = { channel: AGENT_RELEASE_CHANNEL, target: AGENT_BUNDLE_TARGET };

export interface Release {
  readonly version: string;
  readonly url: string;
  /** In whatever case. */
  readonly sha256: string;
  readonly size: number;
}

/** An installed agent, ready to start. */
export interface PreparedBundle {
  readonly directory: string;
  /** The script that runs. */
  readonly entry: string;
}

export interface BundleManagerOptions {
  readonly rootDirectory: string;
  /** Where the newest release is described. Without it, only what is installed runs. */
  readonly manifestUrl: string | undefined;
  readonly fetch: typeof fetch;
  readonly distribution?: Distribution;
  readonly maxArchiveBytes?: number;
  readonly maxExtractedBytes?: number;
}

/** Where the local service offers its agents. The agents of other servers aren't fetched. */
export const agentBundleManifestUrl = (apiBaseUrl: string): string | undefined =>
  apiBaseUrl.startsWith('http://127.0.0.1:') ? `${apiBaseUrl}agent-releases/channels/${AGENT_RELEASE_CHANNEL}/latest.json` : undefined;

/** Answers the address where it is one that agents may come from. */
export function distributionUrl(text: string): string {
  const { protocol, hostname } = new URL(text);
  if (protocol !== 'https:' && !(protocol === 'http:' && hostname === '127.0.0.1')) throw new Error('bundle_url_invalid');
  return text;
}

export function parseBundleManifest(value: unknown, { channel, target }: Distribution, maxBytes = MAX_ARCHIVE_BYTES): Release {
  const manifest = recordOf(value);
  const { version, commit } = manifest;
  const { url, sha256, size } = recordOf(
    isRecord(manifest.platforms) && Object.hasOwn(manifest.platforms, target) && manifest.platforms[target],
  );
  const isValid =
    manifest.schemaVersion === 1 &&
    manifest.channel === channel &&
    matches(version, /^\d+\.\d+\.\d+$/) &&
    valid(version) === version &&
    matches(commit, /^[\da-f]{40}$/) &&
    typeof url === 'string' &&
    matches(sha256, /^[\da-f]{64}$/i) &&
    Number.isInteger(size) &&
    Number(size) >= 1 &&
    Number(size) <= maxBytes;
  if (!isValid) throw new Error('bundle_manifest_invalid');
  return { version, url: distributionUrl(url), sha256, size: Number(size) };
}

const matches = (value: unknown, pattern: RegExp): value is string => typeof value === 'string' && pattern.test(value);

/** Whether a folder of that name holds an installed version. */
export const isVersion = (text: string): boolean => /^\d\S*$/.test(text) && valid(text) !== null;

export const preparedBundle = (directory: string): PreparedBundle => ({ directory, entry: join(directory, 'bundle.js') });

export async function validBundle(directory: string): Promise<boolean> {
  const entry = await lstat(preparedBundle(directory).entry).catch(() => undefined);
  return entry?.isFile() ?? false;
}

/** Keeps the agent installed and new. Nothing that it fetches runs before it was checked. */
export class BundleManager {
  readonly #options: Required<BundleManagerOptions>;
  readonly #bundlesDirectory: string;
  /** The version that runs. Its files stay until it has ended. */
  #activeDirectory: string | undefined;
  /** There is one for each run of the agent. */
  #updating: Promise<PreparedBundle> | undefined;

  constructor(options: BundleManagerOptions) {
    const { distribution = DISTRIBUTION, maxArchiveBytes = MAX_ARCHIVE_BYTES, maxExtractedBytes = MAX_EXTRACTED_BYTES } = options;
    this.#options = { ...options, distribution, maxArchiveBytes, maxExtractedBytes };
    this.#bundlesDirectory = join(options.rootDirectory, 'bundles', distribution.channel, distribution.target);
  }

  /** Answers the version to start now. Only where none is installed, this waits for the network. */
  async prepare(signal: AbortSignal): Promise<PreparedBundle> {
    signal.throwIfAborted();
    const [newest] = await this.installedVersions();
    signal.throwIfAborted();
    const usable = newest && gte(newest, MIN_FEATURE_GATE_VERSION) ? preparedBundle(this.#directoryOf(newest)) : undefined;
    this.#activeDirectory = usable?.directory;
    this.#updating ??= this.#updateLatest(signal);
    if (usable) {
      this.#updating.catch((failure) => {
        const { message } = failure as Error;
        logger.warn('[distributed-agent] Bundle update failed or cancelled', { cancelled: signal.aborted, reason: message });
      });
      return usable;
    }
    const bundle = await this.#updating;
    signal.throwIfAborted();
    this.#activeDirectory = bundle.directory;
    return bundle;
  }

  /** The agent has ended. */
  async release(): Promise<void> {
    await this.#updating?.catch(() => {});
    this.#updating = undefined;
    this.#activeDirectory = undefined;
    await this.pruneOldVersions();
  }

  /** The newest first. */
  async installedVersions(): Promise<string[]> {
    const entries = await readdir(this.#bundlesDirectory, { withFileTypes: true }).catch((failure: NodeJS.ErrnoException) => {
      if (failure.code === 'ENOENT') return [];
      throw failure;
    });
    const names = entries.filter((entry) => entry.isDirectory() && isVersion(entry.name)).map(({ name }) => name);
    const areValid = await Promise.all(names.map((name) => validBundle(this.#directoryOf(name))));
    return names.filter((_, at) => areValid[at]).sort(rcompare);
  }

  async pruneOldVersions(): Promise<void> {
    try {
      const [, ...old] = await this.installedVersions();
      for (const directory of old.map((version) => this.#directoryOf(version)))
        if (directory !== this.#activeDirectory) await rm(directory, { recursive: true });
    } catch (failure) {
      logger.warn('[distributed-agent] Old bundle cleanup failed', failure);
    }
  }

  #directoryOf(version: string): string {
    return join(this.#bundlesDirectory, version);
  }

  async #updateLatest(signal: AbortSignal): Promise<PreparedBundle> {
    const { manifestUrl, distribution, maxArchiveBytes } = this.#options;
    if (!manifestUrl) {
      logger.warn('[distributed-agent] Bundle version URL is not configured');
      throw new Error('bundle_manifest_url_not_configured');
    }
    const response = await this.#get(manifestUrl, withDeadline(signal, MANIFEST_TIMEOUT_MS));
    if (!response.ok) throw new Error('bundle_manifest_failed');
    const release = parseBundleManifest(JSON.parse(await readShortText(response)), distribution, maxArchiveBytes);
    signal.throwIfAborted();
    if (lt(release.version, MIN_FEATURE_GATE_VERSION)) throw new Error('bundle_features_unsupported');
    const [newest] = await this.installedVersions();
    if (newest && gte(newest, release.version)) return preparedBundle(this.#directoryOf(newest));
    const bundle = await this.#download(release, signal);
    await this.pruneOldVersions();
    return bundle;
  }

  /** An allowed address must not lead to one that isn't: the manifest has the digest that everything rests on. */
  async #get(url: string, signal: AbortSignal): Promise<Response> {
    const response = await this.#options.fetch(distributionUrl(url), { headers: { 'Cache-Control': 'no-cache' }, signal });
    if (response.url) distributionUrl(response.url);
    return response;
  }

  async #download(release: Release, signal: AbortSignal): Promise<PreparedBundle> {
    const { rootDirectory, distribution } = this.#options;
    const attempt = randomUUID();
    const name = [distribution.channel, distribution.target, release.version, attempt].join('-');
    const archive = join(rootDirectory, 'downloads', `${name}.zip.part`);
    const staging = join(this.#bundlesDirectory, `${STAGING}${attempt}`);
    try {
      await this.#removeLeftovers();
      await mkdir(dirname(archive), { recursive: true });
      await mkdir(staging, { recursive: true });
      await this.#fetchArchive(release, archive, withDeadline(signal, DOWNLOAD_TIMEOUT_MS));
      await this.#unpack(archive, staging, signal);
      signal.throwIfAborted();
      if (!(await validBundle(staging))) throw new Error('bundle_entry_missing');
      const directory = this.#directoryOf(release.version);
      await rm(directory, { recursive: true, force: true });
      await rename(staging, directory);
      return preparedBundle(directory);
    } finally {
      await Promise.all([archive, staging].map((path) => rm(path, { recursive: true, force: true })));
    }
  }

  /** Of attempts that were cut off because Zelu was killed, or the computer went off. */
  async #removeLeftovers(): Promise<void> {
    const names = await readdir(this.#bundlesDirectory).catch(() => []);
    const staged = names.filter((name) => name.startsWith(STAGING)).map((name) => join(this.#bundlesDirectory, name));
    for (const path of [join(this.#options.rootDirectory, 'downloads'), ...staged]) await rm(path, { recursive: true, force: true });
  }

  /** Writes and checks it in one go. */
  async #fetchArchive({ url, sha256, size }: Release, path: string, signal: AbortSignal): Promise<void> {
    const { maxArchiveBytes } = this.#options;
    const { ok, body } = await this.#get(url, signal);
    if (!ok || !body) throw new Error('bundle_download_failed');
    const hash = createHash('sha256');
    let received = 0;
    const measure = async function* (chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        received += chunk.length;
        if (received > maxArchiveBytes) throw new Error('bundle_download_too_large');
        hash.update(chunk);
        yield chunk;
      }
    };
    await pipeline(Readable.fromWeb(body as never), measure, createWriteStream(path, { flags: 'wx', mode: 0o600 }), { signal });
    if (received !== size) throw new Error('bundle_size_mismatch');
    if (hash.digest('hex') !== sha256.toLowerCase()) throw new Error('bundle_hash_mismatch');
  }

  async #unpack(archive: string, directory: string, signal: AbortSignal): Promise<void> {
    try {
      await unpack(archive, directory, { signal, maxBytes: this.#options.maxExtractedBytes });
    } catch (failure) {
      signal.throwIfAborted();
      throw isOfSystem(failure) ? failure : new Error('bundle_archive_invalid');
    }
  }
}

/** Whether the system has refused something, as on a full disk. */
const isOfSystem = (failure: unknown): boolean => failure instanceof Error && 'syscall' in failure;
