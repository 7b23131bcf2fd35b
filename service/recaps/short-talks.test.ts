/*
 * Plays two short scripted talks into a service context and reads the recap that results. One talk
 * settles something and the other nothing, so the test looks both for what has to be told and for
 * what must stay out.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { meet } from '../../tests/support/everyday/load-world.ts';
import { ServiceContext } from '../context.ts';
import { RecapWriter } from './writer.ts';

/** Calls of a few minutes, in which people settle one thing or two, or nothing. The user speaks first. */
const INVOICES = [
  'Hey, let me share my screen. One second.',
  'I see your calendar.',
  'Oops, wrong window. Now?',
  'Now I see the table, yes.',
  'Okay, so this is the export. There’s a column here that’s empty for everything before March.',
  'Huh. Why is that?',
  'Because we didn’t store the tax back then. I’d have to compute it again from the old rates.',
  'How long would that take?',
  'Maybe three days? It’s a lot of cases.',
  'Hm. They don’t even look at the tax.',
  'Then let’s leave the tax column out for now and send it without.',
  'Yeah, that sounds good. I’ll send them a sample today, so they can check the format.',
  'Perfect. Who is Mister Banana?',
  'That’s my test data. See you at lunch.',
];
/**
 * Nobody decides or takes on anything here, so there is nothing to tell.
 */
const SUNDAY = [
  'Hey you. What are you doing?',
  'Nothing. I’m lying on the sofa with the cat.',
  'Lucky. I went running and it was horrible.',
  'Why do you do that to yourself?',
  'I have no idea. The shoes were expensive.',
  'Did you see the film last night?',
  'Half of it. I fell asleep when they got to the island.',
  'That’s the best part. The old man was the killer.',
  'No way! The one with the boat?',
  'Yes. Okay, the cat wants to be fed.',
  'Give her a kiss. Bye.',
];

// A row holds the title, the lines, the patterns that must be found and one that must not. For
// Sunday, /\S/ forbids even a single visible character in summary and body, and the empty list
// asks for nothing.
it.each([
  [
    'Invoices',
    INVOICES,
    [/leave the tax column out/, /Priya: I'll send them a sample today/],
    /I see|this is the export|Huh|three days|Banana/,
  ],
  ['Sunday', SUNDAY, [], /\S/],
] as const)('tells of a short talk what came of it and no more: %s', async (title, said, holds, never) => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-short-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  try {
    const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
    // Made before the talk is held and not kept, as the result is read through the context.
    new RecapWriter({ ...context, takeFailure: () => false });
    const lines = said.map((text, at) => ({ speaker: 1 + (at % 2), text }));
    const { chat } = await meet(context, account, { title, startedAt: '2027-01-11T09:30:00+01:00', lines }, { 2: 'Priya' });
    const { body, summary } = context.recaps.find(account, { chat })!;
    // The scripts use curly apostrophes and the patterns straight ones.
    const told = `${summary}\n${body}`.replaceAll('’', "'");
    expect(told).not.toMatch(never);
    for (const line of holds) expect(told).toMatch(line);
  } finally {
    // In a finally block, so the directory goes even when an expectation fails.
    context.close();
    rmSync(directory, { recursive: true });
  }
});
