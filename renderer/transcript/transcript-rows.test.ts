// @vitest-environment jsdom
import { beforeAll, expect, it } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { normalizeTranscriptPage } from './transcript-page.ts';
import { buildTranscriptRows, formatTranscriptTime } from './transcript-rows.ts';

beforeAll(startI18n);

const rowOf = (item: object, sessionStartAt = 0) => {
  const page = normalizeTranscriptPage({
    items: [{ text: 'Yes', absolute_start_ms: 1500, absolute_end_ms: 2000, speaker: 'A', speaker_index: 2, ...item }],
    speakers: { ' A ': ' Ana ', B: ' ', C: 'Mara' },
    speaker_bindings: [
      { asr_label: 'A', label_id: 'p1' },
      { asr_label: 'B', label_id: 7 },
    ],
  });
  return page && buildTranscriptRows(page, sessionStartAt)[0];
};

it.each([
  ['a known person', {}, { speakerLabel: 'Ana', speakerLabelId: 'p1', isUser: false, speakerIndex: 2, canAssign: true, key: 'row-1500-' }],
  ['the user', { speaker: 'C' }, { speakerLabel: 'Mara', speakerLabelId: undefined, isUser: true }],
  [
    'a name from the meeting',
    { speaker: 'B', speaker_name: 'Ben' },
    { speakerLabel: 'Ben', meetingName: 'Ben', speakerLabelId: undefined, isUser: false },
  ],
  ['an empty name', { speaker_name: '' }, { speakerLabel: 'Speaker 2', meetingName: undefined }],
  ['nobody known', { speaker: 'speaker_unknown' }, { speakerLabel: 'Speaker', speakerIndex: 0, canAssign: false }],
  ['nobody known in a segment', { speaker: 'speaker_unknown', segment_id: ' s1 ' }, { canAssign: true, key: 's1' }],
  ['no speaker', { speaker: 5, segment_id: ' ', segment_ids: ['s2'] }, { speakerId: undefined, canAssign: false, key: 's2' }],
  ['the microphone', { lane: 'microphone', source_seq: '3' }, { side: 'local', key: 'row-1500-3' }],
  ['the computer', { lane: 'system' }, { side: 'remote' }],
])('names %s', (_, item, row) => expect(rowOf(item)).toMatchObject(row));

it('tells the time of day where the session’s start is known, and leaves out what is no paragraph', () => {
  expect(rowOf({}, new Date('2026-03-04T17:32:00').getTime() / 1000)?.timeLabel).toBe('5:32 pm');
  expect(rowOf({})?.timeLabel).toBe('1s');
  expect(rowOf({ absolute_end_ms: undefined })).toBeUndefined();
});

it.each([
  [-5, '0s'],
  [59_999, '59s'],
  [240_000, '4m0s'],
  [3_723_000, '1h2m3s'],
])('writes %i ms as %s', (milliseconds, text) => expect(formatTranscriptTime(milliseconds)).toBe(text));
