import { memo } from 'react';
import type { SkillItem } from '../../workspace/chat-records.ts';
import type { AnswerFeedback } from './answer-ratings.ts';
import { AssistantMessage, type OpenSidekick } from './assistant-message.tsx';
import styles from './chat-feed.module.css';
import type { DrawnTurn } from './drawn-turns.ts';
import { chatMessageHasBody } from './feed-turns.ts';
import { ListeningSessionDivider } from './listening-divider.tsx';
import type { FeedbackHandlers } from './message-actions.tsx';
import { RoutineSourceLine } from './routine-source-line.tsx';
import type { OpenRoute } from './sent-message-reference.tsx';
import type { ActiveListening } from './use-listening-anchor.ts';
import { UserMessage } from './user-message.tsx';

export interface FeedTurnViewProps extends Required<FeedbackHandlers> {
  turn: DrawnTurn;
  isAfterQuestion: boolean;
  onRetry: (() => void) | undefined;
  feedback: AnswerFeedback | undefined;
  activeListening: ActiveListening | undefined;
  /** Given to questions only. */
  skills: readonly SkillItem[] | undefined;
  onOpenSkill: ((skill: SkillItem) => void) | undefined;
  onOpenRoute: OpenRoute | undefined;
  onOpenSidekick: OpenSidekick | undefined;
  hideSidekickAttribution: boolean;
  hideSentReferences: boolean;
}

/** One question or answer. While another one grows, this one isn't drawn again. */
export const FeedTurnView = memo(function FeedTurnView({
  turn: { key, messages, source, divider, sectionListeningId },
  isAfterQuestion,
  onRetry,
  feedback,
  onFeedbackPositive,
  onFeedbackNegative,
  activeListening,
  skills,
  onOpenSkill,
  onOpenRoute,
  onOpenSidekick,
  hideSidekickAttribution,
  hideSentReferences,
}: FeedTurnViewProps) {
  const [first] = messages;
  const body = messages.find(chatMessageHasBody);
  if (!first) return null;
  const isQuestion = first.role === 'user';
  const listening = { activeListening, onOpenRoute };
  return (
    <>
      {divider && (
        <div data-chat-motion-key={`listening:${key}`}>
          <ListeningSessionDivider divider={divider} {...listening} />
        </div>
      )}
      {(isQuestion || body) && (
        <div
          className={styles.turn}
          data-chat-turn={isQuestion ? 'user' : 'answer'}
          data-chat-motion-key={isQuestion ? first.key : undefined}
          data-chat-message-id={first.msgId}
          data-chat-turn-message-ids={messages.length > 1 ? messages.map(({ msgId }) => msgId).join(' ') : undefined}
          data-after-question={(isAfterQuestion && !isQuestion && !source && !divider) || undefined}
        >
          {source && (
            <div className={styles.source} data-before-card={(body && body.cards.length > 0) || undefined}>
              <RoutineSourceLine source={source} sectionListeningId={sectionListeningId} {...listening} />
            </div>
          )}
          {isQuestion ? (
            <UserMessage
              message={first}
              skills={skills}
              onOpenSkill={onOpenSkill}
              onOpenRoute={onOpenRoute}
              hideReference={hideSentReferences}
            />
          ) : (
            <AssistantMessage
              messages={messages}
              showSidekickAttribution={!hideSidekickAttribution}
              onRetry={onRetry}
              feedback={feedback}
              onFeedbackPositive={onFeedbackPositive}
              onFeedbackNegative={onFeedbackNegative}
              onOpenSidekick={onOpenSidekick}
            />
          )}
        </div>
      )}
    </>
  );
});
