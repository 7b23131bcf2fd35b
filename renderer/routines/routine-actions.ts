import { i18n } from '../../common/i18n/i18n.ts';
import type { RoutineStatusChange } from '../../common/routine-records.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import type { SidekickEntry, SidekickStatus } from './models.ts';

/** What the user can do with a routine wherever one is shown. */

type WriteStatus = (id: string, status: RoutineStatusChange) => Promise<unknown>;

export interface StatusChange {
  readonly sidekick: Pick<SidekickEntry, 'id'>;
  /** Run it, or pause it. */
  readonly active: boolean;
  /** Shows the new status before it is stored. */
  readonly applyOptimisticStatus?: (id: string, status: SidekickStatus) => void;
  readonly writeStatus: WriteStatus;
  /** Reads the stored status; after a failure that puts the old one back. */
  readonly revalidate: () => Promise<unknown>;
  readonly onFailed: (error: unknown) => void;
}

/** Only the write decides whether it has worked: a list that can't be read afterwards says nothing of that. */
export async function changeSidekickStatus(change: StatusChange): Promise<void> {
  const { sidekick, active, applyOptimisticStatus, writeStatus, revalidate, onFailed } = change;
  const status = active ? 'active' : 'paused';
  applyOptimisticStatus?.(sidekick.id, status);
  await writeStatus(sidekick.id, status).catch(onFailed);
  await revalidate().catch(() => {});
}

export interface Deletion {
  readonly sidekick: SidekickEntry;
  readonly writeStatus: WriteStatus;
  readonly refreshList: () => Promise<unknown>;
  readonly onDeleted: (sidekick: SidekickEntry) => void;
  readonly onFailed: () => void;
}

/** Asks first. The dialog stays until the routine is deleted. */
export function confirmSidekickDeletion({ sidekick, writeStatus, refreshList, onDeleted, onFailed }: Deletion): void {
  confirm({
    tone: 'danger',
    title: i18n.t('sidekick.deleteConfirm.title', { name: sidekick.name }),
    description: i18n.t('sidekick.deleteConfirm.description'),
    confirmLabel: i18n.t('common.delete'),
    cancelLabel: i18n.t('common.cancel'),
    action: async () => {
      await writeStatus(sidekick.id, 'closed');
      await refreshList().catch(() => {});
      onDeleted(sidekick);
    },
  }).catch(onFailed);
}
