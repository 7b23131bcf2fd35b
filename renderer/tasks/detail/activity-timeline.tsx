import { STATUS_META } from '../../content/cards/frame/card-status.ts';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { stableTextKeys } from '../../ui/text-keys.ts';
import { MovingRows } from '../../ui/transitions/moving-rows.tsx';
import styles from './activity-timeline.module.css';
import type { ActivityRow } from './task-item.ts';

/** Each row with its key. The time is no part of it, since it reads differently from minute to minute. */
export function activityTimelineRows(rows: readonly ActivityRow[]): readonly (readonly [key: string, row: ActivityRow])[] {
  const keys = stableTextKeys(rows.map(({ tone, title, detail = '' }) => [tone, title, detail].join('\n')));
  return rows.map((row, index) => [keys[index] as string, row]);
}

/** What a task has done so far, the newest on top. */
export function ActivityTimeline({ rows }: { rows: readonly ActivityRow[] }) {
  return (
    <MovingRows order={rows}>
      <ol className={styles.timeline}>
        {activityTimelineRows(rows).map(([key, { tone, title, time }]) => (
          <li key={key} className={styles.step} data-tone={tone} data-moving-row>
            <span className={styles.dot} style={{ color: STATUS_META[tone].iconColor }} aria-hidden />
            <Markdown text={title} appear={false} highlightCode={false} className={styles.title} />
            <span className={styles.time}>{time}</span>
          </li>
        ))}
      </ol>
    </MovingRows>
  );
}
