import ChevronRight from 'lucide-react/icons/chevron-right';
import { useTranslation } from 'react-i18next';
import { formatChatTimestamp } from '../../content/chat-timestamps.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { FeedDivider } from './feed-divider.tsx';
import type { OpenRoute } from './sent-message-reference.tsx';
import { type ActiveListening, useListeningAnchor } from './use-listening-anchor.ts';

export interface ListeningSessionDividerProps {
  divider: NonNullable<ChatMessageVM['listening']>;
  activeListening?: ActiveListening | undefined;
  onOpenRoute?: OpenRoute | undefined;
}

/** Begins the part of a conversation that was written during a listening. */
export function ListeningSessionDivider({ divider, activeListening, onOpenRoute }: ListeningSessionDividerProps) {
  const { t, i18n } = useTranslation();
  const { listeningId, title, startedAt } = divider;
  const { live, open, opening } = useListeningAnchor(activeListening, listeningId, undefined, onOpenRoute);
  const detail = title.trim() || (startedAt ? formatChatTimestamp(startedAt, i18n.language) : '');
  const ended = detail ? t('chat.routine.listeningDividerDetail', { detail }) : t('chat.routine.listeningDivider');
  return (
    <FeedDivider state={live ? 'live' : 'ended'} onOpen={open} opening={opening}>
      {live && <i aria-hidden />}
      <span>{live ? t('chat.routine.listeningNow') : ended}</span>
      {open && !live && <ChevronRight {...iconStroke(12)} aria-hidden />}
    </FeedDivider>
  );
}
