import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { speak } from './speech.ts';
import { until } from './wait.ts';

const RATE = 16_000;
/** What is played into each sink: one is the room that the microphone hears, one the computer's own loudspeakers. */
const SINKS = { microphone: 'room', systemAudio: 'speakers' };

/** A sound server with loudspeakers, and a microphone that hears what is played into it. */
export class TestSound {
  readonly env: NodeJS.ProcessEnv;
  readonly #directory: string;
  readonly #server: ChildProcess;

  static async start(): Promise<TestSound> {
    const sound = new TestSound(mkdtempSync(join(tmpdir(), 'zelu-sound-')));
    await until(() => sound.control('info'), 'the sound server');
    sound.control('set-default-sink', SINKS.systemAudio);
    sound.control('set-default-source', 'microphone');
    return sound;
  }

  private constructor(directory: string) {
    const socket = join(directory, 'native');
    const modules = [
      `module-native-protocol-unix socket=${socket} auth-anonymous=1`,
      ...Object.values(SINKS).map((name) => `module-null-sink sink_name=${name}`),
      `module-remap-source source_name=microphone master=${SINKS.microphone}.monitor source_properties=device.description=Microphone`,
    ];
    this.#directory = directory;
    this.#server = spawn(
      'pulseaudio',
      [
        '-n',
        '--daemonize=no',
        '--use-pid-file=no',
        '--exit-idle-time=-1',
        '--disable-shm=yes',
        ...modules.flatMap((module) => ['-L', module]),
      ],
      // Not the tester's own sound server, nor their settings.
      { env: { PATH: process.env.PATH, HOME: directory, XDG_RUNTIME_DIR: directory }, stdio: 'ignore' },
    );
    this.env = { PULSE_SERVER: `unix:${socket}` };
  }

  /** Asks the server something; fails when there is none. */
  control(...words: string[]): string {
    return execFileSync('pactl', words, { env: { ...process.env, ...this.env }, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] });
  }

  /** Lets somebody say this, and waits until it is said. */
  async say(into: keyof typeof SINKS, words: string): Promise<void> {
    const player = this.#openPlayer(into);
    const ended = once(player, 'exit');
    player.stdin.end(speak(words));
    await ended;
  }

  /** Plays the samples that it is given. */
  #openPlayer(into: keyof typeof SINKS) {
    const words = ['--raw', '--format=s16le', `--rate=${RATE}`, '--channels=1', '--latency-msec=50', `--device=${SINKS[into]}`];
    return spawn('paplay', words, { env: { ...process.env, ...this.env }, stdio: ['pipe', 'ignore', 'ignore'] });
  }

  /** Plays a tone until it is stopped. */
  play(into: keyof typeof SINKS, frequency = 440): { stop(): Promise<void> } {
    const player = this.#openPlayer(into);
    const second = Buffer.alloc(RATE * 2);
    for (let i = 0; i < RATE; i++) second.writeInt16LE(Math.round(8000 * Math.sin((2 * Math.PI * frequency * i) / RATE)), i * 2);
    const more = () => {
      while (player.stdin.writable && player.stdin.write(second));
    };
    player.stdin.on('error', () => {});
    player.stdin.on('drain', more);
    more();
    return {
      async stop() {
        const ended = once(player, 'exit');
        player.kill('SIGKILL');
        await ended;
      },
    };
  }

  async close(): Promise<void> {
    if (this.#server.exitCode === null && this.#server.signalCode === null) {
      const ended = once(this.#server, 'exit');
      this.#server.kill();
      await ended;
    }
    rmSync(this.#directory, { recursive: true, force: true });
  }
}

/** Gives the journeys of a test file one sound server, which everything that they start finds. */
export function prepareSound(): { server: TestSound } {
  const sound = {} as { server: TestSound };
  beforeAll(async () => {
    sound.server = await TestSound.start();
    Object.assign(process.env, sound.server.env);
  });
  afterAll(async () => {
    delete process.env.PULSE_SERVER;
    await sound.server.close();
  });
  return sound;
}
