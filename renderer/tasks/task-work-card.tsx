/*
 * Draws a task as a card with a main button that opens it, chips for its attachments and, for a
 * suggested task, buttons to dismiss or accept it. The card keeps no state: what it shows comes
 * from its props, and each press goes to the owner's handler. A missing handler disables or leaves
 * out what depends on it. The chip and the builder of the decision buttons are exported for use
 * apart from the card, and the skeleton shares the card's default look.
 */
import type { MouseEvent } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import type { CardAppearance } from '../content/cards/card-context.ts';
import { type SlotAction, SlotActionRow } from '../content/cards/slots/text.tsx';
import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';
import { FileArtwork } from '../ui/files/file-artwork.tsx';
import { Card } from '../ui/surfaces/card.tsx';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import { StatusLabel } from './status-line.tsx';
import styles from './task-work-card.module.css';

export interface TaskAttachment {
  /**
   * Missing for a file that isn't stored. Its chip then shows the name but can't be pressed.
   */
  readonly resourceId?: string;
  readonly name: string;
  readonly kind?: FilePreviewKind;
}

/** What the card shows of a task. Handlers get the very record back, with whatever else it holds. */
export interface WorkCardTask {
  readonly id: string;
  /** A word of `STATUS_META`. */
  readonly status: string;
  /**
   * Also the accessible name of the main button, in place of the status and time inside it.
   */
  readonly headline: string;
  /** As it is to be shown; may be empty. */
  readonly time: string;
  readonly attachments?: readonly TaskAttachment[];
}

export interface TaskDecision {
  /** What the pressed button says. */
  readonly label: string;
  readonly kind: 'ghost' | 'primary';
  /**
   * Picks the translation of the label too, as `task.action.accept`.
   */
  readonly action: 'dismiss' | 'accept';
}

export interface TaskWorkCardProps<Task extends WorkCardTask> {
  task: Task;
  /**
   * When false, the `data-selected` attribute is left out altogether instead of being written as
   * "false".
   */
  selected?: boolean;
  /** Without it, the card lifts under the pointer where anything can be done with it. */
  interactive?: boolean | undefined;
  /**
   * Not enough alone: the status must be exactly 'sugg' and `onAction` must be given. The word
   * 'suggested' would bring no buttons.
   */
  showSuggestionActions?: boolean;
  /** A decision is on its way. */
  actionBusy?: boolean;
  /**
   * Without it, the main button is still drawn but disabled.
   */
  onOpen?: ((task: Task) => void) | undefined;
  onOpenReference?: ((reference: { readonly kind: 'resource'; readonly id: string }) => void) | undefined;
  onAction?: ((task: Task, decision: TaskDecision) => void) | undefined;
  onContextMenu?: ((event: MouseEvent, task: Task) => void) | undefined;
  appearance?: CardAppearance;
}

const TASK_WORK_CARD_APPEARANCE: CardAppearance = { border: 'dark-only' };

/** A task in few words: how it stands, what it is, and the user's decision where it was only suggested. */
export function TaskWorkCard<Task extends WorkCardTask>({
  task,
  selected = false,
  onOpen,
  onOpenReference,
  onAction,
  interactive = Boolean(onOpen || onAction || onOpenReference),
  showSuggestionActions = false,
  actionBusy = false,
  onContextMenu,
  appearance = TASK_WORK_CARD_APPEARANCE,
}: TaskWorkCardProps<Task>) {
  // The default of `interactive` reads the three handlers, so they have to stand before it in the
  // parameter list; a parameter can't be read before its turn.
  const { status, headline, time, attachments = [] } = task;
  return (
    <Card
      as="article"
      {...appearance}
      interactive={interactive}
      className={styles.card}
      data-selected={selected || undefined}
      {...(onContextMenu && { onContextMenu: (event: MouseEvent) => onContextMenu(event, task) })}
    >
      <button type="button" className={styles.open} aria-label={headline} disabled={!onOpen} onClick={() => onOpen?.(task)}>
        <span className={styles.context}>
          <StatusLabel status={status} />
          <span className={styles.time}>{time}</span>
        </span>
        <span className={styles.headline}>{headline}</span>
      </button>
      {attachments.length > 0 && (
        <div className={styles.attachments}>
          {attachments.map((attachment) => (
            <AttachmentChip
              key={attachment.resourceId ?? attachment.name}
              attachment={attachment}
              {...(onOpenReference && { onOpen: (id) => onOpenReference({ kind: 'resource', id }) })}
            />
          ))}
        </div>
      )}
      {showSuggestionActions && status === 'sugg' && onAction && <SlotActionRow actions={suggestionActions(task, onAction, actionBusy)} />}
    </Card>
  );
}

export interface AttachmentChipProps {
  attachment: TaskAttachment;
  onOpen?: (resourceId: string) => void;
}

/**
 * A missing id becomes an empty one, which counts as not stored, and a missing kind is drawn as
 * 'text'. The label is set only where the chip opens something; otherwise the visible name has to
 * do.
 */
export function AttachmentChip({ attachment: { resourceId = '', name, kind = 'text' }, onOpen }: AttachmentChipProps) {
  const canOpen = resourceId !== '' && onOpen !== undefined;
  return (
    <button
      type="button"
      className={styles.attachment}
      aria-label={canOpen ? name : undefined}
      disabled={!canOpen}
      onClick={(event) => {
        // Keeps the press from also reaching click handlers around the chip.
        event.stopPropagation();
        onOpen?.(resourceId);
      }}
    >
      <FileArtwork file={{ resourceId, title: name, previewKind: kind }} size={32} />
      <span>{name}</span>
    </button>
  );
}

/**
 * The order here is the order of the buttons. `kind` is what the handler is told and `look` is
 * what is drawn: dismissing is reported as 'ghost' but drawn as 'secondary'.
 */
const DECISIONS = [
  { action: 'dismiss', kind: 'ghost', look: 'secondary' },
  { action: 'accept', kind: 'primary', look: 'primary' },
] as const;

/**
 * The comma in `<Task,>` is needed in a TSX file, where a bare `<Task>` would be read as an
 * element.
 */
export const suggestionActions = <Task,>(task: Task, onAction: (task: Task, decision: TaskDecision) => void, busy: boolean): SlotAction[] =>
  DECISIONS.map(({ action, kind, look }) => {
    // Translated at each call, so the button and the reported decision carry the same words in the
    // language of that moment.
    const label = i18n.t(`task.action.${action}`);
    return { label, kind: look, disabled: busy, onClick: () => onAction(task, { label, kind, action }) };
  });

/** In the card's place while its task is being read. */
export function TaskWorkCardSkeleton({ appearance = TASK_WORK_CARD_APPEARANCE }: { appearance?: CardAppearance }) {
  // Uses the real card's classes for its layout. The placeholder lines say nothing, so the whole
  // card is hidden from screen readers.
  return (
    <Card as="article" {...appearance} className={styles.card} aria-hidden>
      <div className={styles.open}>
        <span className={styles.context}>
          <SkeletonLine width={72} />
          <SkeletonLine width={54} />
        </span>
        <span className={styles.headline}>
          <SkeletonLine width="64%" height={15} />
        </span>
      </div>
    </Card>
  );
}
