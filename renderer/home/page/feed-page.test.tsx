// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HomeFeedItem, HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { startI18n } from '../../i18n/language.ts';
import { presentHomeFeed } from '../feed/present-home-feed.ts';
import type { HomeFeedPageState, HomeListeningControlState, HomePageAction, HomePagination } from '../records.ts';
import { ForYouFeedPage } from './feed-page.tsx';
import { plotFractions } from './plot-fractions.ts';
import { planArrival } from './use-arrival.ts';

startI18n();
// jsdom has no layout, so it can't scroll.
Object.assign(Element.prototype, { scrollTo() {}, scrollIntoView() {} });
const onAction = vi.fn<(action: HomePageAction) => void>();
beforeEach(() => onAction.mockClear());
afterEach(cleanup);

const snapshot = {
  ...{ filter: 'all', next_cursor: null, policy_timezone: 'UTC', completeness: 'complete', entries: {}, routine_filter_options: [] },
  pinned: { need_you: null, dismiss_scope: null },
};

function stateOf(items: readonly object[], fields: object = {}): HomeFeedPageState {
  const all = items.map((item) => ({ item_id: 'i', title: 'Title', display_at: 1, can_remove: true, chat: {}, detail: {}, ...item }));
  const value = { snapshot: { ...snapshot, ...fields, items: all as unknown as HomeFeedItem[] } as unknown as HomeFeedSnapshot };
  const present = { ...value, loading: false, error: null, hasNewContent: false, scrollResetId: 0 };
  return presentHomeFeed(present, { routines: new Map(), images: new Map() }, 'Hello.', 'en', 0);
}

const show = (state: HomeFeedPageState, pagination?: HomePagination) =>
  render(<ForYouFeedPage state={state} onAction={onAction} pagination={pagination} />);

const delivery = { kind: 'routine_delivery', delivery: { kind: 'routine_delivery', routine_id: '1' }, unread_delivery_count: 1 };
const file = { primary_artifact: { artifact_id: 'a', kind: 'file', title: 'Plan.pdf', target: { kind: 'resource', resource_id: 'r' } } };
const image = { primary_artifact: { ...file.primary_artifact, kind: 'image', title: 'Photo' } };
const mail = { primary_artifact: { ...file.primary_artifact, kind: 'email', title: 'Offer' } };
const meeting = { kind: 'meeting', phase: 'upcoming', participant_labels: [], preview: [], routine_outputs: [], more_count: 0 };
const live = { ...meeting, phase: 'listening', recording: {} };
const recap = { ...meeting, kind: 'listening', phase: 'recap_ready' };
const preview = [{ kind: 'next_steps', items: [{ label: 'Ask', action: 'zelu://m' }] }];

it.each<[object, string, HomePageAction]>([
  [delivery, 'Routine', { type: 'openAvatar', itemId: 'i' }],
  [meeting, 'Calendar', { type: 'openItem', itemId: 'i' }],
  [live, 'Calendar', { type: 'openAvatar', itemId: 'i' }],
  [delivery, 'Title', { type: 'openItem', itemId: 'i' }],
  [live, 'Listening', { type: 'tapStatusTag', itemId: 'i' }],
  [delivery, 'Chat', { type: 'chat', itemId: 'i', anchor: { left: 0, top: 0 } }],
  [{ ...delivery, ...file }, 'Share', { type: 'share', itemId: 'i' }],
  [{ ...delivery, ...file }, 'Plan', { type: 'openArtifact', itemId: 'i', artifactId: 'a' }],
  [{ ...delivery, ...image }, 'Photo', { type: 'openArtifact', itemId: 'i', artifactId: 'a' }],
  [{ ...delivery, ...mail }, 'Email', { type: 'openArtifact', itemId: 'i', artifactId: 'a' }],
  [{ ...delivery, ...file, artifact_count: 2 }, 'View all', { type: 'viewAllArtifacts', itemId: 'i' }],
  [{ ...recap, preview }, 'Ask', { type: 'performPreviewAction', itemId: 'i', actionId: '0:0' }],
  [{ ...recap, preview }, 'View listening recap', { type: 'viewDocument', itemId: 'i' }],
  [{ ...recap, phase: 'recap_failed', commands: [{ kind: 'retry_recap' }] }, 'Retry', { type: 'retry', itemId: 'i' }],
  [{ ...meeting, commands: [{ kind: 'prepare_meeting' }] }, 'Prep with Zelu', { type: 'prepWithZelu', itemId: 'i' }],
  [
    { ...recap, routine_outputs: [{ routine_id: '1', title: 'Done' }] },
    'Done',
    { type: 'openRoutineReference', itemId: 'i', routineId: '1' },
  ],
  [
    { ...recap, routine_outputs: [{ routine_id: '1', title: 'Done' }], more_count: 2 },
    'View 2 more',
    { type: 'openMoreRoutineReferences', itemId: 'i' },
  ],
  [
    { kind: 'recommendations', children: [{ item_id: 's', kind: 'routine', title: 'Mail' }] },
    'Enable',
    { type: 'adoptSuggestion', suggestionId: 's' },
  ],
])('reports a press on an item of the kind "$0.kind": "$1"', (item, name, action) => {
  show(stateOf([item]));
  // The rail, which follows, leads to the calendar as well.
  const [button] = screen.getAllByRole('button', { name: new RegExp(`^${name}`) });
  fireEvent.click(button as HTMLElement);
  expect(onAction.mock.calls).toEqual([[action]]);
});

