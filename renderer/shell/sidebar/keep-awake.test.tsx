// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { KeepAwakeButton } from './keep-awake.tsx';

let push: (enabled: boolean) => void;
let settle: { resolve: (enabled: boolean) => void; reject: (failure: Error) => void };
const keepAwake = {
  getEnabled: vi.fn(async () => false),
  setEnabled: vi.fn(
    (_: boolean) =>
      new Promise<boolean>((resolve, reject) => {
        settle = { resolve, reject };
      }),
  ),
  onChanged(listener: typeof push) {
    push = listener;
    return () => {};
  },
};
const complain = vi.spyOn(notify, 'error').mockReturnValue('');

beforeAll(startI18n);
beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('zelu', { app: { edition: 'dev', version: '1.0.0' }, keepAwake, i18n: { setLanguage: async () => {} } });
});
afterEach(cleanup);

const button = () => screen.getByRole<HTMLButtonElement>('button');
const isOn = () => button().getAttribute('aria-pressed') === 'true';

/** Shows the button in a state and presses it. */
async function change(enabled: boolean): Promise<void> {
  keepAwake.getEnabled.mockResolvedValue(enabled);
  await act(async () => void render(<KeepAwakeButton />));
  await act(async () => void fireEvent.click(button()));
  expect([keepAwake.setEnabled.mock.calls, button().disabled]).toEqual([[[!enabled]], true]);
}

it.each<[string, boolean, () => void, boolean, number]>([
  ['is granted', false, () => settle.resolve(true), true, 0],
  ['is refused', false, () => settle.resolve(false), false, 1],
  ['fails', false, () => settle.reject(new Error('No')), false, 1],
  ['fails, when it was to switch off', true, () => settle.reject(new Error('No')), true, 0],
])('when a change %s, shows the state in force', async (_, before, answer, after, complaints) => {
  await change(before);
  await act(async () => answer());
  expect([isOn(), button().disabled, complain.mock.calls.length]).toEqual([after, false, complaints]);
});

it('takes what another window has done meanwhile for newer than its own answer', async () => {
  await change(false);
  act(() => push(false));
  await act(async () => settle.resolve(true));
  expect(isOn()).toBe(false);
});

it.each([
  ['production', '1.2.0', 0],
  ['production', '1.2.0-nightly.20260506', 1],
  ['production', '1.2.0-nightly.20260506.2', 1],
  ['production', '1.2.0-nightly.2026', 0],
  ['dev', '1.2.0', 1],
])('in the %s edition, version %s, shows itself %i times', async (edition, version, count) => {
  vi.stubGlobal('zelu', { app: { edition, version }, keepAwake, i18n: { setLanguage: async () => {} } });
  await act(async () => void render(<KeepAwakeButton />));
  expect(screen.queryAllByRole('button')).toHaveLength(count);
});
