import { setTimeout as sleep } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';
import { LifecycleReports } from '../main/listening/lifecycle-reports.ts';
import { parseMeterJson } from '../main/listening/meter.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { until } from '../tests/support/wait.ts';
import { report, ticksOf } from './support.ts';

prepareSound();
const journey = prepareJourneys({ withService: true });

/** What the capture helper tells in an hour: speech with pauses, so that states change all the time. */
const METER_LINES = Array.from({ length: 36_000 }, (_, count) => {
  const level = count % 600 < 300 ? [0.1, 0.2] : [0, 0];
  const levels = { mic: level, sys: level, aec: level, mix: level };
  return JSON.stringify({ f: count * 10, micSamples: count, tapSamples: count, farFailed: 0, tap: 1, mute: [0, 0], ...levels });
});

it('keeps account of long recordings at next to no cost', () => {
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc') as () => void;
  const memory = () => {
    collectGarbage();
    return process.memoryUsage().heapUsed;
  };
  // The hours pass as fast as their readings are worked through.
  const [clock, log] = [Date.now, console.info];
  let now = clock();
  Date.now = () => now;
  console.info = () => {};
  const reports = new LifecycleReports();
  const circumstances = { host: { pendingSegmentCount: 0, linkHealth: 'live' }, captureType: 'apm' } as const;
  const run = { phase: 'recording', chatId: 1, startedAt: now, pendingUploads: 0, linkHealth: 'live' } as const;
  reports.statusChanged({ phase: 'starting' }, run, circumstances);
  const listenForAnHour = () => {
    for (const line of METER_LINES) {
      now += 100;
      const reading = parseMeterJson(line);
      if (!reading) throw new Error('The reading is broken');
      reports.sampled(reading, { microphone: true, systemAudio: true }, now);
      reports.observed(reading, true);
    }
  };
  const before = process.cpuUsage();
  listenForAnHour();
  const { user, system } = process.cpuUsage(before);
  const afterOne = memory();
  for (let hour = 1; hour < 10; hour++) listenForAnHour();
  const afterTen = memory();
  reports.statusChanged(run, { phase: 'idle' }, circumstances);
  [Date.now, console.info] = [clock, log];
  report({ name: 'processor time for the readings of an hour', value: (user + system) / 1000, unit: 'ms', most: 1000 });
  report({ name: 'memory after ten hours of readings, against after one', value: afterTen / afterOne, unit: 'times', most: 1.05 });
});

it('follows the devices at next to no cost', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const devices = () => page.evaluate(() => window.zelu?.audioDevices.listInputDevices());
  await until(async () => (await devices())?.length, 'the devices');
  // Start-up has its own measurements.
  await sleep(10_000);
  const processes = journey.application.processes();
  const all = processes.map(({ pid }) => pid);
  const subscription = processes.flatMap(({ pid, command }) => (command.includes('pactl subscribe') ? pid : []));
  expect(subscription.length).toBe(2);
  const before = [ticksOf(all), ticksOf(subscription)] as const;
  await sleep(60_000);
  const total = ticksOf(all) - before[0];
  const own = ticksOf(subscription) - before[1];
  report({
    name: 'a quiet minute with the devices followed, against without',
    value: total / Math.max(1, total - own),
    unit: 'times',
    most: 1.05,
  });
});
