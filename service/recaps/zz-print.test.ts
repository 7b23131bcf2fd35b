import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { it, vi } from 'vitest';
import { heardIn } from '../../tests/support/everyday/heard.ts';
import { ServiceContext } from '../context.ts';
import { written } from '../language/spoken-sentences.ts';
import { Chapters } from '../timeline/chapters.ts';
import { RecapTodos } from './recap-todos.ts';
import { RecapWriter } from './writer.ts';

it.each(['Launch planning', 'Interviews and budget', 'Trip to Prague'])('%s', async (title) => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-recaps-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  const { identity, listenings, chats, transcripts, recaps, reader } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  new Chapters(context);
  new RecapWriter({ ...context, recapTodos: new RecapTodos(context), takeFailure: () => false });
  const session = listenings.addEnded(account, title, Math.floor(Date.now() / 1000) - 300, 300);
  const speech = await heardIn(title, reader);
  transcripts.add(session, speech);
  chats.close(chats.find(account, session.chat)!);
  const recap = () => recaps.find(account, { chat: session.chat });
  await vi.waitFor(() => {
    if (recap()?.status !== 'ready') throw new Error('x');
  }, 10_000);
  const r = recap()!;
  const todos = context.todos.list(account, { limit: 99, offset: 0, order: 'created' }).toReversed();
  const out = `TITLE ${r.title}\nSTATE ${r.content_state}\nSUMMARY ${r.summary}\n\n${r.body}\n\n--- TREE\n${r.chapters.map((c) => `[${c.title}]\n${c.points.map((p) => `   * ${p}`).join('\n')}`).join('\n')}\n\n--- TODOS\n${todos.map((t) => `${t.content} (${t.deadline_at ? new Date(t.deadline_at * 1000).toDateString() : ''})`).join('\n')}\n--- NEXT STEPS\n${r.next_steps.join('\n')}`;
  writeFileSync(`/tmp/recap-${title.split(' ')[0]}.txt`, out);
  const all = transcripts.of(account, session.id);
  writeFileSync(
    `/tmp/heard-${title.split(' ')[0]}.txt`,
    all
      .flatMap((s) => s.sentences.map((x) => `${x.certainty}\t${s.speaker}\t${x.startMs}\t${written(x)}   {${x.things.join('; ')}}`))
      .join('\n'),
  );
  context.close();
  rmSync(directory, { recursive: true });
});
