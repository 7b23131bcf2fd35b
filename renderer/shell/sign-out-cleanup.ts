import { useEffect, useRef } from 'react';
import { dismissAllAlerts } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

/** What a page forgets when its user signs out. Stores that hold something of the account add their step. */
const steps: (() => void)[] = [dismissAllAlerts, () => notify.dismiss()];

export function useSignOutCleanup(signedIn: boolean): void {
  const wasSignedIn = useRef(signedIn);
  useEffect(() => {
    if (wasSignedIn.current && !signedIn) for (const step of steps) step();
    wasSignedIn.current = signedIn;
  }, [signedIn]);
}
