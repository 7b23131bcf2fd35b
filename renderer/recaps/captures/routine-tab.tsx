import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatCards } from '../../content/cards/chat-cards.tsx';
import { ChatCardHostContext } from '../../content/cards/host/card-host-context.ts';
import type { LocalCard } from '../../content/cards/model/local-card.ts';
import { useChatCardContext } from '../../content/cards/use-card-context.ts';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { FocusState } from '../../listening/focus-state.tsx';
import { ListeningTaskCard } from '../../tasks/listening-task-card.tsx';
import { TIMELINE_CARD } from '../../timeline/row-cards.tsx';
import { listeningTaskCardId } from '../../timeline/task-card-id.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { RecapRoutineGroup, RecapRoutineItem } from '../sharing/routine-results.ts';
import type { RecapRoutineResults } from '../sharing/use-recap-routine.ts';
import styles from './routine-tab.module.css';

export interface RecapRoutineProps {
  routine: RecapRoutineResults;
  onRetry?: () => void;
}

/** What the user's routines have made during the listening. */
export function RecapRoutine({ routine: { status, groups }, onRetry }: RecapRoutineProps) {
  const { t } = useTranslation();
  if (status === 'idle' || status === 'loading') return <RecapRoutineSkeleton />;
  if (status === 'error') return <FocusState flush message={t('recap.routineLoadFailed')} {...(onRetry && { onRetry })} />;
  if (groups.length === 0) return <FocusState flush message={t('recap.routineEmpty')} />;
  return (
    <div className={styles.groups}>
      {groups.map((group) => (
        <RoutineGroup key={group.id} {...group} />
      ))}
    </div>
  );
}

const RoutineGroup = ({ name, items }: RecapRoutineGroup) => (
  <section className={styles.group}>
    <h2>{name}</h2>
    {items.map((item) => (
      <RoutineItem key={item.key} item={item} />
    ))}
  </section>
);

function RoutineItem({ item }: { item: RecapRoutineItem }) {
  if (item.kind === 'markdown') {
    return (
      <Card {...TIMELINE_CARD} className={styles.text} data-text-selectable="true">
        <Markdown text={item.markdown} appear={false} />
      </Card>
    );
  }
  const { key, card, ownerChatId } = item;
  const taskId = listeningTaskCardId(card);
  if (taskId) return <RoutineTask taskId={taskId} card={card} ownerChatId={ownerChatId} />;
  return <ChatCards message={{ key, cards: [card] }} ownerChatId={ownerChatId} appearance={TIMELINE_CARD} />;
}

/** A task goes on after the routine has begun it, so it is drawn as it is now. */
function RoutineTask({ taskId, card, ownerChatId }: { taskId: string; card: LocalCard; ownerChatId: number }) {
  const { onNavigate } = useChatCardContext(ownerChatId);
  const { chromeFor } = useContext(ChatCardHostContext);
  return (
    <ListeningTaskCard
      taskId={taskId}
      dwelled
      visible
      actionBusy={chromeFor?.(card).busy ?? false}
      {...(onNavigate && { onOpen: (id) => onNavigate({ kind: 'task', id }), onOpenReference: onNavigate })}
    />
  );
}

const CARD_LINES = [
  { width: '18%', height: 12 },
  { width: '64%', height: 14 },
];

const RecapRoutineSkeleton = () => (
  <div className={styles.group} aria-busy aria-hidden>
    <SkeletonStack lines={[{ width: '24%', height: 18 }]} />
    <SkeletonStack lines={CARD_LINES} />
    <SkeletonStack lines={CARD_LINES} />
    <SkeletonStack lines={CARD_LINES} />
  </div>
);
