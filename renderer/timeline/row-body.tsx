/*
 * Chooses the body of a timeline row by its `kind`. Messages show text and cards, or a skeleton
 * while they are being written; tasks, to-dos and routines show a single card; captures and recaps
 * have components of their own. Kinds without a case fall to an icon beside the title.
 */
import Lightbulb from 'lucide-react/icons/lightbulb';
import { type Ref, useMemo, useState } from 'react';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { Markdown } from '../content/markdown/markdown.tsx';
import { ResourceImage } from '../ui/images/resource-image.tsx';
import { SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { type OpenCapture, TimelineCaptureBody } from './capture-body.tsx';
import { TimelineRecapBody } from './recap-card.tsx';
import styles from './row-body.module.css';
import { TimelineCards, type TimelineCardsProps } from './row-cards.tsx';
import type { TimelineMessageRow, TimelineRow } from './timeline-rows.ts';

export interface TimelineRowBodyProps {
  row: TimelineRow;
  /** All rows, which a recap counts. */
  timelineRows: readonly TimelineRow[];
  /**
   * Null while there is no chat to act in: a message then leaves out its cards, but rows with a
   * single card still draw it.
   */
  ownerChatId: number | null;
  /** Gets the element of a message's own words. */
  messageRef: Ref<HTMLDivElement>;
  onOpenCapture?: OpenCapture | undefined;
  onOpenRecap?: ((recapId?: string) => void) | undefined;
}

/** What a row has to say. */
export function TimelineRowBody({ row, timelineRows, ownerChatId, messageRef, onOpenCapture, onOpenRecap }: TimelineRowBodyProps) {
  switch (row.kind) {
    case 'listening_message':
      // The ref isn't attached in this state, so whoever holds it must expect null.
      if (row.status === 'writing') return <BeingWritten statusLine={row.statusLine} />;
      return <MessageBody ref={messageRef} row={row} ownerChatId={ownerChatId} />;
    case 'todo':
    case 'task': {
      // The narrowed `kind` doubles as the item's type: a task row with the object id `42` gives
      // `{ type: 'task', id: '42' }`. An empty id gives no item, so there is nothing to report as
      // seen.
      const { kind: type, objectId: id, card } = row;
      return <RowCard card={card} ownerChatId={ownerChatId} shownItem={id ? { type, id } : undefined} />;
    }
    case 'routine':
      return <RowCard card={row.card} ownerChatId={ownerChatId} />;
    case 'capture':
      return <TimelineCaptureBody capture={row.capture} createdAt={row.createdAt} onOpen={onOpenCapture} />;
    case 'recap':
      return <TimelineRecapBody recap={row.recap} timelineRows={timelineRows} ownerChatId={ownerChatId} onOpenRecap={onOpenRecap} />;
    case 'chapter':
      return <p className={styles.chapter}>{row.chapterTitle}</p>;
    default:
      return <TimelineStatusBody iconUrl={row.iconUrl} title={row.title} />;
  }
}

type RowCardProps = Omit<TimelineCardsProps, 'cards'> & { card: LocalCard };

/** The card of a row that has but one. */
function RowCard({ card, ...props }: RowCardProps) {
  // `TimelineCards` memoises by the array's identity. An array written inline would be new in each
  // render and have its live cards made again.
  const cards = useMemo(() => [card], [card]);
  return <TimelineCards cards={cards} {...props} />;
}

const BeingWritten = ({ statusLine }: { statusLine: string }) => (
  <div className={styles.message} aria-busy>
    <p>{statusLine}</p>
    <SkeletonStack
      lines={[
        { width: '100%', height: 8 },
        { width: '64%', height: 8 },
      ]}
    />
  </div>
);

interface MessageBodyProps {
  ref: Ref<HTMLDivElement>;
  row: TimelineMessageRow;
  ownerChatId: number | null;
}

/**
 * Text of nothing but white space draws no Markdown; the message may then consist of its cards
 * alone.
 */
const MessageBody = ({ ref, row: { text, cards }, ownerChatId }: MessageBodyProps) => (
  <div ref={ref} className={styles.message}>
    {text.trim() && <Markdown text={text} appear={false} />}
    {ownerChatId !== null && <TimelineCards cards={cards} ownerChatId={ownerChatId} />}
  </div>
);

export function TimelineStatusBody({ iconUrl, title }: { iconUrl: string; title: string }) {
  return (
    <div className={styles.status}>
      {/* Another address is another chance. */}
      <StatusIcon key={iconUrl} url={iconUrl} />
      <p>{title}</p>
    </div>
  );
}

function StatusIcon({ url }: { url: string }) {
  // Nothing here sets this back when `url` changes. The `key` given by the parent does, by
  // mounting a new icon that starts with false.
  const [failed, setFailed] = useState(false);
  // An empty address goes straight to the bulb, without an attempt to load.
  if (!url || failed) return <Lightbulb size={16} strokeWidth={1.7} aria-hidden />;
  return <ResourceImage url={url} alt="" draggable={false} onLoad={(loaded) => setFailed(!loaded)} />;
}
