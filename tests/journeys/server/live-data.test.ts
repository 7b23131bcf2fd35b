import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { takeClock } from '../../support/clock.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { LiveData } from '../../support/live-data.ts';
import { until } from '../../support/wait.ts';

/** Two windows of one signed-in user, who sees everywhere what changes anywhere. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let live: LiveData;
let first: Page;
let second: Page;
/** Lets time pass in both windows. */
let pass: (milliseconds: number) => Promise<unknown>;
let phone: Awaited<ReturnType<LiveData['signInElsewhere']>>;

beforeAll(async () => {
  live = await LiveData.start(journey);
  phone = await live.signInElsewhere();
  [first, second] = [await live.open(), await live.open()];
  const clocks = [await takeClock(first), await takeClock(second)];
  pass = (milliseconds) => Promise.all(clocks.map((jump) => jump(milliseconds)));
});

const list = (page: Page, name: string) => page.getByRole('region', { name });
const count = (requests: readonly string[], wanted: string) => requests.filter((request) => request === wanted).length;
/** How often the page has asked for its to-dos. */
const countReads = (page: Page) =>
  page.evaluate(() => performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/agent/todo-list')).length);

it('shows in every window what changes in one', async () => {
  await first.getByLabel('New to-do').fill('Buy milk');
  await first.getByRole('button', { name: 'Add', exact: true }).click();
  await second.getByRole('checkbox', { name: 'Buy milk' }).click();
  await first.getByRole('checkbox', { name: 'Buy milk', checked: true }).waitFor();
  await first.getByRole('region', { name: 'Templates' }).getByRole('button', { name: 'Enable' }).first().click();
  // After the one that everybody has.
  await list(second, 'Routines').getByText('active', { exact: true }).nth(1).waitFor();
  await list(second, 'Routines').getByRole('button', { name: 'Pause' }).nth(1).click();
  for (const page of [first, second]) await list(page, 'Routines').getByText('paused', { exact: true }).waitFor();
});

it('reads a list at most twice for ten changes from outside', async () => {
  await pass(2500);
  const requests = await live.watchRequests();
  await Promise.all(Array.from({ length: 10 }, (_, each) => phone.tasks.createTodo({ content: `Call ${each}` })));
  for (const page of [first, second]) await list(page, 'To-dos').getByText('Call').nth(9).waitFor();
  await pass(2500);
  expect(count(await requests(), 'POST /agent/todo-list 200')).toBeLessThanOrEqual(4);
});

it('catches up by itself when the line of the events is back', async () => {
  await journey.service.control('line', { isCut: true });
  await phone.tasks.createTodo({ content: 'Missed' });
  expect(await first.getByText('Missed').count()).toBe(0);
  await journey.service.control('line', {});
  for (const page of [first, second]) await list(page, 'To-dos').getByText('Missed').waitFor();
});

it('renews an expired token without a sign on the page', async () => {
  await first.getByLabel('New to-do').fill('Water the plants');
  await pass(2500);
  await journey.service.control('expire-access-tokens', {});
  const requests = await live.watchRequests();
  await first.getByRole('button', { name: 'Add', exact: true }).click();
  await first.getByRole('checkbox', { name: 'Water the plants' }).waitFor();
  expect((await requests()).slice(0, 3)).toEqual(['POST /agent/todo-create 401', 'POST /auth/refresh 200', 'POST /agent/todo-create 200']);
  expect((await requests()).filter((request) => request.endsWith('401') || request.includes('refresh'))).toHaveLength(2);
});

it('renews the token once for forty requests', async () => {
  const page = await live.open('?queries=40');
  await page.locator('i[data-count]').nth(39).waitFor({ state: 'attached' });
  // Younger reads would be shared.
  await (await takeClock(page))(2000);
  await journey.service.control('expire-access-tokens', {});
  const requests = await live.watchRequests();
  await page.evaluate(() => void window.dispatchEvent(new Event('focus')));
  await until(async () => count(await requests(), 'POST /agent/todo-list 200') >= 40, 'forty answers');
  expect(count(await requests(), 'POST /agent/todo-list 401')).toBeGreaterThan(1);
  expect(count(await requests(), 'POST /auth/refresh 200')).toBe(1);
  await page.close();
});

it('shows a refusal at once', async () => {
  await journey.service.control('switch', { refuse: { route: 'POST /agent/todo-list', code: 123 } });
  const page = await live.open();
  await list(page, 'To-dos').getByText('refused by the control interface').waitFor();
  expect(await countReads(page)).toBe(1);
  await page.close();
});

it('keeps what is shown while the service is gone, and fills new windows when it is back', async () => {
  await journey.service.stop();
  const late = await live.open();
  live.windows.shell.windows.at(-1)?.minimize();
  await until(async () => (await countReads(late)) >= 3, 'three tries');
  expect(await list(late, 'To-dos').getAttribute('data-state')).toBe('loading');
  expect(await list(first, 'To-dos').getAttribute('data-state')).toBe('ready');
  await journey.restartService();
  await list(late, 'To-dos').getByText('Water the plants').waitFor();
  await list(late, 'Templates').getByText('Weekly review').waitFor();
  await late.close();
});

it('empties the lists of every window when another device ends the session', async () => {
  const { sessions } = await phone.client.user.listDeviceSessions({});
  const ended = sessions.find(({ isCurrent }) => !isCurrent);
  await phone.client.user.signOutDevice({ sessionId: ended?.sessionId ?? '' });
  for (const page of [first, second]) {
    await page.getByText('Signed out').waitFor();
    await expect.poll(() => page.getByRole('checkbox').count()).toBe(0);
    await expect.poll(() => list(page, 'Templates').getByRole('button').count()).toBe(0);
  }
});
