import { useEffect, useSyncExternalStore } from 'react';
import { closeImageViewer, getActiveImage, subscribeImageViewer } from '../content/images/image-viewer.ts';
import { openWorkspaceTargetInMainWindow } from './requests.ts';

/** The pill has no room to show a picture large, so the main window does. */
export function PictureHandoff(): null {
  const picture = useSyncExternalStore(subscribeImageViewer, getActiveImage);
  useEffect(() => {
    if (!picture) return;
    closeImageViewer();
    if (picture.resourceId) openWorkspaceTargetInMainWindow({ routeId: 'resource', resourceId: picture.resourceId });
  }, [picture]);
  return null;
}
