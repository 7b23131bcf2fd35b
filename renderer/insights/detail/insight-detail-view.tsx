import ArrowRight from 'lucide-react/icons/arrow-right';
import Hash from 'lucide-react/icons/hash';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { InsightTopic } from '../../../common/insights.ts';
import { CorrectionScope, type CorrectionScopeProps } from '../../content/correction/correction-scope.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tag } from '../../ui/controls/tag.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import { insightIconForType, insightToneForType } from '../insight-types.ts';
import { InsightCover } from './insight-cover.tsx';
import type { InsightDetailModel } from './insight-detail.ts';
import styles from './insight-detail-view.module.css';
import { InsightFeedback, type InsightFeedbackProps } from './insight-feedback.tsx';
import { BlockMarkdown } from './insight-markdown.tsx';
import { InsightSourcePopover } from './insight-source-popover.tsx';
import type { InsightSourceView } from './insight-sources.ts';
import { SectionHeading, ThinkingBlocks } from './thinking-block.tsx';

export interface InsightDetailViewProps {
  detail: InsightDetailModel;
  onOpenSource: (source: InsightSourceView) => void;
  onOpenTopic: (topic: InsightTopic) => void;
  onWhatsNext: (action: InsightDetailModel['nextActions'][number]) => void;
  /** Without it, the user isn't asked what they think of the insight. */
  onAskMore?: InsightFeedbackProps['onAskMore'];
  onFeedback?: InsightFeedbackProps['onFeedback'];
  onSubmitCorrection?: CorrectionScopeProps['onSubmit'];
}

const submitNothing = async () => {};

/** All that there is to an insight. */
export function InsightDetailView({ detail, onSubmitCorrection, ...actions }: InsightDetailViewProps) {
  const { onOpenSource, onOpenTopic, onWhatsNext, onAskMore, onFeedback } = actions;
  const { t } = useTranslation();
  const { id, type, coreJudgment, coreJudgmentFieldPath, cover, whyNow, hero, thinking, relatedTopics, nextActions } = detail;
  const { accent, background } = insightToneForType(type);
  return (
    <CorrectionScope enabled={onSubmitCorrection !== undefined} onSubmit={onSubmitCorrection ?? submitNothing}>
      <article
        className={styles.insight}
        data-text-selectable="true"
        style={{ '--insight-accent': accent, '--insight-background': background } as CSSProperties}
      >
        <InsightHeader detail={detail} onOpenSource={onOpenSource} />
        {cover && <InsightCover key={cover.imageUrl} cover={cover} onOpenSource={onOpenSource} />}
        {coreJudgment?.trim() && (
          <div className={styles.judgment}>
            <BlockMarkdown value={coreJudgment} fieldPath={coreJudgmentFieldPath} />
          </div>
        )}
        {whyNow?.content?.trim() && (
          <section>
            <SectionHeading heading={whyNow.heading || t('forYou.insightDetail.whyNow')} />
            <BlockMarkdown value={whyNow.content} fieldPath={whyNow.fieldPath} />
            {hero && (
              <div className={styles.hero}>
                <p>{hero.heading || t('forYou.insightDetail.suggestedDirection')}</p>
                <BlockMarkdown value={hero.content ?? ''} fieldPath={hero.fieldPath} />
              </div>
            )}
          </section>
        )}
        {thinking.length > 0 && (
          <div className={styles.thinking}>
            <ThinkingBlocks blocks={thinking} />
          </div>
        )}
        {relatedTopics.length > 0 && (
          <section>
            <SectionHeading heading={t('forYou.insightDetail.relatedTopics')} />
            <div className={styles.topics}>
              {relatedTopics.map((topic) => (
                <Tag key={topic.id} interactive icon={<Hash size={13} strokeWidth={1.5} aria-hidden />} onClick={() => onOpenTopic(topic)}>
                  {topic.name || topic.id}
                </Tag>
              ))}
            </div>
          </section>
        )}
        {nextActions.length > 0 && (
          <section>
            <SectionHeading heading={t('forYou.insightDetail.whatsNext')} />
            <div className={styles.actions}>
              {nextActions.map((action, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two steps may share their id
                <button key={`${index}:${action.id}`} type="button" onClick={() => onWhatsNext(action)}>
                  {action.label}
                  <ArrowRight size={16} strokeWidth={2} aria-hidden />
                </button>
              ))}
            </div>
            {onAskMore && <InsightFeedback key={id} onAskMore={onAskMore} onFeedback={onFeedback} />}
          </section>
        )}
      </article>
    </CorrectionScope>
  );
}

function InsightHeader({ detail, onOpenSource }: Pick<InsightDetailViewProps, 'detail' | 'onOpenSource'>) {
  const { t } = useTranslation();
  const { type, typeLabel, title, dateLabel, sourceCount, sources } = detail;
  const Icon = insightIconForType(type);
  const basis = sourceCount > 0 && t('forYou.insightDetail.basedOnSource', { count: sourceCount });
  return (
    <header className={styles.header}>
      <p className={styles.type}>
        <Icon {...iconStroke(16)} aria-hidden />
        {typeLabel}
      </p>
      <h1>
        <PageTitle>{title}</PageTitle>
      </h1>
      {(dateLabel || basis) && (
        <div className={styles.meta}>
          {dateLabel && <span>{dateLabel}</span>}
          {dateLabel && basis && <span aria-hidden>{'•'}</span>}
          {basis &&
            (sources.length > 0 ? (
              <InsightSourcePopover label={basis} sources={sources} onOpenSource={onOpenSource} />
            ) : (
              <span>{basis}</span>
            ))}
        </div>
      )}
    </header>
  );
}
