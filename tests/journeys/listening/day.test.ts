import { execFileSync, spawn } from 'node:child_process';
import { appendFileSync, closeSync, copyFileSync, existsSync, mkdirSync, openSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { attachToWindows, loadedPages } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { MEETING } from '../../support/meeting.ts';
import { clickAt } from '../../support/mouse.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { onScreen, pillShows, prefer } from '../../support/pill.ts';
import { prepareSound } from '../../support/sound.ts';
import { silence, speak, withoutSilence } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

const OUT = process.env.DAY_OUT ?? '/tmp/b1-day2';
const DISK = `${OUT}-disk`;
const ONLY = process.env.DAY_ONLY?.split(',').map(Number);
const CHUNKS = Number(process.env.DAY_CHUNKS ?? 3);
mkdirSync(OUT, { recursive: true });
mkdirSync(DISK, { recursive: true });
execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=900m', 'tmpfs', DISK]);
process.env.TMPDIR = DISK;

const journey = prepareJourneys({ withService: true });
const sound = prepareSound();
const note = (kind: string, data: object) =>
  appendFileSync(join(OUT, 'log.jsonl'), `${JSON.stringify({ t: Date.now(), kind, ...data })}\n`);

const VOICES = { microphone: 'rms', systemAudio: 'slt' } as const;
type Side = keyof typeof VOICES;
let seed = 7;
const random = () => (seed = (seed * 48271) % 2147483647) / 2147483647;
const texts = MEETING;
const voices = new Map<string, Uint8Array>();
const voiceOf = (side: Side, text: string) => voices.get(side + text) as Uint8Array;

const ECHO = Number(process.env.DAY_ECHO ?? 0.2);
const quieter = (pcm: Uint8Array) => {
  const samples = new Int16Array(pcm.slice().buffer);
  // It comes a little late, and through the room.
  const echo = new Int16Array(samples.length);
  for (let i = 480; i < samples.length; i++) echo[i] = Math.round(ECHO * (samples[i - 480] as number));
  return new Uint8Array(echo.buffer);
};
const processes = () => journey.application.processes();
let order: string[] = [];
let side: Side = 'microphone';
async function talk(session: number, seconds = 24): Promise<void> {
  const sides = { microphone: [silence(300)], systemAudio: [silence(300)] };
  const said: { side: Side; text: string; from: number; to: number }[] = [];
  let at = 300;
  while (at < seconds * 1000) {
    if (order.length === 0) order = [...texts].sort(() => random() - 0.5);
    const text = order.pop() as string;
    if (random() < 0.75) side = side === 'microphone' ? 'systemAudio' : 'microphone';
    const pcm = voiceOf(side, text);
    const other = side === 'microphone' ? 'systemAudio' : 'microphone';
    sides[side].push(pcm, silence(200));
    sides[other].push(other === 'microphone' && ECHO > 0 ? quieter(pcm) : new Uint8Array(pcm.length), silence(200));
    said.push({ side, text, from: at, to: at + pcm.length / 32 });
    at += pcm.length / 32 + 200;
  }
  const started = Date.now();
  await sound.server.playAll({ microphone: Buffer.concat(sides.microphone), systemAudio: Buffer.concat(sides.systemAudio) });
  const begin = Date.now() - at;
  note('chunk', { session, started, begin, length: at });
  for (const { from, to, ...rest } of said) note('said', { session, ...rest, from: begin + from, to: begin + to });
}

let browser: Browser | undefined;
let main: Page;
async function attach(): Promise<void> {
  await browser?.close().catch(() => {});
  browser = undefined;
  main = await until(
    async () => {
      const fresh = await attachToWindows(journey.home.userData);
      const page = loadedPages(fresh).find((page) => !page.url().includes('floating=1'));
      if (page && (await Promise.race([page.evaluate(() => window.zelu !== undefined), sleep(2000)]))) {
        browser = fresh;
        return page;
      }
      await fresh.close();
    },
    'the page',
    60_000,
  );
}
const pill = () => until(() => browser && loadedPages(browser).find((page) => page.url().includes('floating=1')), 'the pill');

const control = () => main.locator('[data-shell-part=sidebar-listening-control]');
const phase = () => main.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
const recording = () => until(async () => (await phase()) === 'recording', 'the recording', 60_000);

let isOver = false;
async function watch(): Promise<void> {
  let last = '';
  while (!isOver) {
    const text = await Promise.race([
      Promise.resolve()
        .then(() => main.evaluate(() => document.querySelector('[data-shell-part=sidebar-listening-control]')?.textContent ?? 'no control'))
        .catch(() => 'no page'),
      sleep(1000, 'no answer'),
    ]);
    if (text !== last) note('shows', { text });
    last = text;
    await sleep(150);
  }
}

async function fromWindow(): Promise<void> {
  await main.getByRole('button', { name: 'Start listening' }).first().click();
  await recording();
}
let other: OtherProgram;
async function fromPill(): Promise<void> {
  await other.activate();
  const page = await pill();
  await pillShows(page);
  clickAt(journey.desktop, await onScreen(page.getByRole('button', { name: 'Start listening' })));
  await recording();
}
let zoom: ReturnType<typeof spawn> | undefined;
async function byItself(): Promise<void> {
  zoom = spawn('parec', ['--client-name=Zoom', '--device=microphone'], { stdio: 'ignore' });
  await recording();
}
async function stop(): Promise<void> {
  zoom?.kill();
  zoom = undefined;
  note('stop', {});
  await main.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await phase()) === 'idle', 'the end', 30_000);
  note('stopped', { chats: await main.evaluate(async () => (await window.zelu?.listening.getState())?.session ?? null) });
  await sleep(2000);
}

