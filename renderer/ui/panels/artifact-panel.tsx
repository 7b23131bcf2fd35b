import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { SkeletonBlock, SkeletonLine } from '../surfaces/skeleton.tsx';
import styles from './artifact-panel.module.css';

/** The small panel that floats beside its button and lists what was made: frame, sections and rows. */

export interface ArtifactPanelProps extends ComponentProps<'div'> {
  /** The id of the element that names the panel. */
  labelledBy?: string | undefined;
  busy?: boolean;
  /** Shows files as a small list. */
  fileListSm?: boolean;
  compactRows?: boolean;
  /** Gives the panel an opaque surface. */
  solid?: boolean;
}

export function ArtifactPanel({
  labelledBy,
  busy = false,
  fileListSm = false,
  compactRows = false,
  solid = false,
  className,
  ...attributes
}: ArtifactPanelProps) {
  return (
    <div
      tabIndex={-1}
      {...attributes}
      role="dialog"
      aria-modal={false}
      aria-labelledby={labelledBy}
      aria-busy={busy}
      className={classNames(styles.panel, className)}
      data-file-list-sm={fileListSm || undefined}
      data-compact-rows={compactRows || undefined}
      data-solid={solid || undefined}
    />
  );
}

export function ArtifactPanelTitle({ className, ...attributes }: ComponentProps<'h2'>) {
  return <h2 {...attributes} className={classNames(styles.title, className)} />;
}

export interface ArtifactPanelSectionProps {
  title: ReactNode;
  className?: string;
  children?: ReactNode;
}

export function ArtifactPanelSection({ title, className, children }: ArtifactPanelSectionProps) {
  return (
    <section className={classNames(styles.section, className)}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}

export function ArtifactPanelList({ className, ...attributes }: ComponentProps<'div'>) {
  return <div {...attributes} className={classNames(styles.list, className)} />;
}

/** One line of the panel that can be pressed. */
export function ArtifactPanelAction({ className, ...attributes }: ComponentProps<'button'>) {
  return <button {...attributes} type="button" className={classNames(styles.action, className)} />;
}

export interface ArtifactPanelRowProps {
  icon: ReactNode;
  title: string;
  meta?: ReactNode;
  /** With neither this nor `disabled`, the row is no button. */
  onClick?: (() => void) | undefined;
  disabled?: boolean | undefined;
}

export function ArtifactPanelRow({ icon, title, meta, onClick, disabled }: ArtifactPanelRowProps) {
  const content = (
    <>
      {icon}
      <span className={styles.text}>
        <span className={styles.name}>{title}</span>
        {meta && <span className={styles.meta}>{meta}</span>}
      </span>
    </>
  );
  if (!onClick && disabled === undefined) return <div className={styles.row}>{content}</div>;
  return (
    <button type="button" className={styles.row} disabled={disabled} onClick={onClick}>
      {content}
    </button>
  );
}

export function ArtifactPanelSkeletonRow({ metaWidth = 96 }: { metaWidth?: number }) {
  return (
    <div className={styles.row} aria-hidden>
      <SkeletonBlock width={40} height={40} radius="lg" />
      <span className={styles.text}>
        <SkeletonLine width="72%" height={12} />
        <SkeletonLine width={metaWidth} height={10} />
      </span>
    </div>
  );
}

export interface ArtifactPanelMessageProps {
  role?: 'alert' | 'status';
  action?: ReactNode;
  children: ReactNode;
}

export function ArtifactPanelMessage({ role, action, children }: ArtifactPanelMessageProps) {
  return (
    <div className={styles.message} role={role}>
      <p>{children}</p>
      {action}
    </div>
  );
}
