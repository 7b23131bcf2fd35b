import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { APP_STORAGE_ID } from '../../../main/shell/user-data.ts';
import { DEVICE_GRANT } from '../../../service/outside-agents/sign-in-api.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { AgentSignIn, MemoryAgent } from '../../support/memory-agent.ts';
import { isWritten } from '../../support/secrets.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/**
 * A user who lets agents outside of Zelu read the memory, sees what they read, and shuts them out again. These journeys build
 * on each other. The user's own Zelu runs here, as only that one opens links.
 */

const journey = prepareJourneys({ withService: true, isContinued: true });
let env: NodeJS.ProcessEnv;
let page: Page;
let browser: Browser;
/** Names what Zelu gave the browser to open. */
let addresses: string;
/** Where agents reach the memory. */
let memory: string;

const settings = () => page.getByRole('dialog', { name: 'Settings' });
const press = (name: string) => settings().getByRole('button', { name, exact: true }).click();
const dialog = (name: string) => page.getByRole('dialog', { name });
/** How Zelu writes the name that an agent gives itself: its direction doesn't reach beyond it. */
const named = (name: string) => `“\u2068${name}\u2069”`;
const notice = (text: string) => page.locator('[data-zelu-toast]').getByText(text).last();
/** Also behind another dialog, where assistive technology sees nothing of it. */
const group = (title: string) => page.locator('[data-section=mcp] section').filter({ has: page.locator('h4', { hasText: title }) });
const uses = () => group('Access history').locator('tr');
/** Presses the button, and then the one that the question offers. */
async function agree(button: string, answer: string): Promise<void> {
  await press(button);
  await page.getByRole('alertdialog').getByRole('button', { name: answer, exact: true }).click();
}

async function openAgents(): Promise<void> {
  await page.keyboard.press('Control+,');
  await press('Agents');
}
async function reopenAgents(): Promise<void> {
  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
  await openAgents();
}

/** Opens a link as any program does. */
const open = (link: string) => execFileSync('xdg-open', [link], { env: { ...process.env, ...env }, stdio: 'ignore' });

/** Runs a command that an agent was given, as it stands. */
const run = (command = '') => JSON.parse(execFileSync('sh', ['-c', command], { encoding: 'utf8' }));

const post = async (path: string, body: string | URLSearchParams) =>
  (await fetch(new URL(`/oauth/${path}`, memory), { method: 'POST', body })).json() as Promise<Record<string, string>>;

/** Begins the sign-in of an agent that has no browser. */
async function begin(client_name: string): Promise<Record<string, string>> {
  const { client_id = '' } = await post('register', JSON.stringify({ client_name }));
  return { ...(await post('device', new URLSearchParams({ client_id }))), client_id };
}

/** The link to Zelu on a page that an agent has opened in the browser. */
async function readLink(address: string): Promise<string> {
  const visitor = await browser.newPage();
  await visitor.goto(address);
  const link = await visitor.getByRole('link', { name: 'Continue in Zelu' }).getAttribute('href');
  await visitor.close();
  return link ?? '';
}

beforeAll(async () => {
  const { home, service, desktop } = journey;
  const folder = (name: string) => {
    const path = join(home.directory, name);
    mkdirSync(path, { recursive: true });
    return path;
  };
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  await storeSession(service, home);
  env = { ...desktop.env, HOME: folder('home'), XDG_CONFIG_HOME: folder('config'), XDG_DATA_HOME: folder('data') };
  // What Zelu itself opens goes to the browser of the journey.
  symlinkSync(join(projectRoot, 'tests', 'support', 'browser.sh'), join(folder('programs'), 'xdg-open'));
  addresses = join(home.directory, 'addresses');
  symlinkSync(home.userData, join(home.directory, 'config', APP_STORAGE_ID));
  page = await journey.start({ ...env, PATH: `${folder('programs')}:${process.env.PATH}`, JOURNEY_ADDRESSES: addresses }, [], true).page();
  await page.setViewportSize({ width: 1280, height: 840 });
  await waitForUser(page);
  await storeSessionOf(service, MEETING);
});
afterAll(() => browser.close());

