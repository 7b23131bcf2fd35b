import { type ChildProcessByStdio, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import type { Disposer } from '../../../common/disposers.ts';
import { isEqual } from '../../../common/equal.ts';
import { Listeners } from '../../../common/listeners.ts';
import { createLogger } from '../../../common/logger.ts';
import { Retry } from '../../../common/retry.ts';
import { SerialQueue } from '../../../common/serial-queue.ts';
import { readSoundState, type SoundState, soundServerEnvironment } from './sound-server.ts';

const logger = createLogger('native');

/**
 * The program that tells news doesn't notice when nobody reads them any more, so a shell ends it with this process.
 * The shell gives its own output up: then the output ends with the program.
 */
const SUBSCRIBE = 'pactl subscribe & exec >&-; read _; kill $!';
/** Not of clients: each reading is one itself. */
const DEVICE_NEWS = / on (server|source|sink) #/;
const PLAYER_NEWS = / on sink-input #/;
/** A volume that is being moved makes news many times a second. */
const GATHER_MS = 100;

const NOTHING: SoundState = { inputs: [], input: undefined, output: undefined, players: [] };

type Follower = (now: SoundState, before: SoundState) => void;

/** Knows at every moment which devices there are and who plays sound. It watches the sound server while somebody follows it. */
class SoundWatch {
  #state = NOTHING;
  readonly #followers = new Listeners<Parameters<Follower>>((failure) => logger.error('A follower of the devices failed:', failure));
  readonly #retry = new Retry();
  readonly #readings = new SerialQueue();
  #subscription: ChildProcessByStdio<Writable, Readable, null> | undefined;
  #gathering: NodeJS.Timeout | undefined;
  #hasDeviceNews = false;

  /** Empty while there is no sound server. */
  get state(): SoundState {
    return this.#state;
  }

  /** Also tells when devices have come and gone so quickly that everything is as before. */
  follow(follower: Follower): Disposer {
    const remove = this.#followers.add(follower);
    if (this.#followers.size === 1) this.#subscribe();
    return () => {
      remove();
      if (this.#followers.size > 0) return;
      this.#retry.cancel();
      this.#end();
    };
  }

  #subscribe(): void {
    const subscription = spawn('sh', ['-c', SUBSCRIBE], { stdio: ['pipe', 'pipe', 'ignore'], env: soundServerEnvironment() });
    this.#subscription = subscription;
    let isFirst = true;
    for (const emitter of [subscription, subscription.stdin]) emitter.on('error', () => {});
    subscription.stdout.on('data', (news: Buffer) => {
      if (this.#subscription !== subscription) return;
      const text = news.toString();
      // What changed before the first news went unheard.
      const isOfDevices = isFirst || DEVICE_NEWS.test(text);
      isFirst = false;
      this.#hasDeviceNews ||= isOfDevices;
      if (isOfDevices || PLAYER_NEWS.test(text)) this.#readSoon();
    });
    subscription.stdout.on('close', () => {
      if (this.#subscription !== subscription) return;
      this.#end();
      this.#retry.plan(() => this.#subscribe());
    });
    this.#read();
  }

  #end(): void {
    this.#subscription?.stdin.end();
    this.#subscription = undefined;
    clearTimeout(this.#gathering);
    this.#gathering = undefined;
    this.#set(NOTHING);
  }

  #readSoon(): void {
    this.#gathering ??= setTimeout(() => {
      this.#gathering = undefined;
      this.#read();
    }, GATHER_MS);
  }

  #read(): void {
    const subscription = this.#subscription;
    this.#readings
      .run(async () => {
        const hasDeviceNews = this.#hasDeviceNews;
        this.#hasDeviceNews = false;
        const state = await readSoundState();
        if (this.#subscription !== subscription) return;
        this.#retry.reset();
        this.#set(state, hasDeviceNews);
      })
      // There is no sound server, or there will be more news.
      .catch(() => {});
  }

  #set(state: SoundState, hasNews = false): void {
    const before = this.#state;
    if (!hasNews && isEqual(state, before)) return;
    this.#state = state;
    this.#followers.emit(state, before);
  }
}

export const soundWatch = new SoundWatch();
