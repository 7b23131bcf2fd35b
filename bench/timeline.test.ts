import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { TimelineBatch } from '../common/services/timeline.ts';
import { Accounts } from '../service/accounts/accounts.ts';
import { Broker } from '../service/broker.ts';
import { Chats } from '../service/chat/chats.ts';
import { ListeningSessions } from '../service/listening/sessions.ts';
import { openStore, type Store } from '../service/store.ts';
import { TimelineStreams } from '../service/timeline/timeline-streams.ts';
import { Timelines } from '../service/timeline/timelines.ts';
import { perSecond, report } from './support.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-timeline-'));
let store: Store;

beforeAll(() => {
  store = openStore(directory);
});
afterAll(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

it('tells a long timeline at the pace of a short one', async () => {
  const broker = new Broker(store, () => {});
  const account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  const timelines = new Timelines(store, broker);
  const sessions = new ListeningSessions(store, broker, new Chats(store, broker), timelines);
  const streams = new TimelineStreams(timelines);
  /** How often a second a page could get the first batch. */
  const open = (rows: number) => {
    const device = { id: 'desktop', type: 'desktop', name: 'desktop' };
    const session = sessions.begin({ account, run: String(rows), device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
    broker.commit(() => {
      for (let each = 0; each < rows; each++) {
        timelines.put(session, { id: String(each), objectType: 'status', objectId: String(each), title: `Row ${each}` });
      }
    });
    sessions.close(session);
    const take = (batch: TimelineBatch) => void TimelineBatch.encode(batch).finish();
    return perSecond(() => streams.open(session, 0, take, () => {})());
  };
  const short = await open(1000);
  report({ name: 'first batch of a timeline of 10,000 rows, against 1,000', value: short / (await open(10_000)), unit: 'times', most: 12 });
});
