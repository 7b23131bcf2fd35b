import { useMemo } from 'react';
import { isGoneError } from '../../common/server/errors.ts';
import { zeluAgentSdk } from '../../common/server/runtime.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { resolveLoadStatus } from '../workspace/page-state/load-status.ts';
import {
  createEmptySkillListView,
  createEmptySkillSheetView,
  mapSkillList,
  mapSkillSheet,
  type PendingSkillSelection,
  type SkillListView,
  type SkillSheetView,
} from './skill-views.ts';

/** As many as the composer asks for, which shares the answer. */
const SKILLS_REQUEST = { limit: 50 };
const REFRESH_MS = 120_000;

interface QueryContextOptions {
  readonly enabled: boolean;
  readonly locale: string;
}

interface SkillQuery<View> {
  readonly view: View;
  /** As the service has answered it. */
  readonly data: unknown;
  readonly retry: () => void;
  /** Reads again, and answers what came. */
  readonly refresh: () => Promise<unknown>;
}

const toQuery = <View>({ data, mutate }: { data: unknown; mutate: () => Promise<unknown> }, view: View): SkillQuery<View> => ({
  view,
  data,
  // The query itself tells of a failure.
  retry: () => void mutate().catch(() => {}),
  refresh: mutate,
});

export function useSkillList({ enabled, locale }: QueryContextOptions): SkillQuery<SkillListView> {
  const cacheSettings = { refreshInterval: REFRESH_MS, revalidateOnFocus: false };
  const query = useZeluQuery(zeluAgentSdk.memory.skillsList, zeluQueryOptions({ enabled, request: SKILLS_REQUEST, cacheSettings }));
  const status = resolveLoadStatus(enabled, query);
  const { data } = query;
  const view = useMemo(
    () => (enabled ? mapSkillList(data, locale, Date.now(), status) : createEmptySkillListView('unavailable')),
    [enabled, data, locale, status],
  );
  return toQuery(query, view);
}

export interface SkillSheetOptions extends QueryContextOptions {
  readonly selected: PendingSkillSelection | undefined;
}

export function useSkillSheet({ enabled, selected }: SkillSheetOptions): SkillQuery<SkillSheetView | undefined> {
  const isAsked = enabled && Boolean(selected?.id);
  const cacheSettings = { keepPreviousData: false, revalidateOnFocus: false };
  const query = useZeluQuery(zeluAgentSdk.memory.skillDetail, selected?.id ?? '', zeluQueryOptions({ enabled: isAsked, cacheSettings }));
  const status = isGoneError(query.error) ? 'error' : resolveLoadStatus(isAsked, query, { whenDisabled: 'unavailable' });
  const { data } = query;
  const view = useMemo(() => {
    if (!selected) return undefined;
    if (!enabled) return createEmptySkillSheetView('unavailable', selected.title, selected.id);
    return mapSkillSheet(data, { status, fallbackSkill: selected });
  }, [enabled, selected, data, status]);
  return toQuery(query, view);
}
