import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { TestBus } from './bus.ts';

/** A virtual screen with a window manager and the services of a desktop, for one test file. */
export interface TestDesktop {
  readonly display: string;
  readonly env: NodeJS.ProcessEnv;
  readonly bus: TestBus;
  /** Has the window manager hear of nothing until that is called which it answers. */
  holdManager(): () => void;
  close(): Promise<void>;
}

/** Gives a screen fewer pictures a second. Movements take as long as ever, and much less is drawn. */
function slowDown(display: string, width: number, height: number): void {
  const { JOURNEY_REFRESH_RATE: rate } = process.env;
  if (!rate) return;
  const [columns, rows] = [width + 40, height + 5];
  const timings = [width, width + 10, width + 20, columns, height, height + 1, height + 4, rows];
  const tell = (...words: readonly unknown[]) => execFileSync('xrandr', ['--display', display, ...words.map(String)]);
  tell('--newmode', 'slow', (columns * rows * Number(rate)) / 1e6, ...timings);
  tell('--addmode', 'screen', 'slow');
  tell('--output', 'screen', '--mode', 'slow');
}

export async function startDesktop({ width = 1440, height = 900 } = {}): Promise<TestDesktop> {
  // By itself, the server would forget such a mode as soon as nobody is connected.
  const server = spawn('Xvfb', ['-displayfd', '3', '-noreset', '-screen', '0', `${width}x${height}x24`, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = (await once(server.stdio[3] as NodeJS.ReadableStream, 'data')) as [Buffer];
  const display = `:${String(number).trim()}`;
  slowDown(display, width, height);
  const bus = await TestBus.start();
  const env = { DISPLAY: display, ...bus.env };
  const manager = spawn('openbox', [], { stdio: 'ignore', env: { ...process.env, ...env } });
  await once(manager, 'spawn');
  return {
    display,
    env,
    bus,
    holdManager() {
      manager.kill('SIGSTOP');
      return () => manager.kill('SIGCONT');
    },
    async close() {
      // One that is still held would never end.
      manager.kill('SIGCONT');
      await stop(manager);
      await stop(server);
      await bus.close();
    },
  };
}

async function stop(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return;
  const ended = once(child, 'exit');
  child.kill();
  await ended;
}
