// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import * as analytics from '../analytics/analytics.ts';
import { startI18n } from '../i18n/language.ts';
import { ZeluAlertHost } from '../ui/dialogs/alert-host.tsx';
import { notify } from '../ui/notices/notify.ts';
import { useCloseGuardWorkflow } from './ask-before-quit.ts';

function Page() {
  useCloseGuardWorkflow();
  return <ZeluAlertHost />;
}

beforeAll(startI18n);
afterEach(cleanup);

it('closes the window only once listening has stopped, and asks again after a failure', async () => {
  let close = () => {};
  const stop = vi.fn(async () => {});
  const confirmClose = vi.fn(async () => {});
  const onCloseRequested = (listener: typeof close) => {
    close = listener;
    return () => {};
  };
  vi.stubGlobal('zelu', { listening: { stop }, window: { onCloseRequested, confirmClose }, i18n: { setLanguage: async () => {} } });
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  const complain = vi.spyOn(notify, 'error').mockReturnValue('');
  render(<Page />);
  const agree = () => act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Stop & close' })));

  stop.mockRejectedValueOnce(new Error('no'));
  await act(async () => {
    close();
    close();
  });
  await agree();
  expect([stop.mock.calls.length, confirmClose.mock.calls.length, complain.mock.calls.length]).toEqual([1, 0, 1]);
  await act(async () => close());
  await agree();
  expect(confirmClose).toHaveBeenCalledOnce();
});
