// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { initReactI18next } from 'react-i18next';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { DynamicChatCard } from '../../content/cards/dynamic/dynamic-chat-card.tsx';
import { agentCardToLocal } from '../../content/cards/model/local-card.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { notifyZeluQueryInvalidations } from '../../server/revalidation.ts';
import { markListeningRecapGenerating } from './recap-actions.ts';

let status: string;
let reads: number;

beforeAll(() => void setupI18n([initReactI18next], { language: 'en' }));
beforeEach(() => {
  vi.useFakeTimers();
  reads = 0;
  configureZeluServerSdk({
    fetch: async () => {
      reads++;
      return Response.json({ code: 0, data: { items: [{ listening_chat_id: 7, status, duration_minutes: 5 }] } });
    },
  });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
});

const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));
const shown = () => document.body.textContent;

/** Answers what scrolls the card in and out of view. */
async function drawRecap() {
  const card = agentCardToLocal({ type: 'ListeningRecapCard', dataSource: { listening_chat_id: 7 } }, 'm', 0);
  const element = (visible: boolean) => <DynamicChatCard card={card} ctx={{}} dwelled visible={visible} />;
  const { rerender } = render(element(true));
  await pass(0);
  return (visible: boolean) => rerender(element(visible));
}

it('asks for a recap while it is being made and in view, for ten minutes at most', async () => {
  status = 'processing';
  const setVisible = await drawRecap();
  expect([shown(), reads]).toEqual(['Listened for 5mRecapping…', 1]);
  await pass(20);
  expect(reads).toBe(5);
  setVisible(false);
  await pass(9 * 60);
  expect(reads).toBe(5);
  setVisible(true);
  await pass(10 * 60);
  expect(reads).toBe(12);
});

it('hides the old failure while a retry begins, until the service tells of a result', async () => {
  status = 'failed';
  await drawRecap();
  const failed = shown();
  expect(failed).toContain('Failed to generate recap');
  const retry = async () => {
    act(() => markListeningRecapGenerating({ listeningChatId: 7 }));
    await pass(5);
    expect(shown()).toContain('Recapping…');
  };
  await retry();
  await pass(30);
  expect(shown()).toBe(failed);
  await retry();
  await act(() => notifyZeluQueryInvalidations(new Set(['listening-summary:7:session'])));
  expect(shown()).toBe(failed);
});
