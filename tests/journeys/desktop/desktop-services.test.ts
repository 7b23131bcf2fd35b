import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import type { DesktopShell } from '../../../platform/desktop/shell.ts';
import { projectRoot } from '../../support/application.ts';
import type { TestBus } from '../../support/bus.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openShell } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ isContinued: true });
let shell: DesktopShell;
let bus: TestBus;

beforeAll(async () => {
  shell = await openShell(journey);
  bus = journey.desktop.bus;
});

it('shows a tray icon whose menu works, also after the panel was started anew', async () => {
  const clicks: string[] = [];
  const item = (label: string) => ({ label, click: () => clicks.push(label) });
  const tray = shell.createTray(join(projectRoot, 'resources', 'icons', 'icon.png'));
  tray.setToolTip('Zelu');
  tray.setMenu([item('Open'), null, item('Quit_now')]);
  expect([await bus.trayToolTip(), await bus.trayMenu()]).toEqual(['Zelu', ['Open', '', 'Quit__now']]);

  await bus.setPanel(false);
  await until(() => !shell.hasTray, 'the end of the panel');
  await bus.setPanel(true);
  tray.setMenu([item('Öffnen')]);
  await bus.clickTray('Öffnen');
  expect([clicks, shell.hasTray]).toEqual([['Öffnen'], true]);
  tray.dispose();
});

it('tells when the computer falls asleep and wakes up', async () => {
  const heard: string[] = [];
  const stops = [shell.onSuspend(() => heard.push('suspend')), shell.onResume(() => heard.push('resume'))];
  bus.suspend();
  bus.resume();
  await until(() => heard.length === 2, 'both notices');
  expect(heard).toEqual(['suspend', 'resume']);
  for (const stop of stops) stop();
});

it('knows whether the computer runs on its battery, and whether it is locked', async () => {
  await until(() => shell.condition.isOnBattery !== undefined, 'the condition');
  expect(shell.condition.isOnBattery).toBe(false);
  bus.unplug();
  await until(() => shell.condition.isOnBattery, 'the battery');
  await bus.lock();
  await until(() => shell.condition.isLocked, 'the lock');
});

it('keeps the display awake until it is told otherwise', async () => {
  const stops = [shell.preventDisplaySleep(), shell.preventDisplaySleep()];
  await until(() => bus.sleepBlockers === 2, 'both blockers');
  for (const stop of stops) stop();
  await until(() => bus.sleepBlockers === 0, 'no blocker');
});

it('shows a notification as the text that it is, and tells of a click on it', async () => {
  const clicks: string[] = [];
  await shell.notify({ title: 'Other', body: '', onClick: () => clicks.push('Other') });
  await shell.notify({ title: 'Recap', body: 'Q&A <b>', onClick: () => clicks.push('Recap') });
  await bus.clickNotification('Recap');
  await until(() => clicks.length > 0, 'the click');
  expect([clicks, bus.notifications.at(-1)?.body]).toEqual([['Recap'], 'Q&amp;A &lt;b&gt;']);
});

it('shows the makers’ web site in a browser that leaves nothing behind when its page closes itself', async () => {
  const profiles = () => readdirSync(tmpdir()).filter((name) => name.startsWith('zelu-browser-'));
  const before = profiles();
  const hosts: (string | undefined)[] = [];
  const site = createServer(({ headers: { host } }, response) => {
    hosts.push(host);
    response.writeHead(200, { 'Content-Type': 'text/html' }).end('<title>Site</title><script>setTimeout(() => close(), 500)</script>');
  }).listen(0, '127.0.0.1');
  await once(site, 'listening');
  const { port } = site.address() as AddressInfo;
  shell.apiServer = `http://127.0.0.1:${port}/`;
  await shell.openExternal('https://www.zelu.localhost/terms');
  await until(() => hosts.includes(`www.zelu.localhost:${port}`), 'the request');
  await until(() => profiles().length === before.length, 'the end of the profile');
  site.close();
});
