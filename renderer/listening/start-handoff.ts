/*
 * Turns a listening start asked for in the floating window into an engageListening call in this
 * window. The hook looks once when it mounts and again at each request event. Both ways lead
 * through drain, which lets one run at a time call takeStart until no request is left, so the
 * flags they share must live as long as the effect.
 */
import { useEffect } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { notify } from '../ui/notices/notify.ts';
import { engageListening } from './engage.ts';

const ERROR_ORIGIN = 'floating-listening-start-handoff';

/** Carries out in the main window what the user has started in the pill, so that failures show there. */
export function useFloatingListeningStartHandoff(): void {
  useEffect(() => {
    const { floatingWindow: starts, listening } = window.zelu ?? {};
    if (!starts || !listening) return;
    let isDisposed = false;
    let isRunning = false;
    let isRequested = false;

    const takeStart = async () => {
      // Cleared before the first await, so that a request arriving during this look sets it again
      // and brings another turn of the loop.
      isRequested = false;
      const { controlKind } = await listening.getState();
      if (isDisposed || !(await starts.consumeListeningStart())) return;
      if (controlKind === 'busy' || controlKind === 'stop') return;
      await engageListening({ trigger: 'floating_window', failureKey: 'meeting.capsule.startFailed', errorOrigin: ERROR_ORIGIN });
    };
    /** However many requests come meanwhile, one more look finds them all. */
    const drain = async () => {
      isRequested = true;
      if (isRunning) return;
      isRunning = true;
      try {
        while (isRequested && !isDisposed) await takeStart();
      } catch (failure) {
        captureRendererException(failure, { error_origin: ERROR_ORIGIN });
        notify.error(i18n.t('meeting.capsule.startFailed'));
      } finally {
        isRunning = false;
      }
    };

    const unsubscribe = starts.onListeningStartRequested(() => void drain());
    void drain();
    return () => {
      isDisposed = true;
      unsubscribe();
    };
  }, []);
}
