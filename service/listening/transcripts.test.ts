import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { CaptureChannel } from '../../common/capture.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { openStore } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { ListeningSessions } from './sessions.ts';
import { type NewSpeech, Transcripts } from './transcripts.ts';

/** Two sessions that have ended, without any speech. */
function prepare() {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-transcripts-'));
  const store = openStore(directory);
  onTestFinished(() => {
    store.close();
    rmSync(directory, { recursive: true });
  });
  const { account } = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email');
  const broker = new Broker(store, () => {});
  const sessions = new ListeningSessions(store, broker, new Chats(store, broker), new Timelines(store, broker));
  const device = { id: 'desktop', type: 'desktop', name: 'Desktop' };
  const begin = (run: string) => {
    const session = sessions.begin({ account, run, device, title: run, proactiveVariant: '', meetingOccurrenceId: '' });
    sessions.close(session);
    return session;
  };
  const [session, other] = [begin('a'), begin('b')];
  return { transcripts: new Transcripts(store, () => false), session, other };
}

it('hands out a transcript in pages, with a new revision whenever it changes', () => {
  const { transcripts, session, other } = prepare();
  const said = (second: number): NewSpeech => ({
    words: `${second}`,
    startMs: second * 1000,
    endMs: second * 1000 + 500,
    source: 'microphone',
  });
  const read = (limit: number, from?: number) => {
    const { offset, paragraphs, total } = transcripts.page(session, limit, from);
    return `${offset} of ${total}: ${paragraphs.map(({ words }) => words).join(' ')}`;
  };
  expect(read(2)).toBe('0 of 0: ');
  transcripts.add(session, [0, 1, 2, 4].map(said));
  const { revision } = transcripts.page(session, 1);
  transcripts.add(other, [said(9)]);
  expect(transcripts.page(session, 3).revision).toBe(revision);
  expect([read(2), read(2, 0), read(9, 3), read(2, 7)]).toEqual(['2 of 4: 2 4', '0 of 4: 0 1', '3 of 4: 4', '7 of 4: ']);

  // It was recognised later than what followed it.
  transcripts.add(session, [said(3)]);
  expect(read(3)).toBe('2 of 5: 2 3 4');
  expect(transcripts.page(session, 1).revision).not.toBe(revision);
});

it('makes a speaker of each name in a meeting, and tells two sides apart where there is none', () => {
  const { transcripts, session } = prepare();
  const say = (source: CaptureChannel, name = '') => transcripts.add(session, [{ words: '', startMs: 0, endMs: 1, source, name }]);
  const heard = () => transcripts.of(session.account, session.id).map(({ speaker, name = '' }) => `${speaker} ${name}`.trim());
  say('microphone');
  expect(heard()).toEqual(['undefined']);
  for (const name of ['Anna', 'Ben', '', 'Anna']) say('systemAudio', name);
  say('microphone', 'Ada');
  expect(heard()).toEqual(['1', '3 Anna', '4 Ben', '2', '3 Anna', '1 Ada']);
  expect([...transcripts.namesInMeeting(session)].sort()).toEqual([
    [1, 'Ada'],
    [3, 'Anna'],
    [4, 'Ben'],
  ]);

  // The user doesn't want to read one of them.
  expect([4, 4, 2].map((speaker) => transcripts.refuseName(session, speaker))).toEqual([true, false, false]);
  say('systemAudio', 'Ben');
  expect([...transcripts.namesInMeeting(session).keys()].sort()).toEqual([1, 3]);
});
