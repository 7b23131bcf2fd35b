/*
 * Draws timeline rows as articles with a mark on a rail, a label, a body and a group of actions.
 * The list looks up the feedback of each row and hands the entry plain values and a steady
 * callback, so that the memoised entry can skip drawing when nothing of its own has changed. A
 * click on a rating travels back through that callback to the newest feedback.
 */
import Reply from 'lucide-react/icons/reply';
import ThumbsDown from 'lucide-react/icons/thumbs-down';
import ThumbsUp from 'lucide-react/icons/thumbs-up';
import { memo, useCallback, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatActionButton, ChatCopyButton } from '../chat/feed/action-buttons.tsx';
import actions from '../chat/feed/message-actions.module.css';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { useLatest } from '../use-latest.ts';
import type { OpenCapture } from './capture-body.tsx';
import { TimelineRowBody } from './row-body.tsx';
import { type OpenTimelineSidekick, TimelineMarker, TimelineSourceLabel, useOpenTimelineSidekick } from './row-source.tsx';
import { timelineTime } from './row-time.ts';
import { quoteSelection } from './selected-quote.ts';
import styles from './timeline-entries.module.css';
import type { TimelineFeedback, TimelineRating } from './timeline-feedback.ts';
import { type TimelineReplyReference, timelineReplyReference } from './timeline-reply.ts';
import { type TimelineRow, timelineRowIsPlaceholder, timelineRowLayout } from './timeline-rows.ts';

/** What the user can do with rows. Each is offered only where it is given; all should stay the same functions. */
export interface TimelineRowActions {
  /**
   * Without this, or without an owner chat, no reply button is drawn.
   */
  onReply?: ((reference: TimelineReplyReference) => void) | undefined;
  onOpenSidekick?: OpenTimelineSidekick | undefined;
  onOpenCapture?: OpenCapture | undefined;
  onOpenRecap?: ((recapId?: string) => void) | undefined;
}

export interface ListeningTimelineEntriesProps extends TimelineRowActions {
  rows: readonly TimelineRow[];
  /**
   * Asked for each row whenever the list is drawn. Without it, no row counts as newly arrived.
   */
  isArrival?: ((rowId: string) => boolean) | undefined;
  feedback: TimelineFeedback;
  /** All rows of the timeline, which recaps count. */
  timelineRows: readonly TimelineRow[];
  ownerChatId: number | null;
}

/**
 * One shared array, because `memo` compares by identity: an empty array written inline would be
 * new each time and redraw all entries.
 */
const NO_ROWS: readonly TimelineRow[] = [];

export function ListeningTimelineEntries({ rows, isArrival, feedback, timelineRows, ...shared }: ListeningTimelineEntriesProps) {
  const latest = useLatest(feedback);
  // Reads the feedback through a ref, so the function stays the same when the feedback changes.
  // With `feedback` among the dependencies, each change would give all entries a new `onRate` and
  // draw them again.
  const onRate = useCallback(
    (row: TimelineRow, rating: TimelineRating) => {
      // Looked up at the click and not taken from the last render. If the row has no target any
      // more, nothing is rated.
      const target = latest.current.forRow(row)?.target;
      if (target) latest.current.rate(target, rating);
    },
    [latest],
  );
  return rows.map((row) => {
    // Null means that the row can't be rated: the entry then gets no rating buttons, whatever the
    // other two values are.
    const given = feedback.forRow(row);
    return (
      <TimelineEntry
        key={row.id}
        row={row}
        arrived={isArrival?.(row.id) ?? false}
        canRate={given !== null}
        rating={given?.rating ?? null}
        isRating={given?.submitting ?? false}
        onRate={onRate}
        // Only recaps count the rows. All others needn't be drawn again when one comes.
        timelineRows={row.kind === 'recap' ? timelineRows : NO_ROWS}
        {...shared}
      />
    );
  });
}

export interface TimelineEntryProps extends TimelineRowActions {
  row: TimelineRow;
  arrived: boolean;
  canRate: boolean;
  rating: TimelineRating | null;
  /** A rating is on its way. */
  isRating: boolean;
  onRate: (row: TimelineRow, rating: TimelineRating) => void;
  /**
   * Filled for recaps only; other kinds get the shared empty array.
   */
  timelineRows: readonly TimelineRow[];
  ownerChatId: number | null;
}

