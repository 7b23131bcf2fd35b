import ChevronDown from 'lucide-react/icons/chevron-down';
import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { outputTimeLabel } from './output-time.ts';
import type { ListeningRoutineCategory, ListeningRoutineRow, ListeningRoutineSection } from './routine-list.ts';
import styles from './routine-list-panel.module.css';
import type { ListeningRoutineListVM } from './use-routine-list.ts';

export interface ListeningRoutineListProps {
  list: ListeningRoutineListVM;
  now?: number;
  onOpenRoutine: (row: ListeningRoutineRow) => void;
}

/** The user's routines by what they do in this listening. Each can be opened, paused and resumed. */
export function ListeningRoutineList({ list, now = Date.now(), onOpenRoutine }: ListeningRoutineListProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const { status, sections, onRetry, onToggleRoutineStatus } = list;
  return (
    <section className={styles.panel} aria-labelledby={titleId}>
      <h2 id={titleId}>{t('listening.workspace.routines')}</h2>
      <div className={styles.body} aria-busy={status === 'loading' || undefined}>
        {content()}
      </div>
    </section>
  );

  function content() {
    if (status === 'loading') return <SkeletonRows />;
    if (status === 'error') {
      return (
        <p className={styles.notice} role="alert">
          {t('listening.routineList.loadError')}
          <Button shape="pill" onClick={onRetry}>
            {t('common.retry')}
          </Button>
        </p>
      );
    }
    if (sections.length === 0) return <p className={styles.notice}>{t('listening.routineList.empty')}</p>;
    return sections.map((section) => (
      <RoutineSection key={section.category} section={section} now={now} onOpen={onOpenRoutine} onToggleStatus={onToggleRoutineStatus} />
    ));
  }
}

const SECTION_LABELS = {
  listening: 'listening.workspace.status.recording',
  paused: 'task.status.paused',
  background: 'listening.routineList.background',
} as const satisfies Record<ListeningRoutineCategory, string>;

interface RowActions {
  now: number;
  onOpen: (row: ListeningRoutineRow) => void;
  onToggleStatus: (row: ListeningRoutineRow) => void;
}

function RoutineSection({ section: { category, rows }, ...actions }: RowActions & { section: ListeningRoutineSection }) {
  const { t, i18n } = useTranslation();
  const [isFolded, setFolded] = useState(false);
  const label = t(SECTION_LABELS[category]);
  return (
    <section aria-label={label}>
      <button type="button" className={styles.header} aria-expanded={!isFolded} onClick={() => setFolded(!isFolded)}>
        {label}
        <span>{rows.length.toLocaleString(i18n.language)}</span>
        <ChevronDown {...iconStroke(14)} aria-hidden />
      </button>
      {!isFolded && (
        <ul>
          {rows.map((row) => (
            <RoutineRow key={row.routine.id} row={row} {...actions} />
          ))}
        </ul>
      )}
    </section>
  );
}

function RoutineRow({ row, now, onOpen, onToggleStatus }: RowActions & { row: ListeningRoutineRow }) {
  const { t, i18n } = useTranslation();
  const { routine, category, tagline, hasUnread, latestOutput } = row;
  const { name, icon, iconUrl } = routine;
  const isPaused = routine.status === 'paused';
  const summary = latestOutput?.title || tagline;
  const action = t(isPaused ? 'sidekick.info.resume' : 'sidekick.info.pause');
  const StatusGlyph = isPaused ? Play : Pause;
  return (
    <li className={styles.row} data-category={category} data-unread={hasUnread || undefined}>
      <button type="button" className={styles.main} onClick={() => onOpen(row)}>
        <SidekickIcon icon={icon} iconUrl={iconUrl} size={32} paused={isPaused} />
        <span className={styles.text}>
          <span className={styles.name}>{name}</span>
          {summary && <span className={styles.summary}>{summary}</span>}
        </span>
        {latestOutput && <time>{outputTimeLabel(latestOutput.createdAt, i18n.language, now)}</time>}
      </button>
      <IconButton label={action} variant="ghost" size="sm" className="zelu-tooltip" onClick={() => onToggleStatus(row)}>
        <StatusGlyph {...iconStroke(16)} aria-hidden />
        <Tooltip label={action} />
      </IconButton>
    </li>
  );
}

const SkeletonRows = () => (
  <div aria-hidden>
    {['a', 'b', 'c'].map((key) => (
      <div key={key} className={styles.row}>
        <span className={styles.main}>
          <SkeletonLine width={32} height={32} radius="full" />
          <SkeletonStack
            gap={0}
            lines={[
              { width: '45%', height: 20 },
              { width: '80%', height: 18 },
            ]}
          />
        </span>
      </div>
    ))}
  </div>
);
