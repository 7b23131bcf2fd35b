// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { initReactI18next } from 'react-i18next';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { InsightFeedback } from './insight-feedback.tsx';

const onAskMore = vi.fn();
const onFeedback = vi.fn<(reason: string, phase: string) => Promise<void>>(async () => {});

beforeAll(() => void setupI18n([initReactI18next], { language: 'en' }));
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  render(<InsightFeedback onAskMore={onAskMore} onFeedback={onFeedback} />);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

it('keeps a choice after three seconds, until which it can be undone', async () => {
  press('Not now');
  expect(screen.getByRole('button', { name: 'Raise the bar' }).hasAttribute('disabled')).toBe(true);
  await pass(2000);
  press('Undo · 1');
  await pass(5000);
  expect(onFeedback.mock.calls).toEqual([
    ['not_now', 'clicked'],
    ['not_now', 'undone'],
  ]);
  press('Not relevant');
  await pass(2999);
  expect(onFeedback).toHaveBeenCalledTimes(3);
  await pass(1);
  expect(onFeedback).toHaveBeenLastCalledWith('not_relevant', 'committed');
  expect(screen.getByRole('status').textContent).toBe('Feedback sent: Not relevant');
});

it('asks again when the choice could not be stored', async () => {
  onFeedback.mockImplementation(async (_, phase) => {
    if (phase === 'committed') throw new Error('refused');
  });
  press('Not now');
  await pass(3000);
  expect(screen.getByRole('button', { name: 'Not now' }).hasAttribute('disabled')).toBe(false);
});

it('takes it as meant when the user leaves at once', () => {
  press('Already know this');
  cleanup();
  expect(onFeedback).toHaveBeenLastCalledWith('known', 'committed');
});

it('puts a question for the user', () => {
  press('Raise the bar');
  expect(onAskMore).toHaveBeenCalledExactlyOnceWith('Give me a higher-bar / benchmark-level version');
  expect(onFeedback.mock.calls).toEqual([['raise_bar', 'clicked']]);
});
