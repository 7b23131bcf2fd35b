/*
 * Checks how a reference row becomes a file: its kind of preview, label and time, thumbnail and
 * ids. Each case names only the fields it is about.
 */
import { expect, it } from 'vitest';
import { artifactFileFromReference } from './artifact-file.ts';
import type { ReferenceRow } from './task-item.ts';

const PICTURE = 'https://files.example/p.png';

// Each case gives what differs from a plain row, and what is expected of the file.
it.each<[Partial<ReferenceRow>, object]>([
  [
    { resType: 'application/pdf', meta: 'pdf · 5m ago' },
    { previewKind: 'pdf', typeLabel: 'PDF', time: '5m ago' },
  ],
  [
    { resType: 'text/csv', meta: '.csv · Mar 5 · late' },
    { previewKind: 'sheet', typeLabel: 'CSV', time: 'Mar 5 · late' },
  ],
  [{ resType: 'pptx' }, { previewKind: 'slides', typeLabel: '', time: '' }],
  [
    { resType: 'md', meta: 'Yesterday' },
    { previewKind: 'markdown', typeLabel: '', time: 'Yesterday' },
  ],
  [{ title: 'Plan.MD' }, { previewKind: 'markdown' }],
  [{ resType: 'mdx' }, { previewKind: 'text' }],
  [
    { isImage: true, url: PICTURE },
    { previewKind: 'image', thumbnailUrl: PICTURE },
  ],
  [
    { isImage: true, url: 'javascript:alert(1)' },
    { previewKind: 'image', thumbnailUrl: undefined },
  ],
  [
    { title: '17', meta: 'Missing resource' },
    { id: '17-3', resourceId: undefined, time: 'Missing resource' },
  ],
  [{ target: { kind: 'resource', id: '9' } }, { id: '9', resourceId: '9' }],
  [{ target: { kind: 'task', id: '9' } }, { id: '9', resourceId: undefined }],
])('shows %j as a file', (row, expected) => {
  // The index is always 3, so a row titled "17" without a target gets the id "17-3".
  const file = artifactFileFromReference({ icon: 'file-text', title: 'Plan', ...row }, 3);
  // The function leaves these two keys out when they don't apply. Setting them to undefined first
  // lets a case expect undefined, and a real value still replaces it.
  expect({ resourceId: undefined, thumbnailUrl: undefined, ...file }).toMatchObject(expected);
});
