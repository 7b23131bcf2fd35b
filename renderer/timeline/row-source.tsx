/*
 * Shows where a row comes from, as a mark and as a label that may be a button. The hook decides
 * whether the source can be opened; its `open` and `opening` are meant to be passed to the label.
 * Two tables give each source kind a glyph and a translation key, and `satisfies` makes the
 * compiler reject a table that lacks a kind.
 */
import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import Circle from 'lucide-react/icons/circle';
import FileText from 'lucide-react/icons/file-text';
import Info from 'lucide-react/icons/info';
import Lightbulb from 'lucide-react/icons/lightbulb';
import ListChecks from 'lucide-react/icons/list-checks';
import Sparkles from 'lucide-react/icons/sparkles';
import Users from 'lucide-react/icons/users';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../routines/sidekick-icon.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import styles from './row-source.module.css';
import type { TimelineRow, TimelineRowSource } from './timeline-rows.ts';

/** Who has made a row: the mark on the rail and the words beside it. */

const SOURCE_MARKER_ICON = {
  chapter: Circle,
  status: Info,
  routine: Sparkles,
  recap: FileText,
  'action-spotter': ListChecks,
  'quick-capture': BookmarkPlus,
  sidekick: Sparkles,
  people: Users,
  insight: Lightbulb,
} satisfies Record<TimelineRowSource['kind'], unknown>;

const SIZE = 20;
const WORKING_SIZE = 24;

export function TimelineMarker({ source, working = false }: { source: TimelineRowSource; working?: boolean }) {
  const { kind, sidekickId, icon = '', avatarUrl = '' } = source;
  // A working source gets the avatar even without a `sidekickId`, and at 24 instead of 20. The
  // glyphs are left for sources that have neither.
  if (sidekickId || working) return <SidekickIcon icon={icon} iconUrl={avatarUrl} size={working ? WORKING_SIZE : SIZE} />;
  const Glyph = SOURCE_MARKER_ICON[kind];
  return <Glyph {...iconStroke(16)} className={styles.glyph} data-source={kind} aria-hidden />;
}

export type OpenTimelineSidekick = (id: string, name: string) => Promise<unknown>;

/** Opens the routine that made a row, once at a time. */
export function useOpenTimelineSidekick({ sidekickId, label }: TimelineRowSource, onOpenSidekick: OpenTimelineSidekick | undefined) {
  const [opening, setOpening] = useState(false);
  // The state shows its new value only after a render, so two quick clicks could both read false
  // from it. The ref changes at once and stops the second.
  const isOpening = useRef(false);
  // This return must stay below the hooks, which React needs in the same order in each render. A
  // missing label also prevents opening, since the callback takes it as the name.
  if (!sidekickId || !label || !onOpenSidekick) return { open: undefined, opening };
  const open = async () => {
    if (isOpening.current) return;
    isOpening.current = true;
    setOpening(true);
    // `onOpenSidekick` itself tells the user of a failure.
    await onOpenSidekick(sidekickId, label).catch(() => {});
    // Reached after a rejected promise too, because the `catch` above absorbs it. Otherwise the
    // ref would stay true and block each later click.
    isOpening.current = false;
    setOpening(false);
  };
  return { open, opening };
}

const KIND_LABELS = {
  'quick-capture': 'listening.workspace.quickCapture',
  'action-spotter': 'listening.workspace.actionSpotter',
  insight: 'listening.workspace.insight',
  people: 'listening.workspace.people',
  routine: 'navigation.primary.sidekick.label',
  recap: 'chat.card.listening.recap',
  chapter: 'listening.workspace.chapter',
  sidekick: undefined,
  status: undefined,
} as const satisfies Record<TimelineRowSource['kind'], string | undefined>;

export interface TimelineSourceLabelProps {
  row: TimelineRow;
  open: (() => void) | undefined;
  opening: boolean;
}

export function TimelineSourceLabel({ row: { source, title }, open, opening }: TimelineSourceLabelProps) {
  const { t } = useTranslation();
  const key = KIND_LABELS[source.kind];
  // With `||`, an empty label counts as missing. A chapter without one gets its translated word,
  // while a status has no key and falls back to the row's title.
  const label = source.label || (key ? t(key) : title);
  if (!open) return <span>{label}</span>;
  return (
    <button type="button" className={styles.label} disabled={opening} onClick={open}>
      {label}
      {opening && <Spinner size={12} />}
    </button>
  );
}
