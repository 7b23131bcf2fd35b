import { useEffect, useSyncExternalStore } from 'react';
import { type AlertRequest, cancelAlert, dismissActiveAlert, getActiveAlert, subscribeAlert } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { focusMainWindowFromFloatingWindow } from './requests.ts';

const ALERT_NOTICE_ID = 'floating-window-alert';

/** The pill has no room for dialogs: a question to the user stands as a notice with its button below the shell. */
export function AlertNotices(): null {
  const alert = useSyncExternalStore(subscribeAlert, getActiveAlert);
  useEffect(() => {
    if (alert) ask(alert);
  }, [alert]);
  return null;
}

function ask(alert: AlertRequest): void {
  const cancel = () => {
    dismissActiveAlert(alert.id);
    cancelAlert(alert);
  };
  if (alert.kind === 'prompt') {
    // A text can only be typed in the main window.
    focusMainWindowFromFloatingWindow();
    return cancel();
  }
  const { title, description, confirmLabel = '', tone, action, resolve } = alert;
  const confirm = async () => {
    // A failure leaves the notice, so that the user can try again.
    await action?.(alert.option?.defaultChecked ?? false);
    dismissActiveAlert(alert.id);
    resolve(true);
  };
  notify.warning(title, {
    id: ALERT_NOTICE_ID,
    ...(typeof description === 'string' && { description }),
    tone: tone === 'danger' ? 'error' : 'warning',
    duration: 0,
    action: { label: confirmLabel, onClick: confirm },
    onDismiss: cancel,
  });
}