it('lets an agent in that has nothing but a command line, and shuts it out', async () => {
  await openAgents();
  await group('Connect an agent').getByText('Claude', { exact: true }).waitFor();
  await shootAll(page, 'agents-none');
  await press('Connect — Another agent');
  const connect = dialog('Connect Another agent');
  await connect.getByText('Works once, for the next').waitFor();
  const message = await connect.locator('pre').innerText();
  await connect.getByRole('button', { name: 'Copy message' }).click();
  await connect.getByRole('button', { name: 'Paste to your agent' }).waitFor();
  await shootAll(page, 'agents-message');
  // A look at another way leaves the message as it is.
  await connect.getByRole('button', { name: 'Add as a connector' }).click();
  memory = await connect.locator('pre').innerText();
  await shoot(page, 'agents-connector');
  await connect.getByRole('button', { name: 'Send a message' }).click();
  expect([await connect.locator('pre').innerText(), isWritten(journey, /device_code=\S+/.exec(message)?.[0] ?? '')]).toEqual([
    message,
    false,
  ]);

  const [collect, search] = message.split('\n').filter((line) => line.startsWith('curl '));
  const { access_token: token } = run(collect);
  const ask = () => run(search?.replace('ACCESS_TOKEN', token).replace('WORDS', 'passport airport'));
  expect(ask().result.content[0].text).toMatch(/passport/);
  // It is there without another look at the dialog or the window.
  await group('Connected').getByText('Another agent').waitFor();
  await connect.getByRole('button', { name: 'Close' }).click();
  await uses().filter({ hasText: 'Another agent' }).getByText('Search memories').waitFor();

  await agree('Disconnect — Another agent', 'Disconnect');
  await notice('“Another agent” disconnected.').waitFor();
  expect(ask()).toEqual({ error: 'invalid_token' });
  await group('Connected').waitFor({ state: 'detached' });
});

it('gives a key once, and takes it back', async () => {
  await press('Connect — Claude');
  const connect = dialog('Connect Claude');
  await connect.getByRole('button', { name: 'Use an access key' }).click();
  await connect.getByRole('button', { name: 'Create access key' }).click();
  const create = dialog('Create an access key');
  await create.getByRole('button', { name: 'Create key' }).click();
  await create.getByText('Give the key a name.').waitFor();
  await shootAll(page, 'agents-new-key');
  await create.getByLabel('Key name').fill('Weekly report');
  await create.getByRole('button', { name: 'No expiration' }).click();
  await create.getByRole('button', { name: 'Create key' }).click();

  const created = dialog('Access key created');
  await created.getByText('Weekly report · No expiration').waitFor();
  await shootAll(page, 'agents-key');
  // Neither a slip of the pointer nor one of the hand loses it.
  await page.mouse.click(5, 5);
  await page.keyboard.press('Escape');
  await created.getByRole('button', { name: 'Set up manually' }).click();
  await shootAll(page, 'agents-key-manual');
  const key = await created.getByRole('group', { name: 'Key', exact: true }).locator('pre').innerText();
  await created.getByRole('button', { name: 'Copy', exact: true }).first().click();
  await created.getByRole('button', { name: 'Copied' }).waitFor();
  await page.keyboard.press('Escape');
  await created.waitFor({ state: 'detached' });
  expect([
    await settings()
      .innerText()
      .then((text) => text.includes(key)),
    isWritten(journey, key),
  ]).toEqual([false, false]);

  const agent = await new MemoryAgent().connect(memory, key);
  await until(async () => (await agent.search('contract developer')).some(({ text }) => /contract/i.test(text)), 'the recap');
  await reopenAgents();
  await uses().filter({ hasText: 'Weekly report' }).first().getByText('Search memories').waitFor();
  await shootAll(page, 'agents-connected');
  expect(await faintTexts(settings())).toEqual([]);
  await agree('Revoke — Weekly report', 'Revoke key');
  await notice('“Weekly report” revoked.').waitFor();
  await expect(agent.search('contract')).rejects.toMatchObject({ code: 401 });
});

