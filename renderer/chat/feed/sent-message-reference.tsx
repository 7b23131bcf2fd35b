import type { ParseKeys } from 'i18next';
import type { LucideProps } from 'lucide-react';
import AudioLines from 'lucide-react/icons/audio-lines';
import CalendarDays from 'lucide-react/icons/calendar-days';
import CornerDownRight from 'lucide-react/icons/corner-down-right';
import FileText from 'lucide-react/icons/file-text';
import Hash from 'lucide-react/icons/hash';
import Lightbulb from 'lucide-react/icons/lightbulb';
import ListChecks from 'lucide-react/icons/list-checks';
import Newspaper from 'lucide-react/icons/newspaper';
import Sparkles from 'lucide-react/icons/sparkles';
import SquareCheck from 'lucide-react/icons/square-check';
import UserRound from 'lucide-react/icons/user-round';
import Wand from 'lucide-react/icons/wand-sparkles';
import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import styles from './sent-message-reference.module.css';
import { type SentReference, type SentReferenceType, sentMessageReference, sentMessageReferenceTarget } from './sent-reference.ts';

export type OpenRoute = (target: WorkspaceOpenTarget) => void;

interface ReferenceMeta {
  readonly glyph: ComponentType<LucideProps>;
  /** A routine shows its own name. */
  readonly labelKey?: ParseKeys;
}

export const TYPED_REFERENCE_META: Readonly<Record<Exclude<SentReferenceType, 'annotation' | 'text'>, ReferenceMeta>> = {
  task: { glyph: SquareCheck, labelKey: 'chat.reference.task' },
  todo: { glyph: ListChecks, labelKey: 'chat.reference.todo' },
  skill: { glyph: Wand, labelKey: 'chat.reference.skill' },
  daily_brief: { glyph: Newspaper, labelKey: 'chat.reference.dailyBrief' },
  insight: { glyph: Lightbulb, labelKey: 'chat.reference.insight' },
  file: { glyph: FileText, labelKey: 'chat.reference.file' },
  about_you: { glyph: UserRound, labelKey: 'chat.reference.aboutYou' },
  chronicle: { glyph: CalendarDays, labelKey: 'chat.reference.chronicle' },
  listening: { glyph: AudioLines, labelKey: 'chat.reference.listening' },
  sidekick: { glyph: Sparkles },
  topic: { glyph: Hash, labelKey: 'chat.reference.topic' },
};

/** Above a message of the user: what it is about. */
export function SentMessageReference({ refer, onOpenRoute }: { refer: MessageRefer; onOpenRoute?: OpenRoute | undefined }) {
  const reference = sentMessageReference(refer);
  if (!reference) return null;
  if (reference.type === 'text') {
    return (
      <p className={styles.quote} data-reference-type="text">
        <CornerDownRight size={10} strokeWidth={1} absoluteStrokeWidth aria-hidden />
        <span>{reference.quotedText}</span>
      </p>
    );
  }
  return <ReferencePill reference={reference} refer={refer} onOpenRoute={onOpenRoute} />;
}

interface ReferencePillProps {
  reference: SentReference;
  refer: MessageRefer;
  onOpenRoute: OpenRoute | undefined;
}

function ReferencePill({ reference: { type, quotedText, count = 1 }, refer, onOpenRoute }: ReferencePillProps) {
  const { t } = useTranslation();
  const meta: ReferenceMeta = type === 'annotation' || type === 'text' ? { glyph: CornerDownRight } : TYPED_REFERENCE_META[type];
  const name = meta.labelKey ? t(meta.labelKey) : quotedText;
  const label = type === 'annotation' ? t('chat.edit.annotations', { count }) : name;
  const target = sentMessageReferenceTarget(refer);
  const attributes = { className: styles.pill, title: quotedText, 'data-reference-type': type };
  const content = (
    <>
      <meta.glyph {...iconStroke(12)} aria-hidden />
      <span>{label}</span>
    </>
  );
  if (target && onOpenRoute) {
    return (
      <button
        type="button"
        {...attributes}
        aria-label={t('chat.reference.open', { title: quotedText })}
        onClick={() => onOpenRoute(target)}
      >
        {content}
      </button>
    );
  }
  return (
    <span {...attributes} role="img" aria-label={`${label}: ${quotedText}`}>
      {content}
    </span>
  );
}