function unplug(): void {
  const [module = ''] = /^\d+(?=\tmodule-remap-source\t)/m.exec(sound.server.control('list', 'short', 'modules')) ?? [];
  sound.server.control('unload-module', module);
}
function plugIn(): void {
  sound.server.control('load-module', 'module-remap-source', 'source_name=microphone', 'master=room.monitor');
  sound.server.control('set-default-source', 'microphone');
}
async function unplugFor(ms: number): Promise<void> {
  await sleep(7000);
  note('event', { name: 'unplug' });
  unplug();
  await sleep(ms);
  plugIn();
  note('event', { name: 'plug in' });
}

const later = async (ms: number, name: string, act: () => unknown) => {
  await sleep(ms);
  note('event', { name });
  await act();
};
async function startAgain(): Promise<void> {
  journey.start();
  await attach();
  note('event', { name: 'started' });
  await sleep(6000);
  note('phase', { phase: await phase() });
  if ((await phase()) !== 'recording')
    await control()
      .getByRole('button', { name: /Resume listening|Start listening/ })
      .click();
  await recording();
  note('event', { name: 'listens again' });
}
async function killAll(): Promise<void> {
  await browser?.close().catch(() => {});
  for (const { pid } of processes()) {
    try {
      process.kill(pid, 'SIGKILL');
    } catch {}
  }
  await until(() => processes().length === 0, 'the end of all');
}
const DAY: [string, () => Promise<void>, (session: number) => Promise<void>, boolean?][] = [
  [
    'window, service dies before the stop',
    fromWindow,
    async (n) => {
      await Promise.all([talk(n), later(10_000, 'service dies', () => journey.service.kill())]);
      await stop();
      await sleep(2000);
      await journey.restartService();
      note('event', { name: 'service is back' });
      await sleep(3000);
    },
    true,
  ],
  [
    'itself, page hangs',
    byItself,
    async (n) => {
      const hanging = async () => {
        await sleep(5000);
        note('event', { name: 'hang' });
        const session = await main.context().newCDPSession(main);
        void session.send('Runtime.evaluate', { expression: 'for (;;);' }).catch(() => {});
        await sleep(36_000);
        await attach();
        note('event', { name: 'new page' });
      };
      await Promise.all([talk(n, 45), hanging()]);
    },
  ],
  [
    'pill, real sleep',
    fromPill,
    async (n) => {
      await talk(n, 10);
      note('event', { name: 'sleep' });
      journey.desktop.bus.suspend();
      await sleep(500);
      const all = [...processes().map(({ pid }) => pid), journey.service.pid as number];
      for (const pid of all) process.kill(pid, 'SIGSTOP');
      await sleep(12_000);
      for (const pid of all) process.kill(pid, 'SIGCONT');
      journey.desktop.bus.resume();
      note('event', { name: 'wake' });
      await sleep(1000);
      await talk(n, 10);
    },
  ],
  [
    'window, muted, sound server crashes',
    fromWindow,
    async (n) => {
      const muting = async () => {
        await later(6000, 'mute', () => main.getByRole('button', { name: 'Mute microphone' }).first().click());
        await later(6000, 'unmute', () => main.getByRole('button', { name: 'Unmute microphone' }).first().click());
      };
      await Promise.all([talk(n), muting()]);
      await later(0, 'sound server crashes', () => sound.server.restart());
      await sleep(2500);
      await talk(n);
    },
  ],
  [
    'itself, killed and started',
    byItself,
    async (n) => {
      const killing = async () => {
        await later(8000, 'kill', killAll);
        await startAgain();
      };
      await Promise.all([talk(n, 35), killing()]);
    },
  ],
  [
    'pill, power cut',
    fromPill,
    async (n) => {
      const killing = async () => {
        await later(8000, 'power cut', async () => {
          await journey.service.kill();
          await killAll();
        });
        await journey.restartService();
        await startAgain();
      };
      await Promise.all([talk(n, 35), killing()]);
    },
  ],
];