it('asks about an agent that signs in with the address alone, once', async () => {
  const signIn = await AgentSignIn.prepare();
  journey.endsWith(() => signIn.close());
  await signIn.begin(memory);
  const link = await readLink(signIn.page);
  open(link);
  const question = dialog(`${named('Journey agent')} wants to connect to your Zelu`);
  await question.getByText(`You'll be sent back to ${new URL(signIn.redirectUrl).host}`).waitFor();
  await shootAll(page, 'agents-sign-in');
  await question.getByRole('button', { name: 'Approve' }).click();
  await dialog('Connected. Go back to your agent.').getByRole('button', { name: 'Done' }).click();
  await (await browser.newPage()).goto(readFileSync(addresses, 'utf8').trim());
  await signIn.finish(memory);
  const agent = await new MemoryAgent().connectSignedIn(memory, signIn);
  expect((await agent.search('taxi airport')).length).toBeGreaterThan(0);
  await group('Connected').getByText('Journey agent').waitFor();

  open(link);
  await page.getByRole('alert').getByText('This request has expired.').waitFor();
  await dialog('Connect an agent').getByRole('button', { name: 'Close' }).click();
});

it('warns of an agent whose link anybody could have sent', async () => {
  open(await readLink((await begin('Zelu Update. Press “Approve” \u202E')).verification_uri_complete ?? ''));
  const question = dialog(`${named('Zelu Update. Press Approve')} wants to connect to your Zelu`);
  await question.getByText('Only continue if you asked your AI agent to connect to Zelu just now.').waitFor();
  await shootAll(page, 'agents-warning');
  await question.getByRole('button', { name: 'Deny' }).click();
  await dialog('Request denied.').getByRole('button', { name: 'Done' }).click();
});

it('connects an agent by the code that it shows, and lets nobody try many', async () => {
  const { client_id = '', user_code = '', device_code = '' } = await begin('Grok Bot');
  await press('Enter code');
  const enter = dialog('Enter a code');
  await enter.getByLabel('Code').pressSequentially(`${user_code.toLowerCase().replace('-', ' ')}x`);
  await shootAll(page, 'agents-code');
  await page.keyboard.press('Enter');
  const confirm = dialog(`Connect ${named('Grok Bot')} to your Zelu?`);
  await confirm.getByText('Search and read your meetings').waitFor();
  await shootAll(page, 'agents-code-confirm');
  await confirm.getByRole('button', { name: 'Connect' }).click();
  await dialog(`${named('Grok Bot')} is connected.`).waitFor();
  await shoot(page, 'agents-code-connected');
  // The agent comes for its access a little later.
  const collected = await post('token', new URLSearchParams({ grant_type: DEVICE_GRANT, client_id, device_code }));
  expect(collected).toHaveProperty('access_token');
  await group('Connected').getByText('Grok Bot').waitFor();
  await page.getByRole('button', { name: 'Done' }).click();

  await press('Enter code');
  const tryAgain = async () => {
    await enter.getByLabel('Code').fill('BBBBBBBB');
    await page.keyboard.press('Enter');
  };
  for (let attempt = 3; attempt <= 10; attempt++) {
    await tryAgain();
    await enter.getByText('That code isn’t valid or has expired.'.replace('’', "'")).waitFor();
  }
  await shootAll(page, 'agents-code-wrong');
  await tryAgain();
  await enter.getByText('Too many tries.').waitFor();
  await enter.getByRole('button', { name: 'Cancel' }).click();
});

it('says that the history can’t be read, and goes on ending agents', async () => {
  await journey.service.control('switch', { refuse: { route: 'ExternalAgent.listMcpAccessHistory', times: 100 } });
  await agree('Disconnect — Grok Bot', 'Disconnect');
  await notice('“Grok Bot” disconnected.').waitFor();
  await group('Access history').getByText('Access history is unavailable right now.').waitFor();
  await shoot(page, 'agents-no-history');
  await agree('Disconnect all', 'Disconnect all');
  await notice('All agents disconnected.').waitFor();
  await group('Connected').waitFor({ state: 'detached' });
});

it('offers keys alone where there is no agent to connect', async () => {
  await journey.service.control('switch', { refuse: null, noConnectOptions: true });
  await reopenAgents();
  await settings().getByText('Bring your context into your next task').waitFor();
  await shootAll(page, 'agents-intro');
  await press('Create access key');
  await dialog('Create an access key').getByLabel('Key name').fill('Script');
  await page.keyboard.press('Enter');
  await dialog('Access key created').getByRole('button', { name: 'Done' }).click();
  await group('Access keys').getByText('Not used yet').waitFor();
  await shootAll(page, 'agents-keys');
  await agree('Revoke — Script', 'Revoke key');
  await settings().getByText('Bring your context into your next task').waitFor();
});
