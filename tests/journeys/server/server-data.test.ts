import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../../common/gateway.ts';
import { takeClock } from '../../support/clock.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { LiveData } from '../../support/live-data.ts';
import { until } from '../../support/wait.ts';

/** The user's dictionary, a to-do's life, and the stream that tells of all that happens, as pages and servers exchange them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let live: LiveData;
let first: Page;
let second: Page;
let phone: Awaited<ReturnType<LiveData['signInElsewhere']>>;

beforeAll(async () => {
  live = await LiveData.start(journey);
  phone = await live.signInElsewhere();
  [first, second] = [await live.open(), await live.open()];
});

const account = () => live.auth.getState().userinfo?.id;
const list = (page: Page, name: string) => page.getByRole('region', { name });
const rows = (list: Locator) => list.getByRole('listitem').allTextContents();
const terms = (page: Page) =>
  list(page, 'Dictionary')
    .getByLabel('Spelling of')
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));

const importTerms = (csv: string) =>
  first
    .getByRole('region', { name: 'Dictionary' })
    .locator('input[type=file]')
    .setInputFiles({ name: 'terms.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) });
const answer = (text: string) => list(first, 'Dictionary').getByRole('status').getByText(text).waitFor();

it('takes terms from a CSV file, and keeps them over a restart', async () => {
  await first.getByLabel('New term').fill('Okafor');
  await first.getByRole('button', { name: 'Save' }).click();
  await until(async () => (await terms(first)).length === 1, 'the first term');
  await importTerms('term\nInês Prata\n\nOkafor\n"Cais do Sodré, Lisboa"\n');
  await answer('2 added, 1 known, 1 empty');
  await journey.service.stop();
  await journey.restartService();
  const late = await live.open();
  await late.getByLabel('Spelling of Okafor').waitFor();
  expect(await terms(late)).toEqual(['Cais do Sodré, Lisboa', 'Inês Prata', 'Okafor']);
  await late.close();
});

it('refuses a file with too many terms as a whole', async () => {
  await importTerms(Array.from({ length: 1001 }, (_, row) => `Term ${row}`).join('\n'));
  await answer('The file must have 1,000 terms or fewer.');
  await first.reload();
  await first.getByLabel('Spelling of Okafor').waitFor();
  expect(await terms(first)).toHaveLength(3);
});

it('edits and deletes a term', async () => {
  await first.getByLabel('Spelling of Inês Prata').fill('Inês Pratas');
  await first.getByLabel('Spelling of Inês Prata').press('Enter');
  await first.getByRole('button', { name: 'Delete Okafor' }).click();
  await until(async () => (await terms(first)).join() === 'Cais do Sodré, Lisboa,Inês Pratas', 'both changes');
});

it('follows a to-do from the suggestion to its end in a second window', async () => {
  const todo = list(second, 'To-dos').getByRole('listitem').filter({ hasText: 'Book the ferry' });
  const pass = await takeClock(second);
  /** Presses something when the second window may read its list again at once. */
  const press = async (button: Locator) => {
    await pass(2500);
    await button.click();
  };
  await first.getByLabel('New to-do').fill('Book the ferry');
  await press(first.getByRole('button', { name: 'Suggest' }));
  await todo.getByText('Suggested').waitFor();
  await press(first.getByRole('button', { name: 'Accept' }));
  await todo.getByText('Suggested').waitFor({ state: 'detached' });
  await press(first.getByRole('button', { name: 'Flag Book the ferry' }));
  await todo.getByRole('button', { name: 'Flag', pressed: true }).waitFor();
  await press(first.getByRole('checkbox', { name: 'Book the ferry' }));
  await todo.getByRole('checkbox', { checked: true }).waitFor();
  await press(first.getByRole('button', { name: 'Delete Book the ferry' }));
  await todo.waitFor({ state: 'detached' });
});

it('gets every event once and in order, also those of a cut, and notices what it has missed', async () => {
  const events = list(first, 'Events');
  const event = (index: number) => events.getByText(/^event/).nth(index);
  const create = (content: string) => phone.tasks.createTodo({ content });
  const cut = () => journey.service.control('cut-event-streams', {});
  /** The numbers of the events, counted from the first. */
  let start = 0;
  const told = async () => (await rows(events)).map((row) => row.replace(/event (\d+)/, (_, seq) => `event ${seq - start}`));

  await events.getByRole('button', { name: 'Follow' }).click();
  await events.getByText('connected').waitFor();
  await create('before');
  await event(0).waitFor();
  start = Number(/\d+/.exec((await rows(events))[1] ?? ''));
  await cut();
  for (const content of ['one', 'two', 'three']) await create(content);
  await event(3).waitFor();
  await create('after');
  await event(4).waitFor();
  expect(await told()).toEqual(['connected', 'event 0', 'connected', 'event 1', 'event 2', 'event 3', 'event 4']);

  await cut();
  await journey.service.control('todo-burst', { account: account(), count: 1100 });
  await events.getByText('missed 100').waitFor();
  await create('the last');
  await events.getByText(`event ${start + 1105}`).waitFor();
  const later = (await told()).slice(7);
  expect(later.slice(0, 3)).toEqual(['connected', 'missed 100', 'event 105']);
  expect(later).toHaveLength(2 + 1000 + 1);

  await events.getByRole('button', { name: 'Follow' }).click();
  await create('unheard');
  await list(first, 'To-dos').getByText('unheard').waitFor();
  expect(await rows(events)).toHaveLength(7 + later.length);
});

it('sends the newest of the missed events, pushes by their own name, and ends with the session', async () => {
  const { accessToken } = await phone.client.auth.getAccessToken({});
  const headers = { [SECRET_HEADER]: journey.service.secret, Authorization: `Bearer ${accessToken}` };
  const open = (body: object) => fetch(`${journey.service.agent}agent-s/events`, { method: 'POST', headers, body: JSON.stringify(body) });
  for (const content of ['old', 'new', 'newest']) await phone.tasks.createTodo({ content });
  const stream = await open({ since: 1, replay_limit: 2, modules: ['todo'] });
  const pushes = await open({ modules: ['push'] });
  await journey.service.control('banner', { account: account(), title: 'Hello' });
  await phone.client.auth.signOut({});
  expect((await stream.text()).match(/^(event|data).*/gm)).toEqual([
    expect.stringMatching(/^data: {"seq":\d+,"module":{"\$case":"todo".*"content":"new"/),
    expect.stringContaining('"content":"newest"'),
  ]);
  expect(await pushes.text()).toMatch(/^event: push\ndata: {"seq":\d+,"header":.*"title":"Hello"/);
});
