import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { MemoryDocumentAnswer } from '../../common/server/api/memory-document.ts';
import { ERROR_NOT_FOUND, ERROR_STALE_REVISION } from '../../common/server/errors.ts';
import { ServiceContext } from '../context.ts';
import { speakAsAsked } from '../i18n/spoken-language.ts';
import { onboarding } from '../onboarding/api.ts';
import { aboutYou } from './about-you-api.ts';

function setUp() {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T11:00:00Z') });
  const directory = mkdtempSync(join(tmpdir(), 'zelu-about-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  onTestFinished(() => {
    vi.useRealTimers();
    context.close();
    rmSync(directory, { recursive: true });
  });
  for (const feature of [onboarding, aboutYou]) feature(context);
  const account = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email').account;
  const { aboutYou: document } = context;
  return {
    context,
    account,
    document,
    read: () => document.read(account),
    say: (text: string) => {
      const chat = context.chats.create(account, { type: 'main_chat', title: 'Me' });
      return context.chats.messages.ask(chat, 'ada', { text }, '').question;
    },
    save: (change: (markdown: string) => string, from = document.read(account)) =>
      document.replace(account, change(from.markdown), from.rev),
  };
}

const linesOf = ({ entries }: MemoryDocumentAnswer) => entries.map(({ section, text, source }) => `${section}: ${text} (${source})`);
const EMAIL = 'basics: E-mail: ada@example.com (settings)';

it('begins with what the settings and the first conversation tell', () => {
  const { document, account, read } = setUp();
  expect(read()).toMatchObject({ updated_at: 1_798_455_600, head: { name: 'Ada', identity: '', summary: { state: 'none' } } });
  document.learnRole(account, 'Founder');
  const { markdown, head, sections, updated_at } = read();
  expect(markdown).toBe(
    '# Ada\n\n## Basics\n\n- E-mail: ada@example.com\n\n## Work\n\n- Role: Founder\n\n## People around you\n\n## Preferences\n\n## Notes\n',
  );
  expect([head.identity, sections.length, updated_at]).toEqual(['Founder', 5, 1_798_455_601]);
});

it('remembers whatever says something, and nothing that only names it', async () => {
  const { read, say } = setUp();
  const orders = [
    'Remember: the spare key hangs behind the piano',
    'Please remember that our landlord collects the rent on Mondays.',
    'Remember that I moved to the night shift this month.',
    'Remember the drinks for the party',
    'Remember the song Anna played',
    'Remember that the van needs diesel tomorrow',
  ];
  for (const order of orders) say(order);
  const kept = ['I moved to the night shift', 'Our landlord collects the rent on Mondays', 'The spare key hangs behind the piano'];
  await vi.waitFor(() => expect(read().entries).toHaveLength(kept.length + 1), 10_000);
  const told = read()
    .entries.slice(1)
    .map(({ text }) => text.replace(/\.$/, ''));
  expect(told.sort()).toEqual(kept);
});

it('never keeps alone what was taken back', () => {
  const { context, account, document, read, say, save } = setUp();
  const told = (text: string) => {
    const chat = context.chats.create(account, { type: 'main_chat', title: 'Me' });
    context.chats.messages.remember(context.chats.messages.ask(chat, 'ada', { text }, '').question);
  };
  told('Ben can’t eat peanuts, save that for me');
  say('No, it’s sesame he can’t eat. Peanuts are fine.');
  told('I live in Porto.');
  say('Sorry, I live in Braga.');
  const right = 'notes: Ben can’t eat sesame. Peanuts are fine. (chat)';
  expect(linesOf(read())).toEqual([EMAIL, 'basics: I live in Braga. (chat)', right]);
  // What is said of it much later is only proposed.
  save((markdown) => markdown.replace(/- Ben.*/, '- Ben can’t eat sesame'));
  vi.setSystemTime('2027-02-01T11:00:00Z');
  say('Actually, Ben can’t eat walnuts.');
  expect(read().entries.flatMap(({ text, conflict }) => (conflict ? [[text, conflict.text]] : []))).toEqual([
    ['Ben can’t eat sesame', 'Ben can’t eat walnuts.'],
  ]);
  document.forgetMessages(account, () => true);
  expect(linesOf(read())).toEqual([EMAIL, 'notes: Ben can’t eat sesame (handwritten)']);
});

it('puts right at once what the user corrects days later, or when they are told it', () => {
  const { read, say } = setUp();
  say('I live in Porto.');
  say('Remember that Leni’s recital is on the 9th, I bring the cake');
  say('Remember that the vet is closed on 16 May');
  vi.setSystemTime('2027-01-04T11:00:00Z');
  say('Sorry, I live in Braga, not Porto');
  say('sorry, the recital begins on the 8th, not the 9th');
  say('When is the vet closed?');
  say('no, it’s the 17th');
  expect(read().entries.map(({ text, conflict }) => [text, conflict])).toEqual([
    ['E-mail: ada@example.com', undefined],
    ['I live in Braga.', undefined],
    ['Leni’s recital is on the 8th, I bring the cake', undefined],
    ['The vet is closed on 17 May', undefined],
  ]);
});

