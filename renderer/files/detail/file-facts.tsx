import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Tag } from '../../ui/controls/tag.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import type { FileSource } from '../file-view.ts';
import styles from './file-facts.module.css';

const Fact = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.fact}>
    <h2>{title}</h2>
    {children}
  </section>
);

export interface FileSourceTopicsProps {
  source?: FileSource | undefined;
  topics: readonly string[];
}

/** What stands under a file: where it comes from, and what it is about. */
export function FileSourceTopics({ source, topics }: FileSourceTopicsProps) {
  const { t } = useTranslation();
  return (
    <aside className={styles.facts}>
      {source && (
        <Fact title={t('memory.files.source')}>
          <Card border="none" className={styles.source}>
            <p className={styles.muted}>{[source.label, source.time].filter(Boolean).join(' · ')}</p>
            {source.title && <p>{source.title}</p>}
            {source.quote && <blockquote className={styles.muted}>{`“${source.quote}”`}</blockquote>}
          </Card>
        </Fact>
      )}
      {topics.length > 0 && (
        <Fact title={t('memory.section.topics')}>
          <div className={styles.topics}>
            {topics.map((topic) => (
              <Tag key={topic} shape="pill">
                {topic}
              </Tag>
            ))}
          </div>
        </Fact>
      )}
    </aside>
  );
}
