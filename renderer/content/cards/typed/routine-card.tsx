import { cleanText, firstText } from '../../../../common/loose-values.ts';
import { SidekickIcon } from '../../../routines/sidekick-icon.tsx';
import { type CardRendererProps, translate } from '../card-context.ts';
import { CardActions, CardButton } from '../frame/card-frame.tsx';
import { CardHeadline } from '../frame/context-line.tsx';
import styles from './routine-card.module.css';
import { TypedCard } from './typed-card.tsx';

/** A routine that the assistant proposes, or has made. */
export function SidekickCardRenderer({ card, props, ctx, busy = false, appearance }: CardRendererProps) {
  const status = cleanText(props.status).toLowerCase();
  const id = cleanText(props.id);
  const isDraft = status === 'draft';
  const triggerText = firstText(props, ['triggerText', 'trigger_text']);
  const line = [firstText(props, ['tagline', 'goal']), triggerText].filter(Boolean).join(' · ');
  const label = translate(ctx, isDraft ? 'chat.card.sidekick.create' : 'chat.card.sidekick.created');
  const create = () =>
    ctx.onAction?.(card, {
      action: `zelu://action/sidekick-update-status?id=${encodeURIComponent(id)}&status=active`,
      label,
      variant: 'primary',
      raw: {},
    });
  return (
    <TypedCard appearance={appearance}>
      <div className={styles.routine}>
        <SidekickIcon icon={cleanText(props.icon)} iconUrl={firstText(props, ['iconUrl', 'icon_url'])} large />
        <CardHeadline subline={line}>{cleanText(props.name) || translate(ctx, 'chat.card.sidekick.nameFallback')}</CardHeadline>
      </div>
      {isDraft || status === 'active' || status === 'paused' ? (
        <CardActions>
          <CardButton variant="primary" disabled={!isDraft || !id} pending={isDraft && busy} onClick={create}>
            {label}
          </CardButton>
        </CardActions>
      ) : (
        <p className={styles.expired}>{translate(ctx, 'chat.card.sidekick.expired')}</p>
      )}
    </TypedCard>
  );
}
