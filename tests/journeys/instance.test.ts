import { statSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { TestApplication } from '../support/application.ts';
import { prepareJourneys } from '../support/journey.ts';

const journey = prepareJourneys();

it('admits one of two starts at the same moment, and the other ends well without a service of its own', async () => {
  const both = [journey.start(), journey.start()];
  const refused = await Promise.race(both.map(async (application) => ({ application, code: await application.ended() })));
  expect([refused.code, refused.application.output]).toEqual([0, '']);
  const admitted = both.find((application) => application !== refused.application) as TestApplication;
  await admitted.page();
  expect(statSync(`${journey.home.userData}.socket`).mode & 0o777).toBe(0o600);
});

it('starts again after a launcher that was killed', async () => {
  const killed = journey.start();
  await killed.page();
  killed.launcher.kill('SIGKILL');
  await killed.waitUntilGone();
  await journey.start().page();
});
