// @vitest-environment jsdom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { type ReactNode, useContext } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../../common/server/runtime.ts';
import { startI18n } from '../../../i18n/language.ts';
import { listeningRecapDetailData } from '../../../recaps/cards/recap-request.ts';
import { queryCache } from '../../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../../server/query-keys.ts';
import { announceAccountChange } from '../../../store.ts';
import { toastQueue } from '../../../ui/notices/toast-queue.ts';
import type { CardContext, CardNavigationTarget } from '../card-context.ts';
import { ChatCards } from '../chat-cards.tsx';
import { agentCardToLocal } from '../model/local-card.ts';
import { useChatCardContext } from '../use-card-context.ts';
import { CardHost, useChatCardHostController } from './card-host.tsx';
import { ChatCardHostContext } from './card-host-context.ts';
import { toOpenTarget } from './chat-card-actions.ts';

// The tests compare notices and find buttons by their finished texts, so the language has to be
// started before anything is drawn.
startI18n();

/**
 * What was sent since the test began, oldest first. A request stays open until the test calls its
 * `respond`, which makes the time between press and answer visible.
 */
let requests: { readonly path: string; readonly body: unknown; respond(status?: number): void }[];
const onOpenRoute = vi.fn();
const onSendMessage = vi.fn();

// Starting with an empty list lets a test read `requests[0]` as its own first request.
beforeEach(() => {
  requests = [];
  configureZeluServerSdk({
    fetch: (url, init) =>
      new Promise((resolve) => {
        // Both signs of success change together: `respond()` gives HTTP 200 with code 0, while
        // `respond(507)` gives HTTP 507 with code 1.
        const respond = (status = 200) => resolve(Response.json({ code: status === 200 ? 0 : 1, data: {} }, { status }));
        requests.push({ path: new URL(url).pathname, body: JSON.parse(String(init?.body)), respond });
      }),
  });
});
// Busy cards and notices are kept outside the components and outlast the unmounted page. Some
// tests compare the whole list of notices, so nothing may be left over from the one before.
afterEach(() => {
  cleanup();
  announceAccountChange();
  vi.clearAllMocks();
});

/**
 * The id is `c1` whatever the type. `chromeFor` goes by the id alone, so a card built anew with
 * this helper still finds the busy state of the one that was pressed.
 */
const card = (type: string, props: object = {}) => agentCardToLocal({ cardId: 'c1', type, props: { title: 'A card', ...props } }, 'm1', 0);
/**
 * Returns a function that reads the latest host. Each change of the busy cards makes a new host,
 * and the `chromeFor` of an earlier one would go on answering from the earlier set.
 */
const host = () => {
  const { result } = renderHook(() => useChatCardHostController({ mainChatId: 3, onOpenRoute, onSendMessage }));
  return () => result.current.host;
};
/**
 * `void` drops the promise of the action, which settles only after `respond`: waiting for it here
 * would never end. The `id_str` is there for task links that name no task.
 */
const press = (current: ReturnType<typeof host>, type: string, action: object, ownerChatId?: number) =>
  act(async () => void current().onAction?.(card(type, { id_str: '7' }), { action: 'ok', label: 'OK', raw: {}, ...action }, ownerChatId));
const notices = () => toastQueue.getSnapshot().map(({ content }) => content.title);

// The rows without a usable id matter most. A topic falls back to 'memory.topic', a task leads
// nowhere, and `twelve` becomes NaN as a number, so that no single recap is opened.
it.each<[CardNavigationTarget, unknown]>([
  [
    { kind: 'topic', id: 't' },
    { routeId: 'memory.topic', topicId: 't' },
  ],
  [{ kind: 'topic' }, 'memory.topic'],
  [{ kind: 'chronicle' }, 'memory'],
  [
    { kind: 'recap', id: '12', recapId: 'r' },
    { routeId: 'recap', listeningChatId: 12, recapId: 'r', source: 'zelu_panel' },
  ],
  [{ kind: 'recap', id: 'twelve' }, 'memory.listening-recap'],
  [
    { kind: 'task', id: '7' },
    { routeId: 'task', taskId: '7' },
  ],
  [{ kind: 'task' }, undefined],
])('leads from a card to %j', (target, place) => expect(toOpenTarget(target)).toEqual(place));

// The second link names no task, so its 7 can only come from the `id_str` that `press` puts on the
// card. In the first, the 9 of the link wins over that 7.
it.each([
  ['zelu://task?id=9', { routeId: 'task', taskId: '9' }],
  ['zelu://task', { routeId: 'task', taskId: '7' }],
  ['zelu://memory/topics', 'memory.topic'],
])('opens what the button "%s" names, and sends nothing', async (action, place) => {
  await press(host(), 'TaskCard', { action });
  // One comparison for both halves: exactly one call with this place, and an empty list of
  // requests.
  expect([onOpenRoute.mock.calls, requests]).toEqual([[[place]], []]);
});

