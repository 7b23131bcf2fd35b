import { useTranslation } from 'react-i18next';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import styles from './task-create-attachment-tiles.module.css';
import type { TaskCreateAttachment } from './task-create-attachments.ts';

export interface TaskCreateAttachmentTilesProps {
  attachments: readonly TaskCreateAttachment[];
  onRemove(localId: string): void;
  onRetry(localId: string): void;
}

export function TaskCreateAttachmentTiles({ attachments, onRemove, onRetry }: TaskCreateAttachmentTilesProps) {
  const { t } = useTranslation();
  if (attachments.length === 0) return null;
  return (
    <ul className={styles.tiles}>
      {attachments.map(({ localId, fileName, previewUrl, status }) => (
        <li key={localId} className={styles.tile}>
          {previewUrl ? <img src={previewUrl} alt={fileName} /> : <span className={styles.name}>{fileName}</span>}
          {status !== 'success' && (
            <button type="button" className={styles.status} onClick={() => status === 'failed' && onRetry(localId)}>
              {t(status === 'failed' ? 'task.create.attachmentRetry' : 'task.create.attachmentUploading')}
            </button>
          )}
          <CloseButton size="sm" label={t('task.create.attachmentRemove')} onClick={() => onRemove(localId)} />
        </li>
      ))}
    </ul>
  );
}
