/*
 * Checks, on a whole service context with sample meetings loaded, that a question about the user's
 * promises is answered across meetings and leaves out what others took on. The context and account
 * are set up once and shared.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { ask } from '../../../tests/support/everyday/ask.ts';
import { meet } from '../../../tests/support/everyday/load-world.ts';
import { MEETINGS } from '../../../tests/support/everyday/world.ts';
import { ServiceContext } from '../../context.ts';
import { features } from '../../features.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeAll(async () => {
  // Only `Date` is faked, so real timers still run while the meetings are loaded.
  vi.useFakeTimers({ toFake: ['Date'] });
  directory = mkdtempSync(join(tmpdir(), 'zelu-promises-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  for (const feature of features) feature(context);
  for (const meeting of MEETINGS.slice(1)) await meet(context, account, meeting);
}, 60_000);
afterAll(() => {
  vi.useRealTimers();
  // The context is closed before its directory is removed from under it.
  context.close();
  rmSync(directory, { recursive: true });
});

/**
 * Each question gets a new chat, so none is read as a follow-up.
 */
const tell = async (text: string) => (await ask(context, context.chats.create(account, { type: 'main_chat', title: '' }), text)).answer;

it('tells what the user has promised in all their last meetings, and nothing of the others', async () => {
  const promised = await tell('What did I promise?');
  // The `s` flag lets one pattern span several lines, which also fixes the order of the meetings.
  expect(promised).toMatch(/Trip to Prague.*buy the tickets tomorrow.*Interviews and budget.*call Maria tomorrow/is);
  expect(promised).not.toMatch(/book the river hotel|order it by the end/);
  expect(await tell('What have I promised yesterday?')).not.toContain('Prague');
});
