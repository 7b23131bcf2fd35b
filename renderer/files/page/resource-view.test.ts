import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { ResourceRecord, ResourceVersion } from '../../../common/services/resource/resource.ts';
import { MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES, mapResourceDetail, mapResourceVersions, resourceCorrectionTarget } from './resource-view.ts';

beforeAll(() => void setupI18n());

const NOW = Date.parse('2027-03-05T12:00:00Z');
const place = { locale: 'en', now: NOW };
const versions = mapResourceVersions(undefined, false, place);
const detail = (fields: Partial<ResourceRecord>) =>
  mapResourceDetail(ResourceRecord.create({ resourceId: 'r', resSize: 10, ...fields }), versions, false, place);

it.each([
  [{ name: 'Plan.pdf', resType: 'PDF' }, 'pdf', 'pdf', undefined],
  [{ name: 'Photo.jpeg', resType: 'jpeg' }, 'image', 'image', undefined],
  [{ name: 'Drawing.svg', resType: 'svg' }, 'image', 'image', undefined],
  [{ name: 'Talk.m4a', resType: 'other' }, 'audio', undefined, undefined],
  [{ name: 'Clip.webm', resType: 'other' }, 'video', 'video', undefined],
  [{ name: 'Notes', resType: 'md' }, 'markdown', 'markdown', 'markdown'],
  [{ name: 'Table.csv', resType: 'csv' }, 'sheet', 'csv', 'plain'],
  [{ name: 'main.mts', resType: 'mts' }, 'text', 'code', 'plain'],
  [{ name: 'Makefile', resType: 'other' }, 'text', 'text', 'plain'],
  [{ name: 'Scan.tif', resType: 'tif' }, 'unknown', undefined, undefined],
  [{ name: 'Old.doc', resType: 'doc' }, 'text', undefined, undefined],
  [{ name: 'Things.zip', resType: 'zip' }, 'unknown', undefined, undefined],
])('shows %j as %s', (fields, kind, media, editFormat) => {
  const { header, preview, resourceActions } = detail(fields);
  expect([header.previewKind, preview.media?.kind, resourceActions?.editFormat]).toEqual([kind, media, editFormat]);
  expect(resourceActions?.canPreviewAudio).toBe(kind === 'audio');
});

it('says in its heading what is known of the file', () => {
  const { header } = detail({
    name: 'Talk.m4a',
    resType: 'other',
    resFrom: 'artifacts/7',
    createAt: NOW - 5000,
    updateAt: NOW - 7_200_000,
  });
  expect(header).toMatchObject({ title: 'Talk.m4a', typeLabel: 'M4A', sizeLabel: '10 B', originLabel: 'Zelu generated' });
  expect([header.created, header.updated]).toEqual(['just now', '2h ago']);
  expect(detail({ name: ' ' }).header.title).toBe('r');
});

it('loads large contents only when they are asked for', () => {
  const loads = (resSize: number) => detail({ name: 'Plan.pdf', resSize }).preview.media?.autoLoad;
  const most = MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES;
  expect([loads(most), loads(most + 1), loads(Number.NaN)]).toEqual([true, false, true]);
});

it('lists the versions of a file, if it has any', () => {
  const answer = (...causes: string[]) => ({
    resourceId: 'r',
    activeVersion: 1,
    versions: causes.map((cause, index) => ResourceVersion.create({ version: causes.length - index, cause })),
  });
  const view = mapResourceVersions(answer('user_edit', 'renamed', ''), false, place);
  expect(view.versions.map(({ versionNo, current, changeSummary }) => [versionNo, current, changeSummary])).toEqual([
    [3, false, 'Saved edit'],
    [2, false, 'Updated'],
    [1, true, undefined],
  ]);
  const statuses = [mapResourceVersions(answer(), false, place), mapResourceVersions(undefined, true, place), versions];
  expect(statuses.map(({ status }) => status)).toEqual(['unavailable', 'error', 'loading']);
});

it('names the version of a correction only where it is known', () => {
  expect([3, 0, undefined].map((version) => resourceCorrectionTarget('r', version))).toMatchObject([{ expectedActiveVersion: 3 }, {}, {}]);
  expect(resourceCorrectionTarget('r', 0)).not.toHaveProperty('expectedActiveVersion');
});
