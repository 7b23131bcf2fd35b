import { spawn } from 'node:child_process';
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { ExternalAddresses } from '../desktop/external.ts';
import type { RecordingProgram, SoundState } from '../native/capture/sound-server.ts';
import { soundWatch } from '../native/capture/sound-watch.ts';
import { ShareableContent } from './sdk.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

const record = (...recorders: RecordingProgram[]) =>
  vi.spyOn(soundWatch, 'state', 'get').mockReturnValue({ recorders } as unknown as SoundState);

it.each([
  ['Zoom', 'zoom', 'Zoom'],
  ['Google Chrome input', 'chrome', 'Google Chrome'],
  // Else every program that records through this library would hold a meeting in one of that name.
  ['PipeWire ALSA [arecord]', 'arecord', ''],
  ['ALSA plug-in [zoom]', 'zoom', ''],
  ['WEBRTC VoiceEngine', 'Discord', ''],
  ['Chromium input', 'slack', ''],
])('calls "%s" of the file "%s" "%s"', (name, executable, shown) => {
  record({ processId: 1, name, executable });
  expect(ShareableContent.applications()).toEqual([{ processId: 1, name: shown, bundleIdentifier: executable }]);
});

it('takes the sound server for no program', () => {
  record({ processId: 1, name: 'Echo-Cancel Capture', executable: 'pipewire' });
  expect(ShareableContent.applications()).toEqual([]);
});

it('leaves out what belongs to the application, but no browser in which it has opened a link', async () => {
  const own = spawn('sleep', ['60'], { stdio: 'ignore' });
  const directory = mkdtempSync(join(tmpdir(), 'zelu-meetings-'));
  const opener = join(directory, 'xdg-open');
  writeFileSync(opener, `#!/bin/sh\nsleep 60 &\necho $! > '${directory}/pid'\nwait\n`);
  chmodSync(opener, 0o755);
  vi.stubEnv('PATH', `${directory}:${process.env.PATH}`);
  await new ExternalAddresses('').open('https://example.com/meeting');
  const opened = Number(readFileSync(join(directory, 'pid'), 'utf8'));
  try {
    record(...[own.pid ?? 0, opened].map((processId) => ({ processId, name: 'Browser', executable: 'browser' })));
    expect(ShareableContent.applications().map(({ processId }) => processId)).toEqual([opened]);
  } finally {
    own.kill();
    process.kill(opened);
    rmSync(directory, { recursive: true });
  }
});
