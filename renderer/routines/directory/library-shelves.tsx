/*
 * Draws the library's shelves under a sticky row of tabs and keeps the tabs and the scroll
 * position of the page in step. Scrolling lights the tab of the shelf in sight; choosing a tab
 * lights it at once and sends the page to its shelf. While such a journey lasts, the scroll events
 * are ignored, and the end of the scrolling settles which tab stays lit. Positions are measured
 * from the DOM whenever they are needed, so nothing has to be updated when the layout changes.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import type { SidekickTemplate } from '../models.ts';
import styles from './directory.module.css';
import type { LibraryShelfView } from './directory-views.ts';
import { type Shelf, scrollTarget, shelfInSight } from './shelf-scroll.ts';
import { SidekickTemplateCard } from './sidekick-card.tsx';

export interface LibraryShelvesProps {
  shelves: readonly LibraryShelfView[];
  onOpenTemplate: (template: SidekickTemplate) => void;
  /** The element that scrolls. */
  page: HTMLElement | null;
}

/** What the user can turn on. The tabs above follow the scrolling, and lead to their shelves. */
export function LibraryShelves({ shelves, onOpenTemplate, page }: LibraryShelvesProps) {
  const { t } = useTranslation();
  // Measuring starts from this section: the sticky bar and the shelves are looked up inside it by
  // their data attributes.
  const library = useRef<HTMLElement>(null);
  const { activeId, choose } = useShelfTabs(shelves, library, page);
  return (
    <section ref={library} className={styles.section}>
      <SectionHeader title={t('sidekick.home.libraryTitle')} />
      <StickyFilterBar className={styles.tabs}>
        <SegmentedTabs
          scrollable
          appearance="outlined"
          size="sm"
          label={t('sidekick.home.libraryTitle')}
          tabs={shelves.map(({ id, title }) => ({ id, label: title }))}
          activeId={activeId}
          onChange={choose}
        />
      </StickyFilterBar>
      {shelves.map(({ id, title, templates }) => (
        <section key={id} className={styles.shelf} aria-label={title} data-shelf={id}>
          <h3>{title}</h3>
          <ul className={styles.grid}>
            {templates.map((card) => {
              // Both the add button and the card itself open the sheet, so nothing is enabled
              // straight from a shelf.
              const open = () => onOpenTemplate(card.template);
              return (
                <li key={card.template.id}>
                  <SidekickTemplateCard card={card} onAdd={open} onOpen={open} />
                </li>
              );
            })}
          </ul>
        </section>
      ))}
    </section>
  );
}

function useShelfTabs(shelves: readonly LibraryShelfView[], library: { readonly current: HTMLElement | null }, page: HTMLElement | null) {
  const [chosen, setChosen] = useState<string>();
  /** Where a tab has sent the page. The tabs that it passes on the way don't light up. */
  const destination = useRef<{ readonly id: string; readonly top: number }>(undefined);

  // The place in the array doubles as the index among the data-shelf elements, so the shelves must
  // be drawn in this same order and without gaps.
  const measured = (): Shelf[] => shelves.map(({ id }, place) => ({ id, position: shelfPosition(page, library.current, place) }));
  // An effect event sees the newest shelves and page, so the listeners needn't be attached again
  // with every render.
  const onScroll = useEffectEvent(() => {
    if (page && destination.current === undefined) setChosen(shelfInSight(measured(), scrollOf(page)));
  });
  const onScrollEnd = useEffectEvent(() => {
    if (!page) return;
    const { id, top = 0 } = destination.current ?? {};
    // Cleared whether or not the page arrived. If it stayed set, later scrolling by hand would no
    // longer move the tabs.
    destination.current = undefined;
    // On its way there, the user may have taken the page elsewhere.
    const hasArrived = Math.abs(page.scrollTop - top) <= 1;
    // On arrival the chosen tab stays lit, even if measuring would name another shelf. The pixel
    // of tolerance allows for fractional scroll positions: with a target of 640, stopping at 639.5
    // counts as arrived, while stopping at 300 lights the shelf in sight there.
    setChosen(id && hasArrived ? id : shelfInSight(measured(), scrollOf(page)));
  });
  useEffect(() => {
    // The page is null until its element has been mounted; the effect runs again once it is there.
    if (!page) return;
    const follow = () => onScroll();
    const settle = ({ target }: Event) => {
      // The row of tabs scrolls, too.
      if (target === page) onScrollEnd();
    };
    page.addEventListener('scroll', follow, { passive: true });
    page.addEventListener('scrollend', settle);
    // Removing needs the very functions that were added, which is why both are held in constants.
    return () => {
      page.removeEventListener('scroll', follow);
      page.removeEventListener('scrollend', settle);
    };
  }, [page]);

  const choose = (id: string) => {
    setChosen(id);
    // Without a page or a measured position there is no target. The tab is lit all the same, but
    // nothing scrolls; the loose comparison below catches both null and undefined.
    const top = page && scrollTarget(measured().find((shelf) => shelf.id === id)?.position, scrollOf(page));
    if (top == null) return;
    // Has to be set before the scrolling starts, or the first scroll events would light the tabs
    // along the way.
    destination.current = { id, top };
    page?.scrollTo({ top, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
  };
  // The chosen shelf may vanish, for instance when its last template has been turned on. The first
  // tab is lit then, as it is before any choice; without shelves there is no active tab.
  return { activeId: shelves.some(({ id }) => id === chosen) ? chosen : shelves[0]?.id, choose };
}

/**
 * The end is the furthest the page can scroll: a content height of 2000 in a window of 800 gives
 * 1200.
 */
const scrollOf = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) => ({ offset: scrollTop, end: scrollHeight - clientHeight });

/**
 * Computed lengths come as text such as "12.5px", which gives 12.5. A word such as "auto" gives
 * NaN and counts as 0.
 */
const pixels = (length: string) => Number.parseFloat(length) || 0;

/** For the first shelf, the heading of the library is in sight as well. */
function shelfPosition(page: HTMLElement | null, library: HTMLElement | null, place: number): number | undefined {
  const bar = library?.querySelector<HTMLElement>('[data-sticky-filter]');
  const target = place === 0 ? library : library?.querySelectorAll('[data-shelf]')[place];
  if (!page || !bar || !target) return undefined;
  // The top of the page's content in the window, inside its border and padding.
  const inner = page.getBoundingClientRect().top + page.clientTop + pixels(getComputedStyle(page).paddingTop);
  // Adding the scroll offset makes the result the same wherever the page stands. With the inner
  // top at 120, a shelf seen at 420 and the page scrolled by 300, the position is 600.
  const position = target.getBoundingClientRect().top - inner + page.scrollTop;
  if (place === 0) return position;
  // The shelf has to stop below the sticky bar, so the bar's offset, its height and the strip
  // drawn after it are taken off. From 600, with 0, 48 and 16, that leaves 536.
  return position - pixels(getComputedStyle(bar).top) - bar.offsetHeight - pixels(getComputedStyle(bar, '::after').height);
}
