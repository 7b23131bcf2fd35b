import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { askForCode, logOut, storeSession, waitForUser } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { MAC, TestAgents } from '../../support/local-agent.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** The agent that names who speaks in a call, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
const SOON = { timeout: 60_000 };
let page: Page;
let agents: TestAgents;

beforeAll(async () => {
  agents = new TestAgents(journey.home);
  await storeSession(journey.service, journey.home);
  page = await journey.start(MAC).page();
  await page.setViewportSize({ width: 1440, height: 900 });
});

/** Somebody at the other end of the line says this, while the meeting's window names them. */
const say = async (speaker: string, words: string) => {
  agents.meet(speaker);
  await sound.server.say('systemAudio', words);
};

const transcript = () => listeningOverlay(page).getByRole('region', { name: 'Transcript' });
const count = (name: string) => transcript().getByText(name, { exact: true }).count();
const allowNames = (isAllowed: boolean) =>
  page.evaluate(
    (meetingSpeakerIdentificationEnabled) => window.zelu?.preferences.update({ meetingSpeakerIdentificationEnabled }),
    isAllowed,
  );

it('names the speakers of a call, whom the user can call by other names', async () => {
  await journey.application.waitForOutput('[distributed-agent] Started');
  agents.meet(null);
  // A Mac asks for the microphone.
  page.once('dialog', (dialog) => dialog.accept());
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
  await listeningOverlay(page).getByRole('button', { name: 'Transcript' }).click();
  await say('Anna', 'The meeting is on Friday');
  await expect.poll(() => count('Anna'), SOON).toBeGreaterThan(0);
  await say('Ben', 'We will send the report on Tuesday');
  await expect.poll(() => count('Ben'), SOON).toBeGreaterThan(0);
  await shoot(page, 'transcript-of-a-meeting');

  await transcript().getByText('Anna', { exact: true }).first().click();
  const panel = page.getByRole('dialog', { name: 'Assign people' });
  await panel.getByText('Anna', { exact: true }).waitFor();
  await panel.getByRole('textbox').fill('Anna Weber');
  await panel.getByRole('option', { name: "Add new people 'Anna Weber'", exact: true }).click();
  await expect.poll(() => count('Anna Weber'), SOON).toBeGreaterThan(0);
  expect([await count('Anna'), (await count('Ben')) > 0]).toEqual([0, true]);
});

it('gives no names while the user wants none', async () => {
  await allowNames(false);
  await say('Ben', 'Please call me on Monday morning');
  await expect.poll(() => count('Speaker 2'), SOON).toBe(1);
  await allowNames(true);
  const before = await count('Anna Weber');
  await say('Anna', 'They have painted the whole garden');
  await expect.poll(() => count('Anna Weber'), SOON).toBeGreaterThan(before);
  expect(await count('Speaker 2')).toBe(1);
});

it('goes on listening when the agent dies, and starts it again', async () => {
  const { pid } = await agents.one('1.0.0');
  process.kill(pid, 'SIGKILL');
  await until(() => agents.running.some((agent) => agent.pid !== pid), 'another agent');
  expect(await transcript().isVisible()).toBe(true);
  await listeningOverlay(page).getByRole('button', { name: 'Stop' }).click();
  await listeningOverlay(page).waitFor({ state: 'detached' });
});

it('fetches a newer agent, which runs the next time, and lets each user have a home of their own', async () => {
  const signInAgain = async (email: string, name: string) => {
    await logOut(page);
    await until(() => agents.running.length === 0, 'the end of the agent');
    const code = await askForCode(page, journey.service, email);
    await page.keyboard.type(code);
    await waitForUser(page, name);
  };
  await journey.service.control('switch', { codeIntervalSeconds: 0 });
  await journey.service.control('agent-release', { version: '1.0.1' });
  await signInAgain('ada@example.com', 'ada');
  await agents.one('1.0.0');
  await until(() => agents.installed.includes('1.0.1'), 'the newer agent');
  await signInAgain('ben@example.com', 'ben');
  await agents.one('1.0.1');
  expect([agents.installed, agents.homes.map((path) => basename(path))]).toEqual([['1.0.1'], ['1', '2']]);
});

it('leaves no agent behind when it is killed, nor a file when an agent was exchanged on its way', async () => {
  await journey.service.control('agent-release', { version: '1.0.2', hasWrongDigest: true });
  process.kill(journey.application.processOf('main.js'), 'SIGKILL');
  await until(() => agents.running.length === 0, 'the end of the agent');
  await journey.restart(MAC);
  await journey.application.waitForOutput('Bundle update failed');
  await agents.one('1.0.1');
  expect([agents.installed, readdirSync(join(agents.directory, 'downloads'))]).toEqual([['1.0.1'], []]);
});
