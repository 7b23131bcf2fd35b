import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import type { Reply } from '../../chat/reply.ts';
import { ServiceContext } from '../../context.ts';
import { createAssistant } from '../assistant.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-passages-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

interface Marked {
  readonly text: string;
  readonly occurrence?: number;
  readonly before?: string;
  readonly comment?: string;
}

/** Stores a document, says something of its passages as pages do, and answers what the document and the assistant say then. */
async function edit(content: string, message: string, passages: readonly Marked[]) {
  const file = { name: 'Plan.md', type: 'md', source: 'uploads', source_id: '', tag: '', content: Buffer.from(content) };
  const id = await context.files.add(account, file);
  const lines = passages.flatMap(({ text, occurrence = 1, before = '', comment }, index) => [
    `${index + 1}. Selected text (occurrence ${occurrence}): ${JSON.stringify(text)}`,
    `   Context before: ${JSON.stringify(before)}`,
    `   Context after: ""`,
    `   Comment: ${comment ? JSON.stringify(comment) : '(none — revise this passage as the message asks)'}`,
  ]);
  const hiddenText = [
    'Hello',
    `<document-annotations resource_id="${id}" name="Plan.md">\n${lines.join('\n')}\n</document-annotations>`,
    'Go',
  ];
  const chat = context.chats.create(account, { type: 'main_chat', title: '' });
  const refer = ChatMessageReference.create({ editor: { viewJson: '', selectionJson: '', quickAction: 'annotate' }, resourceIds: [id] });
  const said: string[] = [];
  const reply: Reply = {
    signal: new AbortController().signal,
    write: async (part) => void said.push(part),
    show: async () => {},
    add: async () => {},
    addBelow: () => {},
  };
  const question = {
    chat,
    message: context.chats.messages.add(chat, { role: 'user', text: message, refer }),
    hiddenText: hiddenText.join('\n\n'),
    timezone: 'UTC',
  };
  await createAssistant(context).answer(question, reply);
  const stored = context.files.find(account, id);
  return { text: stored && (await context.files.readText(account, stored)), version: stored?.version, said: said.join('') };
}

it.each([
  ['replace with "12 May"', 'We meet on Monday.', 'One. 12 May Two.'],
  ['Please replace this sentence with: We meet *later*.', 'We meet on Monday.', 'One. We meet &#42;later&#42;. Two.'],
  ['“We never meet.”', 'We meet on Monday.', 'One. We never meet. Two.'],
  ['Change this to “We meet today.”', 'We meet on Monday.', 'One. We meet today. Two.'],
  ['Delete it', 'We meet on Monday.', 'One. Two.'],
])('carries out %j', async (message, text, expected) => {
  const edited = await edit('One. We meet on Monday. Two.', message, [{ text }]);
  expect(edited).toMatchObject({ text: expected, version: 2 });
  expect(edited.said).toContain('We meet on Monday.');
});

it.each([
  'Replace with something friendlier',
  'Make it shorter',
  'Why?',
  'delete the last word and say why',
  'Rewrite this in German',
  'change to past tense',
])('changes nothing for %j, and says so', async (message) => {
  const { text, version, said } = await edit('One. Two.', message, [{ text: 'Two.' }]);
  expect([text, version]).toEqual(['One. Two.', 1]);
  expect(said).toContain('I can’t carry out');
});

it('changes each passage as its own comment says, all in one version', async () => {
  const passages = [{ text: 'Ann', comment: 'delete' }, { text: 'Ann', occurrence: 3, comment: '"Bob"' }, { text: 'Eve' }];
  const { text, version, said } = await edit('Ann met Ann and Ann, not Eve.', '1. delete\n2. "Bob"', passages);
  expect([text, version]).toEqual(['met Ann and Bob, not Eve.', 2]);
  expect(said).toContain('You haven’t said what to do with <quote>Eve</quote>');
});

it('keeps the line break behind two passages that are deleted side by side', async () => {
  const { text } = await edit('- Keep One. Two.\n- Three', 'delete', [{ text: 'One.' }, { text: 'Two.' }]);
  expect(text).toBe('- Keep \n- Three');
});

it.each([
  ['We meet on Monday at nine.', 'One. Later. Two.'],
  // The signs around the bold text would lose one half.
  ['on Mon', 'One. We meet on **Monday** at [nine](https://a.example). Two.'],
])('finds %j although bold text is in it', async (text, expected) => {
  const document = 'One. We meet on **Monday** at [nine](https://a.example). Two.';
  expect(
    (await edit(document, 'replace with "Later."', [{ text, before: 'One. We meet '.slice(0, text.startsWith('We') ? 5 : 13) }])).text,
  ).toBe(expected);
});

it('finds a passage beside a line separator, as other programs write them', async () => {
  expect((await edit('One.\u2028Two. Three.', 'delete', [{ text: 'Two.', before: 'One.\u2028' }])).text).toBe('One.\u2028Three.');
});

it('leaves a document alone that no longer says what was marked', async () => {
  const { version, said } = await edit('One. Two.', 'delete', [{ text: 'Two.', before: 'Three. ' }]);
  expect([version, said]).toEqual([1, expect.stringContaining('I’ve left it alone')]);
});
