import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { median, processTree, report, ticksOf } from './support.ts';

const journey = prepareJourneys({ withService: true });
const REST_SECONDS = 10;
const TICKS_PER_SECOND = 100;

it('leaves the processor alone while its layers move behind home', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await page.locator('[data-home-feed] h1').waitFor();
  const sky = page.locator('[data-home-feed] > [data-active]');
  await sky.and(page.locator('[data-active="true"]')).waitFor();
  const pids = processTree(journey.application.launcher.pid as number);
  const coresWhile = async (isShown: boolean) => {
    await sky.evaluate((element, display) => Object.assign((element as HTMLElement).style, { display }), isShown ? '' : 'none');
    await page.waitForTimeout(2000);
    const before = ticksOf(pids);
    await page.waitForTimeout(REST_SECONDS * 1000);
    return (ticksOf(pids) - before) / TICKS_PER_SECOND / REST_SECONDS;
  };
  const differences: number[] = [];
  for (let each = 0; each < 5; each++) differences.push((await coresWhile(true)) - (await coresWhile(false)));
  report({ name: 'home at rest with its sky in front, beyond home without it', value: median(differences), unit: 'cores', most: 0.3 });
});
