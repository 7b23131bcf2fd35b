import Hash from 'lucide-react/icons/hash';
import Play from 'lucide-react/icons/play';
import { firstText } from '../../../../common/loose-values.ts';
import { iconStroke } from '../../../ui/controls/icon-stroke.ts';
import { ActionRow } from '../action-row.tsx';
import { type CardRendererProps, translate } from '../card-context.ts';
import { CardSuggestionTag } from '../frame/card-frame.tsx';
import { CardHeadline } from '../frame/context-line.tsx';
import styles from './text-cards.module.css';
import { listOf, TypedCard, timestampLabel } from './typed-card.tsx';

/** In pixels. The wave is a picture of sound, not of this sound. */
const WAVE_HEIGHTS = [6, 11, 16, 9, 14, 20, 12, 7, 15, 22, 17, 10, 6, 13, 19, 14, 8, 12, 17, 9, 6, 11, 15, 8];

export function AudioResourceCardRenderer({ props, ctx, appearance }: CardRendererProps) {
  const duration = firstText(props, ['duration', 'label']);
  return (
    <TypedCard appearance={appearance}>
      <div className={styles.audio}>
        <button type="button" className={styles.play} aria-label={translate(ctx, 'chat.card.audio.play')}>
          <Play {...iconStroke(16)} fill="currentColor" aria-hidden />
        </button>
        <span className={styles.wave} aria-hidden>
          {WAVE_HEIGHTS.map((height, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change
            <span key={index} style={{ height }} />
          ))}
        </span>
      </div>
      <div className={styles.audioText}>
        <span className={styles.name}>{firstText(props, ['name', 'fileName']) || translate(ctx, 'chat.card.audio.title')}</span>
        {duration && <span className={styles.muted}>{duration}</span>}
      </div>
    </TypedCard>
  );
}

export function TopicCardRenderer({ props, ctx, appearance }: CardRendererProps) {
  const title = firstText(props, ['title', 'topic_title', 'topicTitle']) || translate(ctx, 'chat.card.topic.untitled');
  const description = firstText(props, ['description', 'summary', 'preview']);
  const updated = timestampLabel(ctx, props.timestamp ?? props.updatedAt ?? props.updated_at);
  const path = firstText(props, ['path', 'actionPath', 'action']);
  const id = firstText(props, ['topicId', 'topic_id']) || path.split('/').at(-1);
  const { onNavigate } = ctx;
  return (
    <TypedCard appearance={appearance} {...(onNavigate && { onOpen: () => onNavigate({ kind: 'topic', path, id }), openLabel: title })}>
      <div className={styles.contextLine}>
        <Hash {...iconStroke(12)} aria-hidden />
        {translate(ctx, 'chat.card.context.topic')}
        {updated && ` · ${updated}`}
      </div>
      <CardHeadline subline={description}>{title}</CardHeadline>
    </TypedCard>
  );
}

export function SuggestionCardRenderer({ card, props, ctx, busy, appearance }: CardRendererProps) {
  const quote = firstText(props, ['suggestion', 'quote', 'quotePreview']);
  const attribution = firstText(props, ['attribution', 'author', 'source']);
  const topic = firstText(props, ['topic']) || translate(ctx, 'app.name');
  return (
    <TypedCard appearance={appearance}>
      <CardSuggestionTag>{`✦ ${translate(ctx, 'chat.card.suggestion.tag')} · ${topic}`}</CardSuggestionTag>
      <CardHeadline>{firstText(props, ['title', 'text', 'headline']) || translate(ctx, 'chat.card.suggestion.title')}</CardHeadline>
      {quote && (
        <blockquote className={styles.quote}>
          {quote}
          {attribution && <footer>{`— ${attribution}`}</footer>}
        </blockquote>
      )}
      <ActionRow card={card} ctx={ctx} actions={listOf(props.actions)} defaultVariant="primary" busy={busy} />
    </TypedCard>
  );
}
