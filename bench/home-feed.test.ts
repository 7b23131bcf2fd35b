import { beforeAll, it } from 'vitest';
import type { HomeFeedCheck, HomeFeedSnapshot } from '../common/home-feed.ts';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient } from '../tests/support/account.ts';
import { addResults, askHome } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
const FEW = 100;
const MANY = 10_000;
const SHOWN = 1000;
const NOON = 1_800_000_000;
const PERSONS = ['ada', 'ben'] as const;
let clients: Record<(typeof PERSONS)[number], ZeluClient>;

const ask = <T>(client: ZeluClient, body: object) => askHome<T>(journey.service, client, 'for-you-home-feed', body);
const read = (client: ZeluClient) => ask<HomeFeedSnapshot>(client, { mode: 'snapshot', reason: 'initial', filter: 'all' });

beforeAll(async () => {
  const start = (name: string) => startSignedInClient(journey, `${journey.home.userData}-${name}`, `${name}@example.com`);
  clients = { ada: await start('ada'), ben: await start('ben') };
  for (const [place, count] of [FEW, MANY].entries()) {
    const { routines } = await clients[PERSONS[place] ?? 'ada'].routine.listRoutines({ policy: 0 });
    const results = Array.from({ length: count }, (_, each) => ({
      text: `Result ${each}\n\n- <quote>It rains</quote>`,
      time: NOON + each,
    }));
    await addResults(journey.service, routines[0]?.id ?? '', results, place + 1);
  }
}, 120_000);

it('composes the first page of a long feed as fast as that of a short one', async () => {
  const times = { ada: [] as number[], ben: [] as number[] };
  for (let round = 0; round < 60; round++) {
    for (const person of PERSONS) {
      const start = performance.now();
      await read(clients[person]);
      if (round > 5) times[person].push(performance.now() - start);
    }
  }
  const value = median(times.ben) / median(times.ada);
  report({ name: 'the first page of home with 10,000 results, against 100', value, unit: 'times', most: 1.3 });
  report({ name: 'composing the first page of home', value: median(times.ben), unit: 'ms' });
});

it('lets nobody wait while it looks through a list of which much is shown', async () => {
  const { ben } = clients;
  let page = await read(ben);
  const presented_snapshot_id = page.snapshot_id;
  for (let shown = page.items.length; shown < SHOWN && page.next_cursor; shown += page.items.length) {
    page = await ask(ben, { mode: 'snapshot', cursor: page.next_cursor });
  }
  const times: number[] = [];
  let longest = 0;
  for (let round = 0; round < 5; round++) {
    const start = performance.now();
    let isDone = false;
    const check = ask<HomeFeedCheck>(ben, { mode: 'check', filter: 'all', presented_snapshot_id }).then(() => (isDone = true));
    while (!isDone) {
      const asked = performance.now();
      await ben.core.getVersion({});
      longest = Math.max(longest, performance.now() - asked);
    }
    await check;
    times.push(performance.now() - start);
  }
  report({ name: 'longest wait while 1,000 rows of home are checked', value: longest, unit: 'ms', most: 100 });
  report({ name: 'checking 1,000 rows of home', value: median(times), unit: 'ms' });
});
