import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { BUDGET, spoken } from '../../tests/support/meeting.ts';
import { tellOpenIn } from '../assistant/answers/tell-open.ts';
import { ServiceContext } from '../context.ts';
import { speakAsAsked } from '../i18n/spoken-language.ts';
import { readArtifact } from '../listening/artifact.ts';
import { now } from '../store.ts';
import { recapNotifications } from './notifications.ts';
import type { Recap } from './recaps.ts';
import { RecapWriter } from './writer.ts';

it('writes and announces a recap in the language of its user, with the names that the transcript has', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-languages-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  onTestFinished(() => {
    context.close();
    rmSync(directory, { recursive: true });
  });
  const { broker, chats, identity, languages, listenings, reader, recaps, transcripts } = context;
  new RecapWriter({ ...context, takeFailure: () => false });
  recapNotifications(context);
  const { account } = identity.accounts.enter({ email: 'mara@example.com', name: 'Mara Ellis' }, 'email');
  speakAsAsked('de', () => languages.note(account));
  const told = vi.fn();
  broker.subscribe(account, ({ module, payload }) => module === 'push' && told(payload));

  const session = listenings.addEnded(account, 'Budget', now() - 60, 60);
  const source = (turn: number) => (turn % 2 ? 'microphone' : 'systemAudio');
  transcripts.add(
    session,
    (await spoken(BUDGET, reader)).map((said, turn) => ({ ...said, source: source(turn) })),
  );
  chats.close(chats.find(account, session.chat)!, session.end_at);
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith(expect.objectContaining({ title: 'Rückblick fertig' })), 15_000);

  const { body } = recaps.find(account, { chat: session.chat })!;
  expect(body).toMatch(/^## Wer was macht$/m);
  for (const name of ['Mara Ellis: ', 'Stimme 2: ']) expect(body).toContain(name);
  expect(readArtifact(context, session, { include: ['transcript'] } as never).transcript?.speakers).toEqual({ speaker_1: 'Mara Ellis' });
});

it.each(['Still open', 'Noch offen', 'まだ決まっていないこと'])('finds what is open below “%s”', (heading) => {
  const body = `## Decided\n\n- We go\n\n## ${heading}\n\n- Who drives?`;
  expect(tellOpenIn({ chat: 1, id: '', title: 'Trip', body, next_steps: [] } as unknown as Recap)).toMatch(
    /^This stayed open .*\n\n- <quote>Who drives\?<\/quote>$/,
  );
});
