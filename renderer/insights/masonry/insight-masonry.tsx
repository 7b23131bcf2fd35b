import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { ImageFallback } from '../../ui/files/image-fallback.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { HomeInsight } from '../home-insight.ts';
import { COLUMN_GAP, distributeInsightMasonryItems, estimatedInsightHeight } from './distribute.ts';
import styles from './insight-masonry.module.css';
import { type ObserveCard, useMasonrySizes } from './use-masonry-sizes.ts';

type OpenInsight = (insight: HomeInsight) => void;

export interface InsightMasonryProps {
  insights: readonly HomeInsight[];
  onOpen?: OpenInsight | undefined;
}

/** Insights as cards in columns that end at about the same height. */
export function InsightMasonry({ insights, onOpen }: InsightMasonryProps) {
  const box = useRef<HTMLDivElement>(null);
  const { columnCount, heights, observe } = useMasonrySizes(box);
  const steady = useSteadyRecord({ onOpen });
  const columns = useMemo(() => {
    const heightOf = (insight: HomeInsight) => heights.get(insight.id) ?? estimatedInsightHeight(insight);
    return distributeInsightMasonryItems(insights, columnCount, heightOf, COLUMN_GAP);
  }, [insights, columnCount, heights]);
  return (
    <div ref={box} className={styles.masonry}>
      {columns.map((column, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place
        <div key={index} className={styles.column} data-masonry-column={index}>
          {column.map((insight) => (
            <MeasuredInsightCard key={insight.id} insight={insight} onOpen={steady.onOpen} observe={observe} />
          ))}
        </div>
      ))}
    </div>
  );
}

interface InsightCardProps {
  insight: HomeInsight;
  onOpen?: OpenInsight | undefined;
}

const MeasuredInsightCard = memo(function MeasuredInsightCard({ observe, ...card }: InsightCardProps & { observe: ObserveCard }) {
  const { id } = card.insight;
  const measure = useCallback((element: HTMLDivElement) => observe(element, id), [observe, id]);
  return (
    <div ref={measure}>
      <InsightMasonryCard {...card} />
    </div>
  );
});

export function InsightMasonryCard({ insight, onOpen }: InsightCardProps) {
  const { title, body, thumbnailUrl } = insight;
  const [failedUrl, setFailedUrl] = useState<string>();
  return (
    <Card
      as="article"
      border="none"
      background="var(--zelu-surface)"
      className={styles.card}
      data-with-thumbnail={thumbnailUrl ? true : undefined}
      {...(onOpen && { interactive: true, onOpen: () => onOpen(insight), openLabel: title })}
    >
      {thumbnailUrl && (
        <InsightThumbnail url={thumbnailUrl} failed={failedUrl === thumbnailUrl} onFailed={() => setFailedUrl(thumbnailUrl)} />
      )}
      <h3>{title}</h3>
      <Markdown className={styles.body} text={body} appear={false} selectable={!onOpen} strikeThrough={false} />
    </Card>
  );
}

function InsightThumbnail({ url, failed, onFailed }: { url: string; failed: boolean; onFailed: () => void }) {
  return (
    <div className={styles.thumbnail}>
      {failed ? <ImageFallback /> : <ResourceImage url={url} alt="" draggable={false} onLoad={(loaded) => loaded || onFailed()} />}
    </div>
  );
}
