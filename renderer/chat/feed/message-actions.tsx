/*
 * Draws the row under an answer: copy, rating and the time it was written. MessageActions keeps
 * the row mounted while the answer is still coming and only makes it inert. Its rating part
 * appears once there is a feedback object. No rating is kept in state here: the buttons read
 * reaction, reasons and submitting from that object and report a new choice through the two
 * handlers, together with the target that came with it.
 */
import ThumbsDown from 'lucide-react/icons/thumbs-down';
import ThumbsUp from 'lucide-react/icons/thumbs-up';
import { useTranslation } from 'react-i18next';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { formatChatTimestamp } from '../../content/chat-timestamps.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { toMilliseconds } from '../../ui/dates.ts';
import { promptText } from '../../ui/dialogs/alert-queue.ts';
import { LateDropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import { ChatActionButton, ChatCopyButton } from './action-buttons.tsx';
import { type AnswerFeedback, type AnswerTurnTarget, NEGATIVE_FEEDBACK_REASONS, type NegativeFeedbackReason } from './answer-ratings.ts';
import styles from './message-actions.module.css';

export interface FeedbackHandlers {
  onFeedbackPositive?: (target: AnswerTurnTarget) => void;
  onFeedbackNegative?: (target: AnswerTurnTarget, reasons: readonly string[], note?: string) => void;
}

export interface MessageActionsProps extends FeedbackHandlers {
  messageKey: string;
  turnId: string;
  /** What is copied, in markdown. */
  text: string;
  /** The answer is complete. Until then the row only keeps its place. */
  isReady: boolean;
  createdAt: number;
  afterCard: boolean;
  feedback?: AnswerFeedback | undefined;
}

/** What can be done with an answer, and when it was written. */
export function MessageActions({ messageKey, turnId, text, isReady, createdAt, afterCard, feedback, ...handlers }: MessageActionsProps) {
  const { t, i18n } = useTranslation();
  // When this comes back empty, the time element is left out, and toISOString, which throws for an
  // invalid date, is not reached.
  const time = formatChatTimestamp(createdAt, i18n.language);
  const onCopied = (count: number) =>
    trackEvent(ANALYTICS_EVENTS.ZELU_OUTPUT_COPIED, { target_type: 'message', turn_id: turnId, card_type: null, char_count: count });
  // `|| undefined` removes a data attribute instead of writing "false", so a selector for its mere
  // presence matches only while the state holds. inert also keeps focus and clicks out of the row
  // until the answer is ready.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label={t('chat.action.group')}
      className={styles.actions}
      data-pending={!isReady || undefined}
      data-after-card={afterCard || undefined}
      aria-hidden={!isReady || undefined}
      inert={!isReady}
    >
      {text && <ChatCopyButton text={text} messageKey={messageKey} onCopied={onCopied} />}
      {feedback && <RatingButtons feedback={feedback} {...handlers} />}
      {time && <time dateTime={new Date(toMilliseconds(createdAt)).toISOString()}>{time}</time>}
    </div>
  );
}

function RatingButtons({ feedback, onFeedbackPositive, onFeedbackNegative }: FeedbackHandlers & { feedback: AnswerFeedback }) {
  const { t } = useTranslation();
  const { target, reaction, reasons, submitting } = feedback;
  // Only the first reason can be marked in the menu. One that is not in the list gives undefined,
  // and then no option is marked.
  const chosen = NEGATIVE_FEEDBACK_REASONS.find((reason) => reason === reasons[0]);
  const rateDown = async (reason: NegativeFeedbackReason) => {
    // Each reason but 'other' is reported at once, without a dialog.
    if (reason !== 'other') return onFeedbackNegative?.(target, [reason]);
    const note = await promptText({
      title: t('chat.feedback.title'),
      placeholder: t('chat.feedback.notePlaceholder'),
      confirmLabel: t('chat.feedback.submit'),
      multiline: true,
      required: false,
    });
    // The test is for null and not for truth: null reports nothing, while a note left blank still
    // sends the rating.
    if (note !== null) onFeedbackNegative?.(target, [reason], note);
  };
  // aria-pressed keeps its false, since a toggle has to say that it is not pressed; the other two
  // flags vanish when they do not hold.
  const attributesOf = (isChosen: boolean) =>
    ({
      variant: 'ghost',
      size: 'xs',
      // Truly disabled, they would lose the focus with each rating.
      'aria-disabled': submitting || undefined,
      'aria-pressed': isChosen,
      'data-selected': isChosen || undefined,
    }) as const;
  // Thumbs up does nothing when it is already chosen, so a second click does not withdraw it. On
  // the other button the menu's attributes are spread last and win over those of attributesOf
  // where both set the same one.
  return (
    <>
      <ChatActionButton
        {...attributesOf(reaction === 'up')}
        label={t('chat.action.thumbsUp')}
        onClick={() => reaction !== 'up' && onFeedbackPositive?.(target)}
      >
        <ThumbsUp {...iconStroke(14)} aria-hidden />
      </ChatActionButton>
      <LateDropdownMenu
        align="start"
        value={reaction === 'down' ? chosen : undefined}
        getOptions={() =>
          NEGATIVE_FEEDBACK_REASONS.map((reason) => ({ key: reason, label: t(`chat.feedback.reason.${reason}`), disabled: submitting }))
        }
        onValueChange={rateDown}
        trigger={(attributes) => (
          <ChatActionButton {...attributesOf(reaction === 'down')} {...attributes} label={t('chat.action.thumbsDown')}>
            <ThumbsDown {...iconStroke(14)} aria-hidden />
          </ChatActionButton>
        )}
      />
    </>
  );
}
