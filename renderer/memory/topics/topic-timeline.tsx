/*
 * Shows groups of moments as headed sections and hands the chat of a moment up when its button is
 * clicked. The rows are memoised by content: moments mapped anew are other objects, yet equal ones
 * aren't rendered again, provided that the caller keeps onOpenChat the same function.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { Markdown } from '../../content/markdown/markdown.tsx';
import type { TopicMoment, TopicMomentGroup } from './topic-moments.ts';
import styles from './topic-timeline.module.css';

/**
 * Never called without a chat, since a moment that has none gets no button.
 */
export type OpenChat = (chat: NonNullable<TopicMoment['chat']>) => void;

/** What was said and written, under its day. */
export function Timeline({ groups, onOpenChat }: { groups: readonly TopicMomentGroup[]; onOpenChat: OpenChat }) {
  return (
    <div className={styles.timeline} data-text-selectable>
      {groups.map(({ id, label, items }) => (
        <section key={id}>
          <h2>{label}</h2>
          {items.map((moment) => (
            <Moment key={moment.id} moment={moment} onOpenChat={onOpenChat} />
          ))}
        </section>
      ))}
    </div>
  );
}

interface MomentProps {
  moment: TopicMoment;
  onOpenChat: OpenChat;
}

/** A further page leaves the moments as they are that are there already. */
const isSame = (a: MomentProps, b: MomentProps) => a.onOpenChat === b.onOpenChat && isEqual(a.moment, b.moment);

const Moment = memo(({ moment, onOpenChat }: MomentProps) => {
  const { t } = useTranslation();
  // A time that isn't split into clock and half of the day, such as “noon”, has an empty period;
  // it is then shown without a trailing space.
  const { time, period, title, summary, chat } = moment;
  return (
    <div className={styles.moment}>
      <time>{period ? `${time} ${period}` : time}</time>
      <span className={styles.rail} aria-hidden />
      <div className={styles.body}>
        <h3>{title}</h3>
        {summary && <Markdown text={summary} appear={false} className={styles.summary} />}
        {chat && (
          <button type="button" className={styles.source} onClick={() => onOpenChat(chat)}>
            {t('navigation.chat.label')}
          </button>
        )}
      </div>
    </div>
  );
}, isSame);
