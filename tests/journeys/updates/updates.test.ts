import { execFileSync } from 'node:child_process';
import { realpathSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { copyProject, projectRoot, TestApplication } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shellWindow } from '../../support/shell-window.ts';

/** A checkout of its own, in which releases are made and installed: any other journey would get them too. */

const journey = prepareJourneys({ isContinued: true });
let root: string;
let env: NodeJS.ProcessEnv;

/** Has the checkout take over what the tests have built, as if it had built that itself. */
const TAKE_BUILD = `
  import { cpSync, readdirSync, writeFileSync } from 'node:fs';
  import { sourceStamp } from './scripts/build.mjs';
  import { addBuild } from './scripts/builds.mjs';
  import { publicKey } from './scripts/release-key.mjs';
  const [, from] = process.argv;
  await addBuild((to) => {
    const parts = readdirSync(from).filter((name) => !/^(test-pages|used-by)-/.test(name));
    for (const name of parts) cpSync(from + '/' + name, to + '/' + name, { recursive: true });
    writeFileSync(to + '/stamp', sourceStamp());
    writeFileSync(to + '/release-key.pem', publicKey());
  });
`;

beforeAll(() => {
  const { directory, serviceData } = journey.home;
  root = copyProject(join(directory, 'project'));
  env = { XDG_DATA_HOME: join(directory, 'data'), XDG_CACHE_HOME: join(directory, 'cache'), ZELU_SERVICE_DATA: serviceData };
  run('--input-type=module', '--eval', TAKE_BUILD, realpathSync(join(projectRoot, 'build')));
});

/** Runs a script of the checkout. */
const run = (...words: string[]) =>
  execFileSync(process.execPath, words, { cwd: root, env: { ...process.env, ...env }, stdio: ['ignore', 'ignore', 'inherit'] });

function start(): TestApplication {
  const { desktop, home } = journey;
  const application = new TestApplication({ desktop, home, root, env });
  journey.endsWith(() => application.stop());
  return application;
}

const versionOf = (page: Page) => page.evaluate(() => window.zelu?.app.version);

/** Answers what a message of the desktop says, and presses one of its buttons. */
async function answer(page: Page, title: string, button: string): Promise<void> {
  const message = await shellWindow(page, title);
  await message.getByText(title).waitFor();
  await message.getByRole('button', { name: button }).click();
}

it('installs a release with two clicks, and keeps it', async () => {
  const application = start();
  const page = await application.page();
  expect(await versionOf(page)).toBe('2.0.0');
  await application.waitForOutput('main services ready');
  run('scripts/release.mjs', '2.1.0');
  await page.evaluate(() => window.zelu?.updates.check());
  await answer(page, 'Update available', 'Download Update');
  await answer(page, 'Update ready', 'Restart');
  expect(await versionOf(await application.relaunchedPage())).toBe('2.1.0');
  await application.stop();

  const next = start();
  expect(await versionOf(await next.page())).toBe('2.1.0');
});
