// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RecommendationPush } from '../../common/onboarding.ts';
import { notify } from '../ui/notices/notify.ts';
import { OnboardingRun } from './onboarding-run.ts';
import { OnboardingFailure, type OnboardingService } from './onboarding-service.ts';

vi.mock('../../common/i18n/i18n.ts', () => ({ i18n: { language: 'en', t: (key: string) => key } }));
vi.spyOn(notify, 'warning');

const session = { chatId: 7, sessionId: 's', status: 'active' };
const refusal = new OnboardingFailure({ error: 3, message: 'Not that one' });
const outage = new OnboardingFailure({ error: 4, message: 'Onboarding is unavailable.' });
const signedOut = new OnboardingFailure({ error: 3, message: 'Sign in', httpStatus: 401 });

let push: (push: RecommendationPush) => void;
const unwatch = vi.fn();
const service = {
  isDone: vi.fn(async () => false),
  start: vi.fn(async () => session as typeof session | null),
  saveOpening: vi.fn(async (..._: unknown[]) => {}),
  extractName: vi.fn(async () => 'Ana' as string | undefined),
  submitName: vi.fn(async (..._: unknown[]) => {}),
  fetchProfessions: vi.fn(async () => ({ groups: [{ id: 'g', label: '', options: ['Designer'] }], allowCustomInput: true })),
  submitFocus: vi.fn(async () => {}),
  watchRecommendations: vi.fn((_session: unknown, onPush: typeof push) => {
    push = onPush;
    return unwatch;
  }),
  confirmRoutines: vi.fn(async (..._: unknown[]) => true),
  finish: vi.fn(async () => {}),
};

let run: OnboardingRun;
const state = () => run.getSnapshot();
const settled = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  run = new OnboardingRun(service as unknown as OnboardingService);
});
afterEach(() => {
  run.end();
  vi.useRealTimers();
});

async function begin() {
  run.start();
  await settled();
}

async function say(name: string) {
  run.changeName(name);
  run.submitName();
  await settled();
}

const found = (...ids: string[]): RecommendationPush =>
  ({
    subscriptionId: 'x',
    type: 'message',
    value: {
      error: 1,
      message: '',
      status: 2,
      errorCode: '',
      recommendations: { text: '', routines: ids.map((routineId) => ({ routineId })) },
    },
  }) as RecommendationPush;

async function reachRoutines() {
  await begin();
  await say('Hi, I’m Ana');
  run.showConnectors();
  run.askForRole();
  await settled();
  run.submitRole('Designer');
  await settled();
}

it('leads from the name to the permissions', async () => {
  await reachRoutines();
  expect(state()).toMatchObject({
    phase: 'recommendations',
    displayName: 'Ana',
    submittedName: 'Hi, I’m Ana',
    recommendationStatus: 'loading',
  });
  push(found('a', 'b'));
  run.submitRoutines(['a', 'c']);
  run.submitRoutines([]);
  expect(service.confirmRoutines).not.toHaveBeenCalled();
  run.submitRoutines(['a', 'b']);
  await settled();
  expect(state().phase).toBe('permissions');
  run.completePermissions();
  expect(state().phase).toBe('done');
});

it.each([
  ['is done', () => service.isDone.mockResolvedValueOnce(true)],
  ['has nothing left to ask', () => service.start.mockResolvedValueOnce(null)],
])('asks nothing of a user whose onboarding %s', async (_, arrange) => {
  arrange();
  await begin();
  expect(state().phase).toBe('local-permissions');
});

it('tries to begin once more, and lets the user work after a second failure', async () => {
  service.start.mockRejectedValueOnce(outage);
  await begin();
  expect(state().phase).toBe('starting');
  await vi.advanceTimersByTimeAsync(3000);
  expect([state().phase, service.isDone.mock.calls.length]).toEqual(['name', 1]);

  run = new OnboardingRun(service as unknown as OnboardingService);
  service.isDone.mockRejectedValueOnce(outage);
  service.start.mockRejectedValueOnce(outage);
  await begin();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(state().phase).toBe('done');
});

it('sends the same reply again after an outage, with the opening question saved once', async () => {
  await begin();
  service.saveOpening.mockRejectedValueOnce(outage);
  await say('Ana here');
  expect(state()).toMatchObject({ phase: 'name', submittedName: 'Ana here', busy: false, error: 'Onboarding is unavailable.' });
  service.submitName.mockRejectedValueOnce(outage);
  run.submitName();
  await settled();
  run.submitName();
  await settled();
  expect(state().phase).toBe('greeting');
  const [first, second, ...more] = service.saveOpening.mock.calls;
  expect([second, more.length, service.extractName.mock.calls.length]).toEqual([first, 0, 1]);
});

it('gives a refused name back to be changed', async () => {
  await begin();
  service.submitName.mockRejectedValueOnce(refusal);
  await say('Mud');
  expect(state()).toMatchObject({ phase: 'name', name: 'Mud', submittedName: null, error: 'Not that one' });
  await say('Ana');
  expect(state().phase).toBe('greeting');
});

it.each<[string, RecommendationPush, string]>([
  ['fails', { subscriptionId: 'x', type: 'failed', message: 'status 4' }, 'status 4'],
  ['ends without a word', { subscriptionId: 'x', type: 'complete' }, 'onboarding.routines.loadError'],
  ['finds nothing', found(), 'onboarding.routines.loadError'],
])('offers another search, and a way past it, when one %s', async (_, last, error) => {
  await reachRoutines();
  push(last);
  expect(state()).toMatchObject({ recommendationStatus: 'failed', error });
  run.retryRecommendations();
  expect(unwatch).toHaveBeenCalledOnce();
  push(last);
  run.openZelu();
  await settled();
  expect([state().phase, service.finish.mock.calls.length]).toEqual(['permissions', 1]);
});

it('keeps the choice of routines over all retries', async () => {
  await reachRoutines();
  push(found('a', 'b'));
  service.confirmRoutines.mockRejectedValueOnce(signedOut);
  run.submitRoutines(['a']);
  await settled();
  expect(state()).toMatchObject({ phase: 'recommendations', submissionStarted: true, error: 'Sign in' });
  service.finish.mockRejectedValueOnce(outage);
  run.submitRoutines(['b']);
  await settled();
  run.submitRoutines(['b']);
  await settled();
  expect(state().phase).toBe('permissions');
  const [first, second, ...more] = service.confirmRoutines.mock.calls;
  expect([second, more.length, first?.[2]]).toEqual([first, 0, ['a']]);
});

it('warns once when the routines are refused, and goes on', async () => {
  await reachRoutines();
  push(found('a'));
  service.confirmRoutines.mockResolvedValueOnce(false);
  run.submitRoutines(['a']);
  await settled();
  expect(state().phase).toBe('permissions');
  expect(notify.warning).toHaveBeenCalledExactlyOnceWith('onboarding.chat.routineRejected');
});

it('sends nothing more for a user who has gone', async () => {
  await begin();
  run.changeName('Ana');
  run.submitName();
  run.end();
  await settled();
  expect(service.submitName).not.toHaveBeenCalled();
});
