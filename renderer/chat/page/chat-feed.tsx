import { memo, useRef, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { ChatMessageVM } from '../messages/message.ts';
import { useChatRuntimeObject } from '../runtime/chat-runtime.ts';
import { isAwaitingFirstToken } from '../runtime/send-queue.ts';
import type { SessionView } from '../session/session-view.ts';
import { AnswerText } from './answer-text.tsx';
import styles from './chat-feed.module.css';
import { useFeedScroll } from './feed-scroll.ts';
import { FileChip } from './file-chip.tsx';
import { RunningStep } from './running-step.tsx';

export interface ChatFeedProps {
  state: SessionView;
  onLoadOlder?: () => void;
  /** Whether the newest message is in sight. */
  onLiveEdgeChange?: (isAtLiveEdge: boolean) => void;
  /** Without it, a failed run can't be tried again. */
  onRetry?: () => void;
  awaitingFirstToken?: boolean;
  /** The message that offers it. */
  retryMessageKey?: string;
}

/** The messages of one chat. */
export function ChatFeed({
  state,
  onLoadOlder,
  onLiveEdgeChange,
  onRetry,
  awaitingFirstToken = isAwaitingFirstToken(state),
  retryMessageKey,
}: ChatFeedProps) {
  const { t } = useTranslation();
  const feed = useRef<HTMLDivElement>(null);
  const { messages, status, hydrated, older, error } = state;
  const onScroll = useFeedScroll(feed, {
    messages,
    onLoadOlder: () => hydrated && (older === 'available' || older === 'error') && onLoadOlder?.(),
    onLiveEdgeChange: (isAt) => onLiveEdgeChange?.(isAt),
  });
  const isThinking =
    (awaitingFirstToken || status === 'streaming' || state.serverTurn.running) && !messages.some((each) => each.isStreaming);
  const isEmpty = messages.length === 0;
  return (
    <div ref={feed} className={styles.feed} data-chat-feed="true" data-text-selectable="true" onScroll={onScroll}>
      <div className={styles.column}>
        {status === 'loading' && isEmpty && <ChatHistorySkeleton label={t('chat.status.loading')} />}
        {!isEmpty && <ChatHistoryTopHint phase={older} onRetry={onLoadOlder} />}
        {hydrated && isEmpty && status !== 'loading' && <p className={styles.note}>{t('chat.empty')}</p>}
        {messages.map((message) => (
          <Message key={message.key} message={message} onRetry={message.key === retryMessageKey ? onRetry : undefined} />
        ))}
        {error && isEmpty && (
          <p className={styles.note} role="alert">
            {t('chat.error.load')}
          </p>
        )}
        {isThinking && <RunningStep messages={messages} startedAt={state.reasoningStartedAt} />}
      </div>
    </div>
  );
}

/** The feed of the nearest conversation. */
export function RuntimeChatFeed(props: Pick<ChatFeedProps, 'onLiveEdgeChange'>) {
  const { store, getFeed } = useChatRuntimeObject();
  const { state, selectedChatId, awaitingFirstToken, retryMessageKey, canRetry, retry, loadOlder } = useSyncExternalStore(
    store.subscribe,
    getFeed,
  );
  return (
    <ChatFeed
      key={selectedChatId ?? 'new'}
      {...props}
      state={state}
      awaitingFirstToken={awaitingFirstToken}
      {...(retryMessageKey && { retryMessageKey })}
      {...(canRetry && { onRetry: retry })}
      onLoadOlder={loadOlder}
    />
  );
}

const Message = memo(({ message, onRetry }: { message: ChatMessageVM; onRetry: (() => void) | undefined }) => {
  const { role, msgId, text, attachments = [], isError, refer } = message;
  if (isError) return <ErrorMessage text={text} onRetry={onRetry} />;
  if (role === 'assistant') {
    return text ? (
      <div className={styles.turn} data-chat-turn="answer" data-chat-message-id={msgId}>
        <AnswerText text={text} />
      </div>
    ) : null;
  }
  const files = attachments.length > 0 ? attachments : (refer?.resource_ids ?? []).map((resIdStr) => ({ resIdStr, name: '' }));
  return (
    <div className={styles.turn} data-chat-turn="user" data-chat-message-id={msgId}>
      {files.map(({ name, resIdStr }, index) => (
        <FileChip key={resIdStr ?? index} name={name} />
      ))}
      {text && <div className={styles.bubble}>{text}</div>}
    </div>
  );
});

/** The part of the text in double brackets is what can be pressed. */
function ErrorMessage({ text, onRetry }: { text: string; onRetry: (() => void) | undefined }) {
  const [before, action, after] = text.split(/\[\[(.*?)\]\]/);
  return (
    <div className={styles.turn} data-chat-turn="answer" role="alert">
      <p className={styles.failure}>
        {before}
        {action && onRetry && (
          <button type="button" className={styles.retry} onClick={onRetry}>
            {action}
          </button>
        )}
        {after}
      </p>
    </div>
  );
}

const HISTORY_HINT_LABEL_KEY = {
  loading: 'chat.history.loadingOlder',
  error: 'chat.history.loadOlderError',
  atStart: 'chat.history.start',
} as const;

function ChatHistoryTopHint({ phase, onRetry }: { phase: SessionView['older']; onRetry: (() => void) | undefined }) {
  const { t } = useTranslation();
  if (phase === 'none' || phase === 'available') return null;
  return (
    <p className={styles.note} role={phase === 'atStart' ? undefined : 'status'}>
      {t(HISTORY_HINT_LABEL_KEY[phase])}{' '}
      {phase === 'error' && onRetry && (
        <button type="button" className={styles.retry} onClick={onRetry}>
          {t('chat.history.retryOlder')}
        </button>
      )}
    </p>
  );
}

/** Two turns that are still to come. */
function ChatHistorySkeleton({ label }: { label: string }) {
  return (
    <div className={styles.skeleton} role="status" aria-label={label}>
      {['first', 'second'].map((turn) => (
        <div key={turn} aria-hidden>
          <SkeletonLine width="42%" height={36} radius="2xl" />
          <SkeletonStack lines={[92, 84, 56]} />
        </div>
      ))}
    </div>
  );
}
