import { expect, it } from 'vitest';
import { normalizeListeningRecapCardData, normalizeRecapContentRef } from './recap-data.ts';

const recap = (more: object = {}) => ({ listening_chat_id: 7, status: 'ready', ...more });
const read = (more?: object) => normalizeListeningRecapCardData(recap(more));

it('drops what it can’t use of a recap, and keeps the rest', () => {
  expect(normalizeListeningRecapCardData({ status: 'ready' })).toBeUndefined();
  const { shell } = read({
    title: 'Budget',
    status: 'later',
    recap_kind: 'weekly',
    topics: [{ id: 1 }, { id: 't' }],
    todos: [
      { id_str: ' ', content: 'no id' },
      { id_str: '1', content: 'Call Anna', completed: 'yes' },
    ],
    episode_refs: [{ episode_id: 'e', recap_id: 'r', started_at: 1 }],
  }) as NonNullable<ReturnType<typeof read>>;
  expect(shell).toMatchObject({ headline: 'Budget', status: 'processing', recap_kind: 'session_full', episode_refs: [] });
  expect([shell.topics, shell.todos.map(({ content, completed }) => [content, completed])]).toEqual([
    [{ id: 't', title: '' }],
    [['Call Anna', false]],
  ]);
});

it.each([
  [{}, 'empty'],
  [{ summary: ' \n', topics: [{ id: 't', title: ' ' }] }, 'empty'],
  [{ content_state: 'low_signal' }, 'low_signal'],
  [{ next_steps: ['Ask Tom'] }, ''],
  [{ status: 'processing' }, ''],
])('knows whether a recap %j has anything to read', (more, state) => expect(read(more)?.shell.content_state).toBe(state));

it.each([
  [{ recap_kind: 'session', recap_id: null }, {}, true],
  [{ recap_kind: 'session', recap_id: null, content_version: 1.5 }, {}, false],
  [{ recap_kind: 'session', recap_id: 'r' }, { recap_id: 'r' }, false],
  [{ recap_kind: 'manual', recap_id: '' }, { recap_id: '' }, false],
  [{ recap_kind: 'episode', recap_id: 'r' }, { recap_id: 'r' }, true],
  [{ recap_kind: 'episode', recap_id: 'r' }, {}, false],
  [{ recap_kind: 'session', listening_chat_id: 8 }, {}, false],
])('names the content %j of a recap %j: %s', (ref, more, isNamed) => {
  const shell = read(more)?.shell as NonNullable<ReturnType<typeof read>>['shell'];
  const named = normalizeRecapContentRef({ listening_chat_id: 7, content_version: 1, ...ref }, shell);
  expect(named !== undefined).toBe(isNamed);
});
