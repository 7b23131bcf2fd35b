import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { Retry } from '../../../common/concurrency/retry.ts';
import { isEqual } from '../../../common/equal.ts';
import { createLogger } from '../../../common/logger.ts';
import { endGroup } from './end-group.ts';
import { parseSoundState, type SoundState, STATE_QUESTIONS, soundServerEnvironment } from './sound-server.ts';

const logger = createLogger('native');

const END_OF_ANSWER = '\f';
/**
 * One small shell runs all programs, because this process would be held up by starting each of them. It tells news on
 * its own line, answers all questions for each line that it is sent, and ends with this process: the program that tells
 * news doesn't notice when nobody reads them any more. An answer that nobody reads must not end the shell before that.
 */
const SCRIPT = `
  pactl subscribe >&3 &
  exec 3>&-
  trap : PIPE
  while read -r _; do
    ${STATE_QUESTIONS.map((question) => `pactl ${question}; printf '\\f'`).join('\n    ')}
  done
  kill $!`;

/** Not of clients: each question makes one. */
const NEWS = / on (server|source|sink|sink-input|source-output) #/;
/** After these, recordings may no longer be where they belong. */
const REARRANGEMENT = /'(new|remove)' on (source|sink) #| on server #/;
/** A volume that is being moved makes news many times a second. */
const GATHER_MS = 100;

const NOTHING: SoundState = { inputs: [], input: undefined, output: undefined, players: [], recorders: [] };

/** Devices can also be rearranged when everything is as before: one has gone and come back in a moment. */
type Follower = (now: SoundState, before: SoundState, isRearranged: boolean) => void;

/** One run of the shell. It lasts as long as the sound server. */
class Subscription {
  readonly #shell: ChildProcess;
  readonly #questions: Writable;
  readonly #onState: (state: SoundState, isRearranged: boolean) => void;
  #answers = '';
  #isAsking = false;
  #gathering: NodeJS.Timeout | undefined;
  /** What changed before the first news went unheard. */
  #isFirstNews = true;
  #isRearranged = false;

  constructor(onState: (state: SoundState, isRearranged: boolean) => void, onEnd: () => void) {
    this.#onState = onState;
    const shell = spawn('sh', ['-c', SCRIPT], {
      stdio: ['pipe', 'pipe', 'ignore', 'pipe'],
      env: soundServerEnvironment(),
      detached: true,
    });
    this.#shell = shell;
    const [questions, answers, , news] = shell.stdio as unknown as [Writable, Readable, null, Readable];
    this.#questions = questions;
    for (const emitter of [shell, questions]) emitter.on('error', () => {});
    answers.setEncoding('utf8').on('data', (text: string) => this.#receive(text));
    news.setEncoding('utf8').on('data', (text: string) => this.#hear(text));
    news.on('close', onEnd);
    this.#ask();
  }

  end(): void {
    clearTimeout(this.#gathering);
    // While the sound server hangs, its programs wait for it, and this process would wait for them.
    endGroup(this.#shell);
  }

  #hear(news: string): void {
    this.#isRearranged ||= this.#isFirstNews || REARRANGEMENT.test(news);
    if (this.#isFirstNews || NEWS.test(news)) this.#askSoon();
    this.#isFirstNews = false;
  }

  #askSoon(): void {
    this.#gathering ??= setTimeout(() => {
      this.#gathering = undefined;
      if (this.#isAsking) this.#askSoon();
      else this.#ask();
    }, GATHER_MS);
  }

  #ask(): void {
    this.#isAsking = true;
    this.#questions.write('\n');
  }

  #receive(text: string): void {
    this.#answers += text;
    const answers = this.#answers.split(END_OF_ANSWER);
    if (answers.length <= STATE_QUESTIONS.length) return;
    this.#answers = '';
    this.#isAsking = false;
    try {
      const state = parseSoundState(answers);
      const isRearranged = this.#isRearranged;
      this.#isRearranged = false;
      this.#onState(state, isRearranged);
    } catch {
      // There is no sound server, or it has ended meanwhile.
    }
  }
}

/** Knows at every moment which devices there are, who plays sound and who records it. It watches the sound server while somebody follows it. */
class SoundWatch {
  #state = NOTHING;
  readonly #followers = new Listeners<Parameters<Follower>>((failure) => logger.error('A follower of the devices failed:', failure));
  readonly #retry = new Retry();
  #subscription: Subscription | undefined;

  /** Empty while there is no sound server. */
  get state(): SoundState {
    return this.#state;
  }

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
    const subscription = new Subscription(
      (state, isRearranged) => {
        if (this.#subscription !== subscription) return;
        this.#retry.reset();
        this.#set(state, isRearranged);
      },
      () => {
        if (this.#subscription !== subscription) return;
        this.#end();
        this.#retry.plan(() => this.#subscribe());
      },
    );
    this.#subscription = subscription;
  }

  #end(): void {
    this.#subscription?.end();
    this.#subscription = undefined;
    this.#set(NOTHING);
  }

  #set(state: SoundState, isRearranged = false): void {
    const before = this.#state;
    if (!isRearranged && isEqual(state, before)) return;
    this.#state = state;
    this.#followers.emit(state, before, isRearranged);
  }
}

export const soundWatch = new SoundWatch();
