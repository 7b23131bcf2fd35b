import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { until } from './wait.ts';

const RATE = 16_000;
/** Where sound is played: one is the room that the microphone hears, one the computer's own loudspeakers. */
const SINKS: Readonly<Record<string, string>> = { microphone: 'room', systemAudio: 'speakers' };

/** A sound server with loudspeakers, and a microphone that hears what is played into it. */
export class TestSound {
  readonly env: NodeJS.ProcessEnv;
  readonly #directory: string;
  readonly #server: ChildProcess;

  static async start(): Promise<TestSound> {
    const sound = new TestSound(mkdtempSync(join(tmpdir(), 'zelu-sound-')));
    await until(() => sound.control('info'), 'the sound server');
    sound.control('set-default-sink', 'speakers');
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

  /** Adds a microphone that hears only the room "NAME-room", and answers how to unplug it. */
  plugIn(name: string, description = name): () => void {
    this.control('load-module', 'module-null-sink', `sink_name=${name}-room`);
    const properties = `source_properties='device.description="${description}"'`;
    const words = [`source_name=${name}`, `master=${name}-room.monitor`, properties];
    const module = this.control('load-module', 'module-remap-source', ...words).trim();
    return () => void this.control('unload-module', module);
  }

  /** Plays a tone until it is stopped: to the microphone, from the loudspeakers, or into any room or output. */
  play(into: string, frequency = 440): { stop(): Promise<void> } {
    const words = ['--raw', '--format=s16le', `--rate=${RATE}`, '--channels=1', '--latency-msec=50', `--device=${SINKS[into] ?? into}`];
    const player = spawn('paplay', words, { env: { ...process.env, ...this.env }, stdio: ['pipe', 'ignore', 'ignore'] });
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
