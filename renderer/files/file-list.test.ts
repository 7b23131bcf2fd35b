import { expect, it } from 'vitest';
import { fileListItemOpenTarget, mapFileList } from './file-list.ts';

const file = (fileId: string) => ({ routeId: 'memory.file', fileId });
const task = (taskId: string) => ({ routeId: 'task', taskId });

it.each([
  ['a file', { file_id: 'f' }, file('f')],
  ['a file without an id', { title: 'Notes' }, file('file-0')],
  ['an insight', { file_id: 'insight:i', listening_chat_id: 7 }, { routeId: 'insight', insightId: 'i', source: 'file' }],
  ['a recap', { file_id: 'f', listening_chat_id: 7 }, { routeId: 'recap', listeningChatId: 7, source: 'file_preview' }],
  [
    'one of several recaps',
    { file_id: 'f', listening_chat_id: 7, recap_id: ' r ' },
    { routeId: 'recap', listeningChatId: 7, recapId: 'r', source: 'file_preview' },
  ],
  ['a task', { file_id: 'f', task_id: 'one' }, task('one')],
  ['a task by its number', { file_id: 'f', task_id: '12' }, task('two')],
  ['a task that no list has', { file_id: 'f', task_id: 'gone' }, task('gone')],
  ['the number of a task that no list has', { file_id: 'f', task_id: '13' }, file('f')],
  ['what a task has made', { file_id: 'f', task_id: 'one', resource_id: 'r' }, file('f')],
  ['nonsense', 7, file('file-0')],
])('opens %s', (_, card, target) => {
  const [item] = mapFileList({ files: [card] });
  expect(item && fileListItemOpenTarget(item, [{ id_str: 'one' }, { id: 12, id_str: 'two' }])).toEqual(target);
});
