import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { GuideEvent } from '../../common/permissions.ts';
import type { PermissionGuideEvent } from '../native/permission-overlays.ts';
import { PermissionGuideManager, type PermissionGuideManagerOptions } from './guide.ts';

const SNAPSHOT = { accessibility: false, fullDiskAccess: true, screenRecording: false, systemAudio: false, systemAudioSupported: true };

let events: GuideEvent[];
let tell: ((event: PermissionGuideEvent) => void)[];
const stop = vi.fn();
const startGuide = vi.fn((_: object, onEvent: (event: PermissionGuideEvent) => void) => {
  tell.push(onEvent);
  return { stop };
});
const openSettings = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers();
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  openSettings.mockResolvedValue({ ok: true });
  [events, tell] = [[], []];
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const create = (options: Partial<PermissionGuideManagerOptions> = {}) =>
  new PermissionGuideManager({
    startGuide,
    dragAppPath: () => '/Applications/Zelu.app',
    titleFor: (panel, appName) => `${panel} ${appName}`,
    onEvent: (event) => events.push(event),
    openSettings,
    systemAudioPreflight: () => 'notDetermined',
    startSystemAudioPrompt: () => true,
    stopSystemAudioPrompt: stop,
    ...options,
  });

it('guides to one permission at a time, and hears only of the present guide', async () => {
  const guide = create();
  expect(await guide.start('screenRecording')).toEqual({ ok: true, mode: 'guide' });
  await guide.start('accessibility', { x: 1, y: 2, width: 3, height: 4 });
  expect(startGuide.mock.lastCall?.[0]).toMatchObject({ panel: 'accessibility', title: 'accessibility Zelu', sourceFrame: { x: 1 } });
  expect(stop).toHaveBeenCalledTimes(1);
  tell[0]?.({ kind: 'dismissed' });
  tell[1]?.({ kind: 'ready' });
  expect(events).toEqual([]);
  tell[1]?.({ kind: 'dismissed' });
  guide.stopIfGranted({ ...SNAPSHOT, accessibility: true });
  expect(events).toEqual([{ panel: 'accessibility', kind: 'dismissed' }]);
});

it('ends once the permission is granted, also when it was there before or only the settings have opened', async () => {
  const guide = create();
  await guide.start('fullDiskAccess');
  guide.stopIfGranted(SNAPSHOT);
  startGuide.mockImplementationOnce(() => {
    throw new Error('No guide');
  });
  expect(await guide.start('accessibility')).toEqual({ ok: true, mode: 'deeplink' });
  expect(openSettings).toHaveBeenCalledWith(expect.stringMatching(/\?Privacy_Accessibility$/));
  guide.stopIfGranted(SNAPSHOT);
  guide.stopIfGranted({ ...SNAPSHOT, accessibility: true });
  guide.stopIfGranted({ ...SNAPSHOT, accessibility: true });
  expect(events).toEqual(['fullDiskAccess', 'accessibility'].map((panel) => ({ panel, kind: 'ended' })));
});

it.each<[string, Partial<PermissionGuideManagerOptions>, string, atOnce: number]>([
  ['records for a second where the system would ask', {}, 'guide', 0],
  ['ends at once where nothing can be recorded', { startSystemAudioPrompt: () => false }, 'guide', 1],
  ['opens the settings where the user has decided', { systemAudioPreflight: () => 'denied' }, 'deeplink', 0],
])("for the system's sound, %s", async (_, options, mode, atOnce) => {
  expect(await create(options).start('systemAudio')).toEqual({ ok: true, mode });
  expect(events).toHaveLength(atOnce);
  await vi.advanceTimersByTimeAsync(1000);
  expect(events).toEqual(mode === 'guide' ? [{ panel: 'systemAudio', kind: 'ended' }] : []);
});

it('is for macOS alone', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'win32');
  expect(await create().start('accessibility')).toEqual({ ok: false, message: 'Permission guides need macOS.' });
});
