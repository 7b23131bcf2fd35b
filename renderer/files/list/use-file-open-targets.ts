import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { taskListData } from '../../tasks/whole-lists.ts';
import { type FileListItem, fileListItemOpenTarget } from '../file-list.ts';

const FILE_TASK_REQUEST = { sort: 'recent' } as const;

const standsForTask = ({ taskId, resourceId }: FileListItem) => taskId !== undefined && resourceId === undefined;

/** Answers where a row of the list leads. The tasks are only read for rows that stand for some. */
export function useFileOpenTargets(enabled: boolean, files: readonly FileListItem[]) {
  const options = zeluQueryOptions({ enabled: enabled && files.some(standsForTask), cacheSettings: { revalidateOnFocus: false } });
  const { data: tasks } = useZeluQuery(taskListData, FILE_TASK_REQUEST, options);
  return (file: FileListItem) => fileListItemOpenTarget(file, tasks);
}
