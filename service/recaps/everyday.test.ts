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
      /launch on the 15th of March/,
      /9 euros a month and the first month is free/,
      /Speaker 2: I will fix the four serious ones by Friday/,
      /eleven open problems,? and four of them are serious/,
      /text for the newspapers\. You will have it by the 20th of January/,
      /Ada: I will call .* tomorrow and ask about the contract/,
      /Do they need the mobile version\? I don't know/,
      /party here in the office/,
    ],
    [/lake/, /doctor/],
  ],
  [
    'Interviews and budget',
    [
      /I like Maria Best\. I would offer her 61,000/,
      /She starts on the first of April/,
      /I will write the contract by Thursday/,
      /tomorrow and tell her the good news/,
      /Leave it out for now\.[\s-]*I have to talk to the .* about that first/,
      /Could you also order the computer\? Speaker 2: I will order it by the end of the month/,
      /Speaker 2: I will write to them when she has signed/,
    ],
    [/On the first of March/],
  ],
  [
    'Trip to Prague',
    [
      /We leave on Friday the fifth of February/,
      /We take the river hotel/,
      /We take the one at half past eight/,
      /Speaker 2: Tonight I'll take care of the hotel/,
      /Ada: I will buy the tickets tomorrow/,
      /a restaurant for Friday evening\? Speaker 2: I will find one by Sunday/,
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
