/*
 * Draws the files of a chat message as picture tiles and file chips. Attachments that the message
 * carries are drawn directly; ids that only its reference names are first looked up, turned into
 * the same attachment shape and then drawn by the same tile and row components. The link
 * components wrap these: a picture opens the image viewer, another file opens its resource page,
 * and without a destination the content stands bare. A looked-up file has a tile of its own while
 * it loads or after it failed.
 */
import AudioLines from 'lucide-react/icons/audio-lines';
import FileGlyph from 'lucide-react/icons/file';
import ImageGlyph from 'lucide-react/icons/image';
import RotateCw from 'lucide-react/icons/rotate-cw';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ResourceRecord } from '../../../common/services/resource/resource.ts';
import { openImageViewer } from '../../content/images/image-viewer.ts';
import { resourceDetailQuery } from '../../files/resource-detail.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import {
  type AttachmentKind,
  attachmentImageSrc,
  classifyAttachment,
  type MessageAttachment,
  messageAttachmentKind,
} from '../messages/attachments.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { FileChip } from './file-chip.tsx';
import styles from './message-attachments.module.css';
import type { OpenRoute } from './sent-message-reference.tsx';
import { annotatedPassages, annotatedResourceId } from './sent-reference.ts';

/** The files of a message: those that were sent from here, and those that only its reference names. */

type Opening = { onOpenRoute: OpenRoute | undefined };

/** The stored files of which the message brings nothing but the id. */
export function persistedResourceIds(refer: MessageRefer | undefined, shown: readonly MessageAttachment[]): string[] {
  // The resource that annotated passages belong to is not listed as a file of its own.
  const annotated = refer && annotatedPassages(refer) ? annotatedResourceId(refer) : undefined;
  // undefined may get into this set, from an attachment without an id or a missing annotation. It
  // does no harm, as the ids tested against it are strings.
  const known = new Set([annotated, ...shown.map(({ resIdStr }) => resIdStr)]);
  // The inner set drops repeats and is empty when there is no reference. With ids a, b, a and a
  // blank one, and a already shown, only b is left.
  return [...new Set(refer?.resource_ids)].filter((id) => id.trim() && !known.has(id));
}

export function MessageAttachments({ message, onOpenRoute }: Opening & { message: ChatMessageVM }) {
  const { attachments = [], refer } = message;
  const resourceIds = persistedResourceIds(refer, attachments);
  // Null rather than an empty container, so that a message without files gets no box.
  if (attachments.length === 0 && resourceIds.length === 0) return null;
  // Keys are given before the list is split into pictures and the rest, so the same file sent
  // twice still has two keys. They hold only as long as attachments keep their order.
  const entries = attachments.map((attachment, index) => ({ attachment, key: index, kind: messageAttachmentKind(attachment) }));
  // Pictures are gathered in one block above the other files, whatever their order in the message.
  const images = entries.filter(({ kind }) => kind === 'image');
  return (
    <div className={styles.attachments}>
      {images.length > 0 && (
        <div className={styles.images}>
          {images.map(({ attachment, key }) => (
            <ImageAttachmentLink key={key} attachment={attachment} resourceId={attachment.resIdStr}>
              <ImageTile attachment={attachment} label={attachment.name} />
            </ImageAttachmentLink>
          ))}
        </div>
      )}
      {entries
        .filter(({ kind }) => kind !== 'image')
        .map(({ attachment, key, kind }) => (
          <AttachmentLink key={key} resourceId={attachment.resIdStr} name={attachment.name} onOpenRoute={onOpenRoute}>
            <FileRow attachment={attachment} kind={kind} />
          </AttachmentLink>
        ))}
      {resourceIds.map((id) => (
        <SentResourceAttachment key={id} resourceId={id} onOpenRoute={onOpenRoute} />
      ))}
    </div>
  );
}

/** What a message shows of a stored file. */
export function sentResourceAttachment(resourceId: string, resource: ResourceRecord | undefined): MessageAttachment | undefined {
  // No record yet means no attachment; the caller tells loading from failure by the error of the
  // query.
  if (!resource) return undefined;
  const kind = classifyAttachment(resource.name, resource.resType);
  const isImage = kind === 'image';
  // For anything but a picture this is false, and the spread below then adds no resUrl at all.
  // ImageTile looks for this same path prefix to choose how it loads, so the two have to change
  // together.
  const resUrl = isImage && `/agent/resource/${encodeURIComponent(resourceId)}`;
  return { name: resource.name.trim(), kind, isImage, resIdStr: resourceId, ...(resUrl && { resUrl }) };
}

/**
 * One object for the whole module, so each render passes the same options. Coming back to the
 * window does not read the record again.
 */
const READ_ONCE = zeluQueryOptions({ cacheSettings: { revalidateOnFocus: false } });

export function useSentResourceAttachment(resourceId: string) {
  const { data, error, mutate } = useZeluQuery(resourceDetailQuery, resourceId, READ_ONCE);
  return {
    attachment: sentResourceAttachment(resourceId, data),
    failed: error !== undefined,
    // The rejection is dropped here so that it does not end up unhandled; what the user sees
    // follows from the error that the query returns.
    retry: () => void mutate().catch(() => {}),
  };
}

/**
 * A record that is there wins over an error, so a file that was read once stays visible when a
 * later read fails.
 */