it('puts right the day of a birthday, whichever others are known', () => {
  const { read, say } = setUp();
  say('My birthday is on 12 May.');
  say('Remember that Ida’s birthday is on 3 June');
  vi.setSystemTime('2027-01-04T11:00:00Z');
  say('When is my birthday?');
  say('No, it’s the 14th');
  expect(linesOf(read()).slice(1)).toEqual(['basics: My birthday is on 14 May. (chat)', 'notes: Ida’s birthday is on 3 June (chat)']);
  vi.setSystemTime('2027-01-08T11:00:00Z');
  say('Sorry, my birthday is the 15th');
  expect(linesOf(read())[1]).toBe('basics: My birthday is on 15 May. (chat)');
});

it('puts right whatever a corrected message had told', () => {
  const { read, say } = setUp();
  say('Remember that my brother Otto is deaf in one ear');
  say('sorry, the left ear, and it’s Emil not Otto');
  expect(linesOf(read()).slice(1)).toEqual([
    'people: My brother Emil is deaf in the left ear (chat)',
    'people: My brother is called Emil. (chat)',
  ]);
});

it('keeps the language in which it was begun, and knows its sections in each', () => {
  const { document, account, read, say, save } = setUp();
  speakAsAsked('de', () => document.learnRole(account, 'Gärtnerin'));
  const german = speakAsAsked('ja', read);
  expect(german.sections.map(({ title }) => title)).toEqual(['Allgemeines', 'Arbeit', 'Menschen um dich herum', 'Vorlieben', 'Notizen']);
  expect([german.head.identity, german.markdown]).toEqual(['Gärtnerin', expect.stringContaining('- メール：ada@example.com\n')]);
  // The address isn't the user's to change, in whichever language it stood there.
  const after = save((markdown) => markdown.replace('## Vorlieben', '').replace('- Beruf', '- Leads a team\n- Beruf'), german);
  expect(after.changes.ignored).toBe(1);
  say('I work for Northwind. Remember that the gate code is 4711.');
  document.addImported(account, [{ heading: '仕事', text: 'Speaks at fairs' }], 'Codex');
  expect(linesOf(save((markdown) => `${markdown}\n## Preferencias\n\n- Tea`))).toEqual([
    EMAIL,
    'work: Leads a team (handwritten)',
    'work: Beruf: Gärtnerin (onboarding)',
    'work: I work for Northwind. (chat)',
    'work: Speaks at fairs (import)',
    'notes: The gate code is 4711. (chat)',
    'preferences: Tea (handwritten)',
  ]);
});

it('keeps of a saved text what was there, and takes all else as written by the user', () => {
  const { read, say, save } = setUp();
  say('I live in Porto. Remember that I fly without luggage.');
  const before = read();
  vi.setSystemTime('2026-12-30T11:00:00Z');
  const after = save((markdown) =>
    markdown
      .replace('## Notes', '## Travel')
      .replace('- I fly', '- By **train**, if I can\n\nNever at night  \n<br />\n- I fly')
      .replace('## Work\n', ''),
  );
  expect(linesOf(after)).toEqual([
    EMAIL,
    'basics: I live in Porto. (chat)',
    expect.stringMatching(/^\d+: By train, if I can \(handwritten\)$/),
    expect.stringMatching(/^\d+: Never at night \(handwritten\)$/),
    expect.stringMatching(/^\d+: I fly without luggage. \(chat\)$/),
  ]);
  expect(after.markdown).toContain('## Travel\n\n- By **train**, if I can\n- Never at night\n- I fly without luggage.\n');
  expect(after.entries.at(-1)).toMatchObject({ profile_id: before.entries.at(-1)?.profile_id, date: before.entries.at(-1)?.date });
  expect(after.changes.ignored).toBe(0);
  expect(read()).toMatchObject({ rev: after.rev, markdown: after.markdown });
  // A renamed section stays the same one.
  const renamed = save((markdown) => markdown.replace('## Travel', '## On the way'));
  expect(renamed.sections.at(-1)).toEqual({ ...after.sections.at(-1), title: 'On the way' });
});

