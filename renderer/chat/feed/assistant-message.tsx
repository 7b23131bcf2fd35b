import ChevronRight from 'lucide-react/icons/chevron-right';
import Sparkles from 'lucide-react/icons/sparkles';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatCards } from '../../content/cards/chat-cards.tsx';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import type { RoutineAttribution } from '../../workspace/chat-records.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import type { AnswerFeedback } from './answer-ratings.ts';
import styles from './assistant-message.module.css';
import { FeedDivider } from './feed-divider.tsx';
import { chatMessageHasBody } from './feed-turns.ts';
import { type FeedbackHandlers, MessageActions } from './message-actions.tsx';

export type OpenSidekick = (sidekick: RoutineAttribution) => unknown;

export interface AssistantMessageProps extends FeedbackHandlers {
  /** The parts of the answer. */
  messages: readonly ChatMessageVM[];
  /** Whether to name the routine that wrote it. */
  showSidekickAttribution?: boolean;
  onRetry?: (() => void) | undefined;
  feedback?: AnswerFeedback | undefined;
  onOpenSidekick?: OpenSidekick | undefined;
}

const hasText = ({ text }: ChatMessageVM) => text.trim() !== '';
const isOnlyCards = (part: ChatMessageVM) => part.cards.length > 0 && !hasText(part);

/** An answer: the cards and texts of all its parts, and below them what can be done with it. */
export function AssistantMessage({
  messages,
  showSidekickAttribution = true,
  onRetry,
  feedback,
  onOpenSidekick,
  ...handlers
}: AssistantMessageProps) {
  const parts = messages.filter(chatMessageHasBody);
  const [first] = parts;
  const last = parts.at(-1);
  const isActive = messages.some(({ traceActive, isStreaming }) => traceActive || isStreaming);
  const sidekick = showSidekickAttribution ? messages.find(({ sidekick }) => sidekick)?.sidekick : undefined;
  const canOpenSidekick = sidekick?.id && sidekick.name && onOpenSidekick;
  const copyText = parts
    .filter((part) => !part.isError && hasText(part))
    .map(({ text }) => text)
    .join('\n\n');
  return (
    <div className={styles.answer} data-error={first?.isError || undefined}>
      {sidekick && <SidekickDivider name={sidekick.name} onOpen={canOpenSidekick ? async () => onOpenSidekick(sidekick) : undefined} />}
      {parts.map((part) => (
        <div
          key={part.key}
          className={styles.part}
          data-chat-motion-key={part.key}
          data-ends-with-card={isOnlyCards(part) || undefined}
          data-starts-with-text={(part.cards.length === 0 && hasText(part)) || undefined}
        >
          <ChatCards message={part} />
          {hasText(part) && <PartText part={part} onRetry={onRetry} />}
        </div>
      ))}
      {first && last && !first.isError && (
        <MessageActions
          messageKey={first.key}
          turnId={first.msgId}
          text={copyText}
          createdAt={first.createdAt}
          afterCard={isOnlyCards(last)}
          isReady={!isActive && !parts.some(({ pending }) => pending)}
          feedback={feedback}
          {...handlers}
        />
      )}
    </div>
  );
}

function PartText({ part: { text, isError, isStreaming }, onRetry }: { part: ChatMessageVM; onRetry: (() => void) | undefined }) {
  if (isError) return <ChatErrorText text={text} onRetry={onRetry} />;
  return <Markdown text={text} highlightCode={!isStreaming} appear={false} isStreaming={isStreaming} />;
}

/** The word of the text that can be pressed stands in double brackets. */
const RETRY_MARKER = /\[\[(.*?)\]\]/;

export function ChatErrorText({ text, onRetry }: { text: string; onRetry?: (() => void) | undefined }) {
  const [before, action, after] = text.split(RETRY_MARKER);
  if (!action || !onRetry) return <p className={styles.failure}>{text.replace(/\[\[|\]\]/g, '')}</p>;
  return (
    <p className={styles.failure}>
      {before}
      <button type="button" onClick={onRetry}>
        {action}
      </button>
      {after}
    </p>
  );
}

/** Names the routine that wrote what follows. */
export function SidekickDivider({ name, onOpen }: { name: string | undefined; onOpen?: (() => Promise<unknown>) | undefined }) {
  const { t } = useTranslation();
  const [isOpening, setOpening] = useState(false);
  const guard = useRef(false);
  const label = [t('chat.sidekick.label'), name].filter(Boolean).join(' · ');
  const canOpen = Boolean(name && onOpen);
  const open = async () => {
    if (guard.current) return;
    guard.current = true;
    setOpening(true);
    try {
      await onOpen?.();
    } finally {
      guard.current = false;
      setOpening(false);
    }
  };
  return (
    <FeedDivider label={label} onOpen={canOpen ? open : undefined} opening={isOpening}>
      <Sparkles {...iconStroke(12)} aria-hidden />
      {label}
      {canOpen && (isOpening ? <Spinner size={12} /> : <ChevronRight {...iconStroke(12)} aria-hidden />)}
    </FeedDivider>
  );
}
