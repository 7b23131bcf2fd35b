import type { CorrectablePassage, InsightBlockView } from './insight-detail.ts';
import { BlockMarkdown } from './insight-markdown.tsx';
import styles from './thinking-block.module.css';

/** The number of each callout among its siblings; other blocks have none. */
export function calloutOrders(blocks: readonly Pick<InsightBlockView, 'style'>[]): readonly (number | undefined)[] {
  let count = 0;
  return blocks.map(({ style }) => (style === 'callout' ? ++count : undefined));
}

/** Blocks that belong together. Neither their order nor their number ever changes while they are shown. */
export function ThinkingBlocks({ blocks }: { blocks: readonly InsightBlockView[] }) {
  const orders = calloutOrders(blocks);
  // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name
  return blocks.map((block, index) => <ThinkingBlock key={index} block={block} order={orders[index]} />);
}

export interface ThinkingBlockProps {
  block: InsightBlockView;
  order?: number | undefined;
}

/** A part of the reasoning behind an insight. */
export function ThinkingBlock({ block, order = 1 }: ThinkingBlockProps) {
  const { style, heading, content, fieldPath, label, items = [], blocks = [] } = block;
  switch (style) {
    case 'section': {
      const text = content?.trim();
      if (!text && blocks.length === 0) return <TextBlock block={block} />;
      return (
        <section className={styles.section}>
          {heading && <SectionHeading heading={heading} />}
          {text && <BlockMarkdown value={text} fieldPath={fieldPath} />}
          <ThinkingBlocks blocks={blocks} />
        </section>
      );
    }
    case 'steps':
      return (
        // Two of them are there to be compared.
        <div className={styles.steps} data-compared={items.length === 2 || undefined}>
          {items.map((item, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name
            <StepRow key={index} {...item} order={index + 1} />
          ))}
        </div>
      );
    case 'callout':
      return <StepRow heading={label ?? heading ?? ''} content={content ?? ''} fieldPath={fieldPath} order={order} />;
    case 'question':
      return (
        <div className={styles.question}>
          <span className={styles.mark} aria-hidden>
            {'?'}
          </span>
          <div>
            {heading && <p className={styles.heading}>{heading}</p>}
            {content && <BlockMarkdown value={content} fieldPath={fieldPath} />}
          </div>
        </div>
      );
    default:
      return <TextBlock block={block} />;
  }
}

export const SectionHeading = ({ heading }: { heading: string }) => <h2 className={styles.sectionHeading}>{heading}</h2>;

export function TextBlock({ block: { heading, content, fieldPath, tone } }: { block: InsightBlockView }) {
  if (!heading && !content) return null;
  return (
    <div className={styles.text}>
      {heading && <p className={styles.heading}>{heading}</p>}
      {content && (tone === 'muted' ? <p className={styles.muted}>{content}</p> : <BlockMarkdown value={content} fieldPath={fieldPath} />)}
    </div>
  );
}

/** A numbered passage. */
export function StepRow({ heading, content, order, fieldPath }: CorrectablePassage & { order: number }) {
  return (
    <div className={styles.step}>
      <div className={styles.stepHeader}>
        <span className={styles.number}>{order}</span>
        {heading && <span className={styles.heading}>{heading}</span>}
      </div>
      {content && (
        <div className={styles.card} data-names-sources>
          <BlockMarkdown value={content} fieldPath={fieldPath} />
        </div>
      )}
    </div>
  );
}
