import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { installMacApplication } from '../../../tests/support/mac-applications.ts';
import { getMemoryImportOptions, openMemoryImportApp } from './agent-apps.ts';

let folder: string;
const { signal } = new AbortController();

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zelu-applications-'));
  vi.stubEnv('ZELU_DEV_APPLICATIONS', folder);
  return () => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  };
});

it('offers on a Mac the agents whose applications are there, and opens them', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  installMacApplication(folder, 'Claude.app', 'com.example.other');
  const opened = installMacApplication(folder, 'ChatGPT.app', 'com.openai.codex');
  expect(await getMemoryImportOptions()).toEqual({ agents: ['codex'], opensApp: true });
  expect(await openMemoryImportApp('claude_code', signal)).toBe(false);
  expect(await openMemoryImportApp('codex', signal)).toBe(true);
  await vi.waitFor(() => expect(existsSync(opened)).toBe(true));
});

it.each([
  ['win32', { agents: ['claude_code', 'codex'], opensApp: false }],
  ['linux', { agents: [], opensApp: false }],
])('leaves it to the user on %s to open them', async (platform, options) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  expect(await getMemoryImportOptions()).toEqual(options);
  expect(await openMemoryImportApp('codex', signal)).toBe(true);
});