it.each([
  ['another name', (text: string) => text.replace('# Ada', '# Countess'), 1, []],
  ['another address', (text: string) => text.replace('ada@', 'countess@'), 1, []],
  ['neither', (text: string) => text.slice(text.indexOf('## Work')), 2, []],
  ['a longer address', (text: string) => text.replace('.com', '.com.br'), 1, []],
  ['text behind the address', (text: string) => text.replace('.com', '.com I run'), 0, ['basics: I run (handwritten)']],
  ['another name beside a new line', (text: string) => `${text.replace('# Ada', '# A')}- New`, 1, ['notes: New (handwritten)']],
])('leaves name and address as the settings have them: %s', (_, change, ignored, added) => {
  const { save, read } = setUp();
  const { markdown } = read();
  const saved = save(change);
  expect([saved.changes.ignored, saved.entries[0]?.text, saved.head.name]).toEqual([ignored, 'E-mail: ada@example.com', 'Ada']);
  expect(linesOf(saved).slice(1)).toEqual(added);
  if (ignored === 1 && added.length === 0) expect(saved).toMatchObject({ markdown, rev: '0' });
});

it('refuses a text for an older document, unless the document says the same already', () => {
  const { read, save, say } = setUp();
  const old = read();
  const write = (markdown: string) => `${markdown}- I run daily\n`;
  const saved = save(write, old);
  expect(save(write, old)).toEqual(saved);
  say('I live in Porto.');
  expect(() => save(write, old)).toThrow(expect.objectContaining({ code: ERROR_STALE_REVISION, status: 409 }));
  expect(linesOf(read())).toContain('notes: I run daily (handwritten)');
});

it('asks before it replaces what the user told or wrote', () => {
  const { context, document, account, read, say, save } = setUp();
  const conflict = () => read().entries[1]?.conflict;
  for (const home of ['Porto', 'Rome', 'Porto']) say(`I live in ${home}.`);
  expect([linesOf(read()), conflict()]).toEqual([[EMAIL, 'basics: I live in Porto. (chat)'], undefined]);
  const { rev } = save((markdown) => markdown.replace('Porto', 'Lisbon'));

  const { updated_at } = read();
  say('I live in Ghent.');
  const { profile_id = '' } = conflict() ?? {};
  expect(conflict()).toEqual({ profile_id, text: 'I live in Ghent.', source_label: 'Chat' });
  expect(read()).toMatchObject({ rev, updated_at: updated_at + 1 });
  expect(linesOf(document.resolve(account, profile_id, false, rev))).toContain('basics: I live in Lisbon. (handwritten)');
  expect(() => document.resolve(account, profile_id, false, rev)).toThrow(expect.objectContaining({ code: ERROR_NOT_FOUND }));
  say('I live in Ghent.');
  expect(conflict()).toBeUndefined();

  say('I live in Oslo.');
  expect(() => document.resolve(account, conflict()!.profile_id, true, '1')).toThrow(
    expect.objectContaining({ code: ERROR_STALE_REVISION }),
  );
  const taken = document.resolve(account, conflict()!.profile_id, true, rev);
  expect(linesOf(taken)).toEqual([EMAIL, 'basics: I live in Oslo. (chat)']);
  expect(context.aboutYou.facts(account)).toHaveLength(1);
});

it('writes a portrait of what it knows for sure, anew after each change', () => {
  const { read, say, save } = setUp();
  say('I live in Porto.');
  expect(read().head.summary).toEqual({ state: 'none', text: null, highlights: [] });
  vi.setSystemTime('2026-12-29T11:00:00Z');
  say('I work for Northwind. My daughter is called Mia.');
  const text = 'You live in Porto and work for Northwind. Your daughter is called Mia.';
  expect(read().head).toMatchObject({
    identity: 'Northwind · Porto',
    summary: { state: 'ready', text, highlights: ['Porto', 'Northwind', 'Mia'] },
  });
  expect(save((markdown) => `${markdown}- I run\n`).head.summary).toMatchObject({ state: 'ready', text });
  expect(save((markdown) => markdown.replace('Porto', 'Rome')).head.summary).toMatchObject({ state: 'stale', text });
  expect(read().head.summary).toMatchObject({ state: 'ready', text: text.replace('Porto', 'Rome') });
});

it('tells what holds by now with all else that was told, and proposes it where the user has written', () => {
  const { read, say, save } = setUp();
  say('Remember that the pool opens at nine.');
  say('Remember that I have choir on Tuesdays.');
  say('Remember that the code of the red gate is 4711.');
  save((markdown) => markdown.replace('4711', '4710'));
  vi.setSystemTime('2027-01-04T11:00:00Z');
  say('Remember that the pool opens at ten.');
  say('Remember that the code of the blue gate is 4712.');
  say('Choir has moved, it’s Mondays from now on');
  say('They changed the code of the red gate, 4713');
  expect(read().entries.map(({ text, conflict }) => [text, conflict?.text])).toEqual([
    ['E-mail: ada@example.com', undefined],
    ['The pool opens at ten.', undefined],
    ['I have choir on Mondays.', undefined],
    ['The code of the red gate is 4710.', 'The code of the red gate is 4713.'],
    ['The code of the blue gate is 4712.', undefined],
  ]);
});

