// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';

import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { EffortAnswer, EffortState } from '../../../common/listening.ts';
import { ListeningEffort, type UpdateListeningEffortRequest } from '../../../common/services/listening.ts';
import { startI18n } from '../../i18n/language.ts';
import { mapListeningEffortContent } from './effort-content.ts';
import { type ListeningEffortOptions, useListeningEffort } from './use-listening-effort.ts';

/**
 * The order of the keys gives the slider indices used below: silent 0, light 1, balanced 2, active
 * 3.
 */
const levels = Object.entries({ silent: 0, light: 120, balanced: 45, active: 15 }).map(([id, paceSeconds]) => ({
  id,
  paceSeconds,
  isDefault: id === 'balanced',
}));
const models = ['quick', 'thorough'].map((id) => ({ id, name: id.toUpperCase(), isDefault: id === 'thorough' }));
/**
 * The revision orders the states of one session: the tests set it by hand to make an event older
 * or newer than an answer.
 */
const effortAt = (level: string, revision = 1, model = 'thorough'): ListeningEffort => ({
  ...ListeningEffort.create({ level, effectiveLevel: level, model, revision }),
  levels,
  models,
});

/**
 * The hook's own listener, caught when it registers, so that a test can play the sender of events.
 */
let push: (event: object) => void;
let subscriptions: string[];
let sent: Partial<UpdateListeningEffortRequest>[];
/**
 * One resolver for each update still under way, the oldest first. Resolving with a rejected
 * promise makes that request fail.
 */
let answers: ((answer: EffortAnswer | Promise<never>) => void)[];

beforeAll(startI18n);
beforeEach(() => {
  vi.useFakeTimers();
  // Fresh arrays for each test, since the tests read them by fixed positions such as `sent[1]`.
  [subscriptions, sent, answers] = [[], [], []];
  const listening = {
    onEffortEvent: (listener: typeof push) => {
      push = listener;
      return () => {};
    },
    subscribeEffort: async ({ subscriptionId }: { subscriptionId: string }) => {
      subscriptions.push(subscriptionId);
      return { ok: true };
    },
    unsubscribeEffort: async () => ({ ok: true }),
    // Stays pending until `answer` is called, so a test can make further choices while a request
    // is under way.
    updateEffort: (change: Partial<UpdateListeningEffortRequest>) => {
      sent.push(change);
      return new Promise((resolve) => answers.push(resolve));
    },
  };
  vi.stubGlobal('zelu', { listening, i18n: { setLanguage: async () => {} } });
});
// Unmounts first, while the fake clock is still in place, so that the hook's cleanup runs against
// the same timers it started with.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * The id matches the default in `tell`, so a plain `tell` speaks for this session.
 */
const running: ListeningEffortOptions = {
  open: true,
  sessionActive: true,
  activeListeningId: '5',
  phase: 'recording',
  controlKind: 'stop',
};

/**
 * The getters read `result.current` at each access, so they show the latest render; a copied value
 * would stay as it was.
 */
function follow(options: Partial<ListeningEffortOptions> = {}) {
  const { result, rerender } = renderHook(useListeningEffort, { initialProps: { ...running, ...options } });
  return {
    rerender,
    get effort() {
      return result.current.actionBarEffort;
    },
    get level() {
      return result.current.effectiveLevel;
    },
    /** The level at which the slider stands, and whether it can be moved. */
    get shown() {
      const { content, disabled } = result.current.actionBarEffort ?? {};
      return content && `${content.levels[content.selectedIndex]?.id}${disabled ? ' disabled' : ''}`;
    },
  };
}

/**
 * The default is worked out at each call, so it names the newest subscription, also after a stream
 * was opened again.
 */
const tell = (state: Partial<EffortState>, subscriptionId = subscriptions.at(-1)) =>
  act(() =>
    push({
      subscriptionId,
      type: 'state',
      state: { listeningId: '5', ready: true, unavailable: false, lastCause: '', effort: null, ...state },
    }),
  );
/**
 * Settles the oldest request. The asynchronous `act` lets the promises behind it run, so a
 * follow-up request is already in `sent` afterwards.
 */
const answer = (value: EffortAnswer | Promise<never>) => act(async () => answers.shift()?.(value));
const ok = (effort: ListeningEffort): EffortAnswer => ({ ok: true, effort });

it('sends quick choices one after the other, the last one only', async () => {
  const page = follow();
  // Before the first state the control is there but disabled, unlike the hidden case further down,
  // where the effort itself is undefined.
  expect(page.effort).toMatchObject({ content: undefined, disabled: true });
  tell({ effort: effortAt('balanced') });
  // Only silent goes out at once. Light is replaced by active while waiting, and the model joins
  // it, so one request with active and quick follows.
  for (const index of [0, 1, 3]) act(() => page.effort?.onSelectLevel(index));
  act(() => page.effort?.onSelectModel('quick'));
  expect([sent, page.shown]).toEqual([[{ listeningId: '5', level: 'silent' }], 'active']);
  await answer(ok(effortAt('silent', 2)));
  expect([sent[1], page.shown]).toEqual([{ listeningId: '5', level: 'active', model: 'quick' }, 'active']);
  // An event that was overtaken by the answer changes nothing.
  await answer(ok(effortAt('active', 4, 'quick')));
  // Revision 3 is below the answered 4. If it counted, the model would read THOROUGH again.
  tell({ effort: effortAt('active', 3) });
  expect([page.shown, page.effort?.content?.modelName, sent.length]).toEqual(['active', 'QUICK', 2]);
});

