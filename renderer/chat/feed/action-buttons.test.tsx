// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import '../../i18n/language.ts';
import { loadMarkdownRenderer } from '../../content/markdown/markdown.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { ChatCopyButton } from './action-buttons.tsx';

// The pages have it by the time that they show an answer.
beforeAll(loadMarkdownRenderer);
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

it('says so when the clipboard fails, and only then claims no copy', async () => {
  const writeText = vi.fn().mockRejectedValueOnce(new Error('Busy')).mockResolvedValue(undefined);
  vi.stubGlobal('zelu', { clipboard: { writeText } });
  const failed = vi.spyOn(notify, 'error');
  const onCopied = vi.fn();
  render(<ChatCopyButton text="It is [Lisbon](zelu://topic/detail?id=t1)" messageKey="7" onCopied={onCopied} />);
  fireEvent.click(screen.getByRole('button'));
  await waitFor(() => expect(failed).toHaveBeenCalledWith(expect.any(String), { id: 'chat-copy-failed-7' }));
  expect([screen.getByRole('button').dataset.copied, onCopied.mock.calls]).toEqual(['false', []]);
  fireEvent.click(screen.getByRole('button'));
  await waitFor(() => expect(screen.getByRole('button').dataset.copied).toBe('true'));
  expect([writeText.mock.lastCall, onCopied.mock.calls]).toEqual([['It is #Lisbon'], [['It is #Lisbon'.length]]]);
});
