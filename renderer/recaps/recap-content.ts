import { i18n } from '../../common/i18n/i18n.ts';
import { dateFormatter, formatClock, formatClockRange } from '../ui/dates.ts';
import type { RecapShell } from './cards/recap-data.ts';
import type { RecapCardState } from './recap-card-store.ts';
import type { RecapContent, RecapStoreState } from './recap-state.ts';
import type { EpisodeItemIds, EpisodeWindow } from './recap-timeline.ts';

/** What pages show of a recap's card, in whatever state it is. */

type CardPart = Omit<RecapStoreState, 'fishbone' | 'transcript'>;

export function recapCardPart(
  { card, status, isRetrying }: RecapCardState,
  { live, isEpisode }: { readonly live: boolean; readonly isEpisode: boolean },
): CardPart {
  const shell = card?.shell;
  const headline = shell?.headline.trim() || null;
  const contentStatus = shell?.status === 'failed' && !isRetrying ? 'error' : live ? 'ready' : status;
  const content: RecapContent = {
    status: contentStatus,
    header: {
      title: headline ?? i18n.t('recap.untitled'),
      meta: recapHeaderMeta(shell),
      phase: live ? 'live' : shell?.status === 'ready' ? 'ready' : 'processing',
    },
    shellStatus: shell?.status ?? null,
    summary: shell?.summary?.trim() ?? '',
    body: shell?.body?.trim() ?? '',
    insights: shell?.insights?.trim() ?? '',
    contentState: shell?.content_state || 'substantive',
    conclusions: shell?.conclusions ?? [],
    todos: shell?.todos ?? [],
    topics: shell?.topics ?? [],
    nextSteps: shell?.next_steps ?? [],
    taskIds: recapTaskIds(shell),
  };
  return {
    content,
    viewedContent: (shell?.status === 'ready' && contentStatus === 'ready' && card?.contentRef) || null,
    tabHeadline: headline,
    episodeWindow: isEpisode ? episodeWindowOf(shell) : null,
    episodeItemIds: isEpisode ? episodeItemIdsOf(shell) : null,
    shellEndMs: (shell?.end_at ?? 0) * 1000 || null,
  };
}

/** The day, the hours and the length, as far as they are known. */
export function recapHeaderMeta(shell: Pick<RecapShell, 'started_at' | 'end_at' | 'duration_minutes'> | undefined): string[] {
  if (!shell || shell.started_at <= 0) return [];
  const start = new Date(shell.started_at * 1000);
  const end = shell.end_at && shell.end_at > shell.started_at ? new Date(shell.end_at * 1000) : undefined;
  const year = start.getFullYear() === new Date().getFullYear() ? undefined : 'numeric';
  const day = dateFormatter(i18n.language, { weekday: 'short', month: 'short', day: 'numeric', year }).format(start);
  const minutes = Math.round(shell.duration_minutes);
  return [
    day,
    end ? formatClockRange(start, end) : formatClock(start),
    ...(minutes > 0 ? [i18n.t('recap.durationMinutes', { count: minutes })] : []),
  ];
}

const recapTaskIds = (shell: RecapShell | undefined): string[] => [...new Set(shell?.tasks.map((id) => id.trim()).filter(Boolean))];

function episodeWindowOf(shell: RecapShell | undefined): EpisodeWindow | null {
  if (!shell || shell.started_at <= 0) return null;
  return { startMs: shell.started_at * 1000, endMs: (shell.end_at ?? 0) * 1000 || null, isFinal: shell.episode_is_final };
}

const episodeItemIdsOf = (shell: RecapShell | undefined): EpisodeItemIds | null =>
  shell?.has_item_lists ? { taskIds: recapTaskIds(shell), todoIds: shell.todos.map(({ id_str }) => id_str) } : null;
