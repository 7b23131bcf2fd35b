import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { heardIn } from '../../tests/support/everyday/heard.ts';
import { meet } from '../../tests/support/everyday/load-world.ts';
import { MEETINGS } from '../../tests/support/everyday/world.ts';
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

/** The recap of what was heard in a meeting that has just ended. */
async function recapOfHeard(title: string): Promise<Recap> {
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
      /We launch on the fifteenth of March/,
      /The price is nine euros a month/,
      /Speaker 3: I will fix the four serious ones by Friday/,
      /eleven open problems, and four of them are serious/,
      /Speaker 2: I will also write the text for the newspapers/,
      /Ada: I will call Contoso tomorrow and ask about the contract/,
      /Do they need the mobile version\?/,
      /party here in the office/,
      /only six thousand/,
    ],
    [/lake/, /twelve euros/],
  ],
  [
    'Interviews and budget',
    [
      /We offer the job to Maria/,
      /We offer her sixty one thousand/,
      /She starts on the first of April/,
      /Speaker 2: I will write the contract by Thursday/,
      /Ada: I will call Maria tomorrow and tell her the good news/,
      /What do I write in the contract\? Ada: I have to talk to the boss about that first/,
      /Could you also order the computer\? Speaker 3: I will order it by the end of the month/,
      /Speaker 3: Should I write to the other two\? I will write to them when she has signed/,
    ],
    [/close the window/],
  ],
  [
    'Trip to Prague',
    [
      /We leave on Friday, the fifth of February/,
      /We take the river hotel/,
      /We take the one at half past eight/,
      /Speaker 2: I will book the river hotel tonight/,
      /Ada: I will buy the tickets tomorrow/,
      /a restaurant for Friday evening\? Speaker 3: I will find one by Sunday/,
    ],
    [/one at seven in the morning/],
  ],
])('tells what came of the meeting "%s"', async (title, holds, never) => {
  const session = await meet(context, account, MEETINGS.find((meeting) => meeting.title === title)!);
  const { body, summary, chapters } = context.recaps.find(account, { chat: session.chat })!;
  expect(holds.filter((line) => !line.test(body))).toEqual([]);
  const all = JSON.stringify([body, summary, chapters]);
  expect(never.filter((line) => line.test(all))).toEqual([]);
  const [, numbers = ''] = body.split('## Dates and numbers');
  expect(numbers.match(/^- /gm)?.length ?? 0).toBeLessThanOrEqual(6);
});

it('makes nothing of a meeting that was played backwards', async () => {
  expect(await recapOfHeard('Launch planning, played backwards')).toMatchObject({
    content_state: 'low_signal',
    title: '',
    body: '',
    chapters: [],
  });
  expect(context.todos.list(account, { limit: 9, offset: 0, order: 'created' })).toEqual([]);
});
