/*
 * Runs the application through downloading, installing and refusing releases, and reads its
 * version afterwards to tell what became of them. The setup hook lays out a checkout, packages
 * 2.1.0 in it and stores a session; from then on `publish` signs the information of that one
 * package again under higher numbers. Tests reach the running instance through `application`,
 * which `start` replaces. Order matters: the first test lifts the checkout from 2.0.0 to 2.1.0,
 * the second expects to find it there, and the last puts the 2.0.0 build back.
 */
import { execFileSync } from 'node:child_process';
import { lstatSync, readdirSync, readFileSync, realpathSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ReleaseInformation } from '../../../common/release-feed.mjs';
import { storeSession, waitForUser } from '../../support/account.ts';
import { copyProject, projectRoot, TestApplication } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { leaveListeningPage, startButton } from '../../support/listening-page.ts';
import { Menus } from '../../support/menus.ts';
import { TestService } from '../../support/service.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';

/**
 * A user to whom newer versions come. They are made and installed in a checkout of their own: any other journey would get them, too.
 * The journeys build on each other, and share one package.
 */

const sound = prepareSound();
const journey = prepareJourneys({ isContinued: true });
/**
 * These three are set in the setup hook, so the helpers below read them when called and can't be
 * used while the module loads.
 */
let root: string;
let releases: string;
let env: NodeJS.ProcessEnv;

/** Runs a script of the checkout. */
const run = (...words: string[]) =>
  execFileSync(process.execPath, words, { cwd: root, env: { ...process.env, ...env }, stdio: ['ignore', 'ignore', 'inherit'] });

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

/**
 * With `--eval`, process.argv holds no script path, so the folder is its second entry, as the
 * script's destructuring expects. The script's relative imports resolve against the working
 * directory, which `run` sets to the checkout. The call blocks until the build is in place, and
 * throws if the script fails.
 */
const takeBuild = () => run('--input-type=module', '--eval', TAKE_BUILD, realpathSync(join(projectRoot, 'build')));

/**
 * Signs with the key script of the checkout itself. The information travels as JSON text in one
 * argument, and the signed result replaces whatever was published before.
 */
const SIGN = `
  import { writeFileSync } from 'node:fs';
  import { signRelease } from './scripts/release-key.mjs';
  const [, file, information] = process.argv;
  writeFileSync(file, JSON.stringify(signRelease(JSON.parse(information))));
`;
let information: ReleaseInformation;
const published = () => join(releases, 'latest.json');

/** Publishes the same package once more, as another release. */
const publish = (changes: Partial<ReleaseInformation>) => {
  // The time comes last, so it wins over one in `changes`. Whatever `changes` leaves out still
  // describes the 2.1.0 package: announced as 2.4.0, it installs an application that says 2.1.0.
  const changed = { ...information, ...changes, time: new Date().toISOString() };
  run('--input-type=module', '--eval', SIGN, published(), JSON.stringify(changed));
};

// The steps depend on each other: `run` needs `root` and `env`, the release script needs a build
// to pack, and `information` can be read only once that script has published. The service runs
// just long enough to store the session with which later starts find the user signed in.
beforeAll(async () => {
  const { home } = journey;
  const { directory, serviceData } = home;
  root = copyProject(join(directory, 'project'));
  releases = join(serviceData, 'releases', 'production');
  const folders = { XDG_DATA_HOME: join(directory, 'data'), XDG_CACHE_HOME: join(directory, 'cache') };
  env = { ...folders, ...sound.server.env, ZELU_SERVICE_DATA: serviceData };
  takeBuild();
  run('scripts/release.mjs', '2.1.0');
  // The published file is JSON with a field that is itself JSON text, hence the two parses.
  information = JSON.parse(JSON.parse(readFileSync(published(), 'utf8')).information);
  const service = await TestService.start(home);
  await storeSession(service, home);
  await service.stop();
});

let application: TestApplication;

/**
 * Stops the instance before it, if there is one, because both would use the same home and data
 * folders. It returns once the user is there, so callers can act on the page at once.
 */
