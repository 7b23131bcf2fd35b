import { useEffect, useMemo, useState } from 'react';
import type { HomeChatEntry } from '../../home/chats/navigation.ts';
import { useHomeRoutineChatPresentation } from '../../home/chats/use-presentation.ts';
import { type HomeRoutineArtifactRow, useHomeRoutineArtifacts } from '../../home/chats/use-routine-artifacts.ts';
import type { MessageLocation } from '../feed/message-location.ts';

interface ShownBeside {
  readonly entry: HomeChatEntry;
  /** What the user has chosen from the routine's files. */
  readonly artifact?: HomeRoutineArtifactRow;
  /** The message at which the chat was to begin has gone. */
  readonly isMessageGone?: boolean;
  readonly isClosed?: boolean;
}

/** What the home page has opened the chat for: a message, something beside it, or the list of all that the routine has made. */
export function useHomePanels(openOutputs: () => void, areDetailsOpen: boolean) {
  const { entry, visible } = useHomeRoutineChatPresentation();
  const artifacts = useHomeRoutineArtifacts(entry);
  const [beside, setBeside] = useState<ShownBeside>();
  if (beside && beside.entry !== entry) setBeside(undefined);
  const closeDetail = () => entry && setBeside({ ...beside, entry, isClosed: true });
  // Both panels stand in the same place.
  const [wereDetailsOpen, setDetailsOpen] = useState(areDetailsOpen);
  if (areDetailsOpen !== wereDetailsOpen) {
    setDetailsOpen(areDetailsOpen);
    if (areDetailsOpen) closeDetail();
  }
  const { artifact, isMessageGone, isClosed = false } = beside ?? {};
  const { locate, detail: opened, artifacts: listsArtifacts = false } = entry?.opening ?? {};
  const detail = artifact?.detail ?? opened ?? (isMessageGone ? locate?.fallback : undefined);

  /** The entry whose list has opened by itself. */
  const [listed, setListed] = useState<HomeChatEntry>();
  useEffect(() => {
    if (!entry || !visible || !listsArtifacts || listed === entry) return;
    setListed(entry);
    openOutputs();
  }, [entry, visible, listsArtifacts, listed, openOutputs]);

  const messageLocation = useMemo<MessageLocation | undefined>(() => {
    if (!entry || !locate || !visible) return undefined;
    const { messageId } = locate;
    return { key: `home-${entry.id}`, ...(messageId && { messageId }), onUnavailable: () => setBeside({ entry, isMessageGone: true }) };
  }, [entry, locate, visible]);

  return {
    entry,
    messageLocation,
    artifacts: listsArtifacts ? artifacts : undefined,
    detail: entry && detail && !isClosed ? { key: `${entry.id}:${artifact?.id ?? 'delivery'}`, entry, detail } : undefined,
    openArtifact: (artifact: HomeRoutineArtifactRow) => entry && setBeside({ entry, artifact }),
    closeDetail,
  };
}
