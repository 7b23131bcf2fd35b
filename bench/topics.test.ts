import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, it, vi } from 'vitest';
import { SECRET_HEADER } from '../common/gateway.ts';
import type { Chat } from '../service/chat/chats.ts';
import { ServiceContext } from '../service/context.ts';
import { memory } from '../service/memory/api.ts';
import { median, report } from './support.ts';

/** The service's answers about topics, for a user who has told it a lot. */

const NOTES_OF_TOPIC = 5;
const LETTERS = 'bdfgklmnprstvz';
/** "Zubokid": a word of its own for each number. */
const wordOf = (number: number): string =>
  `Zu${[...number.toString(LETTERS.length).padStart(4, '0')].map((digit) => `${LETTERS[Number.parseInt(digit, LETTERS.length)]}o`).join('')}d`;

const ends: (() => void)[] = [];
afterAll(() => {
  for (const end of ends) end();
});

interface Asked {
  readonly context: ServiceContext;
  readonly chat: Chat;
  /** Answers the data. */
  ask<T>(path: string, body?: object): Promise<T>;
}

/** A service with an account that has so many topics, each with a few notes. */
async function open(topics: number): Promise<Asked> {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-topics-'));
  const context = new ServiceContext({ directory, secret: 'secret', origin: '' });
  memory(context);
  const { identity, chats, broker, agent } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const chat = chats.create(account, { type: 'main_chat', title: 'Notes' });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - NOTES_OF_TOPIC * 24 * 3600_000 });
  for (let day = 0; day < NOTES_OF_TOPIC; day++) {
    broker.commit(() => {
      for (let each = 0; each < topics; each++) {
        chats.messages.add(chat, { role: 'user', text: `This is what we have said about ${wordOf(each)}.` }, true);
      }
    });
    vi.setSystemTime(Date.now() + 24 * 3600_000);
  }
  vi.useRealTimers();
  await new Promise<void>((resolve) => agent.http.listen(0, '127.0.0.1', resolve));
  ends.push(() => {
    agent.http.close();
    context.close();
    rmSync(directory, { recursive: true });
  });
  const { session } = identity.sessions.open(account, 'email', {});
  const token = identity.sessions.accessToken(session, '');
  const { port } = agent.http.address() as { port: number };
  const ask = async <T>(path: string, body: object = {}) => {
    const headers = { 'Content-Type': 'application/json', [SECRET_HEADER]: 'secret', Authorization: `Bearer ${token}` };
    const response = await fetch(`http://127.0.0.1:${port}/agent/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    return ((await response.json()) as { data: T }).data;
  };
  return { context, chat, ask };
}

/** How long each takes, in milliseconds: by turns, so that what else runs on the computer counts for both. */
async function timesOf(one: () => unknown, other: () => unknown): Promise<[number, number]> {
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < 400; round++)
    for (const [index, run] of [one, other].entries()) {
      const start = performance.now();
      await run();
      times[index]?.push(performance.now() - start);
    }
  return [median(times[0]), median(times[1])];
}

it('answers and stores as fast with 10,000 sources as with 100', async () => {
  const [large, small] = [await open(2000), await open(20)];
  const compare = async (name: string, run: (asked: Asked) => unknown) => {
    const [most, least] = await timesOf(
      () => run(large),
      () => run(small),
    );
    report({ name: `${name} with 10,000 sources, against 100`, value: most / least, unit: 'times', most: 1.3 });
  };
  await compare('overview of the memory', ({ ask }) => ask('memory-home'));

  const limit = 20;
  let cursor: string | null = null;
  for (let page = 1; page < 50; page++)
    ({ next_cursor: cursor } = await large.ask<{ next_cursor: string }>('topic-list', { cursor, limit }));
  await compare('page 50 of the topics', (asked) => asked.ask('topic-list', { limit, cursor: asked === large ? cursor : null }));

  let number = 0;
  const store = ({ context, chat }: Asked) =>
    context.chats.messages.add(chat, { role: 'user', text: `The caterer has called about the ${wordOf(++number % 20)} party.` }, true);
  await compare('storing a message', store);

  // A word makes no topic as long as it comes on a single day, however often.
  const note = ({ chats }: ServiceContext, chat: Chat) => chats.messages.add(chat, { role: 'user', text: 'The caterer has called.' }, true);
  large.context.broker.commit(() => {
    for (let each = 0; each < 2000; each++) note(large.context, large.chat);
  });
  await compare('storing the same word again and again', ({ context, chat }) => note(context, chat));
});
