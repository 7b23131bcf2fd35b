import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { ServiceContext } from '../service/context.ts';
import { listFiles } from '../service/files/list.ts';
import { MEETING } from '../tests/support/meeting.ts';
import { median, report } from './support.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-spoken-'));
let context: ServiceContext;
let account: number;

const HOURS = 200;
/** People say about one thing every eight seconds. */
const THINGS_AN_HOUR = 450;
/** All of these were said, some in every meeting. */
const QUERIES = ['hotel', 'budget', 'salary candidate', 'ferry17', 'mon'];

beforeAll(() => {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  const { identity, listenings, transcripts, recaps } = context;
  account = identity.accounts.enter({ email: 'ada@example.com' }, 'email').account;
  const device = { id: 'desktop', type: 'desktop', name: 'desktop' };
  for (let hour = 0; hour < HOURS; hour++) {
    const session = listenings.begin({ account, run: String(hour), device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
    const speech = Array.from({ length: THINGS_AN_HOUR }, (_, place) => ({
      words: `${MEETING[(place + hour) % MEETING.length]} ferry${hour}`,
      startMs: place * 8000,
      endMs: place * 8000 + 7000,
      source: 'microphone' as const,
    }));
    transcripts.add(session, speech);
    listenings.close(session);
    const recap = recaps.begin(session, {
      id: '',
      kind: 'session_full',
      started_at: session.started_at,
      end_at: session.started_at + 3600,
    });
    recaps.change(recap, { status: 'ready', title: `Meeting ${hour}`, summary: 'What came of it.' });
  }
}, 120_000);
afterAll(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('finds what was said in two hundred hours of meetings', () => {
  const times = QUERIES.flatMap((query) =>
    Array.from({ length: 5 }, () => {
      const start = performance.now();
      listFiles(context, account, { query, limit: 50 });
      return performance.now() - start;
    }),
  );
  report({ name: 'a search over the transcripts of 200 hours of meetings', value: median(times), unit: 'ms', most: 100 });
  report({ name: 'the slowest of such searches', value: Math.max(...times), unit: 'ms', most: 300 });
});
