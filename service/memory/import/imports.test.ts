import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../../context.ts';
import { MemoryImports } from './imports.ts';

const ADA = 1;
const REPLY = '## Work\n- Leads a team of four\n- Works for Northwind';

let directory: string;
let context: ServiceContext;
let imports: MemoryImports;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-imports-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  imports = new MemoryImports(context.store, context.broker, context.aboutYou);
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const facts = () => context.aboutYou.facts(ADA).map(({ section, text }) => `${section}: ${text}`);
const reaches = (batch: string, state: string) => vi.waitFor(() => expect(imports.find(ADA, batch)?.state).toBe(state));

it.each([
  [REPLY, true, 'written', '{"work":2}'],
  [REPLY, false, 'partial', '{"work":2}'],
  ['', true, 'nothing_new', '{}'],
  ['- ada@example.com', true, 'nothing_new', '{}'],
  ['I have no information about you.', true, 'unrecognized', '{}'],
])('adds what is new in %j', async (content, isComplete, state, written) => {
  imports.submit(ADA, 'a', 'codex', content, isComplete);
  await reaches('a', state);
  // What was handed over is kept no longer than it is needed.
  expect(imports.find(ADA, 'a')).toMatchObject({ written, content: '' });
  imports.submit(ADA, 'b', 'paste', content, isComplete);
  await reaches('b', state === 'unrecognized' ? state : 'nothing_new');
});

it('can be cancelled until it is written', async () => {
  imports.hold('processing');
  imports.submit(ADA, 'a', 'paste', REPLY, true);
  expect(imports.cancel(ADA, 'a')).toBe('cancelled');
  imports.hold('writing');
  imports.submit(ADA, 'b', 'paste', '- Flies without luggage', true);
  await nextTurn();
  expect(imports.cancel(ADA, 'b')).toBe('processing');
  imports.hold(undefined);
  await reaches('b', 'written');
  expect([imports.cancel(ADA, 'b'), imports.cancel(ADA, 'unknown')]).toEqual(['written', 'cancelled']);
  expect(facts()).toEqual(['Notes: Flies without luggage']);
});

it('goes on after the service has ended, but not with what is too old', async () => {
  imports.hold('processing');
  imports.submit(ADA, 'a', 'paste', REPLY, true);
  const next = new MemoryImports(context.store, context.broker, context.aboutYou);
  next.resume();
  await reaches('a', 'written');
  imports.submit(ADA, 'b', 'paste', '- Flies without luggage', true);
  imports.expire();
  imports.hold(undefined);
  await reaches('b', 'failed');
  expect(imports.find(ADA, 'b')?.failure).toBe('content_expired');
  expect(facts()).toHaveLength(2);
});

it('takes an agent that is silent for long for one that has stopped, until it speaks', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  imports.put(ADA, 'a', 'codex', { state: 'started' });
  vi.setSystemTime(Date.now() + 16 * 60 * 1000);
  expect(imports.find(ADA, 'a')?.state).toBe('stalled');
  imports.put(ADA, 'a', 'codex', { state: 'reading' });
  expect(imports.find(ADA, 'a')?.state).toBe('reading');
});
