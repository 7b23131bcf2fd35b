import { EventEmitter } from 'node:events';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import type { UpdateCheckSource } from '../../common/release.ts';
import type { MessageOptions } from '../../platform/desktop/api.ts';
import type { FoundInformation, UpdateCheck } from '../../platform/updates/facility.ts';
import type { InstallFailure } from '../shell/launcher.ts';
import { AutoUpdateController, hasRequiredUpdateFile, isMandatoryUpdate, updateFeedUrlForChannel } from './controller.ts';
import { ReleaseOperationGate } from './operation-gate.ts';
import type { PreflightResult } from './preflight.ts';

beforeAll(() => void setupI18n([], { language: 'en' }));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const found = (version: string, rest: FoundInformation = {}, isUpdate = true): UpdateCheck => ({
  information: { version, compatibilityEpoch: 1, ...rest },
  isUpdate,
});
const MANDATORY = { minimumRequiredVersion: '2.1.0' };

/** A controller on a facility that finds what a test says. `answers` are the buttons that the user presses, in order. */
function setUp(
  options: {
    found?: UpdateCheck | null;
    answers?: number[];
    version?: string;
    expected?: string;
    installFailure?: InstallFailure;
    isPackaged?: boolean;
    feed?: string;
  } = {},
) {
  const { answers = [], version = '2.0.0', expected, installFailure, isPackaged = true, feed } = options;
  const next = { found: options.found === undefined ? found('2.1.0') : options.found };
  const reports = new EventEmitter();
  const updater = Object.assign(reports, {
    usesDevelopmentFeed: false,
    setFeed: vi.fn(),
    check: vi.fn(async () => next.found),
    download: vi.fn(async () => {}),
    quitAndInstall: vi.fn(async () => {}),
  });
  const operationGate = new ReleaseOperationGate();
  const phases: string[] = [];
  operationGate.subscribe((state) => phases.push('percent' in state ? `${state.phase} ${state.percent}` : state.phase));
  const messages: string[] = [];
  const dependencies = {
    updater: updater as never,
    platform: 'linux',
    isPackaged,
    currentVersion: version,
    expectedVersion: expected,
    installFailure,
    startsUnnoticed: false,
    operationGate,
    restartForUpdate: { prepare: vi.fn(async (_: boolean) => {}), cancel: vi.fn() },
    canRestartAutomatically: vi.fn(() => true),
    mayDiscardEdits: vi.fn(async (_: boolean) => true),
    updateFeedUrl: feed,
    showMessage: vi.fn(async ({ title, buttons }: MessageOptions) => {
      messages.push(title);
      return buttons.length === 1 ? 0 : (answers.shift() ?? 1);
    }),
    runPreflight: vi.fn(async (): Promise<PreflightResult> => ({ status: 'eligible' })),
    logger: { info: vi.fn(), warn: vi.fn(), error: vi.fn(), debug: vi.fn() },
    captureEvent: vi.fn(),
    captureException: vi.fn(),
  };
  const controller = new AutoUpdateController(dependencies);
  const check = async (source: UpdateCheckSource = 'menu') => {
    await controller.checkForUpdates(source);
    // What follows a check doesn't hold it up.
    await vi.advanceTimersByTimeAsync(0);
  };
  return { ...dependencies, updater, controller, check, phases, messages, next };
}

it('asks before it downloads, shows how far it is, and restarts when the user wants to', async () => {
  const { check, updater, phases, messages, restartForUpdate, mayDiscardEdits } = setUp({ answers: [0, 0] });
  updater.download.mockImplementation(async () => {
    for (const percent of [0.4, 50, 50.2, Number.NaN, 140]) updater.emit('progress', { percent });
  });
  await check();
  expect(messages).toEqual(['Update available', 'Update ready']);
  const progress = ['downloading 0', 'downloading 50', 'downloading', 'downloading 100'];
  expect(phases).toEqual(['checking', 'downloading', ...progress, 'downloaded']);
  expect([mayDiscardEdits.mock.calls, restartForUpdate.prepare.mock.calls]).toEqual([[[true]], [[false]]]);
  expect(updater.quitAndInstall).toHaveBeenCalledOnce();
  expect(restartForUpdate.cancel).not.toHaveBeenCalled();
});

it.each<[string, Parameters<typeof setUp>[0], string[]]>([
  ['no feed', { found: null }, ['Update checks unavailable']],
  ['nothing newer', { found: found('2.0.0', {}, false) }, ['Zelu is up to date']],
  ['another data format', { found: found('2.1.0', { compatibilityEpoch: 2 }) }, ['This update is not compatible']],
  ['a nightly version', { found: found('2.1.0-nightly.20260101') }, ['This update is not compatible']],
  ['the same in a development build', { found: found('2.1.0-nightly.20260101'), isPackaged: false }, ['Update available']],
])('tells whoever asked of %s, and nobody else', async (_, options, expected) => {
  const asked = setUp(options);
  await asked.check();
  expect(asked.messages).toEqual(expected);
  const unasked = setUp({ ...options, found: options?.found?.isUpdate ? { ...options.found, isUpdate: false } : options?.found });
  await unasked.check('startup');
  expect(unasked.messages).toEqual([]);
  for (const { operationGate, updater } of [asked, unasked]) {
    expect(operationGate.getState()).toEqual({ phase: 'idle' });
    expect(updater.download).not.toHaveBeenCalled();
  }
});

