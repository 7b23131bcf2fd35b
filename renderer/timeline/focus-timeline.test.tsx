// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { ListeningFocusTimeline, type ListeningFocusTimelineProps } from './focus-timeline.tsx';
import { PENDING_ROUTINES } from './routine-roster.ts';
import type { TimelineRow } from './timeline-rows.ts';
import type { TimelineVM } from './use-listening-timeline.ts';

startI18n();
beforeEach(() => {
  const observer = class {
    observe() {}
    disconnect() {}
  };
  vi.stubGlobal('ResizeObserver', observer);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const base = (id: string) => ({
  seq: 1,
  id,
  createdAt: new Date(2026, 4, 6, 15, 5).getTime(),
  objectType: '',
  objectId: '',
  actorType: 'sidekick',
  actorId: 'r',
  iconUrl: '',
  title: '',
  source: { kind: 'sidekick' as const, label: 'Question keeper', sidekickId: 'r' },
});
const message = (text: string, status = ''): TimelineRow => ({
  ...base(text + status),
  kind: 'listening_message',
  text,
  status,
  statusLine: '',
  cards: [],
  outputId: 'o',
});

const EMPTY: TimelineVM = { status: 'ready', rows: [], listeningId: '', olderBeforeSeq: 0, loadingOlder: false, canLoadOlder: false };
const onLoadOlder = vi.fn();
const draw = ({ timeline, ...props }: Partial<Omit<ListeningFocusTimelineProps, 'timeline'>> & { timeline?: Partial<TimelineVM> }) => (
  <ListeningFocusTimeline
    timeline={{ ...EMPTY, ...timeline }}
    ownerChatId={7}
    live
    onRetry={() => {}}
    onLoadOlder={onLoadOlder}
    {...props}
  />
);

const ROUTINE = { id: 'r', name: 'Question keeper', icon: '', iconUrl: '' };
const roster = (status: string) => ({ ...PENDING_ROUTINES, routines: [{ ...ROUTINE, status }] });
const writing = message('', 'writing');

it.each([
  ['that just begins', {}, ''],
  ['in which a routine listens', { routines: roster('active') }, '1 routine is listening'],
  ['in which none does', { routines: roster('paused') }, 'No routines are listening'],
  ['whose only routine is at its first work', { routines: roster('active'), timeline: { rows: [writing] } }, '1 routine is listening'],
  ['that failed to load', { timeline: { status: 'error' } }, "Couldn't load the Listening Timeline."],
  ['that has ended without anything', { live: false, timeline: { rows: [writing] } }, 'No Listening outputs were generated'],
  ['in the small window', { presentation: 'floating' }, 'Listening for insights…'],
  ['with something to show', { routines: roster('active'), timeline: { rows: [message('Who pays?')] } }, 'Listening'],
] as const)('says what is known of a session %s', (_, props, text) => {
  const { container } = render(draw(props as Parameters<typeof draw>[0]));
  expect(container.textContent).toContain(text);
  expect(container.querySelectorAll('article').length).toBe(text === 'Listening' ? 1 : 0);
});

it('asks for older rows once for each visit to the upper end', () => {
  const rows = Array.from({ length: 20 }, (_, index) => message(`Row ${index}`));
  const { container } = render(draw({ timeline: { rows, olderBeforeSeq: 5, canLoadOlder: true } }));
  const scroller = container.querySelector('[data-text-selectable]') as HTMLElement;
  const scrollTo = (top: number) => fireEvent.scroll(scroller, { target: { scrollTop: top } });
  onLoadOlder.mockClear();
  for (const top of [900, 100, 50, 900, 150]) scrollTo(top);
  expect(onLoadOlder).toHaveBeenCalledTimes(2);
});

it('asks by itself while there is too little to scroll, but only once for each place', () => {
  onLoadOlder.mockClear();
  const timeline = { rows: [message('Row')], olderBeforeSeq: 5, canLoadOlder: true };
  const { rerender } = render(draw({ timeline }));
  rerender(draw({ timeline: { ...timeline, loadingOlder: true, canLoadOlder: false } }));
  rerender(draw({ timeline }));
  expect(onLoadOlder).toHaveBeenCalledTimes(1);
  screen.getByRole('button', { name: 'Load more' });
  rerender(draw({ timeline: { ...timeline, olderBeforeSeq: 3 } }));
  expect(onLoadOlder).toHaveBeenCalledTimes(2);
});

it.each([
  ['half of the sentence', [0, 4, 0, 14], 'new office'],
  ['nothing', undefined, 'The new office opens in May.'],
  ['more than this message', [0, 3, 1, 5], 'The new office opens in May.'],
] as const)('replies to the whole message, or to what is selected of it: %s', async (_, range, quoted) => {
  const onReply = vi.fn();
  const rows = [message('The new office opens in May.'), message('Who pays?')];
  render(draw({ timeline: { rows }, onReply }));
  // Once the texts are drawn for good: until then, they stand there plain.
  await vi.waitFor(() => expect(document.querySelector('[data-markdown-fallback]')).toBeNull(), 15_000);
  const texts = [await screen.findByText('The new office opens in May.'), await screen.findByText('Who pays?')].map(
    ({ firstChild }) => firstChild as Text,
  );
  getSelection()?.removeAllRanges();
  if (range) getSelection()?.setBaseAndExtent(texts[range[0]] as Text, range[1], texts[range[2]] as Text, range[3]);
  fireEvent.click(screen.getAllByRole('button', { name: 'Reply' })[0] as HTMLElement);
  const [reference] = onReply.mock.lastCall ?? [];
  expect([reference.title, reference.refer.quoted_text]).toEqual([quoted, quoted]);
});

it('lets new rows wait while the user aims at a button, but not for long', () => {
  vi.useFakeTimers();
  const first = message('First');
  const { container, rerender } = render(draw({ timeline: { rows: [first] } }));
  const count = () => container.querySelectorAll('article').length;
  const come = (...texts: string[]) => rerender(draw({ timeline: { rows: [first, ...texts.map((text) => message(text))] } }));
  const aim = () => fireEvent.pointerMove(screen.getAllByRole('button', { name: 'Copy' })[0] as HTMLElement);
  aim();
  come('Second');
  expect(count()).toBe(1);
  fireEvent.pointerMove(container.querySelector('article') as HTMLElement);
  expect(count()).toBe(2);
  aim();
  come('Second', 'Third');
  expect(count()).toBe(2);
  act(() => vi.advanceTimersByTime(3000));
  expect(count()).toBe(3);
  vi.useRealTimers();
});
