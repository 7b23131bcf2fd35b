// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { UserMessage } from './user-message.tsx';

beforeAll(startI18n);
afterEach(cleanup);

it('shows the commands of known skills by name, and opens them', () => {
  const todos = { id: 's1', title: 'To-dos', command: '/todos' };
  const onOpenSkill = vi.fn();
  const message = {
    key: 'm1',
    msgId: 'm1',
    role: 'user',
    text: '/todos Buy milk, not /todos2 or /unknown',
    cards: [],
  } as unknown as ChatMessageVM;
  render(<UserMessage message={message} skills={[todos]} onOpenSkill={onOpenSkill} />);
  const token = screen.getByRole('button', { name: 'Open To-dos' });
  expect(token.parentElement?.textContent).toBe('To-dos Buy milk, not /todos2 or /unknown');
  fireEvent.keyDown(token, { key: 'Enter' });
  expect(onOpenSkill).toHaveBeenCalledWith(todos);
});