export function SentResourceAttachment({ resourceId, onOpenRoute }: Opening & { resourceId: string }) {
  const { t } = useTranslation();
  const { attachment, failed, retry } = useSentResourceAttachment(resourceId);
  if (attachment) {
    const kind = messageAttachmentKind(attachment);
    if (kind === 'image') {
      return (
        <ImageAttachmentLink attachment={attachment} resourceId={resourceId}>
          <ImageTile attachment={attachment} label={attachment.name} />
        </ImageAttachmentLink>
      );
    }
    return (
      <AttachmentLink resourceId={resourceId} name={attachment.name} onOpenRoute={onOpenRoute}>
        <FileRow attachment={attachment} kind={kind} />
      </AttachmentLink>
    );
  }
  // Only without a route does the tile turn into a retry button. With one, the click is needed for
  // opening the resource page, and the failed file shows a plain file glyph instead.
  if (failed && !onOpenRoute) {
    return (
      <button type="button" className={styles.link} aria-label={t('common.retry')} onClick={retry}>
        <FileChip name={t('common.retry')} mark={<RotateCw {...iconStroke(16)} aria-hidden />} />
      </button>
    );
  }
  // No name is known here, so the button's label is the bare action.
  return (
    <AttachmentLink resourceId={resourceId} onOpenRoute={onOpenRoute}>
      <span className={styles.tile}>
        {failed ? <FileGlyph {...iconStroke(18)} aria-hidden /> : <Spinner size={18} label={t('common.loading')} />}
      </span>
    </AttachmentLink>
  );
}

/** Whether the picture of an attachment can be seen. Another picture begins anew. */
export function useAttachmentImageState(imageSrc: string | undefined) {
  // The state carries the source it belongs to. When the source changes, it is reset during
  // render, and React renders again before anything is painted; an effect would let the new
  // picture appear for a moment with the loaded flag of the old one.
  const [state, setState] = useState({ imageSrc, loaded: false, loadError: false });
  if (state.imageSrc !== imageSrc) setState({ imageSrc, loaded: false, loadError: false });
  return {
    hasImage: Boolean(imageSrc) && !state.loadError,
    loaded: state.loaded,
    // Both marks store the source together with the result, so a result counts only for the
    // picture it was reported for.
    markLoaded: () => setState({ imageSrc, loaded: true, loadError: false }),
    markLoadError: () => setState({ imageSrc, loaded: false, loadError: true }),
  };
}

/**
 * The glyph stays until the picture has loaded, and the picture is mounted beside it meanwhile,
 * since it could not load otherwise. After an error the picture is removed and the glyph remains.
 */
export function ImageTile({ attachment, label }: { attachment: MessageAttachment; label: string }) {
  const src = attachmentImageSrc(attachment);
  const { hasImage, loaded, markLoaded, markLoadError } = useAttachmentImageState(src);
  // The alt text is empty because the span around it has the image role and the label; a text here
  // would name the picture twice.
  const attributes = { alt: '', draggable: false, 'data-image-loaded': loaded };
  // For a stored resource, onLoad also tells whether the picture is shown, and a false counts as a
  // load error. A plain img reports the two outcomes through separate events.
  return (
    <span className={styles.tile} role="img" aria-label={label} data-tooltip={attachment.name}>
      {!(hasImage && loaded) && <ImageGlyph {...iconStroke(18)} aria-hidden />}
      {hasImage &&
        src &&
        (src.startsWith('/agent/resource/') ? (
          <ResourceImage {...attributes} url={src} onLoad={(isShown) => (isShown ? markLoaded() : markLoadError())} />
        ) : (
          <img {...attributes} alt="" src={src} loading="lazy" onLoad={markLoaded} onError={markLoadError} />
        ))}
    </span>
  );
}

export function FileRow({ attachment: { name }, kind }: { attachment: MessageAttachment; kind: AttachmentKind }) {
  const { t } = useTranslation();
  const Glyph = kind === 'audio' ? AudioLines : FileGlyph;
  // A file without a name is called by the general word for a file, so the chip is not blank.
  return <FileChip name={name || t('memory.kind.file')} mark={<Glyph {...iconStroke(16)} aria-hidden data-kind={kind} />} />;
}

const useOpenLabel = (name: string | undefined) => {
  const { t } = useTranslation();
  // Gives the action and the name joined by a colon, or the action alone when the name is missing
  // or empty, without a trailing colon.
  return [t('memory.files.action.open'), name].filter(Boolean).join(': ');
};

interface AttachmentLinkProps extends Opening {
  resourceId: string | undefined;
  name?: string;
  children: ReactNode;
}

/** Opens the page of a stored file. */
export function AttachmentLink({ resourceId, name, onOpenRoute, children }: AttachmentLinkProps) {
  const label = useOpenLabel(name);
  // With no id or no route there is nothing to open, so the content is returned without a button
  // and takes no place in the tab order.
  if (!resourceId || !onOpenRoute) return children;
  return (
    <button type="button" className={styles.link} aria-label={label} onClick={() => onOpenRoute({ routeId: 'resource', resourceId })}>
      {children}
    </button>
  );
}

interface ImageAttachmentLinkProps {
  attachment: MessageAttachment;
  resourceId: string | undefined;
  children: ReactNode;
}

/** Shows the picture large. */
export function ImageAttachmentLink({ attachment, resourceId, children }: ImageAttachmentLinkProps) {
  const { name } = attachment;
  const label = useOpenLabel(name);
  const src = attachmentImageSrc(attachment);
  // A stored id is preferred to the source address. With neither, the picture is not clickable.
  const image = resourceId ? { resourceId, name } : src && { src, name };
  if (!image) return children;
  return (
    <button type="button" className={styles.link} aria-label={label} onClick={() => openImageViewer(image)}>
      {children}
    </button>
  );
}
