/*
 * Draws grey shapes in the rough layout of a task's page while its content is loading. Section
 * puts a short bar where a heading will be, and Reference and Step imitate the rows of references
 * and of the timeline. It reads no task, so it can stand in for the whole page or just for the
 * part below the header.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { SkeletonBlock, SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import styles from './task-detail-skeleton.module.css';

const Section = ({ children }: { children: ReactNode }) => (
  <div className={styles.section}>
    <SkeletonLine width={112} height={12} />
    {children}
  </div>
);

/**
 * A square for the icon beside two lines, the second one shorter.
 */
const Reference = () => (
  <div className={styles.row}>
    <SkeletonBlock width={29} height={29} />
    <SkeletonStack lines={[100, 68]} />
  </div>
);

/**
 * The same layout as a reference row, but with a small round dot in place of the icon.
 */
const Step = () => (
  <div className={styles.row}>
    <SkeletonBlock width={8} height={8} radius="full" />
    <SkeletonStack lines={[100, 44]} />
  </div>
);

/** In the places of what a task's page is about to show. */
export function TaskDetailSkeleton() {
  // The shapes themselves hold no text, so the label on the status element is what tells screen
  // readers that the task is loading.
  const { t } = useTranslation();
  return (
    <div role="status" aria-label={t('task.loading.detail')} className={styles.skeleton}>
      <Section>
        <SkeletonStack className={styles.card} lines={[100, 100, 62, { height: 12 }, { width: '76%', height: 12 }]} />
      </Section>
      <Section>
        <Reference />
      </Section>
      <Section>
        <Reference />
        <Reference />
      </Section>
      <Section>
        <Step />
        <Step />
        <Step />
        <Step />
      </Section>
    </div>
  );
}
