import { type ReactNode, type RefObject, useEffect, useRef, type WheelEvent } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import type { SkillItem } from '../../workspace/chat-records.ts';
import type { TraceStep } from '../messages/trace.ts';
import { isAwaitingFirstToken } from '../runtime/send-queue.ts';
import type { SessionView } from '../session/session-view.ts';
import { useChatFeedback } from './answer-ratings.ts';
import type { OpenSidekick } from './assistant-message.tsx';
import styles from './chat-feed.module.css';
import { useDrawnTurns } from './drawn-turns.ts';
import { FeedTurnView } from './feed-turn.tsx';
import { chatMessageHasBody, latestReasoningSteps } from './feed-turns.ts';
import { ChatHistorySkeleton, ChatHistoryTopHint, historyHintPhase } from './history-hints.tsx';
import { type MessageLocation, useChatMessageLocation } from './message-location.ts';
import { useChatNewReplies } from './new-replies.ts';
import { ReasoningTrace } from './reasoning-trace.tsx';
import { RoutineSourceLine } from './routine-source-line.tsx';
import { ChatNewRepliesButton, ScrollToBottomButton, useScrollToBottomPresence } from './scroll-buttons.tsx';
import { scrollSignature } from './scroll-signature.ts';
import type { OpenRoute } from './sent-message-reference.tsx';
import { useChatFeedFocus } from './use-feed-scroll.ts';
import type { ActiveListening } from './use-listening-anchor.ts';

/** Older messages are asked for so early that they are mostly there when the user arrives. */
const TOP_LOAD_THRESHOLD_PX = 400;

/** The last chapters are always laid out, so that the end of a chat stands right from the first picture on. */
const NEAR_CHAPTERS = 2;

/** What the frame around a feed gives it. */
export interface ChatFeedFrame {
  messageLocation?: MessageLocation | undefined;
  /** None before the chat is created. */
  chatId?: number | undefined;
  feedRef?: RefObject<HTMLDivElement | null> | undefined;
  /** Where the way back to the end is drawn. */
  scrollToBottomHost?: Element | null | undefined;
  onLoadOlder?: (() => void) | undefined;
  /** Whether the newest message is in sight. */
  onLiveEdgeChange?: ((isAtLiveEdge: boolean) => void) | undefined;
  /** Without it, a failed run can't be tried again. */
  onRetry?: (() => void) | undefined;
  awaitingFirstToken?: boolean | undefined;
  /** The message that offers to try again. */
  retryMessageKey?: string | undefined;
  /** Those whose commands are recognised in the user's messages. */
  skills?: readonly SkillItem[] | undefined;
  onOpenSkill?: ((skill: SkillItem) => void) | undefined;
  onOpenRoute?: OpenRoute | undefined;
  onOpenSidekick?: OpenSidekick | undefined;
  hideSidekickAttribution?: boolean | undefined;
  hideSentReferences?: boolean | undefined;
  /** Says nothing about an empty chat. */
  hideEmptyHint?: boolean | undefined;
  emptyContent?: ReactNode;
}

export interface ChatFeedProps extends ChatFeedFrame {
  state: SessionView;
  /** A message that was sent from here waits for the first sign of its answer. */
  localSendAwaitingFirstToken?: boolean | undefined;
  /** The steps of a run that the service began by itself. */
  serverTurnSteps?: readonly TraceStep[] | undefined;
  activeListening?: ActiveListening | undefined;
}