it('a day', { timeout: 3_000_000 }, async () => {
  try {
    for (const side of ['microphone', 'systemAudio'] as const)
      for (const text of texts) voices.set(side + text, withoutSilence(speak(text, VOICES[side])));
    prefer(journey.home, { floatingWindowEnabled: true, meetingAutoStartEnabled: true });
    await storeSession(journey.service, journey.home);
    const page = await journey.start().page();
    await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
    await journey.application.waitForOutput('[zelu:meeting-detection] active');
    await attach();
    other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
    const watching = watch();
    for (const [index, [name, start, event, isLast]] of DAY.entries()) {
      const n = index + 1;
      if (ONLY && !ONLY.includes(n)) continue;
      note('session', { n, name });
      await start();
      await sleep(1500);
      if (isLast) {
        await talk(n);
        await event(n);
        continue;
      }
      const at = Math.floor(CHUNKS / 2);
      for (let chunk = 0; chunk < CHUNKS; chunk++) {
        if (chunk === at) await event(n);
        else await talk(n);
      }
      await stop();
    }
    note('event', { name: 'day over' });
    // Until nothing more is recognised.
    const all = async () =>
      JSON.stringify(await Promise.all(DAY.map((_, i) => journey.service.control('transcript', { account: 1, listening: i + 1 }))));
    let [last, since] = ['', Date.now()];
    const end = Date.now() + 240_000;
    while (Date.now() < end && Date.now() - since < 25_000) {
      const now = await all().catch(() => last);
      if (now !== last) [last, since] = [now, Date.now()];
      await sleep(1000);
    }
    await main.screenshot({ path: join(OUT, 'end.png') });
    isOver = true;
    await watching;
  } finally {
    isOver = true;
    zoom?.kill();
    for (const [i, output] of journey.outputs.entries()) writeFileSync(join(OUT, `application-${i}.log`), output);
    writeFileSync(join(OUT, 'notifications.json'), JSON.stringify(journey.desktop.bus.notifications, null, 1));
    await browser?.close().catch(() => {});
    await journey.application?.stop().catch(() => {});
    await journey.service.stop().catch(() => {});
    for (const name of ['service.db', 'service.db-wal'])
      if (existsSync(join(journey.home.serviceData, name))) copyFileSync(join(journey.home.serviceData, name), join(OUT, name));
    const logs = join(journey.home.userData, 'diagnostics');
    if (existsSync(logs)) execFileSync('cp', ['-r', logs, OUT]);
  }
  expect(1).toBe(1);
});
