import { useCallback, useEffect, useId, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { routineMentionRefer } from '../../chat/composer/mentions.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { getListeningRoutineListStore } from './routine-list.ts';
import { getListeningRoutineStartersStore, listeningRoutineStartersBody, type RoutineStarter } from './routine-starters.ts';
import styles from './routine-starters-block.module.css';

export interface RoutineStartersBlock {
  readonly starters: readonly RoutineStarter[];
  readonly placeholderCount: number;
  readonly onPick: (starter: RoutineStarter) => void;
}

/** The questions for an empty ask panel; nothing when there are none to show. They are read only while they are wanted. */
export function useListeningRoutineStarters(
  chatId: number | null,
  enabled: boolean,
  sendMessage: SendMessage,
): RoutineStartersBlock | undefined {
  const store = getListeningRoutineStartersStore();
  const wanted = enabled ? chatId : null;
  const state = useSyncExternalStore(
    store.subscribe,
    useCallback(() => (wanted === null ? undefined : store.getSessionSnapshot(wanted)), [store, wanted]),
  );
  useEffect(() => {
    if (wanted === null) return;
    store.refresh(wanted);
    return () => store.stop(wanted);
  }, [store, wanted]);
  const body = state && listeningRoutineStartersBody(state);
  if (!body) return undefined;
  return {
    starters: body.starters,
    placeholderCount: body.placeholders,
    onPick: ({ id, name, prompt }) => sendMessage(prompt, { refer: routineMentionRefer({ id, title: name }) }),
  };
}

export interface ListeningRoutineStartersProps {
  chatId: number;
  block: RoutineStartersBlock;
}

export function ListeningRoutineStarters({ chatId, block: { starters, placeholderCount, onPick } }: ListeningRoutineStartersProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const list = getListeningRoutineListStore();
  const { data: rows } = useSyncExternalStore(list.subscribe, () => list.getSessionSnapshot(chatId));
  const iconOf = (id: string) => rows.find(({ routine }) => routine.id === id)?.routine.icon ?? '';
  return (
    <section className={styles.starters} aria-labelledby={titleId} aria-busy={placeholderCount > 0 || undefined}>
      <h3 id={titleId}>{t('listening.routineStarters.title')}</h3>
      <ul>
        {starters.map((starter) => (
          <li key={starter.id}>
            <button type="button" className={styles.row} onClick={() => onPick(starter)}>
              <SidekickIcon icon={iconOf(starter.id)} iconUrl={starter.iconUrl} size={28} />
              <span className={styles.text}>
                <span>{starter.name || starter.prompt}</span>
                <span>{starter.prompt}</span>
              </span>
            </button>
          </li>
        ))}
        {Array.from({ length: placeholderCount }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name
          <li key={index} className={styles.row} aria-hidden>
            <SkeletonLine width={28} height={28} radius="full" />
            <SkeletonStack
              gap={2}
              lines={[
                { width: '50%', height: 18 },
                { width: '75%', height: 16 },
              ]}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