/** The messages of one chat. All that are loaded are drawn: where each stands depends on the real heights. */
export function ChatFeed({
  state,
  messageLocation,
  chatId,
  feedRef,
  scrollToBottomHost,
  onLoadOlder,
  onLiveEdgeChange,
  onRetry,
  awaitingFirstToken = isAwaitingFirstToken(state),
  localSendAwaitingFirstToken = awaitingFirstToken,
  retryMessageKey,
  serverTurnSteps,
  activeListening,
  skills,
  onOpenSkill,
  onOpenRoute,
  onOpenSidekick,
  hideSidekickAttribution = false,
  hideSentReferences = false,
  hideEmptyHint = false,
  emptyContent,
}: ChatFeedProps) {
  const { t } = useTranslation();
  const ownRef = useRef<HTMLDivElement>(null);
  const feed = feedRef ?? ownRef;
  const { messages, status, hydrated, older, error } = state;
  const { turns, chapters, pendingSource } = useDrawnTurns(messages, chatId);
  const drawnMessages = turns.flatMap((turn) => turn.messages);
  const last = messages.at(-1);
  const isEmpty = hydrated && !last && status !== 'loading';
  const isRunning = awaitingFirstToken || status === 'streaming' || state.serverTurn.running;
  const isThinking = isRunning && !messages.some(({ isStreaming }) => isStreaming);
  const retryKey = onRetry && (retryMessageKey ?? (last?.isError ? last.key : undefined));
  const hint = historyHintPhase(older);
  const feedback = useChatFeedback(messages, chatId);

  const focus = useChatFeedFocus(feed, drawnMessages, scrollSignature(state, drawnMessages, { isEmpty, isThinking }), {
    sendInFlight: localSendAwaitingFirstToken,
    onLiveEdgeChange,
  });
  const { atLiveEdge, scrollToMessage } = focus;
  const releaseLocation = useChatMessageLocation({ state, location: messageLocation, onLoadOlder, scrollToMessage });
  const newReplies = useChatNewReplies(turns, hydrated, atLiveEdge);
  const presence = useScrollToBottomPresence(!atLiveEdge);

  // Older messages load when the feed is scrolled to its top. A feed that is too short to scroll loads them at once.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the messages make the height
  useEffect(() => {
    const element = feed.current;
    if (hydrated && older === 'available' && element?.clientHeight && element.scrollHeight <= element.clientHeight) onLoadOlder?.();
  }, [feed, messages, hydrated, older, onLoadOlder]);

  const onScroll = () => {
    focus.onScroll();
    const isNearTop = feed.current !== null && feed.current.clientHeight > 0 && feed.current.scrollTop <= TOP_LOAD_THRESHOLD_PX;
    if (isNearTop && hydrated && (older === 'available' || older === 'error')) onLoadOlder?.();
  };
  const onWheel = (event: WheelEvent) => {
    releaseLocation();
    focus.onWheel(event);
  };
  const jumpToEnd = () => {
    releaseLocation();
    focus.scrollToBottom();
    // The button goes, and the focus would be lost with it.
    scrollToBottomHost?.parentElement?.querySelector('textarea')?.focus({ preventScroll: true });
  };

  return (
    <>
      <div
        ref={feed}
        className={styles.feed}
        // After a click into it, all keys that scroll are for it.
        tabIndex={-1}
        data-chat-feed="true"
        data-can-scroll-up={focus.canScrollUp}
        data-can-scroll-down={focus.canScrollDown}
        data-text-selectable="true"
        onScroll={onScroll}
        onWheel={onWheel}
      >
        <div className={styles.column}>
          {status === 'loading' && !last && <ChatHistorySkeleton label={t('chat.status.loading')} />}
          {hint && last && <ChatHistoryTopHint phase={hint} onRetry={onLoadOlder} />}
          {isEmpty && emptyContent && <div data-chat-motion-key="chat-empty">{emptyContent}</div>}
          {isEmpty && !emptyContent && !hideEmptyHint && (
            <p className={styles.note} data-chat-motion-key="chat-empty">
              {t('chat.empty')}
            </p>
          )}
          {chapters.map((chapter, at) => (
            <div key={chapter.key} className={styles.chapter} data-far-up={chapters.length - at > NEAR_CHAPTERS || undefined}>
              {chapter.turns.map((turn, index) => {
                const body = turn.messages.find(chatMessageHasBody);
                const isQuestion = turn.messages[0]?.role === 'user';
                const before = chapter.turns[index - 1] ?? chapters[at - 1]?.turns.at(-1);
                return (
                  <FeedTurnView
                    key={turn.drawKey}
                    turn={turn}
                    isAfterQuestion={before?.messages[0]?.role === 'user'}
                    onRetry={retryKey !== undefined && turn.messages.some(({ key }) => key === retryKey) ? onRetry : undefined}
                    feedback={body?.role === 'assistant' ? feedback.forMessage(body) : undefined}
                    onFeedbackPositive={feedback.submitPositive}
                    onFeedbackNegative={feedback.submitNegative}
                    activeListening={activeListening}
                    skills={isQuestion ? skills : undefined}
                    onOpenSkill={isQuestion ? onOpenSkill : undefined}
                    onOpenRoute={onOpenRoute}
                    onOpenSidekick={onOpenSidekick}
                    hideSidekickAttribution={hideSidekickAttribution}
                    hideSentReferences={hideSentReferences}
                  />
                );
              })}
            </div>
          ))}
          {error && !last && (
            <p className={styles.note} role="alert" data-chat-motion-key="chat-load-error">
              {t('chat.error.load')}
            </p>
          )}
          {isThinking && (
            <div
              className={styles.thinking}
              data-chat-motion-key={`pending-thinking:${last?.key ?? 'run'}`}
              data-after-question={(last?.role === 'user' && !pendingSource) || undefined}
            >
              {pendingSource && (
                <RoutineSourceLine
                  source={pendingSource}
                  sectionListeningId={turns.at(-1)?.sectionListeningId}
                  activeListening={activeListening}
                  onOpenRoute={onOpenRoute}
                />
              )}
              <ReasoningTrace steps={serverTurnSteps ?? latestReasoningSteps(turns)} startedAt={state.reasoningStartedAt} />
            </div>
          )}
        </div>
      </div>
      {scrollToBottomHost &&
        createPortal(
          newReplies.count > 0 ? (
            <ChatNewRepliesButton count={newReplies.count} onJump={jumpToEnd} onDismiss={newReplies.dismiss} />
          ) : (
            <ScrollToBottomButton presence={presence} label={t('chat.scrollToBottom')} onClick={jumpToEnd} />
          ),
          scrollToBottomHost,
        )}
    </>
  );
}
