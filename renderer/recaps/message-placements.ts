import { useEffect, useState } from 'react';
import type { TimelineItem } from '../../common/services/timeline.ts';
import type { TimelineRow } from '../timeline/timeline-rows.ts';

/** Which recap a message was written for, where its row doesn't say so: the service is asked once for each. */

/** The recap's id by the row's place in the ledger. */
export type MessagePlacements = ReadonlyMap<number, string>;

const PLACEMENT_BATCH = 100;

export function messagePlacements(items: readonly TimelineItem[]): MessagePlacements {
  const placements = new Map<number, string>();
  for (const { seq, detail } of items) {
    const recapId = detail?.$case === 'listeningMessage' ? detail.listeningMessage.source?.recapId : undefined;
    if (recapId) placements.set(seq, recapId);
  }
  return placements;
}

/** Answers the same rows where nothing is placed. */
export function placeMessages(rows: readonly TimelineRow[], placements: MessagePlacements): readonly TimelineRow[] {
  if (placements.size === 0) return rows;
  return rows.map((row) => {
    const sourceRecapId = row.kind === 'listening_message' && !row.sourceRecapId ? placements.get(row.seq) : undefined;
    return sourceRecapId ? { ...row, sourceRecapId } : row;
  });
}

async function fetchPlacements(chatId: number, seqs: readonly number[]): Promise<MessagePlacements> {
  const groups = Array.from({ length: Math.ceil(seqs.length / PLACEMENT_BATCH) }, (_, group) =>
    seqs.slice(group * PLACEMENT_BATCH, (group + 1) * PLACEMENT_BATCH),
  );
  const answers = await Promise.all(
    groups.map((seqs) =>
      window.zelu?.timeline.fetchRows({ chatId: `${chatId}`, objectType: 'listening_message', seqs }).catch(() => undefined),
    ),
  );
  return messagePlacements(answers.flatMap((answer) => (answer?.ok ? answer.items : [])));
}

interface Placed {
  readonly chatId: number | null;
  /** Also those that the service couldn't place. */
  readonly tried: ReadonlySet<number>;
  readonly placements: MessagePlacements;
  /** The first question has been answered. */
  readonly settled: boolean;
}

const NOTHING_PLACED: Placed = { chatId: null, tried: new Set(), placements: new Map(), settled: false };

export function useMessagePlacements(chatId: number | null, rows: readonly TimelineRow[], rowsLoaded: boolean) {
  const [last, setPlaced] = useState(NOTHING_PLACED);
  const placed = last.chatId === chatId ? last : NOTHING_PLACED;
  const isUnplaced = (row: TimelineRow) => row.kind === 'listening_message' && !row.sourceRecapId && !placed.tried.has(row.seq);
  const wanted =
    chatId === null
      ? ''
      : rows
          .filter(isUnplaced)
          .map(({ seq }) => seq)
          .join();

  useEffect(() => {
    if (chatId === null || !rowsLoaded) return;
    const seqs = wanted ? wanted.split(',').map(Number) : [];
    let isCurrent = true;
    const land = (found: MessagePlacements) => {
      if (!isCurrent) return;
      setPlaced((last) => {
        const { tried, placements, settled } = last.chatId === chatId ? last : NOTHING_PLACED;
        if (settled && seqs.length === 0) return last;
        return { chatId, tried: new Set([...tried, ...seqs]), placements: new Map([...placements, ...found]), settled: true };
      });
    };
    if (seqs.length > 0) void fetchPlacements(chatId, seqs).then(land);
    else land(new Map());
    return () => {
      isCurrent = false;
    };
  }, [chatId, rowsLoaded, wanted]);

  return { placements: placed.placements, placing: chatId !== null && !placed.settled };
}