it('keeps a card busy until its answer has arrived, and says so once for a form', async () => {
  const current = host();
  // The two generic cards both ask for the notice 'Recorded', but under one id made from `c1`, so
  // a single notice remains. The task card adds none, because its type isn't the generic one.
  for (const type of ['GenericCard', 'GenericCard', 'TaskCard']) {
    // The 5 is the chat that owns the card. It must reach the server in place of the host's own
    // chat, which is 3.
    await press(current, type, { form: { when: 'now' } }, 5);
    expect(current().chromeFor?.(card(type))).toEqual({ busy: true });
    await act(async () => requests.at(-1)?.respond());
    expect(current().chromeFor?.(card(type))).toEqual({});
  }
  expect(requests[0]).toMatchObject({ path: '/agent/card-form', body: { chat_id: 5, card_id: 'c1', button: 'ok', form: { when: 'now' } } });
  expect(notices()).toEqual(['Recorded']);
});

it('shows a failed recap as being made as soon as the user has asked for it again', async () => {
  const recap = agentCardToLocal(
    { cardId: 'r', type: 'ListeningRecapCard', dataSource: { listening_chat_id: 12, recap_id: 'a' } },
    'm1',
    0,
  );
  // The key under which the detail of this very recap is cached. It has to be made of the same two
  // ids as the retry below, or the test would look at another entry.
  const id = serializeKey(createZeluQueryKey(listeningRecapDetailData, { listening_chat_id: 12, recap_id: 'a' }));
  const shell = () => (queryCache.stateOf(id).data as { shell: object }).shell;
  const current = host();
  // The refused retry comes first: it must leave the recap failed. The accepted one then changes
  // the status and keeps the headline, which shows that the shell is amended and not replaced.
  for (const status of [500, 200]) {
    queryCache.write(id, { shell: { status: 'failed', headline: 'Lunch' } });
    await act(async () => void current().onRetryListeningRecap?.(recap, 12, 'a'));
    await act(async () => requests.at(-1)?.respond(status));
    if (status === 500) expect(shell()).toMatchObject({ status: 'failed' });
  }
  expect(shell()).toEqual({ status: 'processing', episode_recap_status: 'generating', headline: 'Lunch' });
});

it('tells of a failure, and does nothing more for a user who has left', async () => {
  const current = host();
  await press(current, 'GenericCard', {});
  // The refused request has to do two things: raise the notice and free the card again.
  await act(async () => requests[0]?.respond(507));
  expect([notices(), current().chromeFor?.(card('GenericCard'))]).toEqual([['Couldn’t complete this action. Please try again.'], {}]);
  // Both endings are tried after the user has left. The 507 would otherwise raise a notice, and
  // the 200 would otherwise let the message `Yes` go out.
  for (const status of [507, 200]) {
    await press(current, 'GenericCard', { action: 'zelu://action/message?text=Yes' });
    act(() => announceAccountChange());
    await act(async () => requests.at(-1)?.respond(status));
  }
  expect([notices(), onSendMessage.mock.calls]).toEqual([[], []]);
});

/** What was handed to the cards, and whether one of them was busy. */
const drawn = new Set<CardContext>();
/**
 * Collects the values over all renders, since the busy state may be gone from the last one.
 */
const busyStates = new Set<boolean | undefined>();

/**
 * Stands in for a card and notes at each render what it was given. The busy state is read from the
 * host's context, apart from the context that cards get, so one can change without the other.
 */
function Cards() {
  drawn.add(useChatCardContext());
  busyStates.add(useContext(ChatCardHostContext).chromeFor?.(card('AlertCard')).busy);
  return null;
}

const Page = ({ children }: { children: ReactNode }) => (
  <CardHost chatId={3} onOpenRoute={onOpenRoute} onSendMessage={onSendMessage}>
    {children}
  </CardHost>
);

it('hands all cards the same context while one of them is busy', async () => {
  render(
    <Page>
      <Cards />
    </Page>,
  );
  // The first context drawn is used for the press. Its request is never answered, so the card is
  // still busy when the sets are compared.
  const [context] = drawn;
  await act(async () => void context?.onAction?.(card('AlertCard'), { action: 'ok', label: 'OK', raw: {} }));
  // `true` in the first set proves that the component was drawn again while busy. A set tells
  // objects apart by identity, so a size of 1 proves that this redraw brought no new context.
  expect([busyStates.has(true), drawn.size]).toEqual([true, 1]);
});

it('shows one notice, however many pages have a button that fails', async () => {
  const actions = [{ label: 'Yes', action: 'yes' }];
  const cards = ['first', 'second'].map((cardId) =>
    agentCardToLocal({ cardId, type: 'AlertCard', props: { headline: 'Stay?', actions } }, 'm1', 0),
  );
  // Two calls of `render` make two separate pages, each with a host of its own. Only what lies
  // outside the components is common to them.
  for (const card of cards)
    render(
      <Page>
        <ChatCards message={{ key: 'm1', cards: [card] }} />
      </Page>,
    );
  for (const button of screen.getAllByRole('button', { name: 'Yes' })) await act(async () => button.click());
  // Both presses must have reached the server. Otherwise the single notice below could come from a
  // single failure.
  expect(requests.length).toBe(2);
  // Both requests fail, and both failures use the same notice id, so the second takes the place of
  // the first.
  for (const { respond } of requests) await act(async () => respond(503));
  expect(notices()).toEqual(['Couldn’t complete this action. Please try again.']);
});
