import { useState } from 'react';
import { useRoutineList } from '../../../renderer/routines/use-routine-list.ts';
import { Textarea } from '../../../renderer/ui/controls/field.tsx';
import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';
import { DetailPageActions } from '../../../renderer/ui/workspace/detail-page-actions.tsx';
import { useWorkspaceContentTitle } from '../../../renderer/workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../../renderer/workspace/page-props.ts';
import { useWorkspaceRecordRemoval } from '../../../renderer/workspace/record-removal.tsx';
import { useUnsavedEdits } from '../../../renderer/workspace/unsaved-edits.ts';

/** One task with notes that are never saved, the way to the next one, and chats as other pages will offer them. */
export function Detail({ detailTarget, onOpenRoute, onAskZelu }: WorkspacePageProps) {
  const [notes, setNotes] = useState('');
  useUnsavedEdits(notes !== '');
  const number = detailTarget?.routeId === 'task' ? Number(detailTarget.taskId.slice(1)) : 0;
  const title = `Task ${number}`;
  useWorkspaceContentTitle(detailTarget, title);
  const removeRecord = useWorkspaceRecordRemoval();
  const openNext = () => onOpenRoute({ routeId: 'task', taskId: `t${number + 1}` });
  const askAsAtHome = (anchor: DOMRect) => {
    const refer = { home_content: { kind: 'task_result', title } } as const;
    onAskZelu('', { home: { title, anchor }, refer, referenceTitle: title, ensureOpen: true });
  };
  const routine = useRoutineList().data?.sidekicks.find(({ status, isBuiltin }) => status === 'active' && !isBuiltin);
  return (
    <div className="workspace-page">
      <DetailPageActions
        askZelu={{ onClick: () => onAskZelu('') }}
        menu={[{ label: 'Delete', danger: true, onClick: () => removeRecord({ routeId: 'task', taskId: `t${number}` }) }]}
      />
      <PageHeader title={title} />
      <Textarea aria-label="Notes" value={notes} onChange={({ target }) => setNotes(target.value)} />
      <button type="button" onClick={openNext}>
        Next task
      </button>
      <button type="button" onClick={({ currentTarget }) => askAsAtHome(currentTarget.getBoundingClientRect())}>
        Chat about it
      </button>
      {routine && (
        <button type="button" onClick={() => onAskZelu('', { sessionRequest: { chatType: 'routine_chat', routineId: routine.id } })}>
          Ask {routine.name}
        </button>
      )}
    </div>
  );
}
