import { useServerRoute } from '../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { sidekickListRevalidation } from '../server/revalidation-options.ts';
import { sidekickListData } from './routine-data.ts';

/** The routines of the signed-in user, always as they are now. Whoever asks shares one list. */
export function useRoutineList(wanted = true) {
  const { enabled } = useServerRoute();
  return useZeluQuery(sidekickListData, zeluQueryOptions({ enabled: wanted && enabled, revalidate: sidekickListRevalidation }));
}
