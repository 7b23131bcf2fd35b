import { expect, it } from 'vitest';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import { sentMessageReference, sentMessageReferenceTarget } from './sent-reference.ts';

const on = (page: string, snapshot: unknown = null, others: MessageRefer = {}): MessageRefer => ({
  quoted_text: ' The \n plan ',
  view: { page, snapshot },
  ...others,
});
const marked = (selection: unknown, quick_action = 'annotate', resource_id_str = 'r1'): MessageRefer => ({
  editor: { view: { resource_id_str }, selection, quick_action },
});

it.each<[string, MessageRefer, string | undefined, unknown]>([
  ['nothing but blanks', { quoted_text: ' \n ' }, undefined, undefined],
  ['a quote', { quoted_text: 'So be it' }, 'text', undefined],
  ['outputs before a task', { quoted_text: 'x', output_ids: ['o'], task_ids: ['t'] }, 'text', { routeId: 'task', taskId: 't' }],
  ['a task', { quoted_text: 'x', task_ids: [' ', 't'] }, 'task', { routeId: 'task', taskId: 't' }],
  ['a to-do', on('', { task_id: 't' }, { todo_ids: ['d'] }), 'todo', { routeId: 'task', taskId: 't' }],
  ['a to-do of no task', { quoted_text: 'x', todo_ids: ['d'] }, 'todo', undefined],
  ['an edited skill', { quoted_text: 'x', skill_edit_id: 's' }, 'skill', { routeId: 'memory.skill', skillId: 's' }],
  ['an insight', on('insight_detail', { insight_id: 'i' }), 'insight', { routeId: 'insight', insightId: 'i' }],
  ['a lost insight', on('insight_action'), 'insight', { routeId: 'insight-list' }],
  ['a file by its contents', on('file_detail', {}, { resource_ids: ['r'] }), 'file', { routeId: 'resource', resourceId: 'r' }],
  ['a topic by its id alone', on('topic_detail', {}, { topic_ids: ['t'] }), 'topic', { routeId: 'memory.topic', topicId: 't' }],
  [
    'a recap',
    on('listening_detail', { listening_chat_id: '7', recap_id: 'c' }),
    'listening',
    { routeId: 'recap', listeningChatId: 7, recapId: 'c', source: 'zelu_panel' },
  ],
  ['a recap of no chat', on('listening_detail', { listening_chat_id: '' }), 'listening', 'memory.listening-recap'],
  ['an unknown page', on('moon_list'), 'topic', undefined],
  [
    'passages',
    marked({ annotations: [{ text: ' a\nb ' }, 'x', { text: '' }, { text: 'c' }] }),
    'annotation',
    { routeId: 'resource', resourceId: 'r1' },
  ],
  ['a broken list of passages', marked({ annotations: 'x' }, 'annotate', ''), 'annotation', undefined],
])('reads and opens %s', (_, refer, type, target) => {
  expect([sentMessageReference(refer)?.type, sentMessageReferenceTarget(refer)]).toEqual([type, target]);
});

it('counts the passages and puts them into one line', () => {
  expect(sentMessageReference(marked({ annotations: [{ text: ' a\nb ' }, { text: 'c' }] }))).toMatchObject({
    quotedText: 'a b · c',
    count: 2,
  });
  expect(sentMessageReference(marked(null))).toMatchObject({ quotedText: '', count: 1 });
  expect(sentMessageReference(marked({ text: 'd' }, 'edit_selection'))).toMatchObject({ quotedText: 'd', count: 1 });
});
