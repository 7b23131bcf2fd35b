import * as v from 'valibot';
import { expect, it } from 'vitest';
import { failure } from '../../common/bridge-result.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { checked, guarded } from './answers.ts';
import { PageRequests } from './requests.ts';

const sender = {} as PageDocument;

function startingApplication() {
  const handlers = new Map<string, (payload: never, sender: PageDocument) => unknown>();
  const requests = new PageRequests({
    handle(channel, handler) {
      handlers.set(channel, handler);
      return () => {};
    },
  });
  return { requests, ask: async (channel: string) => handlers.get(channel)?.(undefined as never, sender) };
}

it('lets a request wait for its handler', async () => {
  const { requests, ask } = startingApplication();
  const early = ask('window.whenReady');
  let calls = 0;
  requests.handle('window.whenReady', () => void calls++);
  await early;
  await ask('window.whenReady');
  expect(calls).toBe(2);
  expect(() => requests.handle('window.whenReady', () => {})).toThrow('"window.whenReady" has a handler already');
});

it('refuses what has no handler when start-up has ended', async () => {
  const { requests, ask } = startingApplication();
  const early = ask('window.whenReady');
  expect(requests.endStartUp()).toContain('window.whenReady');
  await expect(early).rejects.toThrow('Nothing answers "window.whenReady"');
  await expect(ask('window.whenReady')).rejects.toThrow('Nothing answers "window.whenReady"');
});

it('answers bad payloads and thrown failures as records', async () => {
  const schema = v.picklist(['lost', 'good']);
  const run = guarded('test', async (request: string) => {
    if (request === 'lost') throw new Error(' status 4 ');
    return { ok: true, request };
  });
  const handler = checked(schema, 'invalid test request', run);
  expect(await Promise.all(['bad', 'lost', 'good'].map((payload) => handler(payload, sender)))).toEqual([
    failure('invalid', 'invalid test request'),
    failure('unavailable', 'status 4'),
    { ok: true, request: 'good' },
  ]);
  expect(checked(schema, failure('rejected', 'no'), run)('bad', sender)).toEqual(failure('rejected', 'no'));
  expect(() => checked(schema, new Error('no such request'), run)('bad', sender)).toThrow('no such request');
});