/** One row: who has made it on the rail, and beside it what it says and what can be done with it. */
export const TimelineEntry = memo((props: TimelineEntryProps) => {
  // What remains in `openers` is `onOpenCapture` and `onOpenRecap`, which go on to the body as
  // they are.
  const { row, arrived, canRate, rating, isRating, onRate, timelineRows, ownerChatId, onReply, onOpenSidekick, ...openers } = props;
  const { t } = useTranslation();
  // Set only while the body shows a message that isn't being written. For other rows it stays
  // null, and a reply then goes out without a quoted selection.
  const message = useRef<HTMLDivElement>(null);
  const { open, opening } = useOpenTimelineSidekick(row.source, onOpenSidekick);

  const fallbackTitle = t(row.kind === 'task' ? 'chat.reference.task' : 'chat.reference.listening');
  const reference = onReply && ownerChatId !== null ? timelineReplyReference(row, ownerChatId, fallbackTitle) : null;
  // Empty stands for "nothing to copy" and hides the button. The trimming serves the test alone: `
  // hi ` is copied with its spaces.
  const copyText = row.kind === 'listening_message' && !timelineRowIsPlaceholder(row) && row.text.trim() ? row.text : '';
  // This also decides where the time stands: in the group of actions if there is one, otherwise
  // beside the label, so it never appears twice.
  const hasActions = copyText !== '' || canRate || reference !== null;
  // Lets the style sheet set the actions differently below a card than below text. A message
  // counts as soon as it has one card, since its cards come after its words.
  const endsWithCard = timelineRowLayout(row) === 'card' || (row.kind === 'listening_message' && row.cards.length > 0);
  // Undefined for a `createdAt` of 0, so the `time` element with its ISO date is drawn only for a
  // time above zero.
  const time = timelineTime(row.createdAt);
  const marker = <TimelineMarker source={row.source} />;

  return (
    <article className={styles.entry} {...markersOf(row)} data-arrived={arrived || undefined}>
      {open ? (
        // This one is for the mouse. For keyboard and screen reader, the label beside it does the same.
        <button type="button" className={styles.rail} tabIndex={-1} aria-hidden disabled={opening} onClick={open}>
          {marker}
        </button>
      ) : (
        <span className={styles.rail} aria-hidden>
          {marker}
        </span>
      )}
      <div className={styles.content}>
        <p className={styles.meta}>
          <TimelineSourceLabel row={row} open={open} opening={opening} />
          {!hasActions && time && <time>{time}</time>}
        </p>
        <TimelineRowBody row={row} timelineRows={timelineRows} ownerChatId={ownerChatId} messageRef={message} {...openers} />
        {hasActions && (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
          <div role="group" aria-label={t('chat.action.group')} className={actions.actions} data-after-card={endsWithCard || undefined}>
            {copyText && <ChatCopyButton text={copyText} messageKey={row.id} />}
            {canRate &&
              RATINGS.map(({ value, label, Glyph }) => (
                <ChatActionButton
                  key={value}
                  label={t(label)}
                  variant="ghost"
                  size="xs"
                  // Truly disabled, it would lose the focus.
                  aria-disabled={isRating || undefined}
                  aria-pressed={rating === value}
                  data-selected={rating === value || undefined}
                  onClick={() => onRate(row, value)}
                >
                  <Glyph {...iconStroke(14)} aria-hidden />
                </ChatActionButton>
              ))}
            {reference && (
              <ChatActionButton
                label={t('chat.action.reply')}
                variant="ghost"
                size="xs"
                onClick={() => onReply?.(quoteSelection(reference, message.current))}
              >
                <Reply {...iconStroke(14)} aria-hidden />
              </ChatActionButton>
            )}
            {time && <time dateTime={new Date(row.createdAt).toISOString()}>{time}</time>}
          </div>
        )}
      </div>
    </article>
  );
});

/**
 * May stand below the component that uses it, because it is read when an entry is drawn, after the
 * module has been evaluated.
 */
const RATINGS = [
  { value: 'positive', label: 'chat.action.thumbsUp', Glyph: ThumbsUp },
  { value: 'negative', label: 'chat.action.thumbsDown', Glyph: ThumbsDown },
] as const;

/** By these, the style sheet and the tests know what a row is. */
function markersOf(row: TimelineRow) {
  // Spreading false adds nothing, so message and capture attributes appear on their own kinds
  // alone. A pending capture gets `data-pending="true"`; one that isn't pending has no such
  // attribute at all.
  return {
    'data-timeline-seq': row.seq,
    'data-timeline-source': row.source.kind,
    'data-row-kind': row.kind,
    'data-row-layout': timelineRowLayout(row),
    ...(row.kind === 'listening_message' && { 'data-message-status': row.status }),
    ...(row.kind === 'capture' && {
      'data-capture-type': row.capture.captureType,
      'data-capture-status': row.capture.status,
      'data-pending': row.capture.pending || undefined,
    }),
  };
}
