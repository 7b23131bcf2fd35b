import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';
import type { WorkspacePageProps } from '../../../renderer/workspace/page-props.ts';

const ROWS = Array.from({ length: 500 }, (_, row) => row + 1);

/** 500 rows, each of which opens a detail. It notes when it was last drawn. */
export function LongList({ onOpenRoute }: WorkspacePageProps) {
  return (
    <div className="workspace-page" data-routine-directory="" data-drawn={performance.now()}>
      <PageHeader title="Five hundred tasks" />
      <ul>
        {ROWS.map((row) => (
          <li key={row}>
            <button type="button" onClick={() => onOpenRoute({ routeId: 'task', taskId: `t${row}` })}>
              Task {row}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
