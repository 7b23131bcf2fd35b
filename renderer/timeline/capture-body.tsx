/*
 * Picks how a capture is drawn in the timeline, first by whether its upload is complete and then
 * by its type. A note without a resource and a photo with one open viewers of their own, a
 * highlight can't be opened, and whatever remains is a file row that hands the capture to
 * `onOpen`. The cards share the timeline's card settings, and they become interactive only where
 * there is something to open.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CaptureImageThumb, HIGHLIGHTED } from '../captures/capture-card.tsx';
import { captureArtwork } from '../captures/capture-kind.ts';
import { CaptureQuote } from '../captures/capture-quote.tsx';
import { QuickCaptureNoteViewDialog } from '../captures/note-view-dialog.tsx';
import { openImageViewer } from '../content/images/image-viewer.ts';
import { FileArtwork } from '../ui/files/file-artwork.tsx';
import { Card } from '../ui/surfaces/card.tsx';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import styles from './capture-body.module.css';
import { TIMELINE_CARD } from './row-cards.tsx';
import { timelineTime } from './row-time.ts';
import type { TimelineCaptureVM } from './timeline-rows.ts';

/** What the user has captured, as the timeline draws it. */

const CAPTURE_UPLOAD_STATUS = 'uploading';

export type OpenCapture = (capture: TimelineCaptureVM) => void;

export interface TimelineCaptureBodyProps {
  capture: TimelineCaptureVM;
  /**
   * Used only for the time shown in a note's dialog.
   */
  createdAt: number;
  /**
   * Reaches only the file row. Without it, the row is shown but can't be opened.
   */
  onOpen?: OpenCapture | undefined;
}

export function TimelineCaptureBody({ capture, createdAt, onOpen }: TimelineCaptureBodyProps) {
  const { captureType, resourceId, status, pending } = capture;
  // An upload that isn't complete looks the same for every type of capture.
  if (pending || status === CAPTURE_UPLOAD_STATUS) return <UploadingCard captureType={captureType} />;
  // A note that has a resource passes this line and ends as a file row. This check must follow the
  // one for uploads, or an unfinished note would be drawn as a complete one.
  if (captureType === 'note' && !resourceId) return <NoteCard capture={capture} createdAt={createdAt} />;
  if (captureType === 'highlight') return <HighlightCard capture={capture} />;
  if (captureType === 'photo') return <PhotoCard capture={capture} />;
  // Also takes types that aren't named above, so an unfamiliar capture still shows a name and
  // artwork.
  return <FileRow capture={capture} onOpen={onOpen} />;
}

function UploadingCard({ captureType }: { captureType: string }) {
  const { t } = useTranslation();
  // The placeholder has no text, so the role and the label tell screen readers that an upload is
  // under way.
  const attributes = { ...TIMELINE_CARD, role: 'status', 'aria-busy': true, 'aria-label': t('chat.attachment.uploading') };
  // A photo's placeholder takes the class of the photo card; other types take that of the file
  // row.
  if (captureType === 'photo') {
    return (
      <Card {...attributes} className={styles.photo}>
        <SkeletonLine height="100%" radius="2xl" />
      </Card>
    );
  }
  return (
    <Card {...attributes} className={styles.file}>
      <SkeletonLine width={30} height={40} radius="sm" />
      <SkeletonLine width={200} height={8} />
    </Card>
  );
}

function NoteCard({ capture: { heading, excerpt, status }, createdAt }: Omit<TimelineCaptureBodyProps, 'onOpen'>) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const label = t('chat.card.capture.note');
  // While this holds, the card gets no handler, so the note can't be opened before it is ready.
  const processing = status === 'processing';
  // Keeps the same object between renders until the heading, the text or the time changes. A time
  // that can't be told becomes an empty string.
  const note = useMemo(() => ({ heading, body: excerpt, time: timelineTime(createdAt) ?? '' }), [heading, excerpt, createdAt]);
  return (
    <>
      <Card
        {...TIMELINE_CARD}
        className={styles.quote}
        {...(!processing && { interactive: true, onOpen: () => setOpen(true), openLabel: heading || label })}
      >
        <CaptureQuote
          variant="note"
          label={label}
          heading={heading}
          excerpt={excerpt}
          processing={processing}
          copyLabel={t('chat.card.capture.copy')}
          presentation="timeline"
          showCopy={false}
        />
      </Card>
      <QuickCaptureNoteViewDialog note={isOpen ? note : null} onClose={() => setOpen(false)} />
    </>
  );
}

/**
 * Unlike a note, it has no dialog, so it takes neither a handler nor state.
 */
function HighlightCard({ capture: { excerpt, status } }: { capture: TimelineCaptureVM }) {
  const { t } = useTranslation();
  return (
    <Card {...TIMELINE_CARD} {...HIGHLIGHTED} className={styles.quote}>
      <CaptureQuote
        variant="highlight"
        label={t('chat.card.capture.highlight')}
        excerpt={excerpt}
        processing={status === 'processing'}
        copyLabel={t('chat.card.capture.copy')}
        presentation="timeline"
        showCopy={false}
      />
    </Card>
  );
}

/**
 * Blank text yields an empty string, for which React draws nothing, so no empty paragraph takes up
 * space.
 */
const Caption = ({ text }: { text: string }) => text.trim() && <p className={styles.caption}>{text.trim()}</p>;

function PhotoCard({ capture: { resourceId, title, excerpt } }: { capture: TimelineCaptureVM }) {
  // With a resource, the card opens the image viewer. Without one it is announced as an image by
  // its title, since there is nothing to press.
  const access = resourceId
    ? { interactive: true, onOpen: () => openImageViewer({ resourceId, name: title }), openLabel: title }
    : { role: 'img', 'aria-label': title };
  return (
    <>
      <Caption text={excerpt} />
      <Card {...TIMELINE_CARD} className={styles.photo} {...access}>
        <CaptureImageThumb resourceId={resourceId || undefined} alt={title} />
      </Card>
    </>
  );
}

function FileRow({ capture, onOpen }: { capture: TimelineCaptureVM; onOpen: OpenCapture | undefined }) {
  const { resourceId, title, fileType, excerpt } = capture;
  // A blank title gives way to the file type: ' ' with 'pdf' shows 'PDF'. The same name labels the
  // action that opens the file.
  const name = title.trim() || fileType.toUpperCase();
  return (
    <>
      <Caption text={excerpt} />
      <Card
        {...TIMELINE_CARD}
        className={styles.file}
        {...(resourceId && onOpen && { interactive: true, onOpen: () => onOpen(capture), openLabel: name })}
      >
        <FileArtwork file={captureArtwork(capture)} size={40} />
        <span>{name}</span>
      </Card>
    </>
  );
}
