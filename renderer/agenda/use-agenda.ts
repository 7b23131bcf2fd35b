import { useEffect, useMemo, useRef, useState } from 'react';
import type { AgendaDay, HomeAgenda } from '../../common/calendar/agenda.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { correctAgendaRecaps, useCorrectionOverlay } from '../content/correction/overlay.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { isZeluApiError } from '../server/query-cache.ts';
import { fileListRevalidation } from '../server/revalidation-options.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { type AgendaDayModel, calendarCivilDate, mapAgendaDay, movedDate } from './agenda-day.ts';

const REFRESH_INTERVAL_MS = 5 * 60_000;
/** A burst of news about recaps is read once, so long after the last. */
const EVENT_DEBOUNCE_MS = 1000;

export const forYouAgendaDayQuery = defineZeluQueryOperation(
  'home.agenda-day',
  (date: string, timezone: string): Promise<AgendaDay> => zeluServerSdk.forYou.agendaDay({ date, timezone }),
);

export const retryForYouCalendarSync = () => zeluServerSdk.forYou.retryCalendarSync();

export interface AgendaOptions {
  readonly enabled: boolean;
  readonly timezone: string;
  readonly locale: string;
  readonly now: Date;
  /** Today, as it comes with the home page. */
  readonly homeAgenda: HomeAgenda | undefined;
  readonly homeLoading: boolean;
}

export interface Agenda {
  readonly day: AgendaDayModel;
  readonly loading: boolean;
  readonly failed: boolean;
  /** A later read has failed, and what is shown may be old. */
  readonly refreshFailed: boolean;
  readonly isToday: boolean;
  readonly retrying: boolean;
  onRetry(): void;
  /** Resolves when the day was read again. */
  refresh(): Promise<unknown>;
  onToday(): void;
  onPreviousDay(): void;
  onNextDay(): void;
}

/** The day that the user looks at, kept as new as the server's. */
export function useForYouCalendar({ enabled, timezone, locale, now, homeAgenda, homeLoading }: AgendaOptions): Agenda {
  const today = calendarCivilDate(now, timezone);
  const [date, setDate] = useState(today);
  const [failedSync, setFailedSync] = useState<string>();
  const [retrying, setRetrying] = useState(false);
  const isRetrying = useRef(false);

  const head = useMemo<AgendaDay | undefined>(() => {
    if (homeAgenda?.date !== date) return undefined;
    return { ...homeAgenda, events: homeAgenda.items, timezone, generated_at: 0, source_watermarks: {} };
  }, [homeAgenda, date, timezone]);

  const query = useZeluQuery(
    forYouAgendaDayQuery,
    date,
    timezone,
    zeluQueryOptions({
      enabled: enabled && (!homeLoading || date !== today),
      cacheSettings: {
        keepPreviousData: false,
        refreshInterval: REFRESH_INTERVAL_MS,
        // Who comes back has an older day here than the one that came with the page.
        get revalidateOnMount(): boolean {
          return !head || own.current !== undefined;
        },
      },
      // A preparation is a file.
      revalidate: fileListRevalidation,
    }),
  );
  const { error, mutate } = query;
  const own = useLatest(query.data);

  const overlay = useCorrectionOverlay();
  const answer = query.data ?? head;
  const data = enabled && answer?.date === date ? answer : undefined;
  const mapped = useMemo(
    () => mapAgendaDay(correctAgendaRecaps(data, overlay, now.getTime()), date, now, timezone, locale),
    [data, overlay, date, now, timezone, locale],
  );
  const isPartial = failedSync === date && mapped.calendarStatus === 'ok';
  const day = useMemo<AgendaDayModel>(() => (isPartial ? { ...mapped, calendarStatus: 'partial' } : mapped), [mapped, isPartial]);

  useEffect(() => {
    if (!enabled) return;
    let timer: ReturnType<typeof setTimeout>;
    const stop = getZeluEventHub().onListening(({ kind }) => {
      const isNews = kind?.$case === 'recapItem' || (kind?.$case === 'unrecognized' && kind.unrecognized.kind === 'recap_viewed');
      if (!isNews) return;
      clearTimeout(timer);
      timer = setTimeout(() => mutate().catch(() => {}), EVENT_DEBOUNCE_MS);
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [enabled, mutate]);

  const show = (next: string) => {
    setDate(next);
    setFailedSync(undefined);
  };
  const shownDate = useLatest(date);
  const retry = async () => {
    if (isRetrying.current) return;
    isRetrying.current = true;
    setRetrying(true);
    try {
      if (day.calendarStatus !== 'ok') {
        const { failed } = await retryForYouCalendarSync();
        if (shownDate.current === date) setFailedSync(failed.length > 0 ? date : undefined);
      }
      await mutate();
    } catch {
      notify.error(i18n.t('forYou.error.action'));
    } finally {
      isRetrying.current = false;
      setRetrying(false);
    }
  };

  // Without an answer of the server, the query tries again by itself.
  const hasFailed = enabled && isZeluApiError(error);
  return {
    day,
    loading: enabled && !data && !hasFailed,
    failed: hasFailed && !data,
    refreshFailed: hasFailed && data !== undefined,
    isToday: date === today,
    retrying,
    onRetry: () => void retry(),
    refresh: () => mutate(),
    onToday: () => show(today),
    onPreviousDay: () => show(movedDate(date, -1)),
    onNextDay: () => show(movedDate(date, 1)),
  };
}
