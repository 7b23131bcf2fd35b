import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { NoCalendar } from '../../common/calendar/no-calendar.ts';
import { openStore } from '../store.ts';
import type { Calendars } from './calendars.ts';
import { CalendarFiles } from './files.ts';

let isBroken = false;
// Only a build has the worker.
vi.mock('../../platform/calendars/reader.ts', () => ({
  async *readCalendarFile(file: Uint8Array) {
    if (isBroken && Buffer.from(file).equals(Buffer.from('first'))) throw new NoCalendar();
    yield [];
  },
}));

it('keeps the calendars of others current after one that can’t be read any more', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-calendar-files-'));
  const store = openStore(directory);
  const begin = vi.fn(() => ({ add: () => {}, finish: (finish: () => boolean) => finish(), discard: () => {} }));
  const files = new CalendarFiles(store, { begin } as unknown as Calendars);
  await files.take(1, 'outlook', Buffer.from('first'), () => true);
  await files.take(2, 'outlook', Buffer.from('second'), () => true);
  store.prepare('UPDATE calendar_file SET read_at = 0').run();
  isBroken = true;
  files.keepCurrent();
  await expect.poll(() => store.prepare('SELECT account FROM calendar_file WHERE read_at > 0').pluck().all()).toEqual([2]);
  store.close();
  rmSync(directory, { recursive: true });
});
