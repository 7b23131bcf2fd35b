import { execFileSync } from 'node:child_process';
import { readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import {
  ListeningControlKind as Control,
  ListeningError,
  ListeningIssueCode,
  ListeningLinkHealth,
  ListeningStateEvent,
  ListeningStatisticsEvent,
  ListeningPhase as Phase,
  StartListeningRequest,
} from '../../../common/services/listening.ts';
import { Outcome } from '../../../common/services/outcome.ts';
import { type CaptureEvent, initializeCaptureHost } from '../../../main/native/capture.ts';
import { PCM_BYTES_PER_MS } from '../../../platform/native/capture/types.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import { signIn, startClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

const HELPER = join(buildDirectory, 'capture-helper');
const START = StartListeningRequest.create();
const OK = { error: ListeningError.LISTENING_ERROR_OK };

const journey = prepareJourneys({ withDesktop: false, withService: true, keepSound: true });
const sound = prepareSound();

/** A device of the account, which follows its listening as the application does. */
async function openDevice(name = 'desktop', { isNew = true } = {}) {
  const directory = join(journey.home.userData, name);
  const { runtime, client, shutdown } = await startClient(journey.service, directory);
  journey.endsWith(shutdown);
  const log: string[] = [];
  /** As of now. Who stays subscribed hears of it only every few seconds. */
  const recordedMs = async () => {
    let leave = () => {};
    const told = new Promise<number>((resolve) => {
      leave = client.listening.subscribeStatistics({}, (event) => event.type === 'message' && resolve(event.value.audioMilliseconds));
    });
    return told.finally(leave);
  };
  const device = {
    client,
    shutdown,
    log,
    /** What the meter has told: ten times a second. */
    ticks: 0,
    helper: '',
    state: ListeningStateEvent.create(),
    statistics: ListeningStatisticsEvent.create(),
    host: initializeCaptureHost(
      runtime,
      HELPER,
      { microphone: true, systemAudio: false, inputDeviceUid: null, voiceProcessing: false },
      (event: CaptureEvent) => {
        if (event.kind === 'error') log.push(event.code);
        if (event.kind === 'meter') device.ticks++;
        if (event.kind === 'state') device.helper = event.state;
      },
    ),
    is: (phase: number, controlKind: number) =>
      until(() => device.state.phase === phase && device.state.controlKind === controlKind, `phase ${phase} with control ${controlKind}`),
    listens: async () => {
      const known = await recordedMs();
      await until(async () => (await recordedMs()) > known, 'more sound');
    },
  };
  client.listening.subscribeState({}, (event) => {
    if (event.type !== 'message') return;
    device.state = event.value;
    log.push(Phase[event.value.phase] ?? '');
  });
  client.listening.subscribeStatistics({}, (event) => {
    if (event.type === 'message') device.statistics = event.value;
  });
  if (isNew) await signIn(client, journey.service);
  else await client.auth.restoreSession({});
  return device;
}

/** The loudest sample of each second that the service holds. */
async function recording(listening: string): Promise<number[]> {
  const segments = await journey.service.control<{ pcm: string }[]>('recording', { account: 1, listening });
  const pcm = Buffer.concat(segments.map(({ pcm }) => Buffer.from(pcm, 'base64')));
  const peaks: number[] = [];
  for (let at = 0; at + 1 < pcm.length; at += 2) {
    const second = Math.floor(at / 32_000);
    peaks[second] = Math.max(peaks[second] ?? 0, Math.abs(pcm.readInt16LE(at)));
  }
  return peaks;
}

const storage = () => join(journey.home.userData, 'desktop', 'SDKStorage');

/** What the desktop has recorded and still holds. */
const unsent = () => (readdirSync(storage(), { recursive: true }) as string[]).filter((name) => name.endsWith('.pcm')).sort();

function killHelper(): void {
  const helpers = execFileSync('pgrep', ['-P', String(process.pid), '-f', HELPER], { encoding: 'utf8' });
  for (const helper of helpers.trim().split('\n')) process.kill(Number(helper), 'SIGKILL');
}

it('records into a session with a chat, nothing while muted, and ends with all of it at the service', async () => {
  const desktop = await openDevice();
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  const player = sound.server.play('microphone');
  expect(await desktop.client.listening.start(START)).toMatchObject(OK);
  expect(desktop.state).toMatchObject({
    phase: Phase.LISTENING_PHASE_RECORDING,
    controlKind: Control.LISTENING_CONTROL_KIND_STOP,
    isThisDevice: true,
    chatId: '2',
    listeningId: '1',
  });
  await desktop.listens();
  await desktop.client.listening.setMute({ muted: true });
  await until(() => desktop.state.muted, 'the mute');
  const { audioMilliseconds } = desktop.statistics;
  const { ticks } = desktop;
  await until(() => desktop.ticks > ticks + 10, 'a second of sound that nobody keeps');
  await desktop.client.listening.setMute({ muted: false });
  expect(desktop.statistics.audioMilliseconds).toBe(audioMilliseconds);
  await desktop.listens();
  expect(await desktop.client.listening.stop({})).toMatchObject(OK);
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  expect(desktop.helper).toBe('stopped');
  await player.stop();
  expect(Math.max(...(await recording('1')))).toBeGreaterThan(4000);
  expect(await desktop.client.listening.stop({})).toMatchObject({ error: ListeningError.LISTENING_ERROR_NO_SESSION });
});

type Device = Awaited<ReturnType<typeof openDevice>>;

it.each<[string, (desktop: Device) => Promise<number>]>([
  [
    'a sleep',
    async ({ host }) => {
      host.suspend();
      await sleep(1500);
      const wokenAt = Date.now();
      host.resume();
      return wokenAt;
    },
  ],
  [
    'a crash of the sound server',
    async () => {
      const crashedAt = Date.now();
      await sound.server.restart();
      return crashedAt;
    },
  ],
])('records until the stop, and dates by itself what is said after %s', async (_, breakOff) => {
  const desktop = await openDevice();
  await desktop.client.listening.start(START);
  await desktop.listens();
  await journey.service.control('line', { isCut: true });
  // A piece that has just begun would go on with what comes later.
  await sleep(1000);
  const segments = () =>
    unsent().map((name) => {
      const startedAt = Number(/-(\d+)\.pcm$/.exec(name)?.[1]);
      return { startedAt, endedAt: startedAt + statSync(join(storage(), name)).size / PCM_BYTES_PER_MS };
    });
  const brokeOffAt = await breakOff(desktop);
  await desktop.listens();
  await until(() => segments().some(({ endedAt }) => endedAt > brokeOffAt + 1000), 'what is said afterwards');
  const stoppedAt = Date.now();
  await desktop.client.listening.stop({});
  const last = segments().filter(({ endedAt }) => endedAt > brokeOffAt + 500);
  expect(last[0]?.startedAt).toBeGreaterThanOrEqual(brokeOffAt);
  expect(last.at(-1)?.endedAt).toBeGreaterThanOrEqual(stoppedAt);
});

it('goes on without the service, and delivers everything when it is back', async () => {
  const desktop = await openDevice();
  await desktop.client.listening.start(START);
  await desktop.listens();
  await journey.service.kill();
  await until(() => desktop.statistics.linkHealth === ListeningLinkHealth.LISTENING_LINK_HEALTH_OFFLINE, 'the lost line');
  await until(() => desktop.statistics.pendingSegmentCount > 0, 'a backlog');
  expect(desktop.state.phase).toBe(Phase.LISTENING_PHASE_RECORDING);
  expect(await desktop.client.listening.stop({})).toMatchObject(OK);
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  const { pendingSegmentCount } = desktop.statistics;
  expect(pendingSegmentCount).toBeGreaterThan(1);
  // Also over a restart of the application.
  desktop.shutdown();

  await journey.restartService();
  const restarted = await openDevice('desktop', { isNew: false });
  await until(async () => (await recording('1')).length >= pendingSegmentCount * 2, 'the delivery');
  await until(() => restarted.statistics.pendingSegmentCount === 0, 'the end of the delivery');
  expect(unsent()).toEqual([]);
  await until(() => restarted.state.listeningId === '', 'the closed session');
  await restarted.client.listening.start(START);
  expect(restarted.state.listeningId).toBe('2');
});

it('offers to resume when the helper dies or the application ends, and goes on in the same chat', async () => {
  const desktop = await openDevice();
  await desktop.client.listening.start(START);
  await desktop.listens();
  killHelper();
  await desktop.is(Phase.LISTENING_PHASE_ERROR, Control.LISTENING_CONTROL_KIND_RECOVER);
  expect(desktop.log.slice(-2)).toEqual(['capture_failed', 'LISTENING_PHASE_ERROR']);
  expect(desktop.state).toMatchObject({ isThisDevice: true, chatId: '2' });
  expect(await desktop.client.listening.start(START)).toMatchObject(OK);
  expect(desktop.state).toMatchObject({ phase: Phase.LISTENING_PHASE_RECORDING, chatId: '2', listeningId: '1' });
  await desktop.listens();

  desktop.host.notifyInterruption('interrupted');
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_RECOVER);
  desktop.shutdown();
  const restarted = await openDevice('desktop', { isNew: false });
  await restarted.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_RECOVER);
  expect(restarted.state).toMatchObject({ isThisDevice: true, chatId: '2' });
  expect(await restarted.client.listening.start(START)).toMatchObject(OK);
  expect(restarted.state.listeningId).toBe('1');
});

