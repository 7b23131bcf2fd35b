import { expect, it } from 'vitest';
import { sleep } from '../common/time.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { LiveData } from '../tests/support/live-data.ts';
import { longestTaskWhile, median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });

it('reports a thousand events without holding the page up, whether anybody takes them or not', async () => {
  const live = await LiveData.start(journey);
  const page = await live.open('');
  const track = async () => {
    const tasks: number[] = [];
    for (let round = 0; round < 5; round++) {
      const press = async () => {
        await page.getByRole('button', { name: 'Track 1,000 events' }).click();
        await sleep(2000);
      };
      tasks.push(await longestTaskWhile(page, press, 'tdur'));
    }
    return median(tasks);
  };
  const name = '1,000 reports at once, longest task';
  report({ name, value: await track(), unit: 'ms', most: 50 });
  const { api, secret } = journey.service;
  expect(await (await fetch(`${api}control/reports?secret=${secret}`)).text()).toContain('task_detail_opened');
  await journey.service.stop();
  report({ name: `${name}, while nobody takes them`, value: await track(), unit: 'ms', most: 50 });
});
