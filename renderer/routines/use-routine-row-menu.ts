import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import Trash from 'lucide-react/icons/trash-2';
import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { RoutineCapabilities } from '../../common/services/core.ts';
import { useZeluMutation } from '../server/mutation.ts';
import type { ContextMenuItem } from '../ui/menus/context-menu.tsx';
import { notify } from '../ui/notices/notify.ts';
import { useWorkspaceRecordRemoval } from '../workspace/record-removal.tsx';
import type { SidekickEntry } from './models.ts';
import { changeSidekickStatus, confirmSidekickDeletion } from './routine-actions.ts';
import { updateSidekickStatus } from './routine-data.ts';
import { useRoutineList } from './use-routine-list.ts';

export type RoutineMenu = (
  routineId: string | undefined,
  capabilities?: Partial<Pick<RoutineCapabilities, 'canPause' | 'canDelete'>>,
) => ContextMenuItem[] | undefined;

/** Gives the commands for a routine: none until the routines are known, and nothing for one that was deleted. */
export function useRoutineRowMenu(enabled: boolean, onDeleted?: () => void): RoutineMenu {
  const { t } = useTranslation();
  const { data: list, mutate } = useRoutineList(enabled);
  const { trigger: writeStatus } = useZeluMutation(updateSidekickStatus);
  const removeRecord = useWorkspaceRecordRemoval();
  // A sidebar with hundreds of routines asks for all their menus at once.
  const labels = useMemo(
    () => ({ pause: t('sidekick.info.pause'), resume: t('sidekick.info.resume'), remove: t('sidekick.info.deleteRoutine') }),
    [t],
  );

  return useCallback<RoutineMenu>(
    (routineId, { canPause = true, canDelete } = {}) => {
      if (!list) return [];
      const sidekick = list.sidekicks.find(({ id }) => id === routineId);
      if (!sidekick) return undefined;
      const refreshList = () => mutate();
      const isActive = sidekick.status === 'active';

      const toggle = () =>
        changeSidekickStatus({
          sidekick,
          active: !isActive,
          writeStatus,
          revalidate: refreshList,
          onFailed: () => notify.error(t('sidekick.toast.statusFailed')),
        });
      const remove = () =>
        confirmSidekickDeletion({
          sidekick,
          writeStatus,
          refreshList,
          onDeleted({ id }: SidekickEntry) {
            removeRecord({ routeId: 'sidekick', sidekickId: id });
            onDeleted?.();
            notify.success(t('sidekick.toast.deleted'));
          },
          onFailed: () => notify.error(t('sidekick.toast.deleteFailed')),
        });
      return [
        ...(canPause ? [{ label: isActive ? labels.pause : labels.resume, icon: isActive ? Pause : Play, onClick: toggle }] : []),
        ...((canDelete ?? !sidekick.isBuiltin) ? [{ label: labels.remove, icon: Trash, danger: true, onClick: remove }] : []),
      ];
    },
    [t, labels, list, mutate, writeStatus, removeRecord, onDeleted],
  );
}
