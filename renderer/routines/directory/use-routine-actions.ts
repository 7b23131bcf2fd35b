import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { useZeluMutation } from '../../server/mutation.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import type { SidekickEntry, SidekickTemplate } from '../models.ts';
import { changeSidekickStatus, confirmSidekickDeletion } from '../routine-actions.ts';
import { enableRoutineTemplate, RoutineActionError, updateSidekickStatus } from '../routine-data.ts';
import { routineCreateHandoff } from './create-handoff.ts';
import { sidekickTemplateSheetView } from './directory-views.ts';
import type { SidekickLibraryControls } from './home-page.tsx';
import type { SidekickControls } from './sidekick-card.tsx';
import type { SidekickListViewModel } from './use-list-view-model.ts';

/** What the user can do on the routine pages. */

export interface SidekickActionsOptions {
  readonly list: Pick<SidekickListViewModel, 'library' | 'refresh' | 'applyOptimisticStatus'>;
  readonly onOpenRoute: (target: WorkspaceOpenTarget) => void;
  readonly onSendChatMessage: SendMessage;
}

export function useSidekickActionsController(options: SidekickActionsOptions) {
  return { createDialog: useCreateDialog(options), library: useLibraryControls(options), sidekicks: useSidekickControls(options) };
}

function useSidekickControls({ list, onOpenRoute }: SidekickActionsOptions): SidekickControls {
  const { t } = useTranslation();
  const { trigger: writeStatus, isMutating: saving } = useZeluMutation(updateSidekickStatus);
  const removeRecord = useWorkspaceRecordRemoval();
  const { refresh, applyOptimisticStatus } = list;
  const open = ({ id }: SidekickEntry) => onOpenRoute({ routeId: 'sidekick', sidekickId: id });
  return useSteadyRecord<SidekickControls>({
    saving,
    onOpen(sidekick) {
      trackEvent(ANALYTICS_EVENTS.ROUTINE_OPENED, { routine_id: sidekick.id, source: 'routine_list' });
      open(sidekick);
    },
    onEdit: open,
    onChangeStatus: (sidekick, active) =>
      void changeSidekickStatus({
        sidekick,
        active,
        applyOptimisticStatus,
        writeStatus,
        revalidate: refresh,
        onFailed: () => notify.error(t('sidekick.toast.statusFailed')),
      }),
    onDelete: (sidekick) =>
      confirmSidekickDeletion({
        sidekick,
        writeStatus,
        refreshList: refresh,
        onDeleted({ id }) {
          removeRecord({ routeId: 'sidekick', sidekickId: id });
          notify.success(t('sidekick.toast.deleted'));
        },
        onFailed: () => notify.error(t('sidekick.toast.deleteFailed')),
      }),
  });
}

/**
 * Makes a routine of a template. As long as the outcome of an attempt is unknown, the next one repeats the same request:
 * the service then makes one routine of both.
 */
function useEnableRequests() {
  const requestIds = useRef(new Map<string, string>());
  return useMemo(
    () => ({
      async enable({ id }: SidekickTemplate): Promise<void> {
        const requestId = requestIds.current.get(id) ?? crypto.randomUUID();
        requestIds.current.set(id, requestId);
        await enableRoutineTemplate(id, requestId);
      },
      forget: ({ id }: SidekickTemplate) => void requestIds.current.delete(id),
    }),
    [],
  );
}

const isRefusal = (error: unknown) => error instanceof RoutineActionError && ['invalid', 'rejected'].includes(error.reason);

function useLibraryControls({ list, onOpenRoute, onSendChatMessage }: SidekickActionsOptions): SidekickLibraryControls {
  const { t } = useTranslation();
  const [selectedId, select] = useState<string | null>(null);
  const [isEnabling, setEnabling] = useState(false);
  const isBusy = useRef(false);
  const requests = useEnableRequests();
  const selected = list.library?.templates.find(({ id }) => id === selectedId);
  const sheet = selected ? sidekickTemplateSheetView(selected) : null;
  const close = () => select(null);

  const askAssistant = ({ name, seedMessage }: SidekickTemplate) =>
    onSendChatMessage(t('sidekick.library.enableMessage', { name }), {
      newSession: true,
      quietWhileQueued: true,
      ...(seedMessage && { hiddenText: seedMessage }),
    });

  const enable = async (template: SidekickTemplate) => {
    try {
      await requests.enable(template);
    } catch (error) {
      close();
      if (!isRefusal(error)) return void notify.error(t('sidekick.toast.enableFailed'));
      requests.forget(template);
      return askAssistant(template);
    }
    requests.forget(template);
    close();
    // Whoever turns on several reads it once.
    notify.success(t('sidekick.toast.enabled'), { id: 'routine-enabled' });
    await list.refresh().catch(() => {});
  };

  return {
    sheet,
    enabling: isEnabling,
    onOpenTemplate: ({ id }) => select(id),
    onCloseTemplate: close,
    async onEnableTemplate(template) {
      if (isBusy.current) return;
      if (template.library?.enableMode !== 'template') {
        close();
        return askAssistant(template);
      }
      isBusy.current = true;
      setEnabling(true);
      await enable(template);
      isBusy.current = false;
      setEnabling(false);
    },
    onOpenAll: () => onOpenRoute({ routeId: 'sidekick-all' }),
  };
}

/** For places that turn a template on at once, without its sheet. */
export function useRoutineTemplateEnable(refreshList: () => Promise<unknown>) {
  const { t } = useTranslation();
  const latest = useLatest(refreshList);
  const requests = useEnableRequests();
  const enableTemplate = useCallback(
    async (template: SidekickTemplate) => {
      try {
        await requests.enable(template);
        await latest.current();
        requests.forget(template);
      } catch {
        notify.error(t('sidekick.toast.enableFailed'));
      }
    },
    [t, latest, requests],
  );
  return { enableTemplate };
}

function useCreateDialog({ onSendChatMessage }: SidekickActionsOptions) {
  const [open, setOpen] = useState(false);
  return {
    open,
    onOpen: () => setOpen(true),
    onClose: () => setOpen(false),
    onSubmit(text: string) {
      const message = routineCreateHandoff(text);
      if (!message) return;
      onSendChatMessage(message.text, message.options);
      setOpen(false);
    },
  };
}
