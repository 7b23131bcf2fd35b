import { expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { openStore } from '../../../service/store.ts';
import { startSignedInClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** Routines keep their times, whatever happens to the service. */

const journey = prepareJourneys({ withDesktop: false, withService: true });
const ROUTINES = 20;

const now = () => Math.floor(Date.now() / 1000);
const countRun = async ({ routine }: ZeluClient) => {
  const { routines } = await routine.listRoutines({ policy: 0 });
  return routines.filter(({ lastRunAt }) => lastRunAt).length;
};

it('runs each routine once when the service is killed meanwhile', async () => {
  const client = await startSignedInClient(journey, journey.home.userData);
  for (let each = 0; each < ROUTINES; each++) {
    await client.routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: String(each) });
  }
  await journey.service.control('routine', { account: 1, next_at: now() });
  await until(async () => (await countRun(client)) > 0, 'the first run');
  await journey.service.kill();
  await journey.restartService();
  await until(async () => (await countRun(client).catch(() => 0)) === ROUTINES, 'all runs');
  await journey.service.stop();
  const store = openStore(journey.home.serviceData);
  const messages = store.prepare('SELECT count(*) FROM chat_message JOIN chat ON chat.id = chat GROUP BY routine_id').pluck().all();
  store.close();
  expect(messages).toEqual(Array(ROUTINES).fill(1));
});