it('opens nothing from an item that leads nowhere', () => {
  show(stateOf([{ ...meeting, detail: null }]));
  expect(within(screen.getByRole('article')).queryByRole('button', { name: /Title|Calendar/ })).toBeNull();
});

it('offers what can be done with an item in its menu', () => {
  show(stateOf([delivery]));
  fireEvent.keyDown(screen.getByRole('button', { name: 'More options' }), { key: 'Enter' });
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['Mark all read', 'Remove from home']);
  fireEvent.click(screen.getByRole('menuitem', { name: 'Remove from home' }));
  expect(onAction).toHaveBeenCalledWith({ type: 'remove', itemId: 'i' });
});

it('names two of the tasks that wait, and puts all of them aside at once', () => {
  const need_you = ['a', 'b', 'c'].map((id) => ({ reminder_id: id, title: `Task ${id}` }));
  show(stateOf([delivery], { pinned: { need_you, dismiss_scope: 'all' } }));
  const bar = within(screen.getByRole('region', { name: 'Tasks await your input' }));
  for (const button of bar.getAllByRole('button')) fireEvent.click(button);
  expect(onAction.mock.calls.flat()).toEqual([
    { type: 'dismissPinned', pinnedId: 'all' },
    { type: 'tapPinned', pinnedId: 'all' },
    { type: 'openReminder', reminderId: 'a' },
    { type: 'openReminder', reminderId: 'b' },
  ]);
});

it('filters by routine, and sets the routines apart from all only where there are some', () => {
  const openFilter = () => fireEvent.keyDown(screen.getByRole('button', { name: 'Filter home' }), { key: 'Enter' });
  const { unmount } = show(stateOf([]));
  openFilter();
  expect(screen.queryByRole('separator')).toBeNull();
  unmount();

  show(stateOf([], { routine_filter_options: [{ routine_id: '1', name: 'Briefing', icon_url: null }] }));
  openFilter();
  expect(screen.getByText('Routines')).toBeTruthy();
  fireEvent.click(screen.getByRole('menuitemradio', { name: 'Briefing' }));
  expect(onAction.mock.calls).toEqual([[{ type: 'selectFilter', filterId: '1' }]]);
});

it('asks for new content once', () => {
  const state = { ...stateOf([delivery]), newContentTitle: 'New content' };
  const { rerender } = show(state);
  const press = () => fireEvent.click(screen.getByRole('button', { name: 'New content' }));
  press();
  rerender(<ForYouFeedPage state={{ ...state, newContentLoading: true }} onAction={onAction} />);
  press();
  expect(onAction.mock.calls).toEqual([[{ type: 'tapNewContent' }]]);
});

it('still tells of the phone where there is nothing else, but not while it loads', () => {
  const banner = { id: 'b', caption: '', title: 'Get Zelu', message: '', actionTitle: 'Download', dismissLabel: 'Dismiss' };
  const state = { ...stateOf([]), rows: [{ key: 'b', kind: 'banner', banner } as const] };
  const { rerender } = show(state);
  for (const name of ['Get Zelu', 'Dismiss']) fireEvent.click(screen.getByRole('button', { name }));
  expect(onAction.mock.calls.flat().map(({ type }) => type)).toEqual(['openGuide', 'dismissBanner']);
  rerender(<ForYouFeedPage state={{ ...state, status: { kind: 'loading' } }} onAction={onAction} />);
  expect(screen.queryByText('Get Zelu')).toBeNull();
});

