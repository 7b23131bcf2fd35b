import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { now } from '../store.ts';
import type { Section } from './jobs.ts';
import { toMessageText } from './report.ts';
import { tellResult } from './tell-result.ts';
import { hasSaid } from './told-before.ts';

let directory: string;
let context: ServiceContext;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-told-before-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('knows what a routine has said already, unless that is worth another word', () => {
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  const plan = { when: 'before-meetings', jobs: ['promises-of-others'] } as const;
  const { id } = context.routines.create(account, { name: 'Promises', tagline: '', goal: '', icon: '', plan }, 'key', 'active');
  const said: Section = { lead: 'This was promised in Cloth:', lines: [{ text: 'Greta: You’ll have the samples on Thursday.' }] };
  const isSaid = (section: Section, since = now() - DAY_SECONDS) => hasSaid({ account, id }, [section], since, context);
  expect(isSaid(said)).toBe(false);

  const run = context.routineRuns.end({ account, routine: Number(id), cause: 'meeting 1', planned_at: 0, attempts: 0 });
  const telling = { chat: context.routines.openChat(account, id)!, routine: { id, triggerText: '' }, triggerKind: 'event' } as const;
  tellResult(telling, run, { message: { text: toMessageText([said]) }, words: '' }, context);
  expect(isSaid(said)).toBe(true);
  expect(isSaid({ ...said, lines: [{ text: 'Greta: You’ll have the samples on Friday.' }] })).toBe(false);
  expect(isSaid({ ...said, isInMessage: true })).toBe(false);
  expect(isSaid(said, now() + 1)).toBe(false);
});