it('says that it is checking already, and holds the check while its question is open', async () => {
  const { check, controller, showMessage, messages, operationGate, captureEvent } = setUp();
  let answer = (_: number) => {};
  showMessage.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  const first = check();
  await vi.advanceTimersByTimeAsync(0);
  await check('settings');
  expect([messages, operationGate.getState().phase]).toEqual([['Checking for updates'], 'checking']);
  expect(captureEvent).toHaveBeenCalledWith('auto_update_check_skipped', { source: 'settings', reason: 'already_checking' });
  answer(1);
  await first;
  expect(operationGate.getState().phase).toBe('idle');
  // Nothing is staged.
  controller.installDownloadedUpdate();
});

describe('with an update staged', () => {
  const stage = async (options?: Parameters<typeof setUp>[0]) => {
    const all = setUp(options);
    await all.check('badge');
    expect(all.operationGate.getState()).toEqual({ phase: 'downloaded', version: '2.1.0' });
    all.updater.download.mockClear();
    return all;
  };

  it('looks for others only now and then, and downloads only those that must be', async () => {
    const { check, updater, next, operationGate } = await stage();
    for (const source of ['menu', 'startup', 'badge'] as const) await check(source);
    expect(updater.check).toHaveBeenCalledOnce();
    next.found = found('2.2.0');
    await check('periodic');
    expect(updater.download).not.toHaveBeenCalled();
    next.found = found('2.2.0', { minimumRequiredVersion: '2.2.0' });
    await check('periodic');
    expect(updater.download).toHaveBeenCalledOnce();
    expect(operationGate.getState()).toEqual({ phase: 'downloaded', version: '2.2.0' });
    expect(updater.quitAndInstall).toHaveBeenCalledOnce();
  });

  it('decides anew whether that must be installed', async () => {
    const { check, updater, next } = await stage();
    expect(updater.quitAndInstall).not.toHaveBeenCalled();
    next.found = found('2.1.0', MANDATORY);
    await check('periodic');
    expect(updater.quitAndInstall).toHaveBeenCalledOnce();
  });

  it('has none any more when a newer one fails to come', async () => {
    const { check, updater, next, operationGate, captureException } = await stage();
    next.found = found('2.2.0', { minimumRequiredVersion: '2.2.0' });
    updater.download.mockRejectedValueOnce(new Error('The disk is full'));
    await check('periodic');
    expect(operationGate.getState()).toEqual({ phase: 'idle' });
    expect(captureException).toHaveBeenCalledWith(expect.anything(), { error_origin: 'auto-update', update_check_source: 'periodic' });
  });

  it('keeps it when the restart fails, and undoes the preparation once', async () => {
    const { controller, updater, restartForUpdate, operationGate } = await stage();
    updater.quitAndInstall.mockRejectedValueOnce(new Error('No launcher'));
    controller.installDownloadedUpdate();
    await vi.advanceTimersByTimeAsync(0);
    expect(restartForUpdate.cancel).toHaveBeenCalledOnce();
    expect(operationGate.getState().phase).toBe('downloaded');
    controller.installDownloadedUpdate();
    await vi.advanceTimersByTimeAsync(0);
    expect(updater.quitAndInstall).toHaveBeenCalledTimes(2);
  });

  it.each([[false], [true]])('undoes a preparation that ends after the attempt; it fails, too: %s', async (fails) => {
    const { controller, updater, restartForUpdate } = await stage();
    let end = () => {};
    restartForUpdate.prepare.mockImplementationOnce(
      () => new Promise((resolve, reject) => (end = () => (fails ? reject(new Error('Too late')) : resolve()))),
    );
    controller.installDownloadedUpdate();
    await vi.advanceTimersByTimeAsync(0);
    updater.emit('error', new Error('The installer has gone'));
    expect(restartForUpdate.cancel).not.toHaveBeenCalled();
    end();
    await vi.advanceTimersByTimeAsync(0);
    expect(restartForUpdate.cancel).toHaveBeenCalledOnce();
    expect(updater.quitAndInstall).not.toHaveBeenCalled();
  });

  it('changes nothing when the user wants to keep unsaved text', async () => {
    const { controller, mayDiscardEdits, restartForUpdate, operationGate } = await stage();
    mayDiscardEdits.mockResolvedValueOnce(false);
    controller.installDownloadedUpdate();
    await vi.advanceTimersByTimeAsync(0);
    expect(restartForUpdate.prepare).not.toHaveBeenCalled();
    expect(operationGate.getState().phase).toBe('downloaded');
  });
});

