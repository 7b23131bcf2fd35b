// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { announceAccountChange } from '../../store.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { correctionOverlay } from './overlay.ts';
import { useTextCorrection } from './use-text-correction.ts';

/**
 * Shared by both cases, so its calls are cleared at the start of each.
 */
const refresh = vi.fn();
const correctText = vi.fn();
vi.stubGlobal('zelu', { dictionary: { correctText } });

// `meanwhile` runs while the correction is under way, before its answer arrives. The numbers
// expected are the notices queued, the targets in the overlay and the refreshes.
it.each([
  ['tells what has become of a correction', () => {}, [1, 1, 1]],
  ['shows nothing of it to the next user', announceAccountChange, [0, 0, 0]],
])('%s', async (_, meanwhile, expected) => {
  refresh.mockClear();
  correctText.mockImplementation(async () => {
    meanwhile();
    return { ok: true, correctedCount: 1, dictionaryStatus: 'saved' };
  });
  const getTarget = () => ({ kind: 'listeningRecap', listeningChatId: 7 }) as const;
  const { result } = renderHook(() => useTextCorrection({ getTarget, refresh }));
  // "Ann" must be found in this source text, or the hook would report a failure without calling
  // `correctText`.
  const field = { fieldPath: '/body', sourceText: 'Ann called.', prefix: '' };
  await result.current.onSubmitCorrection({ field, selectedText: 'Ann', renderedOccurrenceIndex: 0, correctedText: 'Anne' });
  expect([toastQueue.getSnapshot().length, correctionOverlay.getSnapshot().size, refresh.mock.calls.length]).toEqual(expected);
});
