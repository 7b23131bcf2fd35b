import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { logOut, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { installMacApplication } from '../../support/mac-applications.ts';
import { shoot } from '../../support/shots.ts';

/** What other AI tools know about the user comes into the memory. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const dialog = () => page.getByRole('dialog');
const inDialog = (name: string) => dialog().getByRole('button', { name, exact: true });
const step = (text: string) => dialog().getByRole('listitem').filter({ hasText: text });
const notice = (text: string) => page.locator('[data-zelu-toast]').filter({ hasText: text });
const importButton = () => page.getByRole('button', { name: 'Import', exact: true }).filter({ visible: true });
const hold = (stage?: string) => journey.service.control('hold-imports', { stage });

/** As somebody does who pastes what was copied. */
const readClipboard = (): Promise<string> =>
  dialog().evaluate(async (element) => {
    const field = element.appendChild(document.createElement('textarea'));
    field.focus();
    const pasted = new Promise((resolve) => field.addEventListener('input', resolve, { once: true }));
    await window.zelu?.clipboard.paste();
    await pasted;
    field.remove();
    return field.value;
  });

/** An agent that knows only how to fetch an address, and to run the command that it is told. */
class Agent {
  #instructions = '';

  async begin(prompt: string): Promise<void> {
    const address = /HTTP GET to (\S+)/.exec(prompt)?.[1] ?? '';
    this.#instructions = await (await fetch(address)).text();
  }

  /** Runs the command of the instructions, with something else in place of what it sends as an example. */
  async goOn(body: object): Promise<string> {
    const command = /^curl .*$/m.exec(this.#instructions)?.[0] ?? '';
    const own = command.replace(/-d '.*'$/, () => `-d '${JSON.stringify(body)}'`);
    const { stdout } = await promisify(execFile)('sh', ['-c', own.replace('curl', 'curl --silent')]);
    this.#instructions = stdout;
    return stdout;
  }
}

async function openMemory(env: NodeJS.ProcessEnv): Promise<void> {
  page = await (await journey.restart(env)).page();
  await page.getByRole('button', { name: 'Memory', exact: true }).click();
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await openMemory({ ZELU_DEV_PLATFORM: 'win32' });
});

it('leads an agent through the import, and ticks its steps', async () => {
  await importButton().click();
  await dialog().getByText('ChatGPT, Gemini, or another AI').waitFor();
  await shoot(page, 'import-sources');
  await inDialog('Import from Claude Code').click();
  await dialog().getByText('Please help me bring').waitFor();
  await shoot(page, 'import-agent');
  await inDialog('Copy').click();
  await inDialog('Copy again').waitFor();
  await shoot(page, 'import-waiting');

  const agent = new Agent();
  await agent.begin(await readClipboard());
  await expect.poll(() => step('hands the result back').getAttribute('data-state')).toBe('running');
  await agent.goOn({ items: [{ kind: 'memory', count: 2 }] });
  await shoot(page, 'import-reading');
  await hold('writing');
  const verdict = await agent.goOn({ content: '## Work\n- Leads a team of four\n- Works for Northwind', complete: true });
  expect(JSON.parse(verdict)).toMatchObject({ status: 'accepted' });
  await dialog().getByText('Adding entries to About you').waitFor();
  await inDialog('Cancel import').click();
  await notice('already started writing').waitFor();
  await hold();
  await dialog().getByText('Entries added to About you (2).').waitFor();
  await shoot(page, 'import-done');
  // The dialog has its own button for that.
  await notice('Entries added to About you (2).').waitFor();
  expect(await notice('Entries added').getByRole('button', { name: 'View' }).count()).toBe(0);
  await inDialog('Done').click();
  await inDialog('Import from Claude Code').waitFor();
});

it('adds what another AI has replied, and nothing else', async () => {
  await inDialog('Import from ChatGPT, Gemini, or another AI').click();
  const reply = dialog().getByRole('textbox');
  const prompt = await dialog().getByText('List everything that you remember').innerText();
  await shoot(page, 'import-paste');
  await reply.fill(prompt);
  await inDialog('Import').click();
  await dialog().getByRole('alert').getByText("Paste the AI's reply here.").waitFor();
  await shoot(page, 'import-paste-refused');
  await reply.fill('- Lives in Porto\n- Flies without luggage\n- Prefers tea to coffee\n- Works for Northwind');
  await inDialog('Import').click();
  await dialog().getByText('Importing').waitFor();
  await shoot(page, 'import-importing');
  await notice('Entries added to About you (3).').getByRole('button', { name: 'View' }).click();
  for (const fact of ['Lives in Porto', 'Flies without luggage', 'Prefers tea to coffee'])
    await page.getByText(fact, { exact: true }).waitFor();
  await page.locator('[data-new-fact]').filter({ hasText: 'luggage' }).waitFor();
  await dialog().waitFor({ state: 'hidden' });
  await shoot(page, 'import-viewed');
});

it('opens the application of an agent on a Mac', async () => {
  const folder = join(journey.home.directory, 'Applications');
  const opened = installMacApplication(folder, 'Codex.app', 'com.openai.codex');
  await openMemory({ ZELU_DEV_PLATFORM: 'darwin', ZELU_DEV_APPLICATIONS: folder });
  await importButton().click();
  await inDialog('Import from Codex').waitFor();
  // The other agent isn't there.
  await expect.poll(() => dialog().getByRole('listitem').count()).toBe(2);
  await inDialog('Import from Codex').click();
  await inDialog('Copy and open Codex').click();
  await inDialog('Copy again').waitFor();
  await expect.poll(() => existsSync(opened)).toBe(true);
});

it('ends with the session of the user', async () => {
  const address = /HTTP GET to (\S+)/.exec(await readClipboard())?.[1] ?? '';
  expect((await fetch(address)).status).toBe(200);
  await inDialog('Continue in background').click();
  await page.keyboard.press('Escape');
  await logOut(page);
  await expect
    .poll(() =>
      fetch(address).then(
        ({ status }) => status,
        () => 'gone',
      ),
    )
    .toBe('gone');
});
