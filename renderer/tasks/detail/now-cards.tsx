import { useTranslation } from 'react-i18next';
import { Markdown } from '../../content/markdown/markdown.tsx';
import type { TaskStatus } from '../task-status.ts';
import styles from './now-cards.module.css';
import type { TaskEmailDetail } from './task-item.ts';

/** The message that a task is about. */
export function EmailCard({ email }: { email: TaskEmailDetail | undefined }) {
  if (!email) return null;
  return (
    <div className={styles.card}>
      <dl className={styles.rows}>
        {email.rows.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {email.body && <Markdown text={email.body} appear={false} />}
    </div>
  );
}

/** What the assistant has to say about the task. */
export function ZeluSummaryCard({ status, text }: { status: TaskStatus; text: string }) {
  const { t } = useTranslation();
  return (
    <div className={styles.card}>
      <h3 className={styles.heading}>{t(`task.summary.heading.${status}`)}</h3>
      <Markdown text={text} appear={false} />
    </div>
  );
}
