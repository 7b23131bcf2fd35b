// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ZeluPreferences } from '../../../common/preferences.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { MobileAppDownloadDialog } from './mobile-app-download-dialog.tsx';
import { useMobileDownloadPromotion } from './use-mobile-download-promotion.ts';

startI18n();

type Preferences = Pick<ZeluPreferences, 'mobileDownloadDismissedUserIds'>;
let push = (_: Preferences) => {};
const get = vi.fn<() => Promise<Preferences>>();
const update = vi.fn<(patch: Preferences) => Promise<Preferences>>();
const onChanged = (listener: typeof push) => {
  push = listener;
  return () => {};
};
beforeEach(() => {
  get.mockReset().mockResolvedValue({ mobileDownloadDismissedUserIds: [2] });
  update.mockReset().mockImplementation(async (patch) => patch);
  Object.assign(window, { zelu: { preferences: { get, update, onChanged } } });
});
afterEach(cleanup);

const promote = (id: number | undefined) =>
  renderHook((userId: number | undefined) => useMobileDownloadPromotion(userId), { initialProps: id });

it('is shown to each user until they have dismissed it, in any window', async () => {
  const { result, rerender } = promote(1);
  expect(result.current.visible).toBe(false);
  await waitFor(() => expect(result.current.visible).toBe(true));
  for (const stranger of [2, 0, -1, 1.5, undefined]) {
    rerender(stranger);
    expect(result.current.visible).toBe(false);
  }
  act(() => result.current.dismiss());
  expect(update).not.toHaveBeenCalled();

  rerender(1);
  await act(async () => result.current.dismiss());
  expect(update.mock.calls).toEqual([[{ mobileDownloadDismissedUserIds: [1] }]]);
  expect(result.current.visible).toBe(false);
  rerender(3);
  expect(result.current.visible).toBe(true);
  act(() => push({ mobileDownloadDismissedUserIds: [3] }));
  expect(result.current.visible).toBe(false);
});

it('stays when it could not be dismissed, and waits for preferences that could not be read', async () => {
  const error = vi.spyOn(notify, 'error');
  get.mockRejectedValue(new Error());
  update.mockRejectedValue(new Error());
  const { result } = promote(1);
  await act(async () => {});
  expect(result.current.visible).toBe(false);
  act(() => push({ mobileDownloadDismissedUserIds: [] }));
  await act(async () => result.current.dismiss());
  expect([result.current.visible, error.mock.calls]).toEqual([true, [['Could not complete this action.']]]);
});

it('shows the way to the store, and says so where there is none yet', () => {
  const info = vi.spyOn(notify, 'info');
  const onOpenAppStore = vi.fn();
  const dialog = (appStoreUrl: string) => (
    <MobileAppDownloadDialog open onClose={() => {}} appStoreUrl={appStoreUrl} onOpenAppStore={onOpenAppStore} />
  );
  const { rerender } = render(dialog(''));
  expect(screen.getByRole('status').textContent).toBe('Coming soon to the App Store');
  const download = () => fireEvent.click(screen.getByRole('button', { name: 'Download iOS app' }));
  download();
  expect([info.mock.calls, onOpenAppStore.mock.calls]).toEqual([[['Coming soon to the App Store']], []]);
  rerender(dialog('https://store.example/zelu'));
  expect(screen.getByRole('img', { name: 'Scan to download Zelu from the App Store' })).toBeTruthy();
  download();
  expect(onOpenAppStore.mock.calls).toEqual([['https://store.example/zelu']]);
});
