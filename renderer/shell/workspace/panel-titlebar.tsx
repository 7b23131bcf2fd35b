import ArrowLeft from 'lucide-react/icons/arrow-left';
import type { Ref } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { usePressActivation } from '../press-activation.ts';
import type { BackAction } from './panel-heading.ts';
import styles from './panel-titlebar.module.css';

export interface PanelTitlebarProps {
  title: string;
  back: BackAction | null;
  /** The heading of a list that has scrolled out of sight; null where the page has none. */
  directoryTitle: string | null;
  hidden: boolean;
  /** There is no docked sidebar beside the bar. */
  collapsed: boolean;
  scrolled: boolean;
  /** The bar has just come or gone with the page. */
  snap: boolean;
  titleHost: Ref<HTMLDivElement>;
  titleLeadHost: Ref<HTMLSpanElement>;
  actionsHost: Ref<HTMLDivElement>;
}

/** The bar above the page, with places for what the page itself brings. */
export function PanelTitlebar({
  title,
  back,
  directoryTitle,
  hidden,
  collapsed,
  scrolled,
  snap,
  titleHost,
  titleLeadHost,
  actionsHost,
}: PanelTitlebarProps) {
  const content = () => {
    if (back) return <WorkspacePanelTitlebarBreadcrumb title={title} back={back} titleLeadHost={titleLeadHost} />;
    if (directoryTitle)
      return (
        <span className={styles.title} data-shell-part="memory-directory-title">
          {directoryTitle}
        </span>
      );
    return directoryTitle === null && title.trim() ? <WorkspacePanelTitlebarBreadcrumb title={title} back={null} /> : null;
  };
  return (
    <div
      className={styles.titlebar}
      data-workspace-panel-titlebar="true"
      data-app-region="drag"
      data-hidden={hidden || undefined}
      data-collapsed={collapsed}
      data-scrolled={scrolled || undefined}
      data-snap={snap || undefined}
      aria-hidden={hidden || undefined}
    >
      <div ref={titleHost} className={styles.titleSlot}>
        {content()}
      </div>
      <div ref={actionsHost} className={styles.actions} data-shell-part="content-actions" />
    </div>
  );
}

export interface BreadcrumbProps {
  title: string;
  back: BackAction | null;
  titleLeadHost?: Ref<HTMLSpanElement>;
}

export function WorkspacePanelTitlebarBreadcrumb({ title, back, titleLeadHost }: BreadcrumbProps) {
  const hasTitle = title.trim() !== '';
  return (
    <div className={styles.breadcrumb} data-shell-part="content-breadcrumb">
      {back && <BackButton {...back} />}
      {back && hasTitle && (
        <span className={styles.separator} aria-hidden>
          /
        </span>
      )}
      {hasTitle && (
        <>
          <span ref={titleLeadHost} className={styles.titleLead} />
          <span className={styles.title}>{title}</span>
        </>
      )}
    </div>
  );
}

function BackButton({ label, onBack }: BackAction) {
  const activation = usePressActivation(onBack);
  return (
    <button type="button" className={styles.back} data-shell-action="back" {...activation}>
      <ArrowLeft {...iconStroke(14)} aria-hidden />
      {label}
    </button>
  );
}
