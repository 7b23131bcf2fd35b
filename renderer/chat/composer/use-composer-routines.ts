import { useMemo } from 'react';
import { activeRoutines } from '../../routines/active-routines.ts';
import { useRoutineList } from '../../routines/use-routine-list.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { type WorkspaceOpenTarget, workspaceEntityTarget } from '../../workspace/navigation/targets.ts';
import type { ComposerRoutines } from './composer-controls.ts';
import type { ComposerSnapshot } from './composer-model.ts';
import type { RoutineItem } from './mentions.ts';

/** The routines that work for the signed-in user, each with its next run. */
export function useComposerRoutines(wanted = true): readonly RoutineItem[] {
  const { locale } = useServerRoute();
  const { data } = useRoutineList(wanted);
  return useMemo(() => {
    const active = data ? activeRoutines(data, locale) : [];
    return active.map(({ sidekick: { id, name, icon, iconUrl }, metadata }) => {
      return { id, title: name, description: metadata, icon, ...(iconUrl && { iconUrl }) };
    });
  }, [data, locale]);
}

export function useChatComposerRoutineControls(
  { selectedRoutine: selected, selectRoutine: onSelect }: Pick<ComposerSnapshot, 'selectedRoutine' | 'selectRoutine'>,
  onOpenRoute?: (target: WorkspaceOpenTarget) => void,
  wanted = true,
): ComposerRoutines | undefined {
  const items = useComposerRoutines(wanted);
  return useMemo(() => {
    if (!wanted) return undefined;
    const onOpen = ({ id }: RoutineItem) => onOpenRoute?.(workspaceEntityTarget('sidekick', id));
    return { items, selected, onSelect, ...(onOpenRoute && { onOpen }) };
  }, [wanted, items, selected, onSelect, onOpenRoute]);
}
