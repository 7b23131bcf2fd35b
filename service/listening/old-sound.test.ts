import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { openStore } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { dropOldSound } from './old-sound.ts';
import { ListeningSessions } from './sessions.ts';
import { Transcripts } from './transcripts.ts';

it('gives the disk back what old recordings take, once nobody records', async () => {
  vi.useFakeTimers();
  const directory = mkdtempSync(join(tmpdir(), 'zelu-old-sound-'));
  const store = openStore(directory);
  onTestFinished(() => {
    vi.useRealTimers();
    store.close();
    rmSync(directory, { recursive: true });
  });
  const broker = new Broker(store, () => {});
  const { account } = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email');
  const listenings = new ListeningSessions(store, broker, new Chats(store, broker), new Timelines(store, broker));
  const transcripts = new Transcripts(store, () => true);
  const device = { id: 'desktop', type: '', name: '' };
  const session = listenings.begin({ account, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  // Larger than real ones, so that it takes few of them to make a large file.
  const insert = store.prepare("INSERT INTO listening_sound VALUES ('a', ?, 0, ?, 0, zeroblob(600000), x'', 1, '[]')");
  for (let number = 0; number < 130; number++) insert.run(number, account);
  store.prepare("INSERT INTO recognised VALUES ('a', ?, 120, 0)").run(account);
  store.pragma('wal_checkpoint(TRUNCATE)');

  const megabytes = () => Math.round(statSync(store.name).size / 1e6);
  void dropOldSound({ store, listenings, transcripts });
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(megabytes()).toBeGreaterThan(70);
  listenings.close(session);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(megabytes()).toBe(6);
  expect(store.prepare('SELECT count(*) FROM listening_sound WHERE LENGTH(pcm) > 0').pluck().get()).toBe(10);
});