it('installs what must be as soon as nobody listens and nothing is unsaved', async () => {
  const { check, controller, updater, messages, canRestartAutomatically, mayDiscardEdits, restartForUpdate, next } = setUp({
    found: found('2.1.0', MANDATORY),
  });
  canRestartAutomatically.mockReturnValue(false);
  await check();
  expect([messages, restartForUpdate.prepare.mock.calls]).toEqual([[], []]);
  canRestartAutomatically.mockReturnValue(true);
  mayDiscardEdits.mockResolvedValueOnce(false);
  controller.installMandatoryUpdateIfIdle();
  await vi.advanceTimersByTimeAsync(0);
  expect(restartForUpdate.prepare).not.toHaveBeenCalled();
  // Preparing takes its time, in which the user begins to write.
  mayDiscardEdits.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  controller.installMandatoryUpdateIfIdle();
  await vi.advanceTimersByTimeAsync(0);
  expect([updater.quitAndInstall.mock.calls, restartForUpdate.cancel.mock.calls]).toEqual([[], [[]]]);
  next.found = found('2.1.0', MANDATORY);
  await check('periodic');
  expect(updater.quitAndInstall).toHaveBeenCalledOnce();
  expect(mayDiscardEdits.mock.calls.flat()).not.toContain(true);
  expect(restartForUpdate.prepare.mock.calls).toEqual([[true], [true]]);
});

it('restarts only once by itself for a version that does not come', async () => {
  const { check, messages, restartForUpdate } = setUp({ found: found('2.1.0', MANDATORY), expected: '2.1.0' });
  await check('startup');
  expect(restartForUpdate.prepare).not.toHaveBeenCalled();
  await check('menu');
  expect(messages).toEqual([]);
});

it('says why Zelu has started anew as it was', () => {
  const installFailure = { message: 'ENOSPC: no space left on device, copyfile', code: 'ENOSPC', syscall: 'copyfile' };
  const { controller, showMessage, captureException } = setUp({ expected: '2.1.0', installFailure });
  controller.startAutomaticChecks();
  expect(showMessage.mock.calls).toMatchObject([[{ title: "Couldn't prepare the update", detail: 'The disk is full.' }]]);
  expect(captureException).toHaveBeenCalledOnce();
});

it('stops where Zelu can not be replaced, and says why', async () => {
  const { check, runPreflight, updater, messages, captureEvent } = setUp();
  const block = { status: 'blocked', path: '/opt', detail: '', freeBytes: 5, minimumFreeBytes: 10 } as const;
  runPreflight.mockResolvedValue({ ...block, reason: 'install_location_low_space' });
  await check();
  expect([updater.check.mock.calls, messages]).toEqual([[], ['Not enough space to update']]);
  const properties = { source: 'menu', phase: 'check', reason: 'install_location_low_space', free_bytes: 5, minimum_free_bytes: 10 };
  expect(captureEvent).toHaveBeenCalledWith('auto_update_preflight_blocked', properties);
});

describe('by itself', () => {
  it('looks soon after the start, five more times when that fails, and then every quarter of an hour', async () => {
    const { controller, updater } = setUp({ found: found('2.0.0', {}, false) });
    updater.check.mockRejectedValue(new Error('No network'));
    controller.startAutomaticChecks();
    controller.startAutomaticChecks();
    await vi.advanceTimersByTimeAsync(1000);
    expect(updater.check).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(10 * 60_000);
    expect(updater.check).toHaveBeenCalledTimes(6);
    await vi.advanceTimersByTimeAsync(20 * 60_000);
    expect(updater.check).toHaveBeenCalledTimes(8);
  });

  it('never looks in a development build without a feed', async () => {
    const { controller, updater, logger } = setUp({ isPackaged: false });
    controller.startAutomaticChecks();
    await vi.advanceTimersByTimeAsync(24 * 60 * 60_000);
    expect(updater.check).not.toHaveBeenCalled();
    expect(logger.info).toHaveBeenCalledOnce();
  });
});

it.each([
  ['2.0.0', '2.1.0', '2.1.0', true],
  ['2.0.0', '2.0.5', '2.1.0', false],
  ['2.1.0', '2.2.0', '2.1.0', false],
  ['2.0.0', '2.1.0', '2.1', false],
  ['2.0.0', '2.1.0', 'v2.1.0', false],
  ['2.0.0', '2.1.0', undefined, false],
  ['2.0.0', 'unknown', '2.1.0', false],
])('%s must take %s, where %s is the oldest that may stay: %s', (current, version, minimum, expected) => {
  expect(isMandatoryUpdate(current, version, minimum)).toBe(expected);
});

it.each([
  [{ path: 'Zelu.dmg' }, false],
  [{ path: 'Zelu.dmg', files: [{ url: 'https://example.com/Zelu.ZIP?mirror=1' }] }, true],
  [{ files: [{ url: 'Zelu.zip#part' }] }, true],
  [{ files: [{ url: 'https://example.com/Zelu.dmg?as=.zip' }] }, false],
  [{}, true],
])('a Mac can take %j: %s', (release, expected) => {
  expect(hasRequiredUpdateFile(release)).toBe(expected);
});

it.each(['https://example.com/feed', 'https://example.com/feed//'])('finds the nightly feed below %s', (root) => {
  expect(updateFeedUrlForChannel(root, 'nightly')).toBe('https://example.com/feed/nightly/');
  expect(updateFeedUrlForChannel(root, 'production')).toBe(root);
});
