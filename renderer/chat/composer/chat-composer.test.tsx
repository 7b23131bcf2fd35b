// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { ChatComposer } from './chat-composer.tsx';

beforeAll(startI18n);
afterEach(cleanup);

it('shows a sent text no longer while the chat takes it, and again when it was refused', () => {
  const nothing = () => {};
  const composer = (draft: string, submitting: boolean) => (
    <ChatComposer
      {...{ draft, submitting, canSend: !submitting, attachments: [], attachmentsFull: false, showStop: false }}
      {...{ onDraftChange: nothing, onPickFiles: nothing, onRemoveAttachment: nothing, onStop: nothing, onSubmit: nothing }}
    />
  );
  const { rerender } = render(composer('Call Anna', false));
  const text = () => screen.getByRole<HTMLTextAreaElement>('textbox').value;
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter' });
  rerender(composer('Call Anna', true));
  expect(text()).toBe('');
  rerender(composer('Call Anna', false));
  expect(text()).toBe('Call Anna');
  // A message from elsewhere is on its way.
  rerender(composer('Call Tom', true));
  expect(text()).toBe('Call Tom');
});
