import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { heardIn } from '../../tests/support/everyday/heard.ts';
import { ServiceContext } from '../context.ts';
import { Chapters } from '../timeline/chapters.ts';
import type { Recap } from './recaps.ts';
import { RecapWriter } from './writer.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-recaps-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  new Chapters(context);
  new RecapWriter({ ...context, takeFailure: () => false });
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

/** What the service writes of a meeting that has just ended. */
async function recapOf(title: string): Promise<Recap> {
  const { listenings, chats, transcripts, recaps, reader } = context;
  const session = listenings.addEnded(account, title, Math.floor(Date.now() / 1000) - 300, 300);
  transcripts.add(session, await heardIn(title, reader));
  chats.close(chats.find(account, session.chat)!);
  const recap = () => recaps.find(account, { chat: session.chat })!;
  await vi.waitFor(() => expect(recap().status).toBe('ready'), 10_000);
  return recap();
}

/** What whoever missed the meeting has to find, and what was corrected in it. */
it.each<[title: string, holds: readonly RegExp[], never: readonly RegExp[]]>([
  [
    'Launch planning',
    [
      /launch on the fifteenth of March/,
      /nine euros a month, and the first month is free/,
      /Speaker 2: I will fix .* serious ones by Friday/,
      /eleven open problems, and four of them are serious/,
      /The text for the newspapers\. Speaker 2: You will have it by the twentieth of January/,
      /Is the film still possible\? Yeah/,
      /Ada: I will call .* tomorrow and ask about the contract/,
      /Do they need the mobile version\? .*Let's leave that open until I have talked to them/,
      /party here in the office/,
    ],
    [/first of March/, /eight thousand/, /twelve euros/, /lake/, /doctor/],
  ],
  [
    'Interviews and budget',
    [
      /I liked maria best\. We offer her sixty one thousand/,
      /She can only start on the first of April/,
      /Speaker 2: I will write the contract by Thursday/,
      /Ada: I will .* tomorrow and tell her the good news/,
      /working from home\. .* Leave it out for now\. I have to talk to the boss about that first/,
      /The computer\. Speaker 2: I will order it by the end of the month/,
      /Should I write to the other two\? Speaker 2: I will write to them when she has signed/,
    ],
    [/On the first of March/, /seventy five thousand/],
  ],
  [
    'Trip to Prague',
    [
      /We leave on Friday the fifth of feb/,
      /river hotel .* We take to the hotel/,
      /We take the one at half past eight\.\n- Where do we meet\?/,
      /At the main station in front of the bakery .* eight/,
      /at the river and its ninety five/,
      /Speaker 2: Tonight I'll take care of the hotel/,
      /Ada: I will buy the tickets tomorrow/,
      /A restaurant for Friday evening\. Speaker 2: I will find one by Sunday/,
    ],
    [/seven in the morning/],
  ],
])('tells what came of the meeting "%s", as it was heard', async (title, holds, never) => {
  const { body, summary, chapters } = await recapOf(title);
  expect(holds.filter((line) => !line.test(body))).toEqual([]);
  const all = JSON.stringify([body, summary, chapters]);
  expect(never.filter((line) => line.test(all))).toEqual([]);
  const [, numbers = ''] = body.split('## Dates and numbers');
  expect(numbers.match(/^- /gm)?.length ?? 0).toBeLessThanOrEqual(5);
});

it('makes nothing of a meeting that was played backwards', async () => {
  expect(await recapOf('Launch planning, played backwards')).toMatchObject({
    content_state: 'low_signal',
    title: '',
    body: '',
    chapters: [],
  });
  expect(context.todos.list(account, { limit: 9, offset: 0, order: 'created' })).toEqual([]);
});
