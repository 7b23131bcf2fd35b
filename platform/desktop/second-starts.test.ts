import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createLogger } from '../../common/logger.ts';
import { until } from '../../tests/support/wait.ts';
import { SecondStarts } from './second-starts.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-starts-'));
const path = join(directory, 'socket');
const heard: (readonly string[])[] = [];
let starts: SecondStarts;

async function tell(message: string): Promise<string> {
  const socket = connect(path);
  await once(socket, 'connect');
  socket.end(message);
  return text(socket).catch(() => 'refused');
}

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubEnv('ZELU_INSTANCE_SOCKET', path);
  starts = new SecondStarts(createLogger('test'));
  starts.add((words) => heard.push(words));
  await until(() => tell('[]').then((answer) => answer === 'taken'));
  heard.length = 0;
});
afterAll(() => {
  starts.close();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  rmSync(directory, { recursive: true });
});

it('refuses what is no list of words, and hears the next start', async () => {
  for (const message of ['', 'words', 'null', '{"length":1}', '[1]', '[{"toString":1}]', '[null]', `["${'x'.repeat(5_000_000)}"]`]) {
    expect(await tell(message), message.slice(0, 20)).not.toBe('taken');
  }
  expect(await tell('["zelu://open"]')).toBe('taken');
  expect(heard).toEqual([['zelu://open']]);
});
