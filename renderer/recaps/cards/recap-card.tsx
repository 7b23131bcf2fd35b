import { asRecord, asWord, cleanText, firstText, lookUp } from '../../../common/loose-values.ts';
import { type CardContext, type CardRendererProps, translate } from '../../content/cards/card-context.ts';
import { CardHeader } from '../../content/cards/frame/card-frame.tsx';
import type { ListeningRecapCardView, ReadyListeningRecap } from '../../content/cards/model/listening-recap-card.ts';
import { alone } from '../../content/cards/slots/choices.tsx';
import { listOf, TypedCard, timestampLabel } from '../../content/cards/typed/typed-card.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { RecapIcon } from '../../ui/images/glyphs.tsx';
import styles from './recap-card.module.css';
import { recapStatFromVM, truncateRecapSummary } from './recap-texts.ts';
import {
  type EpisodeAction,
  EpisodeRecapArtifact,
  EpisodeRecapInteraction,
  EpisodeRecapReceipt,
  submitEpisodeActionForCard,
} from './segment-recap.tsx';

/** What a listening has brought forth, in whatever state its recap is. */

const VIEW_KINDS = ['hidden', 'divider', 'episode-interaction', 'episode-receipt', 'episode-artifact', 'ready'] as const;

export const isListeningRecapCardVM = (value: unknown): value is ListeningRecapCardView =>
  asWord(asRecord(value)?.kind, VIEW_KINDS) !== undefined;

export function ListeningRecapCardRenderer({ card, props: { view }, ctx, busy, appearance }: CardRendererProps) {
  if (!isListeningRecapCardVM(view)) return null;
  const shared = { ctx, busy, appearance, onAction: (word: EpisodeAction) => void submitEpisodeActionForCard(card, ctx, word) };
  switch (view.kind) {
    case 'hidden':
      return null;
    case 'episode-interaction':
      return <EpisodeRecapInteraction {...shared} phase={view.phase} reason={view.reason} />;
    case 'episode-receipt':
      return <EpisodeRecapReceipt ctx={ctx} />;
    case 'episode-artifact':
      return <EpisodeRecapArtifact {...shared} phase={view.phase} />;
    case 'divider': {
      const target = view.phase === 'failed' ? view.retryTarget : undefined;
      const { onRetryListeningRecap } = ctx;
      return (
        <RecapDividerState
          duration={view.duration}
          status={translate(ctx, `chat.card.listening.${lookUp(DIVIDER_KEYS, view.phase) ?? 'noSpeech'}`)}
          loading={view.phase === 'processing'}
          ctx={ctx}
          onRetry={target && onRetryListeningRecap && (() => onRetryListeningRecap(card, target.listeningChatId, target.recapId))}
          busy={busy}
        />
      );
    }
    case 'ready':
      return <ReadyRecap view={view} ctx={ctx} appearance={appearance} />;
  }
}

const DIVIDER_KEYS = { processing: 'recapping', failed: 'failed' };

export interface RecapDividerStateProps {
  duration?: string | undefined;
  status: string;
  loading: boolean;
  ctx: CardContext;
  onRetry?: (() => unknown) | undefined;
  busy?: boolean | undefined;
}

export const RecapDividerState = ({ duration, status, loading, ctx, onRetry, busy = false }: RecapDividerStateProps) => (
  <div className={styles.dividerState} data-feed-divider="state">
    {duration && <RecapDurationDivider duration={duration} ctx={ctx} />}
    <p className={styles.status} data-loading={loading || undefined} role={loading ? 'status' : undefined}>
      {status}
      {onRetry && (
        <button type="button" className={styles.retry} disabled={busy} onClick={alone(onRetry)}>
          {translate(ctx, 'chat.card.listening.retry')}
        </button>
      )}
    </p>
  </div>
);

export const RecapDurationDivider = ({ duration, ctx }: { duration: string; ctx: CardContext }) => (
  <div className={styles.duration}>{`${translate(ctx, 'chat.card.listening.durationLabel')} ${duration}`}</div>
);

