import { it } from 'vitest';
import { startSignedInClient } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true, withDesktop: false });
const ROUTINES = 500;
const MEETINGS = 20;

it('holds up nobody while many routines are due', { timeout: 120_000 }, async () => {
  const { routine, core } = await startSignedInClient(journey, journey.home.userData);
  for (let each = 0; each < ROUTINES; each++) {
    const templateId = each % 2 ? 'morning-brief' : 'weekly-review';
    await routine.enableRoutineTemplate({ templateId, enableRequestId: String(each) });
  }
  for (let each = 0; each < MEETINGS; each++) {
    const words = ['who books the hall for the party', 'i will send the report by friday', 'we decided to take the train'];
    const utterances = words.map((said, place) => ({ words: said, startMs: place * 2000, endMs: place * 2000 + 1000 }));
    await journey.service.control('finished-session', { account: 1, title: `Meeting ${each}`, utterances });
  }
  const countRun = async () => {
    const { routines } = await routine.listRoutines({ policy: 0 });
    return routines.filter(({ lastRunAt }) => lastRunAt).length;
  };
  await journey.service.control('routine', { account: 1, next_at: Math.floor(Date.now() / 1000) });
  let longest = 0;
  for (let count = 1; count % 200 || (await countRun()) < ROUTINES; count++) {
    const start = performance.now();
    await core.getVersion({});
    longest = Math.max(longest, performance.now() - start);
  }
  report({ name: 'longest wait while 500 routines are due', value: longest, unit: 'ms', most: 100 });
});
