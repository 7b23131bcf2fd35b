import AudioLines from 'lucide-react/icons/audio-lines';
import FileGlyph from 'lucide-react/icons/file';
import ImageGlyph from 'lucide-react/icons/image';
import RotateCw from 'lucide-react/icons/rotate-cw';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { openImageViewer } from '../../content/images/image-viewer.ts';
import { CloseButton, IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import { useAttachmentImageState } from '../feed/message-attachments.tsx';
import { attachmentImageSrc } from '../messages/attachments.ts';
import type { ComposerAttachment } from './attachment-files.ts';
import styles from './attachment-tile.module.css';
import { useObjectTrackingMotion } from './object-motion.ts';

export interface ComposerAttachmentTilesProps {
  attachments: readonly ComposerAttachment[];
  onRemove: (localId: string) => void;
  onRetry: ((localId: string) => void) | undefined;
}

/** The files of a message that is being written. When one goes, the others slide to their places. */
export function ComposerAttachmentTiles({ attachments, onRemove, onRetry }: ComposerAttachmentTilesProps) {
  const row = useRef<HTMLDivElement>(null);
  useObjectTrackingMotion(row, attachments.map(({ localId, status, resIdStr = '' }) => `${localId}:${status}:${resIdStr}`).join('|'));
  return (
    <div ref={row} className={styles.tiles}>
      {attachments.map((attachment) => (
        <div key={attachment.localId} data-chat-motion-key={attachment.localId}>
          <ComposerAttachmentTile
            attachment={attachment}
            onRemove={() => onRemove(attachment.localId)}
            onRetry={() => onRetry?.(attachment.localId)}
          />
        </div>
      ))}
    </div>
  );
}

export interface ComposerAttachmentTileProps {
  attachment: ComposerAttachment;
  onRemove: () => void;
  onRetry: () => void;
}

/** A file that will go with the message: a picture as itself, any other by its name. */
export function ComposerAttachmentTile({ attachment, onRemove, onRetry }: ComposerAttachmentTileProps) {
  const { t } = useTranslation();
  const { fileName, isImage, isAudio, status, previewUrl, resUrl } = attachment;
  const src = isImage
    ? attachmentImageSrc({ name: fileName, isImage, ...(previewUrl && { previewUrl }), ...(resUrl && { resUrl }) })
    : undefined;
  const { hasImage, loaded, markLoaded, markLoadError } = useAttachmentImageState(src);
  const statusText = { uploading: t('chat.attachment.uploading'), error: t('chat.attachment.failed'), success: undefined }[status];
  const Glyph = isImage ? ImageGlyph : isAudio ? AudioLines : FileGlyph;
  const picture = { alt: '', draggable: false, 'data-image-loaded': loaded };
  return (
    <div
      className={styles.tile}
      data-status={status}
      data-image={isImage || undefined}
      data-tooltip={[fileName, statusText].filter(Boolean).join(' · ')}
    >
      <span className={styles.face}>
        {status !== 'uploading' && !(hasImage && loaded) && <Glyph {...iconStroke(18)} aria-hidden />}
        {hasImage &&
          src &&
          (src.startsWith('/agent/resource/') ? (
            <ResourceImage {...picture} url={src} onLoad={(isShown) => (isShown ? markLoaded() : markLoadError())} />
          ) : (
            <img {...picture} alt="" src={src} loading="lazy" onLoad={markLoaded} onError={markLoadError} />
          ))}
        {status === 'uploading' && <Spinner size={18} label={t('chat.attachment.uploading')} />}
      </span>
      {!isImage && (
        <span className={styles.text}>
          <span>{fileName}</span>
          {status === 'error' && <span className={styles.problem}>{statusText}</span>}
        </span>
      )}
      {hasImage && loaded && src && (
        <button
          type="button"
          className={styles.open}
          aria-label={`${t('memory.files.action.open')}: ${fileName}`}
          onClick={() => openImageViewer({ src, name: fileName })}
        />
      )}
      {status === 'error' && isAudio && (
        <IconButton label={t('chat.attachment.retry')} variant="ghost" size="xs" shape="circle" onClick={onRetry}>
          <RotateCw {...iconStroke(14)} aria-hidden />
        </IconButton>
      )}
      <CloseButton size="sm" className={styles.remove} label={`${t('chat.attachment.remove')}: ${fileName}`} onClick={onRemove} />
    </div>
  );
}
