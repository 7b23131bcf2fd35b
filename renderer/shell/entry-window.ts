import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { type EntryWindowSize, fitToScreen, LOGIN_WINDOW_SIZE, ONBOARDING_WINDOW_SIZE } from '../../common/entry-window.ts';
import { durationMs } from '../../common/motion.ts';
import { sleep } from '../../common/time.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { notify } from '../ui/notices/notify.ts';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';

/** A fixed size for sign-in or onboarding, "workspace" for the window's own bounds, or "pending" until it is known which of them shows. */
export type EntryWindowRequest = EntryWindowSize | 'workspace' | 'pending';

interface State {
  readonly key: string;
  readonly ready: boolean;
  readonly showLogo: boolean;
  readonly resizeFailed: boolean;
}

const requestKey = (request: EntryWindowRequest) => (typeof request === 'string' ? request : `${request.width}x${request.height}`);
const RESIZE_NOTICE = 'entry-window-resize';

/** The window of a user who is still signed in opens for the workspace, and only the entry faces have these sizes. */
function isOpenedForWorkspace(): boolean {
  const area = { width: screen.availWidth, height: screen.availHeight };
  return [LOGIN_WINDOW_SIZE, ONBOARDING_WINDOW_SIZE].every((size) => {
    const { width, height } = fitToScreen(size, area);
    // Where the screen's scale is no whole number, the two round differently.
    return Math.abs(innerWidth - width) > 1 || Math.abs(innerHeight - height) > 1;
  });
}

async function twoFrames(): Promise<void> {
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
}

/** Has the main process bring the window to the size that the next face needs. The splash covers it meanwhile. */
export function useEntryWindow(request: EntryWindowRequest): Omit<State, 'key'> {
  const { t } = useTranslation();
  const key = requestKey(request);
  const [attempt, setAttempt] = useState(0);
  const [wasPresented, setWasPresented] = useState(false);
  const [state, setState] = useState<State>({ key: '', ready: false, showLogo: true, resizeFailed: false });
  // The state belongs to one size: another one begins anew. The logo shows until the window is first presented.
  if (state.key !== key) {
    const ready = !wasPresented && request === 'workspace' && isOpenedForWorkspace();
    if (ready) setWasPresented(true);
    setState({ key, ready, showLogo: state.showLogo && !wasPresented, resizeFailed: false });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the request, and an attempt runs once with the state it began with
  useEffect(() => {
    if (request === 'pending') return undefined;
    const size = request === 'workspace' ? null : request;
    let isCurrent = true;

    const update = (change: Partial<State>) => setState((previous) => (previous.key === key ? { ...previous, ...change } : previous));

    const run = async () => {
      const needsResize = (await window.zelu?.window?.needsEntryWindowResize?.(size)) ?? false;
      if (!isCurrent) return;
      if (needsResize && state.showLogo) {
        flushSync(() => update({ ready: false, showLogo: false }));
        await twoFrames();
        await sleep(prefersReducedMotion() ? 0 : durationMs('splashLogo'));
      }
      // The splash must cover a window that changes.
      if (needsResize) await twoFrames();
      if (!isCurrent) return;
      // Called even when the size is right already, because it also sets the window's limits.
      await window.zelu?.window?.setEntryWindowSize?.(size);
      if (!isCurrent) return;
      setWasPresented(true);
      update({ ready: true });
    };

    run().catch((failure: unknown) => {
      if (!isCurrent) return;
      captureRendererException(failure, { error_origin: 'entry-window-size' });
      update({ resizeFailed: true });
      notify.error(t('auth.error.windowResize'), {
        id: RESIZE_NOTICE,
        duration: 0,
        action: {
          label: t('common.retry'),
          onClick: () => {
            update({ resizeFailed: false });
            setAttempt((count) => count + 1);
          },
        },
      });
    });
    return () => {
      isCurrent = false;
      notify.dismiss(RESIZE_NOTICE);
    };
  }, [key, attempt]);

  return state;
}