it('adds what another tool knows, but nothing twice', () => {
  const { document, account, say, save, read } = setUp();
  say('I live in Porto.');
  save((markdown) => `${markdown}- I work for Northwind\n`);
  const add = (...facts: string[]) =>
    document.addImported(
      account,
      facts.map((fact) => ({ heading: fact.split(' / ')[0] ?? '', text: fact.split(' / ')[1] ?? '' })),
      'Claude Code',
    );
  const facts = [
    'Career / Likes *short* meetings',
    ' / Lives in Porto',
    'Career / Works at Contoso',
    ' / Name: Ada',
    ' / Has a bike',
    ' / has a bike!',
  ];
  expect(add(...facts)).toEqual({ work: 1, notes: 1 });
  expect(add(...facts)).toEqual({});
  expect(read().entries.map(({ text, source_label, conflict }) => [text, source_label, conflict?.text])).toEqual([
    ['E-mail: ada@example.com', 'Settings', undefined],
    ['I live in Porto.', 'Chat', undefined],
    ['Likes *short* meetings', 'Claude Code', undefined],
    ['I work for Northwind', '', 'Works at Contoso'],
    ['Has a bike', 'Claude Code', undefined],
  ]);
});

it('replaces only what other tools knew, and what the first answers told when they are given again', () => {
  const { document, account, read, say } = setUp();
  document.learnRole(account, 'Founder');
  document.learnRole(account, 'Designer');
  document.addImported(account, [{ heading: 'Basics', text: 'Lives in Rome' }], 'Codex');
  say('I live in Porto.');
  document.addImported(account, [{ heading: 'Basics', text: 'Lives in Ghent' }], 'Codex');
  expect(linesOf(read())).toEqual([EMAIL, 'basics: I live in Porto. (chat)', 'work: Role: Designer (onboarding)']);
  expect(read().entries.map(({ conflict }) => conflict?.text)).toEqual([undefined, 'Lives in Ghent', undefined]);
});

it('keeps each child and each pet, but none twice', () => {
  const { read, say } = setUp();
  const told = [
    'My son is called Leo.',
    'My son is called Max.',
    'My son’s name is Leo.',
    'My dog is called Leo.',
    'My wife is called Eva.',
  ];
  for (const text of [...told, 'My wife is called Ida.']) say(text);
  const people = told.filter((_, at) => at !== 2).map((text) => `people: ${text} (chat)`);
  expect(linesOf(read()).slice(1)).toEqual(people);
  expect(read().entries.at(-1)?.conflict?.text).toBe('My wife is called Ida.');
  expect(read().head.summary.text).toBe('Your sons are called Leo and Max, your dog is called Leo and your wife is called Eva.');
});

it('forgets with a chat what it told, but nothing that the user has edited', () => {
  const { context, account, read, say, save } = setUp();
  say('I live in Ghent. My dog is called Rex.');
  say('I live in Oslo.');
  const chatOf = (id: string) => context.chats.find(account, Number(id));
  save((markdown) => markdown.replace('Rex', 'Max'));
  const [first, second] = context.store.prepare<[], string>('SELECT CAST(id AS TEXT) FROM chat ORDER BY id').pluck().all().map(chatOf);
  context.chats.delete(first!);
  const { entries } = read();
  expect(entries.map(({ text, conflict }) => [text, conflict])).toEqual([
    ['E-mail: ada@example.com', undefined],
    ['I live in Oslo.', undefined],
    ['My dog is called Max.', undefined],
  ]);
  context.chats.delete(second!);
  expect(linesOf(read())).toEqual([EMAIL, 'people: My dog is called Max. (handwritten)']);
});

it('learns what the user says of themselves in a call, and forgets it with the call', () => {
  const { context, account, read } = setUp();
  const session = context.listenings.addEnded(account, 'Call', 1_798_455_600, 60);
  const say = (words: string, source: 'microphone' | 'systemAudio', startMs: number) => ({ words, source, startMs, endMs: startMs + 900 });
  context.transcripts.add(session, [
    say('I play the cello.', 'microphone', 0),
    say('Ask Delyth, my accountant.', 'microphone', 1000),
    say('I live in Porto.', 'systemAudio', 2000),
  ]);
  const span = { started_at: session.started_at, end_at: session.end_at };
  const recap = context.recaps.begin(session, { ...span, id: '', kind: 'session_full' });
  context.recaps.change(recap, { status: 'ready' });
  expect(linesOf(read()).slice(1)).toEqual([
    'basics: I play the cello. (listening)',
    'people: My accountant is called Delyth. (listening)',
  ]);
  context.chats.delete(context.chats.find(account, session.chat)!);
  expect(linesOf(read())).toEqual([EMAIL]);
});