it('lets keys scroll the list that takes the place of a failure', () => {
  const state = stateOf([delivery]);
  const { rerender } = show({ ...state, status: { kind: 'failed', title: 'Failed', retryTitle: 'Retry' } });
  screen.getByRole('button', { name: 'Retry' }).focus();
  rerender(<ForYouFeedPage state={{ ...state, status: { kind: 'loading' } }} onAction={onAction} />);
  rerender(<ForYouFeedPage state={state} onAction={onAction} />);
  expect(document.activeElement?.contains(screen.getByRole('article'))).toBe(true);
  expect(document.activeElement).not.toBe(document.body);
});

describe('paging', () => {
  const onNext = vi.fn();
  const pages = { loading: false, failed: false, title: 'Load more', retryTitle: 'Retry', onNext };
  beforeEach(() => onNext.mockClear());

  /** The end of a list without a layout is always in sight. */
  class Observer {
    readonly #look: (entries: readonly object[]) => void;
    constructor(look: (entries: readonly object[]) => void) {
      this.#look = look;
    }
    observe = () => this.#look([{ isIntersecting: true }]);
    disconnect() {}
  }
  vi.stubGlobal('IntersectionObserver', Observer);

  it('reads on until the end is out of reach, and after a failure only when asked', () => {
    const state = stateOf([delivery]);
    const { rerender } = show(state, pages);
    const change = (fields: object) => rerender(<ForYouFeedPage state={state} onAction={onAction} pagination={{ ...pages, ...fields }} />);
    expect(onNext).toHaveBeenCalledTimes(1);
    change({ loading: true });
    change({});
    expect(onNext).toHaveBeenCalledTimes(2);
    change({ loading: true });
    change({ failed: true });
    expect(onNext).toHaveBeenCalledTimes(2);
    fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
    expect(onNext).toHaveBeenCalledTimes(3);
  });
});

describe('the listening control', () => {
  const buttonsIn = (listening: Partial<HomeListeningControlState>) => {
    const state = stateOf([]);
    const texts = { title: 'Control', detail: '', actionTitle: 'Main', muteLabel: 'Mute', stopLabel: 'Stop', switchLabel: 'Switch' };
    const control = { phase: 'idle', muted: false, microphoneAvailable: true, ...texts, ...listening } as const;
    show({ ...state, rail: { ...state.rail, listening: control } });
    const buttons = within(screen.getByRole('region', { name: 'Control' })).getAllByRole<HTMLButtonElement>('button');
    for (const button of buttons) fireEvent.click(button);
    return buttons.filter(({ disabled }) => disabled).map((button) => button.getAttribute('aria-label') ?? button.textContent);
  };

  it.each<[Partial<HomeListeningControlState>, string[], string[]]>([
    [{ phase: 'idle' }, [], ['startListening']],
    [{ phase: 'starting' }, ['Main'], []],
    [{ phase: 'listening' }, [], ['openListening', 'toggleListeningMicrophone', 'stopListening']],
    [{ phase: 'listening', capturePending: true }, ['Main'], ['toggleListeningMicrophone', 'stopListening']],
    [{ phase: 'listening', microphoneAvailable: false }, ['Mute'], ['openListening', 'stopListening']],
    [{ phase: 'stopping' }, ['Main', 'Mute', 'Stop'], []],
    [{ phase: 'remote' }, [], ['openListening', 'takeOverListening']],
    [{ phase: 'switching' }, ['Main', 'Switch'], []],
  ])('in %o', (state, disabled, actions) => {
    expect(buttonsIn(state)).toEqual(disabled);
    expect(onAction.mock.calls.flat().map(({ type }) => type)).toEqual(actions);
  });
});

it.each([
  [[2, 2, 2], false, [0.5, 0.5, 0.5]],
  [[1, 3, 2], false, [0, 1, 0.5]],
  [[-1, 2, 4], true, [0, 0.5, 1]],
  [[-3, 0], true, [0, 0]],
  [[], false, []],
])('places the values %o', (series, fromZero, fractions) => {
  expect(plotFractions(series, fromZero)).toEqual(fractions);
});

it('lets rows slide from where they were, and new ones come with them', () => {
  const before = new Map([
    ['first', 0],
    ['a', 100],
    ['b', 200],
    ['c', 300],
  ]);
  const after = new Map([
    ['first', 0],
    ['new', 100],
    ['a', 180],
    ['b', 280],
    ['c', 300],
  ]);
  expect(planArrival(before, after)).toEqual([
    { key: 'new', from: -80, isNew: true },
    { key: 'a', from: -80, isNew: false },
    { key: 'b', from: -80, isNew: false },
  ]);
  expect(planArrival(new Map(), new Map([['new', 9]]))).toEqual([{ key: 'new', from: 0, isNew: true }]);
});
