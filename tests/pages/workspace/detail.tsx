import { useState } from 'react';
import { useUnsavedEdits } from '../../../renderer/shell/unsaved-edits.ts';
import { useWorkspaceContentTitle } from '../../../renderer/shell/workspace/content-titles.tsx';
import { useWorkspaceRecordRemoval } from '../../../renderer/shell/workspace/record-removal.tsx';
import type { WorkspacePageProps } from '../../../renderer/shell/workspace/route-view.tsx';
import { Textarea } from '../../../renderer/ui/controls/field.tsx';
import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';
import { DetailPageActions } from '../../../renderer/ui/workspace/detail-page-actions.tsx';

/** One task with notes that are never saved, and the way to the next one. */
export function Detail({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  const [notes, setNotes] = useState('');
  useUnsavedEdits(notes !== '');
  const number = detailTarget?.routeId === 'task' ? Number(detailTarget.taskId.slice(1)) : 0;
  const title = `Task ${number}`;
  useWorkspaceContentTitle(detailTarget, title);
  const removeRecord = useWorkspaceRecordRemoval();
  const openNext = () => onOpenRoute({ routeId: 'task', taskId: `t${number + 1}` });
  return (
    <div className="workspace-page">
      <DetailPageActions
        menu={[{ label: 'Delete', danger: true, onClick: () => removeRecord({ routeId: 'task', taskId: `t${number}` }) }]}
      />
      <PageHeader title={title} />
      <Textarea aria-label="Notes" value={notes} onChange={({ target }) => setNotes(target.value)} />
      <button type="button" onClick={openNext}>
        Next task
      </button>
    </div>
  );
}
