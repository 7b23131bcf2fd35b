/*
 * Draws the sections below a task: the files it made, its related references and its possible
 * follow-ups. Each takes plain rows and gives back nothing when there are none, so no heading
 * stands over an empty list. Presses are passed to the caller with the row's target or the
 * follow-up itself; only images among the files are opened here, in the viewer. The sections keep
 * no state, and what is busy is told to them from outside.
 */
import ArrowRight from 'lucide-react/icons/arrow-right';
import ChevronRight from 'lucide-react/icons/chevron-right';
import FileText from 'lucide-react/icons/file-text';
import Target from 'lucide-react/icons/target';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { openImageViewer } from '../../content/images/image-viewer.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { FileDirectoryList, FileRow } from '../../ui/files/file-row.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { stableTextKeys } from '../../ui/text-keys.ts';
import { type ArtifactFile, artifactFileFromReference } from './artifact-file.ts';
import styles from './detail-sections.module.css';
import type { FollowUpEntry, ReferenceRow, ReferenceTarget } from './task-item.ts';

/** What a task has made, what it is about and what may follow it. Each section is there only when it has something to show. */

export const DetailSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section} aria-label={title}>
    <SectionHeader title={title} size="detail" />
    {children}
  </section>
);

export interface ReferencesProps {
  rows: readonly ReferenceRow[];
  /**
   * Without it, the rows of a ReferenceList are plain text instead of buttons.
   */
  onOpenReference?: ((target: ReferenceTarget) => void) | undefined;
}

/**
 * A row needn't have an id, so its key is made from what it says: the meta "pdf · 5m ago" and the
 * title "Plan" give "pdf · 5m ago:Plan", and a missing meta gives ":Plan".
 */
const keysOf = (rows: readonly ReferenceRow[]) => stableTextKeys(rows.map(({ meta = '', title }) => `${meta}:${title}`));

export function ArtifactSection({ rows, onOpenReference }: ReferencesProps) {
  const { t } = useTranslation();
  // Comes after the hook, since React needs the same hooks at each render, whether or not there
  // are rows.
  if (rows.length === 0) return null;
  const keys = keysOf(rows);
  // An image that is a resource opens in the viewer, even if the caller gave no handler. Other
  // targets go to the caller. A row without a target gets no onOpen at all, so it doesn't offer a
  // press that does nothing.
  const open = ({ row: { target }, title, previewKind }: ArtifactFile) => {
    if (target?.kind === 'resource' && previewKind === 'image') openImageViewer({ resourceId: target.id, name: title });
    else if (target) onOpenReference?.(target);
  };
  return (
    <DetailSection title={t('tasks.detail.artifacts')}>
      <FileDirectoryList>
        {rows.map((row, index) => (
          <FileRow
            key={keys[index]}
            file={artifactFileFromReference(row, index)}
            appearance="directory"
            {...(row.target && { onOpen: open })}
          />
        ))}
      </FileDirectoryList>
    </DetailSection>
  );
}

export function SourceSection({ rows, onOpenReference }: ReferencesProps) {
  const { t } = useTranslation();
  if (rows.length === 0) return null;
  return (
    <DetailSection title={t('tasks.detail.related')}>
      <ReferenceList rows={rows} onOpenReference={onOpenReference} />
    </DetailSection>
  );
}

const ICONS = { 'file-text': FileText, target: Target } as const;

export function ReferenceList({ rows, onOpenReference }: ReferencesProps) {
  const keys = keysOf(rows);
  return (
    <ul className={styles.list}>
      {rows.map(({ icon, title, meta, target }, index) => {
        // An icon name that the table doesn't hold falls back to the file icon, as rendering
        // undefined as a component would throw.
        const Icon = ICONS[icon] ?? FileText;
        // Shared by the button and the plain row, so that both show the same thing.
        const content = (
          <>
            <Icon {...iconStroke(16)} aria-hidden />
            <span className={styles.title}>{title}</span>
            {meta && <span className={styles.meta}>{meta}</span>}
          </>
        );
        // A button needs both a target and a handler. Otherwise the row is a span whose text is
        // marked as selectable, and it has no arrow that promises a way onward.
        return (
          <li key={keys[index]}>
            {target && onOpenReference ? (
              <button type="button" className={styles.row} onClick={() => onOpenReference(target)}>
                {content}
                <ChevronRight {...iconStroke(16)} aria-hidden />
              </button>
            ) : (
              <span className={styles.row} data-text-selectable="true">
                {content}
              </span>
            )}
          </li>
        );
      })}
    </ul>
  );
}

export interface FollowUpSectionProps {
  followUps: readonly FollowUpEntry[];
  /** Those that are being opened. */
  busyIds?: ReadonlySet<string> | undefined;
  /**
   * Called for both kinds of follow-up, those that have a task already and those that don't, so
   * the caller has to tell them apart by the entry. Without it, all the buttons are disabled.
   */
  onOpen?: ((followUp: FollowUpEntry) => void) | undefined;
}

export function FollowUpSection({ followUps, busyIds, onOpen }: FollowUpSectionProps) {
  const { t } = useTranslation();
  if (followUps.length === 0) return null;
  return (
    <DetailSection title={t('tasks.detail.follow_up')}>
      <ul className={styles.list}>
        {followUps.map((followUp) => {
          const { id, title, status, createdTaskId } = followUp;
          // Without a set, nothing counts as busy. A busy entry shows a spinner in place of its
          // arrow and can't be pressed again.
          const isBusy = busyIds?.has(id) ?? false;
          // A created follow-up leads to its task, so without a createdTaskId there is nothing to
          // open and its button is disabled. One with another status can be pressed without that
          // id. The hint that the task can be viewed shows only for created ones, and gives way
          // while they are busy.
          const isCreated = status === 'created';
          return (
            <li key={id}>
              <button
                type="button"
                className={styles.row}
                disabled={!onOpen || isBusy || (isCreated && !createdTaskId)}
                aria-busy={isBusy || undefined}
                onClick={() => onOpen?.(followUp)}
              >
                <span className={styles.title}>{title}</span>
                {isCreated && !isBusy && <span className={styles.meta}>{t('task.followUp.viewTask')}</span>}
                {isBusy ? <Spinner size={16} /> : <ArrowRight {...iconStroke(16)} aria-hidden />}
              </button>
            </li>
          );
        })}
      </ul>
    </DetailSection>
  );
}
