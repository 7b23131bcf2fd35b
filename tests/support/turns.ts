import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { inject } from 'vitest';
import type { TestProject } from 'vitest/node';
import { Slots } from '../../common/concurrency/slots.ts';

declare module 'vitest' {
  interface ProvidedContext {
    /** The port at which starts of Zelu ask for their turn. */
    turns: number;
  }
}

/**
 * Starts of Zelu change memory maps all the time, which takes several times as long beside many others. So of all
 * workers together, only so many start at the same moment as `JOURNEY_STARTS_AT_ONCE` says.
 */
export default async function setup(project: TestProject): Promise<void> {
  const slots = new Slots(Number(project.config.env.JOURNEY_STARTS_AT_ONCE));
  const server = createServer((client) => {
    const ended = new Promise((resolve) => client.once('close', resolve));
    // A worker that is killed gives its turn back, too.
    client.on('error', () => {}).resume();
    slots.run(() => {
      client.write('now');
      return ended;
    });
  });
  server.listen(0, '127.0.0.1').unref();
  await once(server, 'listening');
  project.provide('turns', (server.address() as AddressInfo).port);
}

/** Answers the turn once it has come. Whoever has it closes it. */
export async function takeTurn(): Promise<Socket> {
  const turn = connect(inject('turns'), '127.0.0.1');
  await once(turn, 'data');
  return turn;
}

/** The command that runs another one as soon as its third channel is written to, and not at all where that closes before. */
export const waiting = (command: readonly string[]): string[] => ['sh', '-c', 'read -r _ <&3 && exec "$@" 3<&-', 'sh', ...command];
