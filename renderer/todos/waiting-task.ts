import { textOf } from '../../common/loose-values.ts';

/** The task that waits for the user, where a to-do is its question. */
export const waitingTaskOf = ({ source, source_ref }: { readonly source?: unknown; readonly source_ref?: unknown }): string | undefined =>
  (source === 'task' && textOf(source_ref)) || undefined;