async function start(extra: NodeJS.ProcessEnv = {}): Promise<Page> {
  await application?.stop();
  const { desktop, home } = journey;
  application = new TestApplication({ desktop, home, root, env: { ...env, ...extra } });
  // The callback reads `application` when it runs, not now, so it stops whichever instance is the
  // latest by then.
  journey.endsWith(() => application.stop());
  const page = await application.page();
  await waitForUser(page);
  return page;
}

/** Starts when there is nothing to find, and waits until Zelu has looked for itself. */
async function startWithoutReleases(): Promise<Page> {
  // `force` lets this pass when nothing is published. Waiting for the output below matters to
  // callers that publish next: the look at startup is over by then and can't pick up their
  // release.
  rmSync(published(), { force: true });
  const page = await start();
  await application.waitForOutput('no update available');
  return page;
}

const operation = (page: Page) => page.evaluate(async () => (await window.zelu?.release.getSnapshot())?.operation);
const versionOf = (page: Page) => page.evaluate(() => window.zelu?.app.version);

/**
 * The title finds the window and is also looked for as text inside it. Waiting until the window
 * has closed keeps a following call, such as the one for the failure after the download, from
 * meeting the old one.
 */
async function answer(page: Page, title: string, button: string): Promise<void> {
  const message = await shellWindow(page, title);
  await message.getByText(title).waitFor();
  await shoot(message, title);
  await message.getByRole('button', { name: button }).click();
  await expect.poll(() => message.isClosed()).toBe(true);
}

