import { expect, it } from 'vitest';
import { askForCode, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import type { TestService } from '../../support/service.ts';

/** What Zelu reports of its use, as its user can read it. */

const journey = prepareJourneys({ withService: true });

interface Report {
  readonly event: string;
  readonly who: string;
  readonly facts: string;
}

/** The oldest first. */
async function readReports({ api, secret }: TestService): Promise<Report[]> {
  const page = await (await fetch(`${api}control/reports?secret=${secret}`)).text();
  const reports = page.matchAll(/<strong>(?<event>.*?)<\/strong>.*?<small>(?<who>.*?)<\/small>.*?<p>(?<facts>.*?)<\/p>/gs);
  return [...reports].map(({ groups }) => groups as unknown as Report).reverse();
}

it('reports under a name that tells nobody who it is, and no word that the user writes', async () => {
  const { service } = journey;
  const page = await journey.start().page();
  await page.keyboard.type(await askForCode(page, service, 'ada@example.com'));
  await waitForUser(page);
  await sendMessage(page, 'Where is the rhinoceros?');
  const named = async (event: string) => (await readReports(service)).filter((report) => report.event === event);
  await expect.poll(() => named('message_sent')).toHaveLength(1);
  for (let time = 0; time < 6; time++) await page.evaluate(() => void setTimeout(() => Promise.reject(new Error('Again'))));
  await expect.poll(() => named('$exception')).toHaveLength(5);

  await journey.restart();
  await expect.poll(async () => (await named('desktop_app_opened')).length).toBe(2);
  const reports = await readReports(service);
  expect(reports.filter(({ facts }) => facts.includes('rhinoceros'))).toEqual([]);
  const whoSaid = (name: string) => reports.find(({ event }) => event === name)?.who;
  expect(whoSaid('desktop_app_opened')).toMatch(/^anon_/);
  expect(whoSaid('auth_bootstrap_completed')).toMatch(/^anon_/);
  expect(whoSaid('message_sent')).toMatch(/^au_[0-9a-f]{32}$/);
  expect(whoSaid('user_logged_in')).toBe(whoSaid('message_sent'));
  const summaries = reports.filter(({ event }) => event === 'desktop_runtime_summary');
  expect(summaries.map(({ facts }) => facts)).toEqual([expect.stringContaining('sample_reason: app_quit')]);
});
