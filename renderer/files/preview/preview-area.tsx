import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { FileArtwork } from '../../ui/files/file-artwork.tsx';
import { useFilePreviewReady } from '../../ui/workspace/file-preview-ready.tsx';
import type { AudioControls, FileAction, FileActionControls, MediaControls } from '../file-controls.ts';
import type { FilePreview, ResourceActions } from '../file-view.ts';
import { FileAudioPlayer } from './audio-player.tsx';
import { FileHtmlSnippet } from './frames.tsx';
import { MediaPreview } from './media-preview.tsx';
import styles from './preview-area.module.css';
import { FileImageSkeleton, FilePreviewSkeletonLines } from './preview-skeletons.tsx';
import { FilePreviewSourceContext } from './preview-source.ts';
import { FileTextContent } from './text-content.tsx';

export interface FilePreviewAreaProps {
  preview: FilePreview;
  /** Missing where no file is behind it, as with notes. */
  resource?: ResourceActions;
  busy?: FileAction | null;
  media?: MediaControls;
  audio?: AudioControls;
  /** Offered where there is nothing to see. */
  onDownload?: FileActionControls['onDownload'];
  /** Shows Markdown as it is written. Without it, the reader chooses above the text. */
  sourceView?: boolean;
}

const NO_CONTROLS = { state: null };

/** What a file holds, wherever one is shown. */
export function FilePreviewArea({
  preview,
  resource,
  busy = null,
  media = NO_CONTROLS,
  audio = NO_CONTROLS,
  onDownload,
  sourceView,
}: FilePreviewAreaProps) {
  const { t } = useTranslation();
  const isPending = isFilePreviewPending(preview, media);
  const hasText = preview.renderable && (preview.text !== undefined || Boolean(preview.heading));
  const hasMedia = preview.media !== undefined && media.state !== null;
  const download = resource && onDownload && (() => onDownload(resource));
  const isSound = !hasMedia && !(preview.renderable && preview.text) && !preview.html && resource?.canPreviewAudio;
  // Whatever takes its time after it has been loaded tells by itself when it is there.
  useFilePreviewReady(!isPending && (preview.media ? isDrawnAtOnce(media) : hasText));
  return (
    <FilePreviewSourceContext value={sourceView ?? null}>
      <section className={styles.area} data-sound={isSound || undefined}>
        <div className={styles.surface} data-mode={preview.mode} data-pending={isPending || undefined} aria-busy={isPending}>
          {drawn()}
        </div>
        {preview.highlights.length > 0 && (
          <>
            <h2 className={styles.highlights}>{t('memory.files.detail.highlights')}</h2>
            <ul data-text-selectable="true">
              {preview.highlights.map(({ id, text }) => (
                <li key={id}>{text}</li>
              ))}
            </ul>
          </>
        )}
      </section>
    </FilePreviewSourceContext>
  );

  function drawn() {
    const { modeLabel, imageMetadata, text = '', heading, html } = preview;
    if (isPending)
      return preview.media?.kind === 'image' ? <FileImageSkeleton imageMetadata={imageMetadata} /> : <FilePreviewSkeletonLines />;
    if (preview.media && media.state)
      return (
        <MediaPreview
          title={modeLabel}
          kind={preview.media.kind}
          state={media.state}
          onLoad={media.onLoad}
          onDownload={download}
          imageMetadata={imageMetadata}
        />
      );
    if (hasText) {
      const { textFormat: format = 'plain', codeLanguage: language, keepLineBreaks } = preview;
      return <FileTextContent {...{ text, heading, format, language, keepLineBreaks }} />;
    }
    if (html) return <FileHtmlSnippet html={html} title={modeLabel} />;
    if (resource?.canPreviewAudio) return <FileAudioPlayer key={resource.resourceId} resource={resource} busy={busy} controls={audio} />;
    return <PreviewEmpty preview={preview} resource={resource} onDownload={download} />;
  }
}

/** The contents are on their way, and nothing older is there to be seen. */
export function isFilePreviewPending({ media }: Pick<FilePreview, 'media'>, { state, onLoad }: MediaControls): boolean {
  if (!media) return false;
  return state ? state.status === 'loading' : media.autoLoad && onLoad !== undefined;
}

const isDrawnAtOnce = ({ state }: MediaControls): boolean =>
  state?.status === 'ready' && ['text', 'table', 'slides'].includes(state.content.kind);

interface PreviewEmptyProps extends Pick<FilePreviewAreaProps, 'preview' | 'resource'> {
  onDownload: (() => void) | undefined;
}

function PreviewEmpty({ preview, resource, onDownload }: PreviewEmptyProps) {
  const { t } = useTranslation();
  const { mode, modeLabel } = preview;
  return (
    <div className={styles.empty}>
      {resource && <FileArtwork file={{ resourceId: resource.resourceId, title: resource.fileName, previewKind: 'unknown' }} />}
      <h2>{t('memory.files.preview.title', { mode: modeLabel })}</h2>
      <p>{t(mode === 'unavailable' ? 'memory.files.preview.notReturned' : 'memory.files.preview.inlineUnavailable')}</p>
      {onDownload && <Button onClick={onDownload}>{t('memory.files.action.download')}</Button>}
    </div>
  );
}
