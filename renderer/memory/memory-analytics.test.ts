import { beforeEach, expect, it, vi } from 'vitest';
import { trackEvent } from '../analytics/analytics.ts';
import { mapFileList } from '../files/file-list.ts';
import * as analytics from './memory-analytics.ts';
import { mapMemoryHomeToData } from './memory-home.ts';

vi.mock('../analytics/analytics.ts', async (original) => ({ ...(await original<object>()), trackEvent: vi.fn() }));
beforeEach(() => void vi.mocked(trackEvent).mockClear());

const directories = [
  { key: 'topics', count: 5 },
  { key: 'topics', count: 6 },
  { key: 'files', count: 1200 },
];

it.each([
  ['nothing read yet', undefined, [undefined, undefined, undefined]],
  ['no record', 'x', ['0', '0', '0']],
  ['directories', { directories }, ['5', '1,200', '0']],
  ['a breakdown, which wins', { memory_count: { breakdown: { topics: 0, files: '7' } }, directories }, ['0', '1,200', '0']],
])('counts the parts of the memory by %s', (_, home, counts) => {
  expect(mapMemoryHomeToData(home).dirs.map(({ count }) => count)).toEqual(counts);
});

const [picture, text] = mapFileList({
  files: [
    { file_id: 'p', file_type: 'png' },
    { file_id: 't', file_type: 'md' },
  ],
});
const skills = { items: [{ skill_id: ' s ', skill_source: 'zelu', maturity: '', activation_status: 'broken' }] };

it.each<[() => void, object | undefined]>([
  [() => analytics.trackMemoryDirectoryOpened('topics', { directories }), { directory: 'topics', source: 'memory_home', item_count: 5 }],
  [() => analytics.trackMemoryDirectoryOpened('recaps', { directories }), { directory: 'listening_recaps', item_count: 0 }],
  [() => analytics.trackMemoryDirectoryOpened('overview', {}), undefined],
  [() => analytics.trackMemoryDirectoryOpened({ section: 'people', personId: 'p' }, {}), undefined],
  [() => analytics.trackMemoryTopicOpened('t', undefined), { topic_id: 't', is_new: false }],
  [() => analytics.trackMemoryTopicOpened('t', { badge: 'New' }), { is_new: true }],
  [() => analytics.trackMemoryTopicSourceOpened('t', 'file'), { source: 'files_tab', target_type: 'file' }],
  [
    () => analytics.trackMemoryTopicEdited({ topicId: 't', action: 'delete', fromDetail: false }),
    { source: 'topic_list', selected_count: 1 },
  ],
  [() => picture && analytics.trackMemoryFileOpened(picture), { file_id: 'p', file_type: 'image', preview_mode: 'image_native' }],
  [() => text && analytics.trackMemoryFileOpened(text), { file_type: 'markdown', preview_mode: undefined }],
  [
    () => analytics.trackMemorySkillOpened('s', skills),
    { skill_id: 's', skill_source: 'zelu', maturity: undefined, activation_status: undefined },
  ],
])('reports %s', (track, properties) => {
  track();
  expect(vi.mocked(trackEvent).mock.calls.map(([, sent]) => sent)).toEqual(properties ? [expect.objectContaining(properties)] : []);
});
