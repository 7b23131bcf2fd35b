// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import type { RecapTranscript } from '../recaps/recap-state.ts';
import { ListeningFocusTranscript } from './focus-transcript.tsx';
import type { RecapTranscriptRow } from './transcript-rows.ts';

const drawParagraphs = vi.hoisted(() => vi.fn(() => 'Paragraphs'));
vi.mock('./paragraphs.tsx', () => ({ Paragraphs: drawParagraphs }));

beforeAll(startI18n);
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const empty: RecapTranscript = { status: 'ready', segments: [], total: 0, hasMore: false, loadingMore: false, live: true };
const full = { ...empty, segments: [{ key: 'p1' } as RecapTranscriptRow] };
const callbacks = { onLoadOlder: vi.fn(), onRetry: vi.fn() };
const view = (transcript: RecapTranscript, words = '', live = true) => (
  <ListeningFocusTranscript {...callbacks} transcript={transcript} live={live} liveTranscript={words} showCaption={false} />
);
const shown = () => screen.getByRole('region', { name: 'Transcript' }).textContent;

it('shows the first words until they are a paragraph, or for eight seconds', () => {
  const { rerender } = render(view({ ...empty, status: 'loading' }, 'We begin'));
  expect(shown()).toBe('');
  rerender(view(empty, 'We begin'));
  expect(shown()).toBe('We begin');
  rerender(view(empty));
  act(() => void vi.advanceTimersByTime(7999));
  expect(shown()).toBe('We begin');
  act(() => void vi.advanceTimersByTime(1));
  expect(shown()).toBe('Listening for speech…');
  rerender(view(empty, 'Again'));
  rerender(view(full));
  expect(shown()).toBe('Paragraphs');
  rerender(view(empty, 'Again', false));
  expect(shown()).toBe('No transcript is available for this session.');
});

it('isn’t drawn again for the words that are being spoken', () => {
  const { rerender } = render(view(full, 'We'));
  rerender(view(full, 'We begin'));
  expect(drawParagraphs).toHaveBeenCalledTimes(1);
});

it('offers to try again when there is nothing else to show', () => {
  const { rerender } = render(view({ ...empty, status: 'error' }));
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect([shown(), callbacks.onRetry.mock.calls.length]).toEqual(["Couldn't load the transcript.Retry", 1]);
  rerender(view({ ...full, status: 'error' }));
  expect(shown()).toBe('Paragraphs');
});
