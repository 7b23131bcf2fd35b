import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { TestBus } from './bus.ts';

/** A virtual screen with a window manager and the services of a desktop, for one test file. */
export interface TestDesktop {
  readonly display: string;
  readonly env: NodeJS.ProcessEnv;
  readonly bus: TestBus;
  close(): Promise<void>;
}

export async function startDesktop({ width = 1440, height = 900 } = {}): Promise<TestDesktop> {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${width}x${height}x24`, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = (await once(server.stdio[3] as NodeJS.ReadableStream, 'data')) as [Buffer];
  const display = `:${String(number).trim()}`;
  const bus = await TestBus.start();
  const env = { DISPLAY: display, ...bus.env };
  const manager = spawn('openbox', [], { stdio: 'ignore', env: { ...process.env, ...env } });
  await once(manager, 'spawn');
  return {
    display,
    env,
    bus,
    async close() {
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
