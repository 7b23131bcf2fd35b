import ChevronRight from 'lucide-react/icons/chevron-right';
import Info from 'lucide-react/icons/info';
import Plus from 'lucide-react/icons/plus';
import { memo, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tag } from '../../ui/controls/tag.tsx';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { useGrowingCount } from '../../ui/use-growing-count.ts';
import type { MemoryFact, MemoryPageSection } from './document-model.ts';
import styles from './document-sections.module.css';
import { DotSeparated } from './dot-separated.tsx';
import { watchSize } from './size-watch.ts';

/** The facts that a section shows before the user asks for all. */
const SECTION_PAGE = 8;

/** What the sections do for the user, as far as that isn't plain. */
const HINTS = { speaking: 'memory.aboutYou.hint.speaking', writing: 'memory.aboutYou.hint.writing' } as const;
const sectionHint = (key: string) => (Object.hasOwn(HINTS, key) ? i18n.t(HINTS[key as keyof typeof HINTS]) : undefined);

export interface AboutYouSectionProps {
  section: MemoryPageSection;
  /** Texts of facts. */
  newLines: ReadonlySet<string>;
  collapsed: boolean;
  onToggle: (key: string) => void;
}

export function AboutYouSection({ section: { key, title, count, facts }, newLines, collapsed, onToggle }: AboutYouSectionProps) {
  const { t } = useTranslation();
  const [showsAll, setShowsAll] = useState(false);
  const shownCount = useGrowingCount(showsAll ? count : SECTION_PAGE);
  const countLabel = t('memory.aboutYou.factCount', { count });
  const newCount = facts.filter(({ text }) => newLines.has(text)).length;
  const hint = sectionHint(key);
  return (
    <section className={styles.section} data-document-section={key} data-moving-row>
      <header className={styles.head}>
        <h2 data-section-title>{title}</h2>
        {hint && (
          <span role="img" className="zelu-tooltip" aria-label={hint}>
            <Info {...iconStroke(14)} aria-hidden />
            <Tooltip label={hint} />
          </span>
        )}
        {newCount > 0 && (
          <Tag shape="chip" tone="accent">
            {t('memory.aboutYou.newCount', { count: newCount })}
          </Tag>
        )}
        <button
          type="button"
          className={styles.fold}
          aria-expanded={!collapsed}
          aria-label={`${title} · ${countLabel}`}
          onClick={() => onToggle(key)}
        >
          {countLabel}
          <ChevronRight {...iconStroke(14)} aria-hidden />
        </button>
      </header>
      {!collapsed && (
        <>
          <ul>
            {facts.slice(0, shownCount).map((fact) => (
              <AboutYouFact key={fact.id} fact={fact} isNew={newLines.has(fact.text)} />
            ))}
          </ul>
          {!showsAll && count > SECTION_PAGE && (
            <button type="button" className={styles.more} onClick={() => setShowsAll(true)}>
              {t('common.viewAll')}
              <ChevronRight {...iconStroke(14)} aria-hidden />
            </button>
          )}
        </>
      )}
    </section>
  );
}

export interface AboutYouEmptySectionProps {
  section: MemoryPageSection;
  /** Begins to write in the section with that title. */
  onStart: ((title: string) => void) | null;
}

export function AboutYouEmptySection({ section: { key, title }, onStart }: AboutYouEmptySectionProps) {
  const { t } = useTranslation();
  const hint = sectionHint(key);
  const label = t('memory.aboutYou.emptySection');
  return (
    <section className={styles.section} data-document-section={key} data-empty data-moving-row>
      <header className={styles.head}>
        <h2 data-section-title>{title}</h2>
        <button
          type="button"
          className={styles.fold}
          aria-label={`${title} · ${label}`}
          disabled={onStart === null}
          onClick={() => onStart?.(title)}
        >
          {label}
          <Plus {...iconStroke(14)} aria-hidden />
        </button>
      </header>
      {hint && <p>{hint}</p>}
    </section>
  );
}

/** There can be thousands, of which a change concerns one. */
export const AboutYouFact = memo(({ fact: { text, meta }, isNew }: { fact: MemoryFact; isNew: boolean }) => {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const line = useRef<HTMLParagraphElement>(null);
  const overflows = useOverflow(line, text, !isOpen);
  return (
    <li className={styles.fact} data-new-fact={isNew || undefined}>
      <p ref={line} data-open={isOpen || undefined}>
        {isNew ? <mark>{text}</mark> : text}{' '}
        <small>
          <DotSeparated text={meta} />
        </small>
      </p>
      {overflows && !isOpen && (
        <button type="button" onClick={() => setOpen(true)}>
          {t('memory.aboutYou.showMore')}
        </button>
      )}
    </li>
  );
});

/** Whether the element has more text than it shows. */
function useOverflow(element: { readonly current: HTMLElement | null }, text: string, isWatched: boolean): boolean {
  const [overflows, setOverflows] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may have the same size
  useEffect(() => {
    const { current } = element;
    if (!current || !isWatched) return;
    return watchSize(current, () => setOverflows(current.scrollHeight > current.clientHeight + 1));
  }, [element, text, isWatched]);
  return overflows;
}