// The answers are functions so that the rejected promise comes into being within its test, not
// while the table is built, where nothing would handle it.
it.each<[string, () => EffortAnswer | Promise<never>]>([
  ['refused', () => ({ ok: false, reason: 'unavailable', message: '', effort: effortAt('balanced') })],
  ['lost', () => Promise.reject(new Error('no line'))],
])('moves the slider back when the choice was %s', async (_, answered) => {
  const page = follow();
  tell({ effort: effortAt('balanced') });
  act(() => page.effort?.onSelectLevel(3));
  expect(page.shown).toBe('active');
  // A refusal brings the state in force with it, a lost request brings none; both must end at
  // balanced.
  await answer(answered());
  expect([page.shown, page.effort?.content?.syncNonce]).toEqual(['balanced', 1]);
});

it('keeps the choices of two sessions apart', async () => {
  const page = follow();
  tell({ effort: effortAt('balanced') });
  act(() => page.effort?.onSelectLevel(0));
  page.rerender({ ...running, activeListeningId: '6' });
  tell({ listeningId: '6', effort: effortAt('light') });
  // Goes out at once although the request of session 5 is still open: each session waits only for
  // its own.
  act(() => page.effort?.onSelectLevel(3));
  // This settles the request of session 5. Its revision 9 is above the 2 that session 6 gets
  // later, and would outrank it if both shared one count.
  await answer(ok(effortAt('silent', 9)));
  // The end of the old one lets no second request of the new one pass.
  act(() => page.effort?.onSelectLevel(2));
  // Two requests so far: silent for 5 and active for 6. Balanced is shown already but waits for
  // the answer to active.
  expect([page.shown, sent.length]).toEqual(['balanced', 2]);
  await answer(ok(effortAt('active', 2)));
  expect(sent[2]).toEqual({ listeningId: '6', level: 'balanced' });
});

it('sends what was chosen last, also when the page is closed before', async () => {
  const page = follow({ sessionActive: false, activeListeningId: undefined, phase: 'idle', controlKind: 'start' });
  tell({ listeningId: '', effort: effortAt('balanced', 0) });
  for (const index of [1, 3]) act(() => page.effort?.onSelectLevel(index));
  // Active is still waiting here, while the page closes and session 5 begins.
  page.rerender({ ...running, open: false });
  await answer(ok(effortAt('light', 0)));
  // Active goes out without the id of session 5, since it was chosen before that began. `toEqual`
  // passes over keys that are undefined.
  expect(sent).toEqual([{ level: 'light' }, { level: 'active' }]);
});

it('opens a lost stream again, and shows the level of the next session', async () => {
  const page = follow();
  tell({ effort: effortAt('balanced') });
  act(() => push({ subscriptionId: subscriptions[0], type: 'failed', message: 'no line' }));
  // One millisecond of the fake clock is enough for the first new attempt; the asynchronous form
  // also lets its promises run.
  await act(() => vi.advanceTimersByTimeAsync(1));
  expect([subscriptions.length, page.shown]).toEqual([2, 'balanced']);
  page.rerender({ ...running, activeListeningId: '6' });
  // Until session 6 reports, the slider keeps the old level but is locked, and no effective level
  // is claimed for the new session.
  expect([page.shown, page.level]).toEqual(['balanced disabled', undefined]);
  tell({ listeningId: '6', effort: effortAt('silent') });
  expect([page.shown, page.level]).toEqual(['silent', 'silent']);
});

it('is hidden where there is nothing to choose', () => {
  const page = follow();
  // A single level leaves no choice, so the control goes away instead of being disabled.
  tell({ effort: { ...effortAt('balanced'), levels: levels.slice(0, 1) } });
  expect(page.effort).toBeUndefined();
  tell({ unavailable: true });
  expect(page.effort).toBeUndefined();
});

it('describes levels and models, also unknown ones', () => {
  const odd = { id: 'deep_focus', isDefault: false };
  // Two unknown levels stand in front, so balanced moves from index 2 to 4, and a level that isn't
  // in the list falls back to index 0. The pace of 9.7 is cut to 9, not rounded, and -3 reads like
  // no updates at all.
  const effort = { ...effortAt('elsewhere'), model: '', levels: [{ ...odd, paceSeconds: 9.7 }, { ...odd, paceSeconds: -3 }, ...levels] };
  const content = mapListeningEffortContent(effort, 7, i18n.t);
  expect(content).toMatchObject({ selectedIndex: 0, defaultIndex: 4, modelName: 'THOROUGH', syncNonce: 7 });
  expect(content?.levels.map(({ title, triggerLabel, summary }) => [title, triggerLabel, summary])).toEqual([
    ['Deep focus', 'Deep focus', 'Proactive updates, up to ~1 every 9s.'],
    ['Deep focus', 'Deep focus', 'Transcribes only, with no proactive updates.'],
    ['Silent mode', 'Silent', 'Transcribes only, with no proactive updates.'],
    ['Light mode', 'Light', 'Steps in only at key moments, up to ~1 every 120s.'],
    ['Balanced mode', 'Balanced', 'Steps in when clearly helpful, up to ~1 every 45s.'],
    ['Active mode', 'Active', 'Follows along closely with more updates, up to ~1 every 15s.'],
  ]);
});
