import { i18n } from '../../common/i18n/i18n.ts';
import type { RoutineStatusChange } from '../../common/routine-records.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { forgetInstructionsDraft } from './details/instructions-drafts.ts';
import type { SidekickEntry, SidekickStatus } from './models.ts';
import { stopSharingRoutine } from './sharing/share-clients.ts';
import { isRoutineShared } from './sharing/shared-routines.ts';

/** What the user can do with a routine wherever one is shown. */

type WriteStatus = (id: string, status: RoutineStatusChange) => Promise<unknown>;

export interface StatusChange {
  readonly sidekick: Pick<SidekickEntry, 'id' | 'status'>;
  /** Run it, or pause it. */
  readonly active: boolean;
  /** Shows the new status before it is stored. */
  readonly applyOptimisticStatus?: (id: string, status: SidekickStatus) => void;
  readonly writeStatus: WriteStatus;
  /** Reads the stored status. */
  readonly revalidate: () => Promise<unknown>;
  readonly onFailed: (error: unknown) => void;
}

/**
 * Only the write decides whether it has worked: a list that can't be read afterwards says nothing of that. After a
 * failure the old status is shown again without waiting for the list, which may be out of reach as well.
 */
export async function changeSidekickStatus(change: StatusChange): Promise<void> {
  const { sidekick, active, applyOptimisticStatus, writeStatus, revalidate, onFailed } = change;
  const status = active ? 'active' : 'paused';
  applyOptimisticStatus?.(sidekick.id, status);
  await writeStatus(sidekick.id, status).catch((error) => {
    applyOptimisticStatus?.(sidekick.id, sidekick.status);
    onFailed(error);
  });
  await revalidate().catch(() => {});
}

export interface Deletion {
  readonly sidekick: SidekickEntry;
  readonly writeStatus: WriteStatus;
  readonly refreshList: () => Promise<unknown>;
  readonly onDeleted: (sidekick: SidekickEntry) => void;
  readonly onFailed: () => void;
}

class StopSharingFailed extends Error {}

/** Asks first. The dialog stays until the routine is deleted. Links to it can go along; where that fails, it stays. */
export function confirmSidekickDeletion({ sidekick, writeStatus, refreshList, onDeleted, onFailed }: Deletion): void {
  const { id, name } = sidekick;
  const isShared = isRoutineShared(id);
  const description = i18n.t('sidekick.deleteConfirm.description');
  confirm({
    tone: 'danger',
    title: i18n.t('sidekick.deleteConfirm.title', { name }),
    description: isShared ? joinSentences(description, i18n.t('sidekick.deleteConfirm.sharedNote')) : description,
    confirmLabel: i18n.t('common.delete'),
    cancelLabel: i18n.t('common.cancel'),
    ...(isShared && { option: { label: i18n.t('sidekick.deleteConfirm.stopSharing'), defaultChecked: true } }),
    action: async (stopsSharing) => {
      if (isShared && stopsSharing) {
        await stopSharingRoutine(id).catch((cause) => {
          throw new StopSharingFailed('The links could not be stopped.', { cause });
        });
      }
      await writeStatus(id, 'closed');
      forgetInstructionsDraft(id);
      await refreshList().catch(() => {});
      onDeleted(sidekick);
    },
  }).catch((failure) => (failure instanceof StopSharingFailed ? notifyStopFailed() : onFailed()));
}

/** After the full stop of Chinese and Japanese comes no blank. */
const joinSentences = (first: string, second: string) => `${first}${first.endsWith('。') ? '' : ' '}${second}`;

const notifyStopFailed = () => void notify.error(i18n.t('sidekick.share.stop.failed'));

/** Asks first, then ends all links to a routine. */
export function confirmRoutineStopSharing({ id, name }: Pick<SidekickEntry, 'id' | 'name'>): void {
  confirm({
    tone: 'danger',
    title: i18n.t('sidekick.share.stop.title', { name }),
    description: i18n.t('sidekick.share.stop.description'),
    confirmLabel: i18n.t('sidekick.share.stop.action'),
    cancelLabel: i18n.t('common.cancel'),
    action: async () => {
      await stopSharingRoutine(id);
      notify.success(i18n.t('sidekick.share.stop.done'));
    },
  }).catch(notifyStopFailed);
}
