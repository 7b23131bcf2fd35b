import { useDeferredValue } from 'react';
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

/** Words and the signs of plain sentences, of which Markdown makes nothing. */
const PLAIN_TEXT = /^\p{L}[\p{L}\p{N} ,.:;?!'"“”‘’()–—-]*$/u;

/** Most steps are plain. To have each of a long history read as Markdown would hold up its page. */
function StepTitle({ text }: { text: string }) {
  if (!PLAIN_TEXT.test(text)) return <Markdown text={text} appear={false} highlightCode={false} className={styles.title} />;
  return (
    <span className={styles.title} dir="auto">
      {text}
    </span>
  );
}

/** About what a window shows. The page opens with these, and the rest of a long history follows. */
const ROWS_AT_ONCE = 16;

/** What a task has done so far, the newest on top. */
export function ActivityTimeline({ rows }: { rows: readonly ActivityRow[] }) {
  const showsAll = useDeferredValue(true, rows.length <= ROWS_AT_ONCE);
  return (
    <MovingRows order={rows}>
      <ol className={styles.timeline}>
        {activityTimelineRows(showsAll ? rows : rows.slice(0, ROWS_AT_ONCE)).map(([key, { tone, title, time }]) => (
          <li key={key} className={styles.step} data-tone={tone} data-moving-row>
            <span className={styles.dot} style={{ color: STATUS_META[tone].iconColor }} aria-hidden />
            <StepTitle text={title} />
            <span className={styles.time}>{time}</span>
          </li>
        ))}
      </ol>
    </MovingRows>
  );
}
