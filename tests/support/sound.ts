import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { speak } from './speech.ts';
import { until } from './wait.ts';

const RATE = 16_000;
/** Where sound is played: one is the room that the microphone hears, one the computer's own loudspeakers. */
const SINKS: Readonly<Record<string, string>> = { microphone: 'room', systemAudio: 'speakers' };

/** A sound server with loudspeakers, and a microphone that hears what is played into it. */
export class TestSound {
  readonly env: NodeJS.ProcessEnv;
  readonly #directory = mkdtempSync(join(tmpdir(), 'zelu-sound-'));
  #server!: ChildProcess;

  static async start(): Promise<TestSound> {
    const sound = new TestSound();
    await sound.#start();
    return sound;
  }

  private constructor() {
    this.env = { PULSE_SERVER: `unix:${join(this.#directory, 'native')}` };
  }

  async #start(): Promise<void> {
    const directory = this.#directory;
    const modules = [
      `module-native-protocol-unix socket=${join(directory, 'native')} auth-anonymous=1`,
      ...Object.values(SINKS).map((name) => `module-null-sink sink_name=${name}`),
      `module-remap-source source_name=microphone master=${SINKS.microphone}.monitor source_properties=device.description=Microphone`,
    ];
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
    await until(() => this.control('info'), 'the sound server');
    this.control('set-default-sink', 'speakers');
    this.control('set-default-source', 'microphone');
  }

  /** Asks the server something; fails when there is none. */
  control(...words: string[]): string {
    return execFileSync('pactl', words, { env: { ...process.env, ...this.env }, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] });
  }

  /** How many recordings are being made. */
  get recordings(): number {
    return this.control('list', 'short', 'source-outputs').split('protocol-native').length - 1;
  }

  /** Adds a microphone that hears only the room "NAME-room", and answers how to unplug it. */
  plugIn(name: string, description = name): () => void {
    this.control('load-module', 'module-null-sink', `sink_name=${name}-room`);
    const properties = `source_properties='device.description="${description}"'`;
    const words = [`source_name=${name}`, `master=${name}-room.monitor`, properties];
    const module = this.control('load-module', 'module-remap-source', ...words).trim();
    return () => void this.control('unload-module', module);
  }

  /** From now on the microphone also hears the loudspeakers, more quietly, as where nobody wears a headset. */
  addEcho(): void {
    this.control('load-module', 'module-loopback', `source=${SINKS.systemAudio}.monitor`, `sink=${SINKS.microphone}`, 'latency_msec=30');
    const [echo = ''] = /^\d+(?=\t.*module-loopback)/m.exec(this.control('list', 'short', 'sink-inputs')) ?? [];
    this.control('set-sink-input-volume', echo, '-14dB');
  }

  /** Lets somebody say this, and waits until it is said. */
  say(into: string, words: string): Promise<void> {
    return this.playAll({ [into]: speak(words) });
  }

  /** Plays sounds at the same time, each into its place, and waits until all have ended. */
  async playAll(sounds: Readonly<Record<string, Uint8Array>>): Promise<void> {
    const players = Object.entries(sounds).map(([into, pcm]) => ({ player: this.#openPlayer(into), pcm }));
    const ended = players.map(({ player }) => once(player, 'exit'));
    for (const { player, pcm } of players) player.stdin.end(pcm);
    await Promise.all(ended);
  }

  /** Plays the samples that it is given: to the microphone, from the loudspeakers, or into any room or output. */
  #openPlayer(into: string) {
    const words = [
      '--raw',
      '--format=s16le',
      `--rate=${RATE}`,
      '--channels=1',
      // On a busy machine, the sound would have gaps without a reserve.
      '--latency-msec=2000',
      `--device=${SINKS[into] ?? into}`,
    ];
    return spawn('paplay', words, { env: { ...process.env, ...this.env }, stdio: ['pipe', 'ignore', 'ignore'] });
  }

  /** Plays a tone until it is stopped. */
  play(into: string, frequency = 440): { stop(): Promise<void> } {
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
        if (player.exitCode !== null || player.signalCode !== null) return;
        const ended = once(player, 'exit');
        player.kill('SIGKILL');
        await ended;
      },
    };
  }

  /** From now on it answers nobody. */
  hang(): void {
    this.#server.kill('SIGSTOP');
  }

  recover(): void {
    this.#server.kill('SIGCONT');
  }

  /** Ends as in a crash, and starts anew with the devices that it had first. */
  async restart(): Promise<void> {
    const ended = once(this.#server, 'exit');
    this.#server.kill('SIGKILL');
    await ended;
    await this.#start();
  }

  async close(): Promise<void> {
    if (this.#server.exitCode === null && this.#server.signalCode === null) {
      const ended = once(this.#server, 'exit');
      this.recover();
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

/** The parts of a recording, of 200 ms each: "#" where a tone is in it, whatever else there is to hear, and "_" where it isn't. */
export function partsWith(frequency: number, pcm: Buffer): string {
  let parts = '';
  const length = RATE / 5;
  for (let start = 0; start + length <= pcm.length / 2; start += length) {
    let [sin, cos] = [0, 0];
    for (let i = 0; i < length; i++) {
      const angle = (2 * Math.PI * frequency * i) / RATE;
      const sample = pcm.readInt16LE((start + i) * 2) / 32_768;
      sin += sample * Math.sin(angle);
      cos += sample * Math.cos(angle);
    }
    parts += (2 * Math.hypot(sin, cos)) / length > 0.05 ? '#' : '_';
  }
  return parts;
}
