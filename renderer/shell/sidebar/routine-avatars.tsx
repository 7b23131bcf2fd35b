import Ellipsis from 'lucide-react/icons/ellipsis';
import { useMemo } from 'react';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { sidekickListRevalidation } from '../../server/revalidation-options.ts';
import { sidekickListData } from '../../server/routines.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SHOWN } from '../navigation/primary-navigation.ts';
import styles from './routine-avatars.module.css';

/** The routines of the signed-in user; none until they are known. Whoever asks shares one list. */
function useRoutines(wanted = true) {
  const { enabled } = useServerRoute();
  const { data } = useZeluQuery(sidekickListData, zeluQueryOptions({ enabled: wanted && enabled, revalidate: sidekickListRevalidation }));
  return data?.sidekicks;
}

export function useSidebarRoutineAvatars() {
  const active = useRoutines()?.filter(({ status }) => status === 'active') ?? [];
  const shown = active.slice(0, SHOWN).map(({ id, icon, iconUrl }) => ({ id, icon, iconUrl }));
  return { shown, hasMore: active.length > SHOWN };
}

/** The first routines that work for the user, at a glance. */
export function SidebarRoutineAvatars() {
  const { shown, hasMore } = useSidebarRoutineAvatars();
  if (shown.length === 0) return null;
  return (
    <span className={styles.avatars} aria-hidden>
      {shown.map(({ id, icon, iconUrl }) => (
        <SidekickIcon key={id} icon={icon} iconUrl={iconUrl} size={18} />
      ))}
      {hasMore && <Ellipsis {...iconStroke(12)} />}
    </span>
  );
}

export function usePausedRoutineIds(enabled: boolean): ReadonlySet<string> {
  const routines = useRoutines(enabled);
  return useMemo(() => new Set(routines?.filter(({ status }) => status === 'paused').map(({ id }) => id)), [routines]);
}
