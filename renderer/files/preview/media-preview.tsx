import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { imageViewerTriggerProps } from '../../content/images/image-viewer.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { LoadFailedState } from '../../ui/messages/state-message.tsx';
import { useFilePreviewReady } from '../../ui/workspace/file-preview-ready.tsx';
import type { MediaState } from '../file-controls.ts';
import type { ImageMetadata, InlineMediaKind } from '../file-preview.ts';
import { HtmlFrame, PdfFrame } from './frames.tsx';
import type { FileMediaContent } from './media-content.ts';
import styles from './preview-area.module.css';
import { FileImageSkeleton } from './preview-skeletons.tsx';
import { FileSlidesContent } from './slides-content.tsx';
import { FileTableContent } from './table-content.tsx';
import { FileTextContent } from './text-content.tsx';

/** The contents of a file, or how it stands with loading them. */

interface MediaPreviewProps {
  title: string;
  kind: InlineMediaKind;
  state: MediaState;
  onLoad?: () => void;
  onDownload?: (() => void) | undefined;
  imageMetadata?: ImageMetadata;
}

export function MediaPreview({ title, kind, state, onLoad, onDownload, imageMetadata }: MediaPreviewProps) {
  const { t } = useTranslation();
  /** The state whose contents were no picture or video after all. */
  const [undecoded, setUndecoded] = useState<MediaState>();
  const isUndecoded = undecoded === state;

  if (state.status === 'ready' && !isUndecoded) {
    const { content } = state;
    return <MediaContent {...{ title, content, imageMetadata }} measureContent={kind === 'docx'} onError={() => setUndecoded(state)} />;
  }
  if (state.status === 'loading') {
    if (kind === 'image') return <FileImageSkeleton imageMetadata={imageMetadata} />;
    return (
      <div className={styles.loading} aria-busy>
        <Spinner size={16} />
        {t('common.loading')}
      </div>
    );
  }
  const isIdle = state.status === 'idle';
  const load = onLoad && { label: t(isIdle ? 'memory.files.preview.load' : 'common.retry'), onClick: onLoad };
  const download = !isIdle && onDownload && { label: t('memory.files.action.download'), onClick: onDownload };
  // What was read and is no picture or film that can be shown here would be the same the next time.
  const actions = [!(isUndecoded && download) && load, download].filter((action) => action !== undefined && action !== false);
  if (kind === 'image' && !isIdle) return <LoadFailedState title={t('chat.card.generic.imageUnavailable')} action={actions[0]} />;
  const message =
    state.status === 'error' ? state.message : t(isUndecoded ? 'memory.files.detail.loadFailed' : 'memory.files.preview.large');
  return (
    <div className={styles.failed}>
      <p>{message}</p>
      <div>
        {actions.map(({ label, onClick }) => (
          <Button key={label} onClick={onClick}>
            {label}
          </Button>
        ))}
      </div>
    </div>
  );
}

interface MediaContentProps {
  title: string;
  content: FileMediaContent;
  measureContent: boolean;
  imageMetadata?: ImageMetadata;
  onError: () => void;
}

function MediaContent({ title, content, measureContent, imageMetadata, onError }: MediaContentProps) {
  switch (content.kind) {
    case 'image':
      return <FileImagePreview key={content.url} url={content.url} {...{ title, imageMetadata, onError }} />;
    case 'video':
      return <FileVideo key={content.url} url={content.url} {...{ title, onError }} />;
    case 'pdf':
      return <PdfFrame key={`${content.url} ${content.revisionKey}`} url={content.url} title={title} />;
    case 'html':
      return <HtmlFrame url={content.url} revisionKey={content.revisionKey} title={title} measureContent={measureContent} />;
    case 'text':
      return <FileTextContent {...content} />;
    case 'table':
      return <FileTableContent sheets={content.sheets} />;
    case 'slides':
      return <FileSlidesContent {...content} />;
  }
}

type FileImagePreviewProps = Pick<MediaContentProps, 'title' | 'imageMetadata' | 'onError'> & { url: string };

function FileImagePreview({ url, title, imageMetadata, onError }: FileImagePreviewProps) {
  const [isLoaded, setIsLoaded] = useState(false);
  useFilePreviewReady(isLoaded);
  // One that the browser still has is complete before anybody listens.
  const look = useCallback((image: HTMLImageElement | null) => {
    if (image?.complete && image.naturalWidth > 0) setIsLoaded(true);
  }, []);
  return (
    <>
      {!isLoaded && <FileImageSkeleton imageMetadata={imageMetadata} />}
      <img
        ref={look}
        src={url}
        alt={title}
        className={styles.image}
        hidden={!isLoaded}
        draggable={false}
        onLoad={() => setIsLoaded(true)}
        onError={onError}
        {...imageViewerTriggerProps({ src: url })}
      />
    </>
  );
}

function FileVideo({ url, title, onError }: Pick<MediaContentProps, 'title' | 'onError'> & { url: string }) {
  const [isLoaded, setIsLoaded] = useState(false);
  useFilePreviewReady(isLoaded);
  return (
    // biome-ignore lint/a11y/useMediaCaption: Files of the user have none.
    <video src={url} aria-label={title} controls className={styles.video} onLoadedData={() => setIsLoaded(true)} onError={onError} />
  );
}
