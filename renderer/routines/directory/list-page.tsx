/*
 * Draws the page with all active and paused routines, each group in a section of its own. The page
 * guards presses at its root, then chooses between a failure message, a skeleton, an empty message
 * and the two sections. Cards report what the user does through the shared controls, and a routine
 * changes sections when the parent passes a new view.
 */
import { useTranslation } from 'react-i18next';
import { EmptyState, LoadFailedState } from '../../ui/messages/state-message.tsx';
import { usePressGuard } from '../../ui/press-guard.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { PageHeader } from '../../ui/surfaces/page-header.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { SkeletonBlock, SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import styles from './directory.module.css';
import type { DirectoryState, SidekickCardView, SidekickListView } from './directory-views.ts';
import { SidekickCard, type SidekickControls } from './sidekick-card.tsx';

export interface SidekickListPageProps {
  title: string;
  state: DirectoryState;
  /**
   * The view may hold templates too, but this page draws just the two groups of routines.
   */
  view: SidekickListView;
  onRetry: () => void;
  sidekicks: SidekickControls;
}

/** A routine that is turned on or off leaves its place to the next one. */
const switchAt = (target: Element) => target.closest('[role="switch"]')?.id;

/** All routines of the user, also those that rest. */
export function SidekickListPage({ title, state, view: { active, paused }, onRetry, sidekicks }: SidekickListPageProps) {
  const { t } = useTranslation();
  // The guard learns from switchAt which switch a press is on, by the id of the nearest switch;
  // elsewhere it gets undefined. Its props sit on the outermost element so that they span both
  // sections, since a switched routine moves from one to the other.
  const guard = usePressGuard(switchAt);
  return (
    <div className={styles.page} data-routine-directory {...guard}>
      <div className={styles.column}>
        <PageHeader title={title} />
        {content()}
      </div>
    </div>
  );

  function content() {
    // Failure and loading are settled first, because the view holds no routines in either case and
    // would pass for empty below.
    if (state === 'failed')
      return <LoadFailedState title={t('sidekick.list.loadError')} action={{ label: t('common.retry'), onClick: onRetry }} />;
    if (state === 'loading') return <SidekickListSkeleton />;
    // Asks the two lists and not the state: a list with templates but no routines is "ready", yet
    // this page would have nothing to draw.
    if (active.length + paused.length === 0) return <EmptyState title={t('sidekick.list.emptyTitle')} text="" />;
    return (
      <>
        <CardSection title={t('sidekick.list.active')} cards={active} controls={sidekicks} />
        <CardSection title={t('sidekick.list.paused')} cards={paused} controls={sidekicks} />
      </>
    );
  }
}

interface CardSectionProps {
  title: string;
  cards: readonly SidekickCardView[];
  controls: SidekickControls;
}

function CardSection({ title, cards, controls }: CardSectionProps) {
  // An empty group leaves out its heading as well. The page has its own message for when both are
  // empty.
  if (cards.length === 0) return null;
  return (
    <section className={styles.section} aria-label={title}>
      <SectionHeader title={title} />
      <ul className={styles.wideGrid}>
        {cards.map((card) => (
          <li key={card.sidekick.id}>
            <SidekickCard card={card} controls={controls} />
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Holds the place of the list while it loads. Screen readers hear one loading status, as the grid
 * of grey shapes is hidden from them. The four cards use the same grid class as the real sections,
 * so the columns stay put when the routines arrive.
 */
export function SidekickListSkeleton() {
  const { t } = useTranslation();
  return (
    <section className={styles.section} role="status" aria-label={t('common.loading')}>
      <SkeletonLine width={56} height={20} />
      <div className={styles.wideGrid} aria-hidden>
        {['a', 'b', 'c', 'd'].map((key) => (
          <Card key={key} border="none" className={styles.skeletonCard}>
            <div>
              <SkeletonBlock width={40} height={40} radius="full" />
              <SkeletonStack
                gap={0}
                lines={[
                  { width: '40%', height: 20 },
                  { width: '100%', height: 16 },
                  { width: '72%', height: 16 },
                ]}
              />
            </div>
            <SkeletonLine width="32%" height={16} />
          </Card>
        ))}
      </div>
    </section>
  );
}
