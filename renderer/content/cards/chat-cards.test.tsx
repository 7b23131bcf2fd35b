// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { Activity } from 'react';
import { initReactI18next } from 'react-i18next';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { todoCardData } from '../../../common/todo-card.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { notifyZeluQueryInvalidations, notifyZeluQueryReconnected } from '../../server/revalidation.ts';
import { ChatCards } from './chat-cards.tsx';
import { agentCardsToLocal } from './model/local-card.ts';

/** The observers of the page, with what each of them watches. */
const observers = new Map<IntersectionObserverCallback, Set<Element>>();

class ViewportObserver {
  readonly #elements = new Set<Element>();
  constructor(report: IntersectionObserverCallback) {
    observers.set(report, this.#elements);
  }
  observe = (element: Element) => void this.#elements.add(element);
  unobserve = (element: Element) => void this.#elements.delete(element);
  disconnect = () => this.#elements.clear();
}

/** The to-dos that were asked for. */
let reads: string[];

beforeAll(() => void setupI18n([initReactI18next], { language: 'en' }));
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('IntersectionObserver', ViewportObserver);
  reads = [];
  configureZeluServerSdk({
    fetch: async (_, init) => {
      const [id] = JSON.parse(String(init?.body)).todo_id_strs;
      reads.push(id);
      return Response.json({ code: 0, data: todoCardData([{ id_str: id, content: `To-do ${id}` }] as never) });
    },
  });
});
afterEach(async () => {
  cleanup();
  observers.clear();
  await clearZeluQueryCache();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const slots = () => [...document.querySelectorAll('[data-card-type]')];
const texts = () => slots().map(({ textContent }) => textContent);
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/** Scrolls until the cards at these places are in view. */
const scrollTo = (...places: number[]) =>
  act(() => {
    for (const [report, elements] of observers) {
      const entries = [...elements].map((target) => ({ target, isIntersecting: places.includes(slots().indexOf(target)) }));
      report(entries as unknown as IntersectionObserverEntry[], {} as IntersectionObserver);
    }
  });

const todo = (id: string) => ({ type: 'TodoCard', dataSource: { todo_id_strs: [id] } });
const message = (cards: object[], isListeningClue = false) => ({
  key: 'm',
  cards: agentCardsToLocal(cards as Record<string, unknown>[], 'm'),
  isListeningClue,
});

it('reads each card that stayed in view once, and no other', async () => {
  const cards = () => <ChatCards message={message([todo('1'), todo('2'), todo('3')])} />;
  const { rerender } = render(cards());
  scrollTo(0, 1);
  await pass(200);
  rerender(cards());
  scrollTo(1, 2);
  await pass(150);
  expect(reads).toEqual(['2']);
  expect(slots().map((slot) => slot.getAttribute('data-visible'))).toEqual(['false', 'true', 'true']);
  await act(() => notifyZeluQueryInvalidations(new Set(['todo:card:1'])));
  scrollTo(0);
  scrollTo(0, 1);
  await pass(1000);
  expect(reads).toEqual(['2', '1']);
  scrollTo(1);
  await act(() => notifyZeluQueryReconnected());
  scrollTo(0, 1);
  await pass(1000);
  expect(reads).toEqual(['2', '1', '2', '1']);
});

it('reads again in a chat that comes back, since it has heard of no change', async () => {
  const chat = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <ChatCards message={message([todo('1'), todo('2')])} />
    </Activity>
  );
  const { rerender } = render(chat('visible'));
  scrollTo(0, 1);
  await pass(300);
  rerender(chat('hidden'));
  await pass(60_000);
  rerender(chat('visible'));
  scrollTo(1);
  await pass(1000);
  expect(reads).toEqual(['1', '2', '2']);
});

it('loads at once where nobody can tell what is in view', async () => {
  vi.stubGlobal('IntersectionObserver', undefined);
  Reflect.deleteProperty(window, 'IntersectionObserver');
  render(<ChatCards message={message([todo('1')])} />);
  await pass(0);
  expect(texts()).toEqual([expect.stringContaining('To-do 1')]);
});

it('shows another object in the place of the one before', async () => {
  const { rerender } = render(<ChatCards message={message([todo('1')], true)} />);
  scrollTo(0);
  await pass(300);
  const [slot] = slots();
  rerender(<ChatCards message={message([todo('2')], true)} />);
  scrollTo(0);
  await pass(300);
  expect(slots()).toEqual([slot]);
  expect(texts()).toEqual([expect.stringContaining('To-do 2')]);
});

it('puts a notice in the place of a card that can’t be drawn, and leaves its neighbours whole', () => {
  const broken = [
    { type: 'ListeningRecapCard', props: { view: { kind: 'ready', title: {} } } },
    { type: 'ListeningRecapCard', props: { view: { kind: 'episode-interaction', phase: 'constructor', reason: {} } } },
  ];
  const status = { type: 'StatusCard', props: { milestones: [{ label: 'Draft', status: 'constructor' }] } };
  const note = { type: 'CaptureCard', props: { capture_type: 'constructor', subline: 'Plan' } };
  vi.spyOn(console, 'error').mockImplementation(() => {});
  render(<ChatCards message={message([status, ...broken, note])} />);
  const notice = 'This card could not be displayed.';
  expect(texts()).toEqual([expect.stringContaining('To do'), notice, notice, expect.stringContaining('Plan')]);
});