it('hands a session from device to device', async () => {
  const watch = await openDevice('watch');
  const desktop = await openDevice();
  await watch.client.listening.start(START);
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_SWITCH_HERE);
  expect(desktop.state).toMatchObject({ isThisDevice: false, chatId: '2' });
  expect(desktop.state.ownerDeviceId).toBe(watch.state.ownerDeviceId);
  expect(await desktop.client.listening.start(START)).toMatchObject(OK);
  expect(desktop.state).toMatchObject({ phase: Phase.LISTENING_PHASE_RECORDING, isThisDevice: true, chatId: '2' });
  await watch.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_SWITCH_HERE);
  await until(() => watch.statistics.pendingSegmentCount === 0, 'the rest of the watch');
  // Whoever stops, ends it for all.
  expect(await watch.client.listening.stop({})).toMatchObject(OK);
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
});

it('leaves nothing behind when a start fails or is cancelled', async () => {
  const desktop = await openDevice();
  const { listening } = desktop.client;
  await journey.service.control('switch', { refuse: { route: 'ListeningLine.begin' } });
  expect(await listening.start(START)).toMatchObject({ error: ListeningError.LISTENING_ERROR_UNAVAILABLE });
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);

  process.env.PULSE_SERVER = 'unix:/nowhere';
  expect(await listening.start(START)).toMatchObject({ error: ListeningError.LISTENING_ERROR_UNAVAILABLE });
  Object.assign(process.env, sound.server.env);

  const start = listening.start(START);
  await desktop.is(Phase.LISTENING_PHASE_STARTING, Control.LISTENING_CONTROL_KIND_BUSY);
  expect(await listening.stop({})).toMatchObject(OK);
  expect(await start).toMatchObject({ error: ListeningError.LISTENING_ERROR_INVALID_STATE });

  const changed = listening.start(START);
  await desktop.is(Phase.LISTENING_PHASE_STARTING, Control.LISTENING_CONTROL_KIND_BUSY);
  desktop.host.setPreferences({ microphone: true, systemAudio: true, inputDeviceUid: null, voiceProcessing: false });
  expect(await changed).toMatchObject(OK);
  expect(desktop.state.chatId).toBe('2');
});

