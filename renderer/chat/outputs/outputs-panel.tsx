import { type ReactElement, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { keepCardFocus } from '../../content/cards/kept-card-focus.ts';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import {
  ArtifactPanel,
  ArtifactPanelAction,
  ArtifactPanelList,
  ArtifactPanelMessage,
  type ArtifactPanelProps,
  ArtifactPanelSection,
} from '../../ui/panels/artifact-panel.tsx';
import { SkeletonBlock, SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import styles from './outputs-panel.module.css';

/** What panels with the outputs of a chat are made of. */

const VISIBLE_ROWS = 5;
const SKELETON_ROWS = ['first', 'second', 'third'];

export const OutputsPanel = ({ className, ...attributes }: ArtifactPanelProps) => (
  <ArtifactPanel onFocus={keepCardFocus} {...attributes} className={classNames(styles.panel, className)} />
);

export interface OutputSectionProps {
  title: string;
  count?: number | undefined;
  children: ReactNode;
}

export function OutputSection({ title, count, children }: OutputSectionProps) {
  return <ArtifactPanelSection title={count === undefined ? title : `${title} ${count}`}>{children}</ArtifactPanelSection>;
}

export interface OutputListProps {
  rows: readonly ReactElement[];
  /** Stands after the rows, however many of them are shown. */
  children?: ReactNode;
}

/** Folds what is beyond the first rows. */
export function OutputList({ rows, children }: OutputListProps) {
  const { t } = useTranslation();
  const [isExpanded, setExpanded] = useState(false);
  if (rows.length === 0 && !children) return null;
  const folded = rows.length - VISIBLE_ROWS;
  return (
    <ArtifactPanelList>
      {isExpanded ? rows : rows.slice(0, VISIBLE_ROWS)}
      {folded > 0 && (
        <ArtifactPanelAction className={styles.more} aria-expanded={isExpanded} onClick={() => setExpanded(!isExpanded)}>
          {isExpanded ? t('common.showLess') : t('chat.outputs.showMore', { count: folded })}
        </ArtifactPanelAction>
      )}
      {children}
    </ArtifactPanelList>
  );
}

export const OutputAction = ArtifactPanelAction;

export interface OutputRowProps {
  title: string;
  icon: ReactNode;
  /** Without it, the row can't be pressed. */
  onOpen?: (() => void) | undefined;
  /** Is read out after the title. */
  status?: string;
}

export function OutputRow({ title, icon, onOpen, status }: OutputRowProps) {
  return (
    <OutputAction disabled={!onOpen} aria-label={status && `${title}: ${status}`} onClick={onOpen}>
      {icon}
      <span className={styles.title} data-tooltip={title}>
        {title}
      </span>
    </OutputAction>
  );
}

export function OutputSkeletonRow() {
  return (
    <div className={styles.skeleton} aria-hidden>
      <SkeletonBlock width={16} height={16} radius="sm" />
      <SkeletonLine width="72%" height={12} />
    </div>
  );
}

export const OutputSkeleton = () => (
  <div>
    {SKELETON_ROWS.map((row) => (
      <OutputSkeletonRow key={row} />
    ))}
  </div>
);

/** What couldn't be read, and the button that reads it again. */
export function OutputError({ children, onRetry }: { children: ReactNode; onRetry?: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <ArtifactPanelMessage
      role="alert"
      action={
        <Button size="sm" onClick={onRetry}>
          {t('common.retry')}
        </Button>
      }
    >
      {children}
    </ArtifactPanelMessage>
  );
}
