import Link from 'lucide-react/icons/link';
import Reply from 'lucide-react/icons/reply';
import X from 'lucide-react/icons/x';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { SkillIconVisual } from '../../skills/skill-icon.tsx';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { TYPED_REFERENCE_META } from '../feed/sent-message-reference.tsx';
import { referenceType } from '../feed/sent-reference.ts';
import { keepFocus } from './composer-actions.tsx';
import styles from './composer-chips.module.css';
import type { PageReference } from './composer-model.ts';
import type { RoutineItem } from './mentions.ts';

/** What the message is about besides its text. */
export function ComposerChips({ children }: { children: ReactNode }) {
  return <div className={styles.chips}>{children}</div>;
}

interface RemovalChipProps {
  label: string;
  hint: string;
  /** Without it, the chip can only be read. */
  onRemove: (() => void) | undefined;
  children: ReactNode;
}

/** A chip that goes with a press anywhere on it. */
function RemovalChip({ label, hint, onRemove, children }: RemovalChipProps) {
  return (
    <button
      type="button"
      className={styles.chip}
      aria-label={label}
      data-tooltip={hint}
      disabled={!onRemove}
      onClick={onRemove}
      {...keepFocus}
    >
      {children}
      {onRemove && <X {...iconStroke(12)} className={styles.cross ?? ''} aria-hidden />}
    </button>
  );
}

export function AnnotationChip({ count, onRemove }: { count: number; onRemove: (() => void) | undefined }) {
  const { t } = useTranslation();
  const label = t('chat.edit.removeAnnotations');
  return (
    <RemovalChip label={label} hint={label} onRemove={onRemove}>
      <Reply {...iconStroke(14)} aria-hidden />
      <span>{t('chat.edit.annotations', { count })}</span>
    </RemovalChip>
  );
}

function ReferenceGlyph({ reference: { kind, refer, title } }: { reference: PageReference }) {
  if (kind === 'skill') return <SkillIconVisual skill={{ title }} size={14} variant="glyph" />;
  const type = referenceType(refer);
  const Glyph = kind === 'timeline' || type === 'text' || type === 'annotation' ? Link : TYPED_REFERENCE_META[type].glyph;
  return <Glyph {...iconStroke(14)} aria-hidden />;
}

export function PageReferenceChip({ reference, onRemove }: { reference: PageReference; onRemove: (() => void) | undefined }) {
  const { t } = useTranslation();
  const { title } = reference;
  const content = (
    <>
      <ReferenceGlyph reference={reference} />
      <span>{title}</span>
    </>
  );
  if (!onRemove) {
    return (
      <span className={styles.chip} data-tooltip={title}>
        {content}
      </span>
    );
  }
  return (
    <RemovalChip label={t('common.close', { label: title })} hint={title} onRemove={onRemove}>
      {content}
    </RemovalChip>
  );
}

interface MentionChipProps {
  title: string;
  hint: string;
  openLabel: string;
  onOpen: (() => void) | undefined;
  onRemove: () => void;
  children: ReactNode;
}

/** A chip that leads to what it names, with a button to take it away. */
function MentionChip({ title, hint, openLabel, onOpen, onRemove, children }: MentionChipProps) {
  const { t } = useTranslation();
  return (
    <span className={styles.chip} data-tooltip={hint} data-mention>
      <button type="button" aria-label={openLabel} disabled={!onOpen} onClick={onOpen} {...keepFocus}>
        {children}
        <span>{title}</span>
      </button>
      <CloseButton size="sm" label={t('common.close', { label: title })} onClick={onRemove} {...keepFocus} />
    </span>
  );
}

export interface SkillChipProps {
  skill: SkillItem;
  onOpen: ((skill: SkillItem) => void) | undefined;
  onRemove: () => void;
}

export function SkillChip({ skill, onOpen, onRemove }: SkillChipProps) {
  const { t } = useTranslation();
  const { title, command } = skill;
  const openLabel = onOpen ? t('chat.skills.open', { title }) : title;
  return (
    <MentionChip title={title} hint={command} openLabel={openLabel} onOpen={onOpen && (() => onOpen(skill))} onRemove={onRemove}>
      <SkillIconVisual skill={skill} size={12} variant="glyph" />
    </MentionChip>
  );
}

export interface RoutineChipProps {
  routine: RoutineItem;
  onOpen: ((routine: RoutineItem) => void) | undefined;
  onRemove: () => void;
}

export function RoutineChip({ routine, onOpen, onRemove }: RoutineChipProps) {
  const { title, icon = '', iconUrl = '' } = routine;
  return (
    <MentionChip title={title} hint={title} openLabel={title} onOpen={onOpen && (() => onOpen(routine))} onRemove={onRemove}>
      <SidekickIcon icon={icon} iconUrl={iconUrl} size={18} />
    </MentionChip>
  );
}
