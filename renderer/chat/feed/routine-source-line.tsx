/*
 * Draws one line that says where a routine's answer came from. An answer that was asked for or
 * requested names the chat or the listening it came from; the other kinds name the trigger or the
 * edited instructions, and fill gaps from the context of the routine's page. Both branches return
 * the same four things: prefix, label, glyph and an optional way to open the source. Without the
 * last, the label is plain text and not a button.
 */
import AudioLines from 'lucide-react/icons/audio-lines';
import CalendarClock from 'lucide-react/icons/calendar-clock';
import MessageCircle from 'lucide-react/icons/message-circle';
import Pencil from 'lucide-react/icons/pencil';
import Zap from 'lucide-react/icons/zap';
import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import type { RoutineSource } from '../messages/message.ts';
import { type RoutineAnchors, RoutineAnchorsContext, triggerKind } from './routine-anchors.ts';
import styles from './routine-source-line.module.css';
import type { OpenRoute } from './sent-message-reference.tsx';
import { type ActiveListening, useListeningAnchor } from './use-listening-anchor.ts';

const TRIGGER_GLYPH = { listening: AudioLines, schedule: CalendarClock, event: Zap } as const;

export interface RoutineSourceLineProps {
  source: RoutineSource;
  /** The listening in whose section the line stands. */
  sectionListeningId?: string | undefined;
  activeListening?: ActiveListening | undefined;
  onOpenRoute?: OpenRoute | undefined;
}

/** Above an answer that nobody asked for here: where it comes from. */
export function RoutineSourceLine({ source, sectionListeningId, activeListening, onOpenRoute }: RoutineSourceLineProps) {
  const { t } = useTranslation();
  const anchors = useContext(RoutineAnchorsContext);
  const isHeard = source.fromChatType === 'listening_chat';
  // The hook is called for each source, as hooks must run in the same order in every render; a
  // source that is not a listening passes undefined for both ids.
  const listening = useListeningAnchor(
    activeListening,
    isHeard ? source.listeningId : undefined,
    isHeard ? source.fromChatId : undefined,
    onOpenRoute,
  );
  // describe is declared further down and hoisted, but it reads isHeard and listening, so this
  // call has to stay below them.
  const { prefix, label, Glyph, open } = describe();
  const content = (
    <>
      <Glyph size={13} strokeWidth={1.2} absoluteStrokeWidth aria-hidden />
      <span>{label}</span>
    </>
  );
  return (
    <div className={styles.line} data-source-kind={source.kind}>
      {prefix}
      {open ? (
        <button type="button" data-tooltip={label} disabled={listening.opening} onClick={open}>
          {content}
        </button>
      ) : (
        <span data-tooltip={label}>{content}</span>
      )}
    </div>
  );

  function describe() {
    const { kind, fromChatId, fromChatType, fromChatTitle, listeningId, listeningTitle } = source;
    if (kind !== 'asked' && kind !== 'runRequested') return describeTrigger(anchors);
    const prefix = t('chat.routine.source.from');
    const title = fromChatTitle.trim();
    if (isHeard) {
      // The check for undefined is needed: a line outside any section and a source without a
      // listening id would otherwise count as the same listening.
      const isThis = sectionListeningId !== undefined && sectionListeningId === listeningId;
      // Names are trimmed first, so a title of mere spaces falls through to the next choice.
      const name = listeningTitle?.trim() || title || t('chat.routine.listeningDivider');
      return { prefix, label: isThis ? t('chat.routine.source.thisListening') : name, Glyph: AudioLines, open: listening.open };
    }
    // The main chat goes by the name of the app, even if it has a title.
    const label = fromChatType === 'main_chat' ? t('app.name') : title || t('chat.session.untitled');
    const canOpen = fromChatId !== undefined && onOpenRoute;
    const open = canOpen ? () => onOpenRoute({ routeId: 'chat', chatId: fromChatId, chatType: fromChatType }) : undefined;
    return { prefix, label, Glyph: MessageCircle, open };
  }

  function describeTrigger(anchors: RoutineAnchors | null) {
    const open = anchors?.onOpenDetails;
    if (source.kind === 'instructionsEdited')
      return { prefix: t('chat.routine.source.edited'), label: t('chat.routine.source.instructions'), Glyph: Pencil, open };
    // What the answer itself says of its trigger comes before what the page knows, because the
    // routine may have another trigger by now.
    const text = source.triggerText?.trim() || anchors?.triggerText?.trim();
    // A kind named by the source comes first, then that of the page. With neither, a text means an
    // event and no text means listening.
    const named = triggerKind(source.triggerKind) ?? anchors?.triggerKind ?? (text ? 'event' : 'listening');
    // A source of the kind listening gets the listening glyph, whatever trigger was named.
    const Glyph = TRIGGER_GLYPH[source.kind === 'listening' ? 'listening' : named];
    return { prefix: t('chat.routine.source.triggeredBy'), label: text || t('chat.routine.listeningDivider'), Glyph, open };
  }
}
