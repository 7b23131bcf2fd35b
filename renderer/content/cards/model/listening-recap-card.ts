import { i18n } from '../../../../common/i18n/i18n.ts';
import { withoutAbsent } from '../../../../common/loose-values.ts';
import { formatDurationCompact, formatRecapInterval } from '../../../ui/dates.ts';

/** How the card of a listening session's recap shows itself, by what is known of the recap. */

export interface ListeningRecapShell {
  readonly status: 'processing' | 'failed' | 'ready';
  /** Where a segment's recap stands. */
  readonly episode_recap_status?: string | null;
  readonly episode_recap_reason?: string | null;
  /** "episode" for one segment, "session_rollup" or "session_full". */
  readonly recap_kind: string;
  /** "active" while the session runs. */
  readonly chat_status: string;
  readonly content_state: string;
  /** In seconds, as the end is. */
  readonly started_at: number;
  readonly end_at?: number | null;
  readonly duration_minutes: number;
  readonly headline: string;
  readonly summary?: string | null;
  readonly listening_chat_id: number;
  readonly recap_id?: string | null;
  readonly topics: readonly { readonly id: string; readonly title: string }[];
  readonly tasks: readonly unknown[];
  readonly episode_refs: readonly unknown[];
}

export interface RecapTarget {
  readonly listeningChatId: number;
  readonly recapId?: string;
}

export interface RecapStat {
  readonly kind: 'episodes' | 'duration' | 'topics' | 'tasks';
  readonly value: number;
}

export interface ReadyListeningRecap {
  readonly kind: 'ready';
  readonly isEpisode: boolean;
  readonly duration: string;
  readonly title?: string;
  readonly summary?: string;
  readonly timeRange?: string;
  readonly navigationTarget?: RecapTarget;
  readonly detailDensity: 'full' | 'summary-only';
  readonly stats: readonly RecapStat[];
  readonly topics: readonly { readonly id: string; readonly title: string }[];
}

export type ListeningRecapCardView =
  | { readonly kind: 'hidden' }
  | { readonly kind: 'divider'; readonly phase: 'processing' | 'no-speech'; readonly duration: string }
  | { readonly kind: 'divider'; readonly phase: 'failed'; readonly duration: string; readonly retryTarget?: RecapTarget }
  | { readonly kind: 'episode-interaction'; readonly phase: string; readonly reason?: string }
  | { readonly kind: 'episode-receipt' }
  | { readonly kind: 'episode-artifact'; readonly phase: 'generating' | 'failed' | 'skipped' }
  | ReadyListeningRecap;

export function listeningRecapCardVM({ shell }: { readonly shell: ListeningRecapShell }, isArtifact: boolean): ListeningRecapCardView {
  const { status, episode_recap_status: segmentStatus, content_state: contentState } = shell;
  const isEpisode = shell.recap_kind === 'episode';
  const duration = listeningDuration(shell);
  if (!isArtifact && segmentStatus) {
    if (segmentStatus === 'committed' && status === 'ready') return { kind: 'episode-receipt' };
    const reason = shell.episode_recap_reason ?? undefined;
    return withoutAbsent({ kind: 'episode-interaction', phase: episodeInteractionPhase(segmentStatus), reason } as const);
  }
  if (isArtifact && (segmentStatus === 'cancelled' || segmentStatus === 'rejected')) return { kind: 'episode-artifact', phase: 'skipped' };
  if (status !== 'ready' && (isArtifact || isEpisode)) {
    return { kind: 'episode-artifact', phase: segmentStatus === 'failed' || status === 'failed' ? 'failed' : 'generating' };
  }
  if (status === 'processing')
    return shell.chat_status === 'active' ? { kind: 'hidden' } : { kind: 'divider', phase: 'processing', duration };
  if (status === 'failed') return withoutAbsent({ kind: 'divider', phase: 'failed', duration, retryTarget: recapTarget(shell) } as const);
  if (!isEpisode && (contentState === 'empty' || contentState === 'no_signal')) return { kind: 'divider', phase: 'no-speech', duration };
  return readyListeningRecapVM(shell);
}

export const episodeInteractionPhase = (status: string): string => (status === 'awaiting_confirmation' ? 'awaiting-confirmation' : status);

export function readyListeningRecapVM(shell: ListeningRecapShell): ReadyListeningRecap {
  return withoutAbsent({
    kind: 'ready',
    isEpisode: shell.recap_kind === 'episode',
    duration: listeningDuration(shell),
    title: shell.headline || undefined,
    summary: shell.summary || undefined,
    timeRange: recapTimeRange(shell.started_at, shell.end_at) || undefined,
    navigationTarget: recapTarget(shell),
    detailDensity: shell.content_state === 'low_signal' ? 'summary-only' : 'full',
    stats: readyStats(shell),
    topics: shell.topics.filter(({ title }) => title).map(({ id, title }) => ({ id, title })),
  } as const);
}

/** At most three, of which none is zero. */
export function readyStats(shell: ListeningRecapShell): RecapStat[] {
  const stats: RecapStat[] = [
    { kind: 'episodes', value: shell.recap_kind === 'session_rollup' ? shell.episode_refs.length : 0 },
    { kind: 'duration', value: shell.duration_minutes },
    { kind: 'topics', value: shell.topics.length },
    { kind: 'tasks', value: shell.tasks.length },
  ];
  return stats.filter(({ value }) => value > 0).slice(0, 3);
}

const recapTarget = ({ listening_chat_id: listeningChatId, recap_id: recapId }: ListeningRecapShell): RecapTarget | undefined =>
  listeningChatId > 0 ? { listeningChatId, ...(recapId && { recapId }) } : undefined;

function listeningDuration({ started_at: start, end_at: end, duration_minutes: minutes }: ListeningRecapShell): string {
  return formatDurationCompact(end && start > 0 && end > start ? end - start : minutes * 60);
}

export function recapTimeRange(startedAt?: number | null, endAt?: number | null, locale = i18n.language, now = new Date()): string {
  return formatRecapInterval(dateOf(startedAt), dateOf(endAt), { locale, today: i18n.t('common.today', { lng: locale }), now });
}

const dateOf = (seconds: number | null | undefined) =>
  seconds && Number.isFinite(seconds) && seconds > 0 ? new Date(seconds * 1000) : undefined;