it('records nothing that it has no room for', async () => {
  const desktop = await openDevice();
  writeFileSync(join(storage(), readdirSync(storage())[0] ?? '', 'listening'), '');
  await desktop.client.listening.start(START);
  await desktop.is(Phase.LISTENING_PHASE_ERROR, Control.LISTENING_CONTROL_KIND_RECOVER);
  await until(() => desktop.statistics.issueCode === ListeningIssueCode.LISTENING_ISSUE_CODE_INTERNAL, 'the reason');
});

it('leaves nothing of a deleted account on the disk', async () => {
  const desktop = await openDevice();
  await desktop.client.listening.start(START);
  await journey.service.control('line', { isCut: true });
  await until(() => desktop.statistics.pendingSegmentCount > 0, 'a backlog');
  expect(await desktop.client.user.deleteAccount({})).toMatchObject({ error: Outcome.OUTCOME_OK });
  expect(unsent()).toEqual([]);
});

it('leaves nothing of it either where another device has deleted the account meanwhile', async () => {
  const desktop = await openDevice();
  const laptop = await openDevice('laptop');
  await desktop.client.listening.start(START);
  await desktop.listens();
  expect(await laptop.client.user.deleteAccount({})).toMatchObject({ error: Outcome.OUTCOME_OK });
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  await until(() => unsent().length === 0, 'the empty disk');
});

it('ends with the sign-in, and with its chat', async () => {
  const desktop = await openDevice();
  const { listening, auth, chat } = desktop.client;
  await listening.start(START);
  await desktop.listens();
  await auth.signOut({});
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  expect(await listening.start(START)).toMatchObject({ error: ListeningError.LISTENING_ERROR_UNAVAILABLE });

  await signIn(desktop.client, journey.service);
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_RECOVER);
  await until(() => desktop.statistics.pendingSegmentCount === 0, 'the delivery');
  expect(await recording('1')).not.toEqual([]);
  await listening.start(START);
  await chat.deleteChatSession({ chatId: '2' });
  await desktop.is(Phase.LISTENING_PHASE_IDLE, Control.LISTENING_CONTROL_KIND_START);
  expect(await recording('1')).toEqual([]);
});
