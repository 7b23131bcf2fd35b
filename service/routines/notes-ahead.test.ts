import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { asDrawn } from '../language/write-markdown.ts';
import { untilHeardAgain } from './heard-again.ts';
import type { Assignment } from './jobs.ts';
import { notesAhead } from './notes-ahead.ts';

const ZONE = 'Europe/Berlin';
const at = (moment: string) => Date.parse(`${moment}:00+01:00`);
let directory: string;
let context: ServiceContext;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  directory = mkdtempSync(join(tmpdir(), 'zelu-notes-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

it('tells what was noted for the day ahead: in the evening for tomorrow, and in the morning for today', () => {
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  for (const [moment, text] of [
    ['2027-02-01T08:00', 'Mira has judo every Wednesday, she needs the white belt.'],
    ['2027-02-01T09:00', 'Rufus goes to the vet on Wednesday, nothing to eat before.'],
    ['2027-02-01T10:00', 'Mira’s class: the trip is on Thursday. Boots and a packed lunch.'],
  ] as const) {
    vi.setSystemTime(at(moment));
    context.chats.messages.add(chat, { role: 'user', text }, true);
  }
  const tell = (moment: string, words = '', meeting?: { readonly startsAt: number }) => {
    const now = at(moment) / 1000;
    const times = [(new Date(now * 1000).getUTCHours() + 1) * 60];
    const meetingsUntil = untilHeardAgain({ weekdays: [0, 1, 2, 3, 4, 5, 6], times }, now, ZONE);
    const sections = notesAhead({ account, words, meeting, now, meetingsUntil, timeZone: ZONE } as Assignment, context);
    return sections.flatMap(({ lead, lines }) => [lead, ...lines.map(({ text }) => asDrawn(text))]);
  };
  const judo = 'Mira has judo every Wednesday, she needs the white belt.';
  const vet = 'Rufus goes to the vet on Wednesday, nothing to eat before.';
  expect(tell('2027-02-01T20:00')).toEqual([]);
  expect(tell('2027-02-02T20:00')).toEqual(['You noted this for tomorrow:', judo, vet]);
  expect(tell('2027-02-03T07:00', 'Mira')).toEqual(['You noted this for today:', judo]);
  expect(tell('2027-02-03T20:00', 'Mira and Paul')).toEqual([
    'You noted this for tomorrow:',
    'Mira’s class: the trip is on Thursday.',
    'Boots and a packed lunch.',
  ]);
  expect(tell('2027-02-02T09:00', 'Rufus', { startsAt: at('2027-02-03T10:00') / 1000 })).toEqual(['You noted this for tomorrow:', vet]);
  expect(tell('2027-02-09T20:00')).toEqual(['You noted this for tomorrow:', judo]);
});
