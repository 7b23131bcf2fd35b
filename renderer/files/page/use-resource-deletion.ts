import { useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { forgetUnsavedChange } from '../editing/unsaved-changes.ts';
import { deleteResource } from '../resource-detail.ts';
import { askToDelete } from './ask-to-delete.ts';

interface DeletionTarget {
  readonly resourceId: string;
  readonly title: string;
}

/** Deletes the file of a page, once the user has agreed. `discardData` forgets what the page has read of it. */
export function useResourceDeletion(discardData: () => void) {
  const removeRecord = useWorkspaceRecordRemoval();
  const [deleted, setDeleted] = useState(false);

  const requestDelete = ({ resourceId, title }: DeletionTarget): Promise<void> =>
    askToDelete(i18n.t('resource.deleteConfirm.title', { name: title }), i18n.t('common.delete'), async () => {
      await deleteResource(resourceId);
      forgetUnsavedChange(resourceId);
      removeRecord({ routeId: 'resource', resourceId });
      discardData();
      setDeleted(true);
    });
  return { deleted, requestDelete };
}
