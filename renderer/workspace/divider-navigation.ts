import { useMemo } from 'react';
import type { RoutineAttribution } from './chat-records.ts';
import type { WorkspaceOpenTarget } from './navigation/targets.ts';

/** Opens the routine that a divider in a chat names, in the routines' own tab. */
export function useSidekickDividerNavigation(onOpenRoute: ((target: WorkspaceOpenTarget) => void) | undefined) {
  return useMemo(
    () =>
      onOpenRoute &&
      (({ id }: RoutineAttribution) => {
        if (id) onOpenRoute({ routeId: 'sidekick', sidekickId: id, openInOwnTab: true });
      }),
    [onOpenRoute],
  );
}
