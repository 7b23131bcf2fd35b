/*
 * Draws the home of the routines: a header with the create button, a strip of the user's own
 * routines, and the library's shelves below it. The state decides what fills the column, and the
 * view is consulted only when that state is "ready". The template sheet stands outside this
 * choice, so it stays mounted while the column changes. All actions go out through callbacks; what
 * the page keeps itself is its scrolling element, which it hands to the shelves.
 */
import Plus from 'lucide-react/icons/plus';
import { memo, useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { PageActionButton } from '../../ui/controls/page-action-button.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { useHiddenEdges } from '../../ui/hidden-edges.ts';
import { EmptyState, LoadFailedState } from '../../ui/messages/state-message.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { PageHeader } from '../../ui/surfaces/page-header.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import type { ActiveRoutine } from '../active-routines.ts';
import type { SidekickTemplate } from '../models.ts';
import { SidekickIcon } from '../sidekick-icon.tsx';
import styles from './directory.module.css';
import type { DirectoryState, SidekickHomeView, TemplateSheetView } from './directory-views.ts';
import { LibraryShelves } from './library-shelves.tsx';
import type { SidekickControls } from './sidekick-card.tsx';
import { TemplateSheet } from './template-sheet.tsx';

/** What the page lets the user do with the templates. */
export interface SidekickLibraryControls {
  /** Of the template that is open. */
  readonly sheet: TemplateSheetView | null;
  /** A routine is being made of a template. */
  readonly enabling: boolean;
  onOpenTemplate(template: SidekickTemplate): void;
  onCloseTemplate(): void;
  /**
   * Called from the sheet, not from a card on a shelf: a card leads to onOpenTemplate first.
   */
  onEnableTemplate(template: SidekickTemplate): void;
  onOpenAll(): void;
}

export interface SidekickHomePageProps {
  /**
   * Must have been worked out from the same view, as the page doesn't check for itself whether
   * there is anything to draw.
   */
  state: DirectoryState;
  view: SidekickHomeView;
  /**
   * Offered in the "failed" state, which is reached only when no list could be shown.
   */
  onRetry: () => void;
  sidekicks: SidekickControls;
  onCreate: () => void;
  library: SidekickLibraryControls;
}

/** The routines that work for the user, and below them what else could. */
export function SidekickHomePage({ state, view, onRetry, sidekicks, onCreate, library }: SidekickHomePageProps) {
  const { t } = useTranslation();
  // Kept in state and not in a ref, because the shelves need to hear when the element exists. It
  // is null in the first render; setting it renders again, and the effect in the shelves then
  // attaches its scroll listeners.
  const [page, setPage] = useState<HTMLElement | null>(null);
  return (
    <div ref={setPage} className={styles.page} data-routine-directory>
      <div className={styles.column}>
        <PageHeader
          title={t('navigation.primary.sidekick.label')}
          subtitle={t('navigation.primary.sidekick.description')}
          actions={
            <PageActionButton emphasis="primary" icon={<Plus {...iconStroke(16)} aria-hidden />} onClick={onCreate}>
              {t('sidekick.list.create')}
            </PageActionButton>
          }
        />
        {content()}
      </div>
      <TemplateSheet
        sheet={library.sheet}
        enabling={library.enabling}
        onClose={library.onCloseTemplate}
        onEnable={library.onEnableTemplate}
      />
    </div>
  );

  // A function declaration is hoisted, so the markup above can call it. The switch names all four
  // states; a fifth would fall through and draw nothing until it gets its own case.
  function content() {
    switch (state) {
      case 'failed':
        return <LoadFailedState title={t('sidekick.list.loadError')} action={{ label: t('common.retry'), onClick: onRetry }} />;
      case 'loading':
        return <Spinner size={22} label={t('common.loading')} className={styles.loading} />;
      case 'empty':
        return <EmptyState title={t('sidekick.list.emptyTitle')} text="" />;
      case 'ready':
        // The two sections are independent of each other. The first hangs on the total and not on
        // the length of "mine", so a user whose strip is empty still finds the link to all
        // routines there.
        return (
          <>
            {view.total > 0 && <MineSection mine={view.mine} controls={sidekicks} onOpenAll={library.onOpenAll} />}
            {view.shelves.length > 0 && <LibraryShelves shelves={view.shelves} onOpenTemplate={library.onOpenTemplate} page={page} />}
          </>
        );
    }
  }
}

interface MineSectionProps {
  mine: readonly ActiveRoutine[];
  controls: SidekickControls;
  onOpenAll: () => void;
}

function MineSection({ mine, controls, onOpenAll }: MineSectionProps) {
  const { t } = useTranslation();
  // The edges tell on which sides cards are scrolled out of sight. Below, false becomes undefined
  // because React would write a data attribute as the text "false", and a style that asks for its
  // mere presence would still match.
  const { ref, edges, onScroll } = useHiddenEdges<HTMLUListElement>('x', mine.length);
  // Watching the first id alone leaves the user's scroll position untouched when later cards
  // change. If the strip went from a, b to b, a, the id changes and the strip jumps back to its
  // start, before the browser paints. With an empty strip there is no list element, and the
  // optional call does nothing.
  const first = mine[0]?.sidekick.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a routine that has come to the front is to be seen
  useLayoutEffect(() => void ref.current?.scrollTo({ left: 0 }), [ref, first]);
  return (
    <section className={styles.section}>
      <SectionHeader title={t('sidekick.home.mineTitle')} action={{ label: t('sidekick.list.all'), onClick: onOpenAll }} />
      {mine.length === 0 ? (
        <p className={styles.notice}>{t('sidekick.list.activeEmpty')}</p>
      ) : (
        <ul
          ref={ref}
          className={styles.strip}
          data-hidden-left={edges.start || undefined}
          data-hidden-right={edges.end || undefined}
          onScroll={onScroll}
        >
          {mine.map((card) => (
            <li key={card.sidekick.id}>
              <MineCard card={card} controls={controls} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

interface MineCardProps {
  /**
   * Compared by content with the card drawn before, so an equal card in a new object doesn't cause
   * a redraw.
   */
  card: ActiveRoutine;
  controls: SidekickControls;
}

/** Each list that is read names all routines anew. Only those that have changed are drawn again. */
export const MineCard = memo(function MineCard({ card: { sidekick, metadata, hasUpdate }, controls }: MineCardProps) {
  const { t } = useTranslation();
  const { name, icon, iconUrl } = sidekick;
  // The button gets a spoken name of its own because the dot for an update is hidden from screen
  // readers. Filtering drops a missing update or empty metadata, so no stray commas remain: name
  // and metadata alone are joined as "name, metadata".
  return (
    <Card border="none" interactive background="var(--zelu-surface)" className={styles.mine}>
      <button
        type="button"
        aria-label={[name, hasUpdate && t('sidekick.home.hasUpdate'), metadata].filter(Boolean).join(', ')}
        onClick={() => controls.onOpen(sidekick)}
      >
        <span className={styles.mark}>
          <SidekickIcon icon={icon} iconUrl={iconUrl} size={36} />
          {hasUpdate && <span className={styles.dot} aria-hidden />}
        </span>
        <span className={styles.text}>
          <span>{name}</span>
          <small>{metadata}</small>
        </span>
      </button>
    </Card>
  );
}, isEqual);
