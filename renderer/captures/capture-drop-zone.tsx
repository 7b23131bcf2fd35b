import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useFileDrop } from '../chat/composer/use-composer-files.ts';
import { FileDropOverlay } from '../ui/messages/file-drop-overlay.tsx';
import styles from './capture-drop-zone.module.css';
import type { QuickCaptureControls } from './quick-capture-controls.ts';

export interface CaptureDropZoneProps {
  controls: QuickCaptureControls;
  /** What is shown belongs to the running listening. */
  enabled: boolean;
  children: ReactNode;
}

/** Adds the files that are dropped onto its content to the running listening. */
export function CaptureDropZone({ controls, enabled, children }: CaptureDropZoneProps) {
  const { t } = useTranslation();
  const { isOver, zone } = useFileDrop(enabled && controls.visible, ({ files, unreadable }) =>
    controls.onPickedFiles(files, 'mixed', unreadable),
  );
  return (
    <div className={styles.zone} {...zone}>
      {children}
      {isOver && <FileDropOverlay appearance="hint" label={t('chat.quickCapture.dropFiles')} />}
    </div>
  );
}
