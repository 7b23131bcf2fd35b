import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { answerInBrowser, startSignedInClient, storeSession } from '../../support/account.ts';
import { ADA_AND_BEN, mailbox, workspaceExport } from '../../support/archives.ts';
import { ask } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** A user who lets Zelu read their mails and the messages of their team, and asks about them. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;

const QUESTION = 'What did the caterer write about the price?';
const MAILS = mailbox([
  { from: 'Marta Silva <marta@caterer.example>', subject: 'Saturday', text: 'Hello Ada,\r\n\r\nthe price is 30 euros for each guest.' },
  { from: 'Ben <ben@example.com>', subject: 'Bikes', text: 'The price of the bike is 400 euros.' },
]);

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
  await page.getByRole('button', { name: 'New chat' }).click();
});

const { answer } = within(() => page);

async function connect(name: string, choose: (browser: Page) => Promise<unknown>): Promise<void> {
  const { url } = await client.connector.startConnectorOAuth({ name });
  await answerInBrowser(journey.service, url, 'Allow', async (browser) => {
    await choose(browser);
  });
}

const statusOf = async (name: string) => (await client.connector.getConnector({ name })).connector?.status;

it('offers to connect the mail when somebody asks what was written', async () => {
  expect(await ask(page, QUESTION)).toContain('I can’t look into Gmail yet. Connect it, then ask me again.');
  await answer().getByText('Connect Gmail, and Zelu answers with your mails.').waitFor();
  await shoot(page, 'mail-offer');
});

it('reads the mailbox that the user chooses, and no other file', async () => {
  await connect('gmail', async (browser) => {
    const field = browser.getByLabel('Mailbox file');
    await shoot(browser, 'mail-consent');
    await field.setInputFiles({ name: 'diary.mbox', mimeType: '', buffer: Buffer.from('Dear diary') });
    await browser.getByRole('button', { name: 'Allow' }).click();
    await browser.getByText('This is no mailbox file.').waitFor();
    await shoot(browser, 'mail-refused');
    expect(await statusOf('gmail')).toBe(2);
    await field.setInputFiles({ name: 'All mail.mbox', mimeType: '', buffer: Buffer.from(MAILS) });
  });
  expect(await statusOf('gmail')).toBe(1);
  await answer().getByText('Connected', { exact: true }).waitFor();
  const text = await ask(page, QUESTION);
  expect(text).toContain('the price is 30 euros for each guest.');
  expect(text).toMatch(/Marta Silva, Gmail, “Saturday”, /);
  expect(text).not.toMatch(/bike|Connect it/);
  await shoot(page, 'mail-answer');
  expect(await ask(page, 'Do I have any mails?')).toMatch(/Here’s what I found:.*, Gmail, /s);
});

it('reads the export of a workspace', async () => {
  const messages = [{ type: 'message', user: 'U2', ts: '1777888800.1', text: 'We launch on *Thursday*, <@U1>.' }];
  const content = await workspaceExport({ 'users.json': ADA_AND_BEN, 'launch/2026-05-04.json': messages });
  await connect('slack', (browser) =>
    browser.getByLabel('Export of your workspace').setInputFiles({ name: 'export.zip', mimeType: 'application/zip', buffer: content }),
  );
  expect(await ask(page, 'When did Ben write that we launch?')).toMatch(/Thursday.*Ben Ito, Slack, “#launch”, /s);
});

it('knows nothing of it after it was disconnected, also after a restart', async () => {
  await client.connector.disconnectConnector({ name: 'gmail' });
  expect(await ask(page, QUESTION)).not.toContain('30 euros');
  await journey.service.stop();
  await journey.restartService();
  await expect.poll(() => statusOf('slack').catch(() => undefined)).toBe(1);
  const text = await ask(page, 'When do we launch?');
  expect(text).toContain('Thursday');
  expect(text).not.toContain('30 euros');
});