/** A feed far away: it offers what has been published here, and sends the second half of the package only when it may. */
async function startSlowFeed(mayEnd: Promise<void>): Promise<string> {
  const server = createServer(async ({ url = '' }, response) => {
    const contents = readFileSync(join(releases, url));
    // An odd length gives a fraction, which `subarray` cuts off in both calls, so no byte is lost
    // or sent twice: 5 bytes split at 2.5 go out as bytes 0 to 1 and 2 to 4.
    const half = contents.length / 2;
    response.write(contents.subarray(0, half));
    if (url.endsWith('.zip')) await mayEnd;
    response.end(contents.subarray(half));
  });
  // Port 0 has the system pick a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  journey.endsWith(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

it('shows a release on its way, and restarts into it, where the user is still signed in', async () => {
  // The promise hands over its resolver while it is being constructed, so `end` is the real one
  // before the application starts. Until it is called, the download stands at half, which rounding
  // may show as 49 or 50 percent.
  let end = () => {};
  const page = await start({ ZELU_UPDATE_FEED_URL: await startSlowFeed(new Promise((resolve) => (end = resolve))) });
  expect(await versionOf(page)).toBe('2.0.0');
  // What is published already comes unasked.
  const badge = page.locator('[data-shell-part=sidebar-footer] [data-kind]');
  await openLink(page, 'zelu://settings');
  await page.getByRole('button', { name: /^Downloading Update… (49|50)%$/ }).waitFor();
  await expect.poll(() => badge.innerText()).toMatch(/^\d+%/);
  await shoot(page, 'downloading');
  end();
  await page.getByRole('button', { name: 'Install Update' }).scrollIntoViewIfNeeded();
  await shoot(page, 'settings');
  await page.keyboard.press('Escape');
  await shootAll(page, 'badge');
  // The narrow window of the last picture hides it.
  await page.setViewportSize({ width: 1440, height: 900 });
  // Another program hopes to change later what is checked now.
  const updates = join(env.XDG_CACHE_HOME as string, 'zelu-updates');
  // The unpacked script is moved out and a link put in its place, so its content could still
  // change through the other path. The check after the restart uses `lstat`, which doesn't follow
  // links: it passes only if a regular file was installed.
  const unpacked = join(updates, readdirSync(updates)[0] as string, 'build', 'main.js');
  renameSync(unpacked, join(root, 'main.js'));
  symlinkSync(join(root, 'main.js'), unpacked);
  await badge.click();
  const next = await application.relaunchedPage();
  expect(lstatSync(join(root, 'build', 'main.js')).isFile()).toBe(true);
  await waitForUser(next);
  expect(await versionOf(next)).toBe('2.1.0');
  // A second, ordinary start shows that the new version is what the checkout now holds, not just
  // what the relaunch ran.
  expect(await versionOf(await start())).toBe('2.1.0');
});

it('refuses a package in which one byte has changed, and stays as it is', async () => {
  const page = await startWithoutReleases();
  const file = join(releases, 'package.zip');
  const contents = readFileSync(file);
  // `with` returns a copy, so `contents` stays as it was and can be written back for the later
  // tests. XOR with 1 changes the byte whatever its value, 80 to 81 or 81 to 80, and leaves the
  // length alone.
  writeFileSync(file, contents.with(5000, (contents[5000] as number) ^ 1));
  publish({ version: '2.2.0' });
  await (await Menus.of(page)).choose('Help', 'Check for Updates…');
  await answer(page, 'Update available', 'Download Update');
  await answer(page, "Couldn't check for updates", 'OK');
  writeFileSync(file, contents);
  expect(await versionOf(await startWithoutReleases())).toBe('2.1.0');
});

it('installs what every older version must take, but interrupts neither a meeting nor a sentence', async () => {
  const page = await startWithoutReleases();
  const phase = () => page.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
  const listen = async () => {
    await startButton(page).click();
    await expect.poll(phase).toBe('recording');
  };
  const stop = () => page.evaluate(() => window.zelu?.listening.stop());
  await listen();
  // The running 2.1.0 lies below the minimum of 2.3.0, which makes this release one that must be
  // taken.
  publish({ version: '2.3.0', minimumRequiredVersion: '2.3.0' });
  await page.evaluate(() => window.zelu?.updates.check());
  await expect.poll(() => operation(page)).toEqual({ phase: 'downloaded', version: '2.3.0' });
  await page.evaluate(() => window.zelu?.updates.install());
  const question = page.getByRole('alertdialog');
  await question.getByText('Stop listening and close?').waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Until it has left, it takes the Escape key.
  await question.waitFor({ state: 'detached' });
  expect(await phase()).toBe('recording');
  // The package calls itself 2.1.0, so it would come again and again.
  rmSync(published());

  await leaveListeningPage(page);
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Help & feedback' }).click();
  await page.getByRole('menuitem', { name: 'Send feedback' }).click();
  const feedback = page.getByRole('dialog').getByRole('textbox');
  // Ends the meeting, so that only the unsent text can hold the installation back. That nothing
  // happens can't be polled for, hence the fixed two seconds before the phase is read again.
  const goesOn = async () => {
    await stop();
    await expect.poll(phase).toBe('idle');
    await sleep(2000);
    expect(await operation(page)).toEqual({ phase: 'downloaded', version: '2.3.0' });
  };
  await feedback.fill('Half a sen');
  await goesOn();
  await feedback.fill('');
  await page.keyboard.press('Escape');

  await listen();
  await leaveListeningPage(page);
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.keyboard.type('Half a wo');
  await goesOn();
  // The new page knows nothing of the last minute.
  await page.reload();
  await waitForUser(page);
  // With no text waiting, the end of this short meeting is enough: the application relaunches
  // without a click.
  await listen();
  await stop();
  await waitForUser(await application.relaunchedPage());
});

it('comes up as the newer version when the user quits and starts it again at once', async () => {
  // The instance has to be gone before its build is replaced. Taking the build again brings the
  // checkout back to 2.0.0, so that there is something to update.
  await application.stop();
  takeBuild();
  publish({ version: '2.4.0' });
  const page = await start();
  expect(await versionOf(page)).toBe('2.0.0');
  await expect.poll(() => operation(page)).toEqual({ phase: 'downloaded', version: '2.4.0' });
  const earlier = application;
  earlier.launcher.kill('SIGTERM');
  const { desktop, home } = journey;
  // Built by hand because `start` would first wait for the earlier instance to stop. Here the new
  // one is created while the old may still be shutting down, and only then is the old one's end
  // awaited.
  application = new TestApplication({ desktop, home, root, env });
  journey.endsWith(() => application.stop());
  await earlier.ended();
  expect(await versionOf(await application.page())).toBe('2.1.0');
});
