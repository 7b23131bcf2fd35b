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
  if (openedId !== undefined && openedId !== routineId) setOpenedId(undefined);
  const isOpen = openedId !== undefined;
  const { mounted, state, onTransitionEnd } = usePresence(isOpen, 'sidebar');
  const details = useRoutineDetails({ enabled: isOpen, routineId, changes: messageCount });
  const open = useCallback(() => setOpenedId(routineId), [routineId]);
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
  const descriptor = useMemo<WorkspaceSidePanelDescriptor | undefined>(
    () => (mounted ? { id: 'routine-chat-details', state, resizeLabel, onCloseOnOverlay: close, onTransitionEnd } : undefined),
    [mounted, state, resizeLabel, close, onTransitionEnd],
  );
  return { isOpen, open, close, toggle: isOpen ? close : open, details, descriptor, onShare, shareSheet };
}
