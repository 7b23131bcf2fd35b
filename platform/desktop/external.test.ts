import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ExternalAddresses } from './external.ts';

let directory: string;
const external = new ExternalAddresses('/no/chromium');

external.apiServer = 'http://127.0.0.1:4711/';

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-external-'));
  vi.stubEnv('PATH', `${directory}:${process.env.PATH}`);
  vi.stubEnv('ZELU_BROWSER', join(directory, 'browser'));
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(directory, { recursive: true });
});

/** Puts a program into the path that notes its arguments, or does something else. */
function install(name: string, code = 0, command = `printf '%s\\n' "$@"`): () => string {
  const file = join(directory, name);
  writeFileSync(file, `#!/bin/sh\n${command} > '${file}.txt'\nexit ${code}\n`);
  chmodSync(file, 0o755);
  return () => readFileSync(`${file}.txt`, 'utf8');
}

it('hands an address over as one word that no shell reads', async () => {
  const words = install('xdg-open');
  await external.open("https://example.com/a?b=$(touch%20x)&c=';ls'");
  expect(words()).toBe('https://example.com/a?b=$(touch%20x)&c=%27;ls%27\n');
});

it('opens the makers’ web sites at the local service', async () => {
  const words = install('browser');
  await external.open('https://accounts.zelu.localhost/sign-in?attempt=1');
  expect(words()).toBe('http://accounts.zelu.localhost:4711/sign-in?attempt=1\n');
});

it('fails when no program takes the address', async () => {
  install('xdg-open', 3);
  await expect(external.open('https://example.com/')).rejects.toThrow('xdg-open ended with code 3');
  await expect(external.open('https://www.zelu.localhost/')).rejects.toThrow('ENOENT');
});

it('opens other addresses only where the system has a program for them', async () => {
  const words = install('xdg-open');
  install('xdg-mime', 0, `[ "$*" = 'query default x-scheme-handler/mailto' ] && echo mail.desktop; true`);
  await external.open('mailto:ada@example.com');
  expect(words()).toBe('mailto:ada@example.com\n');
  await expect(external.open('tel:123')).rejects.toThrow('No program opens "tel" addresses');
});

it('tells no program what is the application’s alone', async () => {
  vi.stubEnv('ZELU_SERVICE_SECRET', 'a secret');
  for (const [name, address] of [
    ['xdg-open', 'https://example.com/'],
    ['browser', 'https://www.zelu.localhost/'],
  ] as const) {
    const environment = install(name, 0, 'env');
    await external.open(address);
    expect(environment()).toContain('PATH=');
    expect(environment()).not.toContain('ZELU_');
  }
});

it('ends a browser that hangs', async () => {
  vi.stubEnv('ZELU_BROWSER', '');
  install('hanging', 0, "trap '' TERM; while :; do sleep 0.1; done");
  const hanging = new ExternalAddresses(join(directory, 'hanging'), 200);
  hanging.apiServer = external.apiServer;
  await hanging.open('https://www.zelu.localhost/');
  await hanging.close();
});
