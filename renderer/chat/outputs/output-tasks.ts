import { i18n } from '../../../common/i18n/i18n.ts';
import type { RoutineArtifacts } from '../../../common/routine-records.ts';
import { mapBackendStatus } from '../../tasks/task-status.ts';
import type { OutputTaskRow, OutputTaskStatus } from './output-sections.tsx';

/** Tasks as the service keeps them, in the rows of an outputs panel. */

/** In the order in which open tasks are listed: what waits for the user comes first. */
const OPEN_STATUSES: readonly OutputTaskStatus[] = ['need', 'sugg', 'active', 'paused', 'unknown'];

export interface OutputTasks {
  readonly active: readonly OutputTaskRow[];
  readonly completed: readonly OutputTaskRow[];
}

export function groupOutputTasks(tasks: RoutineArtifacts['tasks']): OutputTasks {
  const rows = tasks
    .map(({ idStr, title, target, status }) => ({
      id: idStr.trim(),
      title: title.trim() || target.trim() || i18n.t('chat.card.task.untitled'),
      status: mapBackendStatus(status),
    }))
    .filter(({ id }) => id !== '');
  const rank = ({ status }: OutputTaskRow) => OPEN_STATUSES.indexOf(status);
  return {
    active: rows.filter((row) => rank(row) >= 0).sort((a, b) => rank(a) - rank(b)),
    completed: rows.filter((row) => rank(row) < 0),
  };
}
