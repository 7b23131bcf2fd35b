import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { it } from 'vitest';
import { startSignedInClient } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { MEETING, storeSessionOf } from '../tests/support/meeting.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true, withDesktop: false });

/** Somebody speaks every ten seconds in the meeting, and every four here. */
const TEXTS = (3 * 3600) / 4;

it('holds up nobody while it writes the recap of a long session', { timeout: 300_000 }, async () => {
  const device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
  const texts = Array.from({ length: TEXTS }, (_, place) => `${MEETING[place % MEETING.length]} ${Math.floor(place / MEETING.length)}`);
  const { chatId } = await storeSessionOf(journey.service, texts);
  let longest = 0;
  for (let isWritten = false; !isWritten; await sleep(5)) {
    const start = performance.now();
    const { items } = await device.recap.fetchRecapList({ listeningId: '', chatId: String(chatId) });
    longest = Math.max(longest, performance.now() - start);
    isWritten = items[0]?.status === 'ready';
  }
  report({ name: 'longest wait while the recap of a three-hour session is written', value: longest, unit: 'ms', most: 100 });
});
