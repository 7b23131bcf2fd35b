// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { i18n } from '../../../common/i18n/i18n.ts';
import { EditProfileError, RefreshProfileError } from '../../../common/native-enumerations.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { contentReviewConfirmationCopy } from './content-review.ts';
import { contentReviewLockReason } from './privacy-section.tsx';
import { useSettingsPrivacy } from './use-settings-privacy.ts';

startI18n();

const profile = (enabled: boolean, id = 7) => ({ id, privacy: { contentReview: { enabled } } });
const read = (enabled: boolean) => ({ error: RefreshProfileError.REFRESH_PROFILE_ERROR_OK, profile: profile(enabled) });
const written = (fields: object) => ({ error: EditProfileError.EDIT_PROFILE_ERROR_OK, outcomeUnknown: false, ...fields });
const userPrivacy = { refresh: vi.fn(), setContentReview: vi.fn() };

beforeEach(() => {
  vi.stubGlobal('zelu', { userPrivacy });
  userPrivacy.refresh.mockReset().mockResolvedValue(read(false));
  userPrivacy.setContentReview.mockReset();
  vi.spyOn(notify, 'success');
  vi.spyOn(notify, 'error');
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function open() {
  const { result, unmount } = await act(async () => renderHook(() => useSettingsPrivacy(true, 7)));
  return {
    unmount,
    state: () => [result.current.contentReviewEnabled, contentReviewLockReason(result.current)],
    change: (...change: [boolean, string?]) => act(async () => result.current.onSetContentReview?.(...change)),
  };
}
const focus = () => act(async () => window.dispatchEvent(new Event('focus')));
const toasts = () => [...vi.mocked(notify.success).mock.calls, ...vi.mocked(notify.error).mock.calls].map(([text]) => text);

const REJECTED = { error: EditProfileError.EDIT_PROFILE_ERROR_REJECTED, outcomeUnknown: false, serverResult: { message: 'Not now' } };

it.each<[string, () => Promise<unknown>, boolean, number, string]>([
  ['takes it', async () => written({ profile: profile(true) }), true, 1, 'Sharing turned on'],
  ['keeps it off', async () => written({ profile: profile(false) }), false, 1, 'Sharing turned off'],
  ['refuses it', async () => REJECTED, false, 1, 'Not now'],
  ['answers for another account', async () => written({ profile: profile(true, 8) }), true, 2, 'Something went wrong'],
  ['may have taken it', async () => ({ ...REJECTED, outcomeUnknown: true }), true, 2, 'Not now'],
  ['can’t be asked', () => Promise.reject(new Error('Privacy account changed')), true, 2, 'Something went wrong'],
])('shows what is stored after a consent when the service %s', async (_, answer, enabled, reads, toast) => {
  const { state, change } = await open();
  userPrivacy.refresh.mockResolvedValue(read(true));
  userPrivacy.setContentReview.mockImplementation(answer);
  await change(true, 'en');
  expect([state(), userPrivacy.refresh.mock.calls.length, toasts()]).toEqual([[enabled, null], reads, [toast]]);
  expect(userPrivacy.setContentReview.mock.calls).toEqual([[7, true, 'en']]);
});

it('drops what a read brings once a write has begun, and sends no language with a refusal', async () => {
  userPrivacy.refresh.mockResolvedValue(read(true));
  const { state, change } = await open();
  let answerRead = (_: unknown) => {};
  userPrivacy.refresh.mockReturnValue(new Promise((resolve) => (answerRead = resolve)));
  await focus();
  let answerWrite = (_: unknown) => {};
  userPrivacy.setContentReview.mockReturnValue(new Promise((resolve) => (answerWrite = resolve)));
  await change(false);
  await change(false);
  await focus();
  expect([state(), userPrivacy.refresh.mock.calls.length]).toEqual([[true, 'Saving…'], 2]);
  await act(async () => answerWrite(written({ profile: profile(false) })));
  await act(async () => answerRead(read(true)));
  expect([state(), userPrivacy.setContentReview.mock.calls]).toEqual([[false, null], [[7, false]]]);
});

it('locks a consent that can’t be read, until it can be', async () => {
  userPrivacy.refresh.mockResolvedValue({ error: RefreshProfileError.REFRESH_PROFILE_ERROR_UNAVAILABLE });
  const { state, unmount } = await open();
  const reason = "Couldn't load this setting. Try again later.";
  expect([state(), toasts()]).toEqual([[false, reason], [reason]]);
  userPrivacy.refresh.mockResolvedValue(read(true));
  await focus();
  expect(state()).toEqual([true, null]);
  userPrivacy.refresh.mockRejectedValue(new Error('Gone'));
  window.dispatchEvent(new Event('focus'));
  unmount();
  await act(async () => {});
  expect(toasts()).toHaveLength(1);
});

it.each([
  ['it', 'en'],
  ['zh-Hant-HK', 'zh-hant-hk'],
  ['pt-BR', 'pt'],
])('asks for the consent in %s with the text called "%s"', async (language, copyLanguage) => {
  await act(() => i18n.changeLanguage(language));
  expect(contentReviewConfirmationCopy().copyLanguage).toBe(copyLanguage);
  await act(() => i18n.changeLanguage('en'));
});
