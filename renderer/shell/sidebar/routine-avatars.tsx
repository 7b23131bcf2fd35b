import Ellipsis from 'lucide-react/icons/ellipsis';
import { useMemo } from 'react';
import type { SidekickEntry } from '../../routines/models.ts';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { useRoutineList } from '../../routines/use-routine-list.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SHOWN } from '../../workspace/navigation/primary-navigation.ts';
import styles from './routine-avatars.module.css';

export function useSidebarRoutineAvatars() {
  const active = useRoutineList().data?.sidekicks.filter(({ status }) => status === 'active') ?? [];
  const shown = active.slice(0, SHOWN).map(({ id, icon, iconUrl }) => ({ id, icon, iconUrl }));
  return { shown, hasMore: active.length > SHOWN };
}

/** The first routines that work for the user, at a glance. */
export function SidebarRoutineAvatars() {
  const { shown, hasMore } = useSidebarRoutineAvatars();
  if (shown.length === 0) return null;
  return (
    <span className={styles.avatars} aria-hidden>
      {hasMore && <Ellipsis {...iconStroke(12)} />}
      {shown.toReversed().map(({ id, icon, iconUrl }) => (
        <SidekickIcon key={id} icon={icon} iconUrl={iconUrl} size={18} />
      ))}
    </span>
  );
}

/** By id, for the rows of their chats. */
export function useRoutinesById(enabled: boolean): ReadonlyMap<string, SidekickEntry> {
  const { data } = useRoutineList(enabled);
  return useMemo(() => new Map(data?.sidekicks.map((sidekick) => [sidekick.id, sidekick])), [data]);
}
