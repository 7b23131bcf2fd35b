// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import { startI18n } from '../i18n/language.ts';
import { clearZeluQueryCache } from '../server/query-state.ts';
import { announceAccountChange } from '../store.ts';
import { dismissActiveAlert, getActiveAlert } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { createPendingSkillSelection } from './skill-views.ts';
import { useSkillActionsController } from './use-skill-actions.ts';
import { useSkillList, useSkillSheet } from './use-skills.ts';

/** What is done with skills, against a service that has two. */

let statuses: Map<string, string>;
/** What the service answers to "use". */
let command: string | undefined;
/** Lets the service answer the next action. */
let release: () => void;
/** Everything that the page did to the outside. */
let told: unknown[];

/**
 * Plays the service. The list and the detail are answered at once from `statuses`. Any other path
 * counts as an action: it is noted in `told` and then waits for `release`, so that a test can look
 * at the page while the action is pending.
 */
async function answer(path: string, { skill_id, action }: Record<string, string>): Promise<unknown> {
  const items = [...statuses].map(([id, activation_status]) => ({ skill_id: id, title: id.toUpperCase(), activation_status }));
  if (path === 'memory-skills-list') return { items };
  if (path === 'memory-skills-detail') return { skill: items.find((item) => item.skill_id === skill_id) };
  told.push(`${action} ${skill_id}`);
  // Each action puts its own resolver into `release`, so a test must wait until the action shows
  // in `told` before it calls it.
  await new Promise<void>((resolve) => {
    release = resolve;
  });
  // The change comes after the wait, so the list keeps the old state for as long as the action is
  // held back.
  if (action === 'delete') statuses.delete(String(skill_id));
  if (action === 'pause') statuses.set(String(skill_id), 'paused');
  return { result: { action, message: '', slash_command: command } };
}

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
beforeEach(() => {
  statuses = new Map(['a', 'b'].map((id) => [id, 'active']));
  [command, told] = [undefined, []];
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A failure adds two entries to `told`, the title and the description, while a success adds one.
  vi.spyOn(notify, 'error').mockImplementation((title, options) => told.push(title, options?.description) as never);
  vi.spyOn(notify, 'success').mockImplementation((title) => told.push(title) as never);
  configureZeluServerSdk({
    fetch: async (url, { body, signal } = {}) => {
      // `answer` knows nothing of the signal and may wait for ever. This promise can only reject,
      // so in the race below an abort ends the request although the answer still hangs.
      const aborted = new Promise<never>((_, reject) =>
        signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError'))),
      );
      // The last part of the path tells which call it is, and the body holds its arguments.
      const data = await Promise.race([aborted, answer(String(url).split('/').at(-1) ?? '', JSON.parse(String(body ?? '{}')))]);
      return Response.json({ code: 0, data });
    },
  });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.restoreAllMocks();
});

const selected = createPendingSkillSelection('a');

/**
 * Mounts the list, the sheet of skill a and the controller together, as they depend on one
 * another, and returns once the list has both skills.
 */
async function open() {
  const { result } = renderHook(() => {
    const list = useSkillList({ enabled: true, locale: 'en' });
    const sheet = useSkillSheet({ enabled: true, locale: 'en', selected });
    const onPrefillChat = (...draft: unknown[]) => void told.push(draft);
    return { list, actions: useSkillActionsController({ selectedSkillId: 'a', list, sheet, onPrefillChat }) };
  });
  await vi.waitFor(() => expect(result.current.list.view.skills).toHaveLength(2));
  return result;
}

it('does one thing at a time, and says so once the list shows it', async () => {
  const page = await open();
  // Both calls come before the next render, so the second can't be held back by the `saving` of
  // the page. It is the shared store that refuses it, and b never reaches the service.
  act(() => {
    page.current.actions.onPauseSkill('a');
    page.current.actions.onPauseSkill('b');
  });
  await vi.waitFor(() => expect(told).toEqual(['pause a']));
  expect(page.current.actions).toMatchObject({ saving: true, pendingSkillId: 'a' });
  await act(async () => release());
  await vi.waitFor(() => expect(told).toEqual(['pause a', 'Skill paused']));
  await vi.waitFor(() => expect(page.current.actions.saving).toBe(false));
  expect(page.current.list.view.skills[0]).toMatchObject({ id: 'a', activationStatus: 'paused' });
});

it('hands the command to the chat, and fails without one', async () => {
  const page = await open();
  // Empties `told` first, so that entry 0 is the action itself and the rest is what came of it.
  const use = async () => {
    told.length = 0;
    act(() => page.current.actions.onUseSkill('a', ' Lisbon '));
    await vi.waitFor(() => expect(told).toEqual(['use a']));
    await act(async () => release());
    await vi.waitFor(() => expect(page.current.actions.saving).toBe(false));
    return told.slice(1);
  };
  // The answer has no command, and neither has the listed skill, so there is nothing to fall back
  // on.
  expect(await use()).toEqual(['Could not update Skill', 'The Skill did not return a command to use.']);
  command = ' /a ';
  // Both parts are trimmed before they are joined: ' /a ' and ' Lisbon ' make '/a Lisbon'.
  expect(await use()).toEqual([['/a Lisbon', { selectedSkill: { id: 'a', title: 'A', command: '/a' } }]]);
});

it('deletes a skill only when the user agrees', async () => {
  const page = await open();
  act(() => page.current.actions.onDeleteSkill('b', 'B'));
  const question = getActiveAlert();
  expect(question).toMatchObject({ title: 'Delete “B”?', tone: 'danger' });
  // The question alone must send nothing.
  expect(told).toEqual([]);
  if (question?.kind !== 'confirm') throw new Error('Nobody was asked');
  // Not awaited here, because the action ends only after `release`, which is called further down;
  // an await would block the test.
  const done = act(async () => question.action?.(false));
  await vi.waitFor(() => expect(told).toEqual(['delete b']));
  release();
  await done;
  expect(told).toEqual(['delete b', 'Skill deleted']);
  expect(page.current.list.view.skills).toHaveLength(1);
  dismissActiveAlert();
});

it('lets go of a skill when the service hangs, and then reads what holds', async () => {
  const page = await open();
  // Faked only after the page has loaded, so that the time limit of the pause runs on the fake
  // clock. At 29 seconds the limit of 30 isn't reached; the 2000 milliseconds further on pass it.
  vi.useFakeTimers();
  act(() => page.current.actions.onPauseSkill('a'));
  await act(() => vi.advanceTimersByTimeAsync(29_000));
  expect([page.current.actions.saving, told]).toEqual([true, ['pause a']]);
  // `release` isn't called in this test, so the change is made by hand, as if the service had
  // paused the skill without ever answering. The read after the failure must find it.
  statuses.set('a', 'paused');
  await act(() => vi.advanceTimersByTimeAsync(2000));
  vi.useRealTimers();
  expect(page.current.actions.saving).toBe(false);
  expect(told.slice(1)).toEqual(['Could not update Skill', 'Couldn’t connect. Check your connection and try again.']);
  await vi.waitFor(() => expect(page.current.list.view.skills[0]).toMatchObject({ id: 'a', activationStatus: 'paused' }));
});

it('hands the command of one user to no other', async () => {
  command = '/a';
  const page = await open();
  act(() => page.current.actions.onUseSkill('a'));
  await vi.waitFor(() => expect(told).toEqual(['use a']));
  // The account changes while the action is pending. Its command then arrives, but `told` gets
  // neither a draft nor an error, and the new user isn't shown as busy.
  act(announceAccountChange);
  await act(async () => release());
  expect([page.current.actions.saving, told]).toEqual([false, ['use a']]);
});
