// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import type { RecapTranscript } from '../recaps/recap-state.ts';
import { TranscriptColumn } from './transcript-column.tsx';
import type { RecapTranscriptRow } from './transcript-rows.ts';

beforeAll(startI18n);
afterEach(cleanup);

const row = (more: Partial<RecapTranscriptRow> = {}): RecapTranscriptRow => ({
  ...{ key: 'k', text: 'Yes', timeLabel: '5:32 pm', side: 'local', speakerIndex: 1, speakerLabel: 'Ana', speakerId: 'A', canAssign: true },
  ...more,
});
const draw = (transcript: Partial<RecapTranscript>) => {
  const whole: RecapTranscript = { status: 'ready', segments: [], total: 0, hasMore: true, loadingMore: false, live: false, ...transcript };
  const [onLoadMore, onRetry, onAssignSpeaker] = [vi.fn(), vi.fn(), vi.fn()];
  const { container } = render(
    <TranscriptColumn transcript={whole} onLoadMore={onLoadMore} onRetry={onRetry} onAssignSpeaker={onAssignSpeaker} />,
  );
  const buttons = screen.queryAllByRole<HTMLButtonElement>('button');
  return { text: container.textContent, buttons: buttons.map(({ textContent, disabled }) => [textContent, disabled]), onAssignSpeaker };
};

/** The avatar and the name. */
const SPEAKER = [
  ['S1', false],
  ['Ana · MicrophoneEdit name', false],
];
it.each<[string, Partial<RecapTranscript>, string, unknown[]]>([
  ['that can’t be read', { status: 'error' }, 'Couldn’t load the transcript.Retry', [['Retry', false]]],
  ['without words', {}, 'No transcript yet', []],
  ['that is there although a read has failed', { status: 'error', segments: [row()] }, 'Yes', [...SPEAKER, ['Load more', false]]],
  ['of which more is coming', { segments: [row()], loadingMore: true }, 'Loading...', [...SPEAKER, ['Loading...', true]]],
  ['of a running session', { segments: [row()], live: true }, 'Yes', [...SPEAKER]],
  ['of nobody who could be named', { segments: [row({ canAssign: false, side: 'remote' })], hasMore: false }, 'Ana · 5:32 pmYes', []],
])('draws a transcript %s', (_, transcript, text, buttons) => {
  const drawn = draw(transcript);
  expect([drawn.text, drawn.buttons]).toEqual([expect.stringContaining(text), buttons]);
});
