import { useEffect, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { CalendarPermission } from '../../../common/permissions.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';

export interface DeviceCalendarControls {
  readonly status: Exclude<CalendarPermission, 'unsupported'>;
  /** It is being connected or disconnected. */
  readonly requesting: boolean;
  onConnect(): void;
  onDisconnect(): void;
}

const nameOfCalendar = () => ({ name: i18n.t('settings.connectors.appleCalendar') });

/** This computer's own calendar. Nothing where it has none, and until it is known how it stands. */
export function useDeviceCalendar(enabled: boolean): DeviceCalendarControls | undefined {
  const permissions = window.zelu?.permissions;
  const [status, setStatus] = useState<CalendarPermission>();
  const [requesting, setRequesting] = useState(false);
  /** A reading that began before a change, or ends during one, tells nothing. */
  const changes = useRef({ count: 0, isRunning: false });

  useEffect(() => {
    if (!enabled || !permissions?.getCalendar) return;
    let isStopped = false;
    const read = async () => {
      const { count, isRunning } = changes.current;
      if (isRunning) return;
      const answer = await permissions.getCalendar().catch(() => undefined);
      if (answer && !isStopped && !changes.current.isRunning && changes.current.count === count) setStatus(answer);
    };
    void read();
    window.addEventListener('focus', read);
    return () => {
      isStopped = true;
      window.removeEventListener('focus', read);
    };
  }, [enabled, permissions]);

  const begin = () => {
    changes.current = { count: changes.current.count + 1, isRunning: true };
    setRequesting(true);
  };
  const end = () => {
    changes.current.isRunning = false;
    setRequesting(false);
  };

  async function connect(): Promise<void> {
    if (!permissions || changes.current.isRunning) return;
    begin();
    try {
      setStatus(await permissions.requestCalendar());
    } catch {
      notify.error(i18n.t('settings.connectors.connectFailed', nameOfCalendar()));
    } finally {
      end();
    }
  }

  async function disconnect(): Promise<void> {
    if (!permissions || changes.current.isRunning) return;
    try {
      await confirm({
        tone: 'danger',
        title: i18n.t('settings.connectors.confirmDisconnect.title', nameOfCalendar()),
        description: i18n.t('settings.connectors.confirmDisconnect.description', nameOfCalendar()),
        confirmLabel: i18n.t('settings.connectors.disconnect'),
        action: async () => {
          begin();
          setStatus(await permissions.disconnectCalendar());
          notify.success(i18n.t('settings.connectors.disconnected', nameOfCalendar()));
        },
      });
    } catch {
      notify.error(i18n.t('settings.connectors.disconnectFailed', nameOfCalendar()));
    } finally {
      end();
    }
  }

  const shown = status === 'unsupported' ? undefined : status;
  const controls = useSteadyRecord({
    status: shown ?? 'unknown',
    requesting,
    onConnect: () => void connect(),
    onDisconnect: () => void disconnect(),
  });
  return enabled && shown !== undefined ? controls : undefined;
}
