// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type ChatReadOptions, useChatSessionRead } from './use-chat-session-read.ts';

function show(options: Partial<ChatReadOptions> = {}) {
  const onMarkRead = vi.fn();
  const props: ChatReadOptions = { chatId: 7, unread: true, onMarkRead, ...options };
  const { result, rerender } = renderHook(useChatSessionRead, { initialProps: props });
  return {
    marked: () => onMarkRead.mock.calls.length,
    change: (next: Partial<ChatReadOptions>) => rerender({ ...props, ...next }),
    scroll: (isAtLiveEdge: boolean) => act(() => result.current(isAtLiveEdge)),
  };
}

it('takes a chat for read when it is opened, and a new answer when its end is in sight', () => {
  const { marked, change, scroll } = show({ unread: undefined });
  expect(marked()).toBe(0);
  change({ unread: true });
  expect(marked()).toBe(1);
  change({ unread: false });
  scroll(false);
  change({ unread: true });
  expect(marked()).toBe(1);
  scroll(true);
  expect(marked()).toBe(2);
  change({ chatId: 8, unread: true });
  expect(marked()).toBe(3);
});

it('waits for the end where being opened isn’t enough', () => {
  const { marked, scroll } = show({ requireLiveEdge: true });
  expect(marked()).toBe(0);
  scroll(true);
  expect(marked()).toBe(1);
});
