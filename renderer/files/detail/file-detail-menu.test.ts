import { beforeAll, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import type { FileVersionsView } from '../file-view.ts';
import { buildFileDetailMenu, type FileDetailMenuOptions, versionHistoryItems } from './file-detail-menu.ts';

beforeAll(() => void setupI18n());

const none = () => {};
const versionsView: FileVersionsView = {
  status: 'available',
  versions: [
    { id: '2', versionNo: 2, current: true, changeSummary: 'Saved edit' },
    { id: '1', versionNo: 1, current: false },
  ],
};
const resourceActions = { resourceId: 'r', fileName: 'a.md', canEditText: true, canPreviewAudio: false };
const resource = { onOpen: none, onDownload: none, onExportPdf: none };

const labels = (options: Partial<FileDetailMenuOptions>) =>
  buildFileDetailMenu({ editing: false, markdownPreview: false, showSource: false, onShowSource: none, ...options }).map((item) =>
    'divider' in item ? '-' : item.label,
  );

it.each<[Partial<FileDetailMenuOptions>, string]>([
  [
    { resourceActions, resource, markdownPreview: true, versionsView, onDelete: none },
    'Open Download Save as PDF - Rendered Source - Versions - Delete file',
  ],
  [{ resourceActions, resource, versionsView: { ...versionsView, status: 'unavailable' } }, 'Open Download'],
  [{ resourceActions, resource: { onOpen: none }, onStartEdit: none }, 'Open Edit'],
  [{ markdownPreview: true, onDelete: none }, 'Rendered Source - Delete file'],
  [{ onDelete: none, fileDeleted: true }, ''],
  [{ resourceActions, resource, markdownPreview: true, versionsView, onDelete: none, editing: true }, ''],
])('offers for %j "%s"', (options, menu) => {
  expect(labels(options).join(' ')).toBe(menu);
});

it('goes back to any version but the current one', () => {
  const onActivate = vi.fn();
  const items = versionHistoryItems(versionsView, onActivate);
  expect(items.map((item) => 'label' in item && item.label)).toEqual(['v2 · Saved edit · Current', 'v1 · Updated']);
  for (const item of items) if ('onClick' in item) item.onClick?.();
  expect(onActivate.mock.calls).toEqual([[1]]);
  expect(versionHistoryItems({ ...versionsView, status: 'error' }, onActivate)).toEqual([{ label: "Couldn't load versions." }]);
});
