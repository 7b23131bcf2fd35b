/*
 * Lets the user search the topics and choose or clear one. The list is asked for once, when the
 * panel mounts, and filtered here as the user types, without asking again. Until it arrives it is
 * undefined, which shows the spinner; an empty list shows the message that there is nothing.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Input } from '../../ui/controls/field.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { ChoiceRow, ChoiceRows } from './choice-row.tsx';
import styles from './task-create-dialog.module.css';
import type { TaskTopic } from './task-draft.ts';

export interface TaskCreateTopicPopoverProps {
  /**
   * Marks the chosen row. Undefined also hides the button that clears the topic.
   */
  selectedId: string | undefined;
  loadTopics: (() => Promise<readonly TaskTopic[]>) | undefined;
  onSelect(topic: TaskTopic): void;
  onClear(): void;
  onClose(): void;
}

const NO_TOPICS: readonly TaskTopic[] = [];

/** What the panel of the topic holds. */
export function TaskCreateTopicPopover({ selectedId, loadTopics, onSelect, onClear, onClose }: TaskCreateTopicPopoverProps) {
  const { t } = useTranslation();
  // Without a loader nothing will ever arrive, so it starts with the empty list instead of a
  // spinner that wouldn't end.
  const [topics, setTopics] = useState(loadTopics ? undefined : NO_TOPICS);
  const [query, setQuery] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: They are read once for each opening.
  useEffect(() => {
    // A failed load ends as an empty list too, so the spinner stops and the user can still close
    // or clear.
    loadTopics?.().then(setTopics, () => setTopics(NO_TOPICS));
  }, []);
  // An empty query is part of every title, so blanks alone show the whole list; " TRA " finds
  // "Travel".
  const words = query.trim().toLowerCase();
  const found = topics?.filter(({ title }) => title.toLowerCase().includes(words));
  // Wraps a change so that the panel closes right after it has been reported.
  const andClose = (change: () => void) => () => {
    change();
    onClose();
  };
  return (
    <div className={styles.topics}>
      <Input
        value={query}
        placeholder={t('task.create.topicSearch')}
        aria-label={t('task.create.topicSearch')}
        onChange={({ target }) => setQuery(target.value)}
      />
      <ChoiceRows>
        {found?.map((topic) => (
          <ChoiceRow key={topic.id} isChosen={topic.id === selectedId} onChoose={andClose(() => onSelect(topic))}>
            {topic.title}
          </ChoiceRow>
        ))}
      </ChoiceRows>
      {!found && <Spinner size={16} />}
      {found?.length === 0 && <p>{t('task.create.topicEmpty')}</p>}
      {selectedId !== undefined && <Button onClick={andClose(onClear)}>{t('task.create.topicClear')}</Button>}
    </div>
  );
}
