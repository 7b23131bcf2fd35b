import type { ParseKeys } from 'i18next';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../ui/controls/spinner.tsx';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import { TimelineMarker } from './row-source.tsx';
import type { TimelineMessageRow } from './timeline-rows.ts';
import styles from './working-line.module.css';

/** How a routine speaks of its work. The first word that stands in its name decides. */
const VOICES = [
  'background',
  'challenged',
  'disagreement',
  'earlier',
  'named',
  'opinion',
  'progress',
  'refocus',
  'subtext',
] as const satisfies readonly string[];

export type RoutineVoice = (typeof VOICES)[number] | 'generic';

export function routineVoice(name: string): RoutineVoice {
  const words = name.toLowerCase();
  return VOICES.find((voice) => words.includes(voice)) ?? 'generic';
}

export interface WorkingLineContent {
  /** The one whose name the line says. */
  readonly name: string;
  readonly words: ParseKeys;
  /** Nothing came of the work. */
  readonly isQuiet: boolean;
  /** Why. */
  readonly reason: string;
}

export function workingLineContent(rows: readonly TimelineMessageRow[]): WorkingLineContent {
  const quiet = rows.findLast(({ status }) => status === 'withdrawn');
  const named = quiet ?? (rows.length === 1 ? rows[0] : undefined);
  if (!named) return { name: '', words: 'listening.workspace.workingSeveral', isQuiet: false, reason: '' };
  const name = named.source.label || named.title;
  const words = `listening.workspace.routineVoice.${routineVoice(name)}.${quiet ? 'quiet' : 'working'}` as const;
  return { name, words, isQuiet: quiet !== undefined, reason: quiet?.statusLine.trim() ?? '' };
}

/** One line for all routines at work. Its place stays free while none works, so that nothing jumps. */
export function TimelineWorkingLine({ placeholders }: { placeholders: readonly TimelineMessageRow[] }) {
  const { t } = useTranslation();
  const { name, words, isQuiet, reason } = workingLineContent(placeholders);
  return (
    <div className={styles.line} aria-live="off">
      {placeholders.length > 0 && (
        <>
          <span className={styles.marks} aria-hidden>
            {placeholders.map(({ id, status, source }, index) => (
              <span key={id} data-withdrawn={status === 'withdrawn' || undefined} style={{ zIndex: placeholders.length - index }}>
                <TimelineMarker source={source} working />
              </span>
            ))}
          </span>
          {/* Other words are another element, which comes in anew. */}
          <span key={`${isQuiet} ${name} ${words}`} className={styles.words}>
            {name && <span className={styles.name}>{name}</span>}
            {isQuiet ? <span aria-hidden>·</span> : <Spinner size={14} strokeWidth={2.5} />}
            <span className={reason ? 'zelu-tooltip' : undefined}>
              {t(words)}
              {reason && <Tooltip label={reason} />}
            </span>
          </span>
        </>
      )}
    </div>
  );
}
