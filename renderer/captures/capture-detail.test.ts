// @vitest-environment jsdom
import { beforeAll, expect, it } from 'vitest';
import { DERIVED_TITLE_CODE_POINTS } from '../../common/derived-title.ts';
import type { CaptureRecord } from '../../common/server/api/capture.ts';
import { startI18n } from '../i18n/language.ts';
import { captureState, mapCaptureDetail } from './capture-detail.ts';

beforeAll(startI18n);

const NOW = 1_800_000_000_000;
const record = (fields: Partial<CaptureRecord>): CaptureRecord => ({
  capture_id: 'a',
  capture_type: 'note',
  title: '',
  text: '',
  summary: '',
  status: 'ready',
  created_at: 0,
  updated_at: NOW / 1000 - 300,
  resource_id_str: '',
  chat_id_str: '7',
  ...fields,
});
const long = '👍🏽 '.repeat(DERIVED_TITLE_CODE_POINTS);

it.each<[string, Partial<CaptureRecord>, object]>([
  ['a note without a title', { text: 'Bring two' }, { title: 'Note', heading: '', meta: 'ready · 5m ago', note: 'plain' }],
  ['one that is called as it begins', { title: 'Bring two', text: '\n Bring two\nof them' }, { title: 'Note', heading: '' }],
  [
    'one whose long beginning was cut',
    { title: [...long].slice(0, DERIVED_TITLE_CODE_POINTS).join('').trim(), text: long },
    { heading: '' },
  ],
  ['one with a title', { title: ' Adapters ', text: 'Bring two' }, { heading: 'Adapters', meta: 'note · ready · 5m ago' }],
  [
    'a Markdown note under its own heading',
    { title: 'Adapters', text: ' ## Adapters\nBring two', resource_id_str: '9' },
    { title: 'Note', heading: '', note: 'markdown', resourceId: '9' },
  ],
  ['a key moment without words', { capture_type: 'highlight' }, { title: 'Capture', meta: 'highlight · ready · 5m ago', note: undefined }],
  ['a photo', { capture_type: 'photo', title: 'A.png', text: 'x', status: 'processing' }, { title: 'A.png', text: '', processing: true }],
])('shows %s', (_, fields, detail) => {
  expect(mapCaptureDetail(record(fields), 'en', NOW)).toMatchObject(detail);
});

it.each([
  ['', 'unavailable', false, 'missing'],
  ['a', 'unavailable', false, 'failed'],
  ['a', 'loading', false, 'loading'],
  ['a', 'error', false, 'failed'],
  ['a', 'ready', true, 'ready'],
] as const)('is for the id "%s" with the status "%s" %s: %s', (id, status, hasRecord, state) => {
  expect(captureState(id, status, hasRecord)).toBe(state);
});
