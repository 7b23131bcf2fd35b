import { useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { FileDeletion } from '../file-view.ts';
import { deleteResource } from '../resource-detail.ts';

interface DeletionTarget {
  readonly resourceId: string;
  readonly title: string;
}

/** Deletes the file of a page, once the user has agreed. `discardData` forgets what the page has read of it. */
export function useResourceDeletion(discardData: () => void) {
  const removeRecord = useWorkspaceRecordRemoval();
  const [deletion, setDeletion] = useState<FileDeletion>({ status: 'idle', available: true });

  const requestDelete = async ({ resourceId, title }: DeletionTarget): Promise<void> => {
    setDeletion({ status: 'idle', available: true });
    const action = async () => {
      await deleteResource(resourceId);
      removeRecord({ routeId: 'resource', resourceId });
      discardData();
      setDeletion({ status: 'idle', available: false });
    };
    try {
      await confirm({
        tone: 'danger',
        title: i18n.t('resource.deleteConfirm.title', { name: title }),
        confirmLabel: i18n.t('common.delete'),
        cancelLabel: i18n.t('common.cancel'),
        action,
      });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'file-delete' });
      const description = fileActionErrorMessage(failure);
      setDeletion({ status: 'error', available: true, error: description });
      notify.error(i18n.t('memory.files.action.failed'), { description });
    }
  };
  return { deletion, requestDelete };
}
