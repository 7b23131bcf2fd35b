import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { fileListItemOpenTarget, mapFileList } from './file-list.ts';

beforeAll(() => void setupI18n());

const file = (fileId: string) => ({ routeId: 'memory.file', fileId });
const task = (taskId: string) => ({ routeId: 'task', taskId });

it.each([
  ['a file', { file_id: 'f' }, file('f')],
  ['a file without an id', { title: 'Notes' }, file('file-0')],
  ['an insight', { file_id: 'insight:i', listening_chat_id: 7 }, { routeId: 'insight', insightId: 'i', source: 'file' }],
  ['an insight by its own id', { file_id: 'insight:i', insight_id: 'j' }, { routeId: 'insight', insightId: 'j', source: 'file' }],
  ['a recap', { file_id: 'f', listening_chat_id: 7 }, { routeId: 'recap', listeningChatId: 7, source: 'file_preview' }],
  [
    'one of several recaps',
    { file_id: 'f', listening_chat_id: 7, recap_id: ' r ' },
    { routeId: 'recap', listeningChatId: 7, recapId: 'r', source: 'file_preview' },
  ],
  ['a task', { file_id: 'f', task_id: 'one' }, task('one')],
  ['a task by its number', { file_id: 'f', task_id: '12' }, task('two')],
  ['a task that no list has', { file_id: 'f', task_id: 'gone' }, task('gone')],
  ['what only the servers know as a task', { file_id: 'f', task_id: '0f8a2b1c-77de-4c3b-9a55-1e2d3c4b5a69' }, file('f')],
  ['what a task has made', { file_id: 'f', task_id: 'one', resource_id: 'r' }, file('f')],
  ['nonsense', 7, file('file-0')],
])('opens %s', (_, card, target) => {
  const [item] = mapFileList({ files: [card] });
  expect(item && fileListItemOpenTarget(item, [{ id_str: 'one' }, { id: 12, id_str: 'two' }])).toEqual(target);
});

it.each([
  [
    { title: 'a.md', file_type: 'md', updated_at: 940, version_count: 2.5 },
    { title: 'a.md', typeLabel: 'MD', previewKind: 'markdown', time: '1m ago', versionCount: 2 },
  ],
  [
    { file_type: 'pdf', status: 'deleted' },
    { title: 'Untitled file', typeLabel: 'PDF', deleted: true, time: '' },
  ],
  [
    { file_type: 'note', title: 'Buy milk', summary: 'Buy milk\nand bread' },
    { title: 'Note', summary: 'Buy milk\nand bread', previewKind: 'note' },
  ],
  [
    { file_type: 'listening_recap', title: 'Sync', updated_at: 940, recap: { status: 'processing' } },
    { time: '', recapProcessing: true },
  ],
  [{ file_type: 'listening_recap', recap: { status: 'processing' }, deleted_at: 7 }, { recapProcessing: undefined }],
  [{ thumbnail: 'https://example.com/a.png' }, { thumbnailUrl: 'https://example.com/a.png' }],
  [{ thumbnail: 'javascript:alert(1)' }, { thumbnailUrl: undefined }],
])('reads %j', (card, item) => {
  expect(mapFileList({ files: [card] }, 'en-US', 1_000_000)[0]).toMatchObject(item);
});
