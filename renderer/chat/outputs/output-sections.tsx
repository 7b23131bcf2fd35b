/*
 * Draws the two sections of a chat's outputs from rows that the caller has prepared. Files become
 * plain rows with a glyph for their kind; tasks become `TaskRow`s, the active ones in view and the
 * completed ones behind a toggle. A section with nothing to list renders nothing, so callers can
 * place both without checking. Presses go up through `onOpen`, with the whole row for a file and
 * the id alone for a task.
 */
import ChevronRight from 'lucide-react/icons/chevron-right';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { STATUS_META } from '../../content/cards/frame/card-status.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { ArtworkKind } from '../../ui/files/artwork-kind.ts';
import { ArtifactPanelAction } from '../../ui/panels/artifact-panel.tsx';
import { OutputFileIcon } from './output-file-icon.tsx';
import styles from './outputs-panel.module.css';
import { OutputList, OutputRow, OutputSection } from './outputs-panel.tsx';

/** The files and the tasks among a chat's outputs. */

export interface OutputFileRow {
  /** The stored file's id. */
  readonly id: string;
  readonly title: string;
  /**
   * Undefined draws the plain, muted file glyph.
   */
  readonly iconKind: ArtworkKind | undefined;
}

/**
 * Follows the keys of `STATUS_META`, so each status has the icon, label and colours that `TaskRow`
 * looks up.
 */
export type OutputTaskStatus = keyof typeof STATUS_META;

export interface OutputTaskRow {
  readonly id: string;
  readonly title: string;
  readonly status: OutputTaskStatus;
}

export interface OutputsFilesSectionProps {
  files: readonly OutputFileRow[];
  showCount?: boolean;
  onOpen?: ((file: OutputFileRow) => void) | undefined;
}

export function OutputsFilesSection({ files, showCount = false, onOpen }: OutputsFilesSectionProps) {
  const { t } = useTranslation();
  // Comes after the hook, which has to run on each render.
  if (files.length === 0) return null;
  return (
    <OutputSection title={t('chat.outputs.files')} count={showCount ? files.length : undefined}>
      <OutputList
        rows={files.map((file) => (
          <OutputRow
            key={file.id}
            title={file.title}
            icon={<OutputFileIcon kind={file.iconKind} />}
            onOpen={onOpen && (() => onOpen(file))}
          />
        ))}
      />
    </OutputSection>
  );
}

export interface OutputsTasksSectionProps {
  active: readonly OutputTaskRow[];
  completed: readonly OutputTaskRow[];
  /** Counts the active ones. */
  showCount?: boolean;
  onOpen?: ((taskId: string) => void) | undefined;
}

/**
 * The toggle and the region it opens share `completedId`. The region's element stays in the page
 * while closed, so `aria-controls` has something to point at, but its rows are built only when it
 * is open. With `showCount`, two active and five completed tasks give a count of 2.
 */
export function OutputsTasksSection({ active, completed, showCount = false, onOpen }: OutputsTasksSectionProps) {
  const { t } = useTranslation();
  // Starts closed, and is kept while the section stays mounted, even if the lists run empty for a
  // time.
  const [showsCompleted, setShowsCompleted] = useState(false);
  const completedId = useId();
  // Completed tasks alone keep the section: it then has an empty active list above the toggle.
  if (active.length === 0 && completed.length === 0) return null;
  return (
    <OutputSection title={t('chat.outputs.tasks')} count={showCount ? active.length : undefined}>
      <OutputList rows={active.map((task) => <TaskRow key={task.id} task={task} onOpen={onOpen} />)} />
      {completed.length > 0 && (
        <>
          <ArtifactPanelAction
            className={styles.completed}
            aria-expanded={showsCompleted}
            aria-controls={completedId}
            onClick={() => setShowsCompleted(!showsCompleted)}
          >
            <ChevronRight {...iconStroke(16)} aria-hidden />
            {t('chat.outputs.completed')}
          </ArtifactPanelAction>
          <div id={completedId} hidden={!showsCompleted}>
            {showsCompleted && (
              <OutputList rows={completed.map((task) => <TaskRow key={task.id} task={task} completed onOpen={onOpen} />)} />
            )}
          </div>
        </>
      )}
    </OutputSection>
  );
}

export interface TaskRowProps {
  task: OutputTaskRow;
  completed?: boolean;
  /** Without it, the row can't be pressed. */
  onOpen?: ((taskId: string) => void) | undefined;
}

/**
 * The label is part of the accessible name for each status, but is written out only for a waiting
 * task; for the others, the glyph alone shows it.
 */
export function TaskRow({ task: { id, title, status }, completed = false, onOpen }: TaskRowProps) {
  const { t } = useTranslation();
  // `color` is for the label's text and `iconColor` for the glyph; both are used only while the
  // task waits.
  const { icon: Glyph, labelKey, color, iconColor } = STATUS_META[status];
  // `need` is the one status that stands out; the rest share a muted glyph, so that waiting tasks
  // catch the eye.
  const isWaiting = status === 'need';
  const label = t(labelKey);
  return (
    <ArtifactPanelAction
      disabled={!onOpen}
      aria-label={`${label}: ${title}`}
      data-task-status={status}
      data-completed={completed || undefined}
      onClick={() => onOpen?.(id)}
    >
      <Glyph {...iconStroke(16)} color={isWaiting ? iconColor : 'var(--zelu-foreground-muted)'} aria-hidden />
      <span className={isWaiting ? styles.waiting : styles.title} data-tooltip={title}>
        {isWaiting && <strong style={{ color }}>{label}</strong>}
        {title}
      </span>
      <ChevronRight {...iconStroke(14)} className={styles.chevron} aria-hidden />
    </ArtifactPanelAction>
  );
}
