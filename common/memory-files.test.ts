import { expect, it } from 'vitest';
import { detailFromMessage, fileCardFromMessage, listPageFromMessage } from './memory-files.ts';
import {
  MemoryDataMemoryAssetPreview,
  MemoryDataMemoryFile,
  MemoryDataMemoryFileCard,
  MemoryDataMemoryFileDetail,
  MemoryDataMemoryFileList,
  MemoryDataTopicPill,
} from './services/memory/files.ts';

const EMPTY = { file_id: '', title: '', categories: [], topics: [] };

it.each<[Partial<MemoryDataMemoryFile>, object]>([
  [{}, {}],
  [
    { summary: '', size: 0 },
    { summary: '', size_bytes: 0 },
  ],
  [{ topics: [MemoryDataTopicPill.create({ topicId: '7', badge: '' })] }, { topics: [{ topic_id: '7', title: '', badge: '' }] }],
  [{ imageMetadata: { format: '', width: 4, height: 0 } }, { image_metadata: { format: '', width: 4, height: 0 } }],
  [{ sourceJson: '{}', sourceRefJson: '[]' }, { source: {} }],
  [{ sourceJson: 'Chat', sourceRefJson: 'null' }, {}],
])('gives %o the keys of what is there, and no others', (file, record) => {
  expect(fileCardFromMessage(MemoryDataMemoryFile.create(file))).toStrictEqual({ ...EMPTY, ...record });
});

it('ends with a page that has no cursor, or an empty one', () => {
  const cursorOf = (nextCursor?: string) => listPageFromMessage(MemoryDataMemoryFileList.create({ nextCursor })).next_cursor;
  expect([undefined, '', '7'].map(cursorOf)).toEqual([null, null, '7']);
});

it('has a detail only of a file, and of its highlights those that say something', () => {
  const preview = MemoryDataMemoryAssetPreview.create({
    payloadJson: '7',
    highlightsJson: ['"a"', '{"text":"b"}', 'plain', '3', '[]', 'null'],
  });
  expect(detailFromMessage(MemoryDataMemoryFileDetail.create({ preview }))).toBeUndefined();
  const detail = detailFromMessage(MemoryDataMemoryFileDetail.create({ preview, file: MemoryDataMemoryFileCard.create() }));
  expect(detail).toMatchObject({ file: { summary: '', size_bytes: 0 }, topics: [] });
  expect(detail?.preview).toStrictEqual({ mode: '', highlights: ['a', { text: 'b' }] });
  expect(detail).not.toHaveProperty('versions');
});
