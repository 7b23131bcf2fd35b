import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { it } from 'vitest';
import { startSignedInClient } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { MEETING, storeSessionOf } from '../tests/support/meeting.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true, withDesktop: false });

/** Somebody speaks every ten seconds in the meeting, and every four here. */
const textsOf = (hours: number) =>
  Array.from({ length: (hours * 3600) / 4 }, (_, place) => `${MEETING[place % MEETING.length]} ${Math.floor(place / MEETING.length)}`);

/** Lets a session of that length end, and waits for its recap. Answers how long that took, and the longest answer meanwhile. */
async function meet(name: string, hours: number): Promise<{ all: number; longest: number }> {
  const device = await startSignedInClient(journey, join(journey.home.directory, name));
  const { chatId } = await storeSessionOf(journey.service, textsOf(hours));
  const ended = performance.now();
  let longest = 0;
  for (let isWritten = false; !isWritten; await sleep(5)) {
    const start = performance.now();
    const { items } = await device.recap.fetchRecapList({ listeningId: '', chatId: String(chatId) });
    longest = Math.max(longest, performance.now() - start);
    isWritten = items[0]?.status === 'ready';
  }
  return { all: performance.now() - ended, longest };
}

it('holds up nobody while it writes the recap of a long session', { timeout: 300_000 }, async () => {
  const { longest } = await meet('device', 3);
  report({ name: 'longest wait while the recap of a three-hour session is written', value: longest, unit: 'ms', most: 100 });
});

it('writes the recap of a long session soon', { timeout: 300_000 }, async () => {
  const { all } = await meet('second device', 2);
  report({ name: 'from the end of a two-hour session to its recap', value: all / 1000, unit: 's', most: 3 });
});
