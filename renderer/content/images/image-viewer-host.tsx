import X from 'lucide-react/icons/x';
import { Dialog } from 'radix-ui';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from '../../store.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import modalStyles from '../../ui/dialogs/modal.module.css';
import { Modal } from '../../ui/dialogs/modal.tsx';
import { ImageFallback } from '../../ui/files/image-fallback.tsx';
import { ForeignImage } from '../../ui/images/foreign-image.tsx';
import styles from './image-viewer.module.css';
import { type ActiveImage, closeImageViewer, getActiveImage, imageUrl, subscribeImageViewer } from './image-viewer.ts';

const images = { subscribe: subscribeImageViewer, getSnapshot: getActiveImage };

/** Shows one picture as large as the window allows. A page has one of these. */
export function ZeluImageViewerHost() {
  const { t } = useTranslation();
  const active = useStore(images);
  // The picture stays in sight while the viewer leaves.
  const [last, setLast] = useState(active);
  if (active && active !== last) setLast(active);
  const image = active ?? last;
  if (!image) return null;
  const label = image.name || t('common.imageViewer.title');
  return (
    <Modal
      open={active !== null}
      onClose={closeImageViewer}
      dismissible
      className={styles.viewer}
      overlayClassName={styles.backdrop}
      aria-describedby={undefined}
      onClick={({ target, currentTarget }) => target === currentTarget && closeImageViewer()}
    >
      <Dialog.Title className={modalStyles.hiddenTitle}>{label}</Dialog.Title>
      <Figure key={image.id} image={image} label={label} />
      <Dialog.Close asChild>
        <IconButton label={t('common.closePlain')} shape="circle" className={styles.close}>
          <X {...iconStroke(24)} aria-hidden />
        </IconButton>
      </Dialog.Close>
    </Modal>
  );
}

type PictureState = 'loading' | 'loaded' | 'failed';

function Figure({ image, label }: { image: ActiveImage; label: string }) {
  const [state, setState] = useState<PictureState>('loading');
  return (
    <figure className={styles.figure}>
      {state === 'loading' && <Spinner size={24} className={styles.loading} />}
      {state === 'failed' ? (
        <ImageFallback variant="preview" className={styles.failure} onRetry={() => setState('loading')} />
      ) : (
        <ViewerImage image={image} label={label} onSettled={setState} />
      )}
      {/* It would move once the picture has its size, and the picture with it if it came only then. */}
      {image.name && (
        <figcaption className={styles.caption} style={{ visibility: state === 'loading' ? 'hidden' : 'visible' }}>
          {image.name}
        </figcaption>
      )}
    </figure>
  );
}

function ViewerImage({ image, label, onSettled }: { image: ActiveImage; label: string; onSettled: (state: PictureState) => void }) {
  const attributes = { className: styles.image, alt: label, draggable: false };
  const settle = (isLoaded: boolean) => onSettled(isLoaded ? 'loaded' : 'failed');
  // Pictures of this page's memory have no address that others could load.
  if (image.src?.startsWith('blob:'))
    return <img {...attributes} alt={label} src={image.src} onLoad={() => settle(true)} onError={() => settle(false)} />;
  return <ForeignImage {...attributes} url={imageUrl(image)} loading="eager" onLoad={settle} />;
}
