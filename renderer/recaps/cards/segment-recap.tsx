import Check from 'lucide-react/icons/check';
import Sparkles from 'lucide-react/icons/sparkles';
import { lookUp } from '../../../common/loose-values.ts';
import { type CardAppearance, type CardContext, translate } from '../../content/cards/card-context.ts';
import { CardActions, CardButton } from '../../content/cards/frame/card-frame.tsx';
import type { LocalCard } from '../../content/cards/model/local-card.ts';
import { TypedCard } from '../../content/cards/typed/typed-card.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './recap-card.module.css';

/** The recap of one part of a session: whether to make it, and what became of it. */

export type EpisodeAction = 'confirm' | 'cancel' | 'retry';

/** The field by which the host knows such a decision from other answers. */
const EPISODE_ACTION_FIELD = 'episode_recap_action';

export const submitEpisodeActionForCard = (card: LocalCard, ctx: CardContext, word: EpisodeAction): unknown =>
  ctx.onAction?.(card, { action: 'zelu://action/form-submit', label: word, form: { [EPISODE_ACTION_FIELD]: word }, raw: {} });

const STATUS_KEYS = {
  'awaiting-confirmation': 'confirmPrompt',
  validating: 'validating',
  generating: 'generationStarted',
  committed: 'generationStarted',
  failed: 'failed',
  cancelled: 'cancelled',
  rejected: 'rejected',
};

/** The phases in which nothing is left to decide, with what their button says. */
const SETTLED_KEYS = {
  generating: 'generationStartedAction',
  committed: 'generationStartedAction',
  failed: 'cancelledAction',
  cancelled: 'cancelledAction',
};

const text = (ctx: CardContext, key: string) => translate(ctx, `chat.card.listening.episode.${key}`);

export function episodeInteractionStatusLabel(phase: string, ctx: CardContext): string | undefined {
  const key = lookUp(STATUS_KEYS, phase);
  return key && text(ctx, key);
}

interface SegmentRecapProps {
  phase: string;
  ctx: CardContext;
  onAction: (word: EpisodeAction) => void;
  busy?: boolean | undefined;
  appearance?: CardAppearance | undefined;
}

const Kicker = ({ ctx }: { ctx: CardContext }) => (
  <div className={styles.kicker}>
    <Sparkles {...iconStroke(14)} aria-hidden />
    {text(ctx, 'title')}
  </div>
);

export function EpisodeRecapInteraction({
  phase,
  reason,
  ctx,
  onAction,
  busy,
  appearance,
}: SegmentRecapProps & { reason?: string | undefined }) {
  const status = episodeInteractionStatusLabel(phase, ctx);
  const isRunning = phase === 'validating';
  return (
    <TypedCard appearance={appearance}>
      <Kicker ctx={ctx} />
      {reason && (
        <div>
          <span className={styles.muted}>{text(ctx, phase === 'rejected' ? 'initialReasonLabel' : 'reasonLabel')}</span>
          <p>{reason}</p>
        </div>
      )}
      {status && (
        <p className={styles.status} data-loading={isRunning || undefined} role={isRunning ? 'status' : undefined}>
          {status}
        </p>
      )}
      <Decision phase={phase} ctx={ctx} onAction={onAction} busy={busy} />
    </TypedCard>
  );
}

function Decision({ phase, ctx, onAction, busy = false }: Omit<SegmentRecapProps, 'appearance'>) {
  const settled = lookUp(SETTLED_KEYS, phase);
  if (phase === 'rejected') return null;
  return (
    <CardActions>
      {settled ? (
        <CardButton variant="primary" disabled>
          {text(ctx, settled)}
        </CardButton>
      ) : phase === 'awaiting-confirmation' ? (
        <CardButton variant="primary" disabled={busy} onClick={() => onAction('confirm')}>
          {text(ctx, 'confirm')}
        </CardButton>
      ) : (
        <CardButton disabled={busy} onClick={() => onAction('cancel')}>
          {text(ctx, 'doNotCreate')}
        </CardButton>
      )}
    </CardActions>
  );
}

export const EpisodeRecapReceipt = ({ ctx }: { ctx: CardContext }) => (
  <p className={styles.receipt} role="status" aria-live="polite" aria-atomic>
    <Check {...iconStroke(16)} aria-hidden />
    {text(ctx, 'generatedCompact')}
  </p>
);

export function EpisodeRecapArtifact({ phase, ctx, onAction, busy = false, appearance }: SegmentRecapProps) {
  const isRunning = phase !== 'failed' && phase !== 'skipped';
  return (
    <TypedCard appearance={appearance}>
      <Kicker ctx={ctx} />
      <p className={styles.status} data-loading={isRunning || undefined} role={isRunning ? 'status' : undefined}>
        {text(ctx, isRunning ? 'generating' : phase === 'failed' ? 'failed' : 'cancelled')}
      </p>
      {phase === 'failed' && (
        <CardActions>
          <CardButton disabled={busy} onClick={() => onAction('cancel')}>
            {text(ctx, 'stopGenerating')}
          </CardButton>
          <CardButton variant="primary" disabled={busy} onClick={() => onAction('retry')}>
            {text(ctx, 'retry')}
          </CardButton>
        </CardActions>
      )}
    </TypedCard>
  );
}
