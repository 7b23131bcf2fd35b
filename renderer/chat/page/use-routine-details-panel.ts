import { useCallback, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { takeRoutineDetailsRequest, useRoutineDetailsRequest } from '../../routines/details/details-request.ts';
import { useRoutineDetails } from '../../routines/details/use-routine-details.ts';
import { createRoutineShareApi } from '../../routines/sharing/share-clients.ts';
import { useRoutineShare } from '../../routines/sharing/use-routine-share.ts';
import { usePresence } from '../../ui/transitions/presence.ts';
import type { WorkspaceSidePanelDescriptor } from '../../workspace/side-panel.tsx';

/** The panel beside the chat of a routine. It closes when the page shows another chat. What is sent there becomes a reference. */
export function useRoutineDetailsPanel(routineId: string | undefined, messageCount: number) {
  const { t } = useTranslation();
  const [openedId, setOpenedId] = useState<string>();
  /** The window became too narrow for it. */
  const [isPutAway, setPutAway] = useState(false);
  if (openedId !== undefined && openedId !== routineId) setOpenedId(undefined);
  const isOpen = openedId !== undefined && !isPutAway;
  const { mounted, state, onTransitionEnd } = usePresence(isOpen, 'sidebar');
  const details = useRoutineDetails({ enabled: isOpen, routineId, changes: messageCount });
  const open = useCallback(() => {
    setOpenedId(routineId);
    setPutAway(false);
  }, [routineId]);
  const request = useRoutineDetailsRequest();
  useEffect(() => {
    if (!request || request.routineId !== routineId) return;
    takeRoutineDetailsRequest(request);
    open();
  }, [request, routineId, open]);
  const close = useCallback(() => setOpenedId(undefined), []);
  const [shareApi] = useState(createRoutineShareApi);
  const { onShare, sheet: shareSheet } = useRoutineShare(shareApi);
  const resizeLabel = t('chat.routine.detailsResize');
  const isWanted = openedId !== undefined;
  const descriptor = useMemo<WorkspaceSidePanelDescriptor | undefined>(() => {
    if (!mounted && !isWanted) return undefined;
    return {
      id: 'routine-chat-details',
      state: mounted ? state : 'closed',
      resizeLabel,
      onTransitionEnd,
      onCloseOnOverlay: () => setPutAway(true),
      onRoom: () => setPutAway(false),
    };
  }, [mounted, isWanted, state, resizeLabel, onTransitionEnd]);
  return { isOpen, mounted, open, close, toggle: isOpen ? close : open, details, descriptor, onShare, shareSheet };
}
