/*
 * Follows a routine's outputs from storing them to the page that tells them, with a whole context
 * in a temporary directory. Three runs are ended and each leaves a chat message, the second a file
 * as well. Two pages are then read, to check the order of the runs, what an output carries and
 * where paging ends.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { ServiceContext } from '../context.ts';
import { outputGroupsOf } from './detail.ts';

it('tells what a routine has made run by run, the newest first', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-routine-detail-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  // Registered before anything is stored, so that the directory goes even if an expectation below
  // fails.
  onTestFinished(() => {
    context.close();
    rmSync(directory, { recursive: true });
  });
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const { routines, routineRuns, chats, files } = context;
  const { id } = routines.enable(account, { templateId: 'due-today', enableRequestId: 'a' })!;
  const chat = routines.openChat(account, id)!;
  const file = await files.add(account, {
    name: 'Due.md',
    type: 'md',
    source: 'routines',
    source_id: '',
    tag: '',
    content: Buffer.from('-'),
  });
  // The index serves as planned time and makes each cause differ. Index 1 is the second run,
  // “Two”, which alone gets the file.
  for (const [at, text] of ['One', 'Two', 'Three'].entries()) {
    const run = routineRuns.end({ account, routine: Number(id), cause: `time ${at}`, planned_at: at, attempts: 0 });
    const message = chats.messages.say(chat, { text: `**${text}**` });
    routines.outputs.addOfRun(run, text, Number(message.id), at === 1 ? file : undefined);
  }

  const page = outputGroupsOf(account, id, 2, 0, context);
  expect(page).toMatchObject({ limit: 2, offset: 0, hasMore: true });
  const told = { type: 'chat', chatId: chat.id, chatType: 'routine_chat', markdown: '**Two**' };
  expect(page.outputs).toMatchObject([
    { runId: 'run-3', items: [{ markdown: '**Three**' }] },
    {
      runId: 'run-2',
      items: [{ type: 'artifact', title: 'Due.md', resource: { id: file } }, told],
      viewedWatermark: { runId: 'run-2' },
    },
  ]);
  // The offset counts runs, not outputs: after two of three runs, one is left.
  expect(outputGroupsOf(account, id, 2, 2, context)).toMatchObject({ outputs: [{ runId: 'run-1' }], hasMore: false });
});
