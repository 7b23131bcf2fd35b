import Sparkles from 'lucide-react/icons/sparkles';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SkillIconVisual } from '../../skills/skill-icon.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { parseInlineSkillSegments } from '../composer/mentions.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { MessageAttachments } from './message-attachments.tsx';
import { type OpenRoute, SentMessageReference } from './sent-message-reference.tsx';
import { sentMessageReference, sentMessageReferenceTarget } from './sent-reference.ts';
import styles from './user-message.module.css';

const NO_SKILLS: readonly SkillItem[] = [];

export interface UserMessageProps {
  message: ChatMessageVM;
  /** Those whose commands are shown by name. */
  skills?: readonly SkillItem[] | undefined;
  onOpenSkill?: ((skill: SkillItem) => void) | undefined;
  onOpenRoute?: OpenRoute | undefined;
  /** Doesn't name what the message refers to, unless that is an output of a routine. */
  hideReference?: boolean;
}

export function UserMessage({ message, skills = NO_SKILLS, onOpenSkill, onOpenRoute, hideReference = false }: UserMessageProps) {
  const { text, pending } = message;
  // Only what was just sent comes in with a motion, and only once: the browser would repeat it whenever the page is shown again.
  const [isEntering, setEntering] = useState(pending);
  const refer = !hideReference || message.refer?.output_ids?.length ? message.refer : undefined;
  const reference = sentMessageReference(refer);
  const mentioned = reference?.type === 'sidekick' && refer?.view?.page === 'sidekick_detail' ? reference.quotedText : undefined;
  const shownText = text.trim() === mentioned?.trim() ? '' : text;
  const target = refer && mentioned !== undefined ? sentMessageReferenceTarget(refer) : undefined;
  return (
    <div className={styles.message} data-entering={isEntering || undefined} onAnimationEnd={() => setEntering(false)}>
      {refer && mentioned === undefined && <SentMessageReference refer={refer} onOpenRoute={onOpenRoute} />}
      <MessageAttachments message={message} onOpenRoute={onOpenRoute} />
      {(shownText || mentioned !== undefined) && (
        <div className={styles.bubble} dir="auto" data-surface>
          {mentioned !== undefined && <RoutineToken title={mentioned} onOpen={target && onOpenRoute && (() => onOpenRoute(target))} />}
          {mentioned !== undefined && shownText && ' '}
          {parseInlineSkillSegments(shownText, skills).map((segment, index) =>
            segment.kind === 'text' ? (
              segment.text
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: a sent text stays as it is
              <SkillToken key={index} skill={segment.skill} onOpen={onOpenSkill} />
            ),
          )}
        </div>
      )}
    </div>
  );
}

function RoutineToken({ title, onOpen }: { title: string; onOpen: (() => void) | undefined }) {
  const { t } = useTranslation();
  const icon = <Sparkles {...iconStroke(14)} aria-hidden />;
  return <UserInlineToken icon={icon} label={title} title={title} openLabel={t('chat.reference.open', { title })} onOpen={onOpen} />;
}

function SkillToken({ skill, onOpen }: { skill: SkillItem; onOpen: ((skill: SkillItem) => void) | undefined }) {
  const { t } = useTranslation();
  const { title, command } = skill;
  const icon = <SkillIconVisual skill={skill} size={14} variant="glyph" />;
  const openLabel = t('chat.skills.open', { title });
  return <UserInlineToken icon={icon} label={title} title={command} openLabel={openLabel} onOpen={onOpen && (() => onOpen(skill))} />;
}

export interface UserInlineTokenProps {
  icon: ReactNode;
  label: string;
  title: string;
  openLabel: string;
  onOpen?: (() => void) | undefined;
}

/** A name within the text that leads to what it names. It breaks over lines as text does, which no button can. */
export function UserInlineToken({ icon, label, title, openLabel, onOpen }: UserInlineTokenProps) {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    onOpen?.();
  };
  const activation = onOpen && { role: 'button', tabIndex: 0, 'aria-label': openLabel, onClick: onOpen, onKeyDown };
  return (
    <span className={styles.token} data-tooltip={title} {...activation}>
      {icon}
      {label}
    </span>
  );
}