export const RecapHeader = ({ label, timeRange }: { label: string; timeRange?: string | undefined }) => (
  <div className={styles.kicker}>
    <RecapIcon {...iconStroke(14)} aria-hidden />
    {label}
    {timeRange && <span className={styles.timeRange}>{timeRange}</span>}
  </div>
);

function ReadyRecap({ view, ctx, appearance }: Pick<CardRendererProps, 'ctx' | 'appearance'> & { view: ReadyListeningRecap }) {
  const { isEpisode, duration, summary, timeRange, navigationTarget: target, detailDensity, stats, topics } = view;
  const { onNavigate } = ctx;
  const title = view.title || translate(ctx, 'chat.card.listening.recapTitle');
  const open = target && onNavigate && (() => onNavigate({ kind: 'recap', id: String(target.listeningChatId), recapId: target.recapId }));
  return (
    <div className={styles.dividerState} data-feed-divider>
      {!isEpisode && duration && <RecapDurationDivider duration={duration} ctx={ctx} />}
      <TypedCard appearance={appearance} {...(open && { onOpen: open, openLabel: title })}>
        <RecapHeader
          label={translate(ctx, isEpisode ? 'chat.card.listening.episode.title' : 'chat.card.listening.recap')}
          timeRange={timeRange}
        />
        <div className={styles.recap}>
          <h3 className={styles.title}>{title}</h3>
          {summary && <p>{truncateRecapSummary(summary)}</p>}
        </div>
        {detailDensity === 'summary-only' && <p className={styles.muted}>{translate(ctx, 'recap.lowSignal')}</p>}
        {detailDensity === 'full' && (
          <>
            {stats.length > 0 && <p className={styles.muted}>{stats.map(recapStatFromVM).join(' · ')}</p>}
            {topics.length > 0 && <TopicTags topics={topics} ctx={ctx} />}
          </>
        )}
      </TypedCard>
    </div>
  );
}

const TopicTags = ({ topics, ctx: { onNavigate } }: { topics: ReadyListeningRecap['topics']; ctx: CardContext }) => (
  <div className={styles.topics}>
    {topics.map(({ id, title }) =>
      id && onNavigate ? (
        <button key={id} type="button" onClick={alone(() => onNavigate({ kind: 'topic', id }))}>
          {`#${title}`}
        </button>
      ) : (
        <span key={id || title}>{`#${title}`}</span>
      ),
    )}
  </div>
);

const MOST_MESSAGES = 3;

export function ListeningSummaryCardRenderer({ props, ctx, appearance }: CardRendererProps) {
  const segments = listOf(props.segments)
    .map(asRecord)
    .filter((segment) => segment !== undefined);
  const state = asWord(props.status, ['loading', 'error']);
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status="insight"
        context={translate(ctx, 'chat.card.listening.summary')}
        headline={cleanText(props.title) || translate(ctx, 'chat.card.listening.summaryTitle')}
        timestamp={cleanText(props.timeRange) || timestampLabel(ctx, props.startAt)}
      />
      {state && <p className={styles.muted}>{translate(ctx, `chat.card.listening.${state}`)}</p>}
      {!state && segments.length > 0 && (
        <ol className={styles.rail}>
          {segments.map((segment, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a segment is known by its place
            <li key={index}>
              <p className={styles.title}>{cleanText(segment.title)}</p>
              {cleanText(segment.summary) && <p>{cleanText(segment.summary)}</p>}
              {listOf(segment.messages)
                .slice(0, MOST_MESSAGES)
                .map((entry, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a message is known by its place
                  <p key={index} className={styles.muted}>
                    <strong>{firstText(asRecord(entry) ?? {}, ['sender', 'role']) || '·'}</strong> {cleanText(asRecord(entry)?.text)}
                  </p>
                ))}
            </li>
          ))}
        </ol>
      )}
    </TypedCard>
  );
}
