/*
 * Pins the pure conversions behind a conversation: attachment kinds, tool names, stored messages
 * turned into view models, and references in both directions. Messages, sources and references are
 * built with the `create` functions of the service's own types, so a test names just the fields it
 * is about. Nothing is rendered, and no state is shared between the tests.
 */
import { expect, it } from 'vitest';
import { ChatMessage, ChatMessageReference, ChatMessageSource, ChatMessageTool } from '../../../common/services/chat/chat.ts';
import { attachmentImageSrc, classifyAttachment, messageAttachmentKind } from './attachments.ts';
import { createErrorMessage, routineFromChatMessages, routineSource, sdkChatMessageToVM, sidekickFromChatMessage } from './message.ts';
import { homeContent, messageReference, sendReference } from './refer.ts';
import { humanizeToolName } from './trace.ts';

// The type is looked at before the name: `notes` with `image/png` matches by its prefix, and with
// `png` by the extension list. `archive.tar.gz` counts by its last extension, `gz`, which is in no
// list, so it falls through to `file`.
it.each([
  ['track.MP3', undefined, 'audio'],
  ['mp3', undefined, 'audio'],
  ['notes', 'image/png', 'image'],
  ['notes', 'png', 'image'],
  ['clip.mov', undefined, 'video'],
  ['archive.tar.gz', undefined, 'file'],
  [undefined, undefined, 'file'],
])('takes %s (%s) for %s', (name, type, kind) => {
  expect(classifyAttachment(name, type)).toBe(kind);
});

// The preview comes first in the list of candidates. A refused one is skipped and the search goes
// on to `resUrl`.
it('shows a picture from this page first, and none from an unsafe address', () => {
  const picture = { name: 'a', isImage: true, previewUrl: 'blob:x', resUrl: '/agent/resource/1' };
  expect(attachmentImageSrc(picture)).toBe('blob:x');
  expect(attachmentImageSrc({ ...picture, previewUrl: 'javascript:alert(1)' })).not.toBe('javascript:alert(1)');
  // With no `kind` and `isImage` false, the name decides.
  expect(messageAttachmentKind({ name: 'a.mp3', isImage: false })).toBe('audio');
});

// `mcp__only` has two pieces, one short of prefix, server and tool, so its prefix stays as a word.
it.each([
  ['mcp__github__create_issue', 'Create Issue'],
  ['webSearch', 'Web Search'],
  ['mcp__only', 'Mcp Only'],
  ['calendar.listEvents', 'Calendar List Events'],
])('calls the tool %s "%s"', (name, words) => {
  expect(humanizeToolName(name)).toBe(words);
});

// `createAt` is in seconds, so 5 becomes 5000 ms. Without thinking, the trace starts and ends at
// that moment.
it('draws a stored message, with tools that ended before they were done', () => {
  const tools = [ChatMessageTool.create({ id: 't', name: 'search', status: 'calling' })];
  const message = ChatMessage.create({
    id: 'm',
    role: 'assistant',
    text: 'Hi',
    createAt: 5,
    tools,
    cardsJson: ['no JSON', '{"type":"X"}'],
  });
  const view = sdkChatMessageToVM(message, { streaming: false });
  expect(view).toMatchObject({ key: 'm', role: 'assistant', pending: false, createdAt: 5000, trace: { startedAt: 5000, endedAt: 5000 } });
  expect(view.trace?.steps).toEqual([{ kind: 'tool', id: 't', name: 'search', desc: '', status: 'incomplete' }]);
  // The unreadable first text still takes up a place, as an unsupported card.
  expect(view.cards.map(({ status }) => status)).toEqual(['unsupported', 'ready']);
  // `runActive` overrides its default, `streaming`: a run may go on while this text no longer
  // grows.
  expect(sdkChatMessageToVM(message, { streaming: false, runActive: true }).trace?.steps[0]?.status).toBe('calling');
});

// Both calls may fall in the same millisecond, so the counter in the key has to tell them apart.
it('gives every error a key of its own', () => {
  expect(createErrorMessage('a').key).not.toBe(createErrorMessage('a').key);
});

// `Number` makes 0 of the first and NaN of the second, and neither is a positive safe integer.
it.each([
  ['0', undefined],
  ['abc', undefined],
  ['12', 12],
])('reads the chat %s that a routine was asked in as %s', (fromChatId, id) => {
  // `triggerKind` isn't set here, so the value comes from `trigger`.
  expect(routineSource(ChatMessageSource.create({ kind: 1, fromChatId, trigger: 'schedule' }))).toMatchObject({
    kind: 'asked',
    triggerKind: 'schedule',
  });
  expect(routineSource(ChatMessageSource.create({ kind: 1, fromChatId }))?.fromChatId).toBe(id);
  // A kind outside the table gives no source at all, whatever the other fields hold.
  expect(routineSource(ChatMessageSource.create({ kind: 99, fromChatId }))).toBeUndefined();
});

it('finds the one routine of a chat', () => {
  const of = (id: string, name: string) => ({
    sidekick: sidekickFromChatMessage(ChatMessage.create({ sidekickIntent: { sidekickId: id, name } })),
  });
  // The entry without a routine is skipped, ` 1 ` is trimmed to the same id, and the later name
  // wins. A second id, or a routine without a name, gives up the whole answer.
  expect(routineFromChatMessages([of('1', 'Brief'), {}, of(' 1 ', 'Briefing')])).toEqual({ id: '1', name: 'Briefing' });
  expect(routineFromChatMessages([of('1', 'Brief'), of('2', 'Other')])).toBeUndefined();
  expect(routineFromChatMessages([of('1', '')])).toBeUndefined();
});

it.each<[input: Parameters<typeof sendReference>[0], reference: unknown]>([
  [{ resourceIds: [] }, undefined],
  [{ resourceIds: ['a'] }, { resourceIds: ['a'] }],
  [
    { refer: { resource_ids: ['a', 'b'], task_ids: [] }, resourceIds: ['b', 'c'] },
    { resourceIds: ['a', 'b', 'c'], taskIds: [] },
  ],
  [
    { refer: { skill_edit_id: null, view: { page: 'p', snapshot: { a: 1 } } }, resourceIds: [] },
    { resourceIds: [], view: { page: 'p', snapshotJson: '{"a":1}' } },
  ],
])('sends %o as %o', (input, reference) => {
  expect(sendReference(input)).toEqual(reference);
  // `toEqual` ignores the order of keys, while the JSON text pins it too.
  expect(JSON.stringify(sendReference(input))).toBe(JSON.stringify(reference));
});

it('reads back what a message refers to', () => {
  const refer = ChatMessageReference.create({
    resourceIds: ['a'],
    view: { page: 'p', snapshotJson: 'no JSON' },
    homeContentJson: '{"kind":"recap"}',
  });
  const read = messageReference(refer);
  expect(read).toMatchObject({ resource_ids: ['a'], task_ids: [], view: { page: 'p' }, home_content: { kind: 'recap' } });
  expect(read).not.toHaveProperty('routine_ids');
  // No text, no record, an unknown kind and broken JSON all end as undefined instead of throwing.
  for (const json of ['', '[]', '{"kind":"other"}', '{']) expect(homeContent(json)).toBeUndefined();
});
