import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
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

/** An application that leaves a file when it is opened. */
function install(name: string, identifier: string): void {
  const contents = join(folder, name, 'Contents');
  mkdirSync(join(contents, 'MacOS'), { recursive: true });
  const property = (key: string, value: string) => `<key>${key}</key>\n<string>${value}</string>`;
  writeFileSync(join(contents, 'Info.plist'), property('CFBundleIdentifier', identifier) + property('CFBundleExecutable', 'run'));
  writeFileSync(join(contents, 'MacOS', 'run'), `#!/bin/sh\ntouch ${join(folder, 'opened')}\n`);
  chmodSync(join(contents, 'MacOS', 'run'), 0o755);
}

it('offers on a Mac the agents whose applications are there, and opens them', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  install('Claude.app', 'com.example.other');
  install('ChatGPT.app', 'com.openai.codex');
  expect(await getMemoryImportOptions()).toEqual({ agents: ['codex'], opensApp: true });
  expect(await openMemoryImportApp('claude_code', signal)).toBe(false);
  expect(await openMemoryImportApp('codex', signal)).toBe(true);
  await vi.waitFor(() => expect(existsSync(join(folder, 'opened'))).toBe(true));
});

it.each([
  ['win32', { agents: ['claude_code', 'codex'], opensApp: false }],
  ['linux', { agents: [], opensApp: false }],
])('leaves it to the user on %s to open them', async (platform, options) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  expect(await getMemoryImportOptions()).toEqual(options);
  expect(await openMemoryImportApp('codex', signal)).toBe(true);
});
