import ChevronRight from 'lucide-react/icons/chevron-right';
import FileText from 'lucide-react/icons/file-text';
import Music from 'lucide-react/icons/music';
import Play from 'lucide-react/icons/play';
import { asNonEmptyString, asRecord, cleanText, firstText, type JsonRecord, lookUp } from '../../common/loose-values.ts';
import {
  type CardAppearance,
  type CardContext,
  type CardNavigationTarget,
  type CardRendererProps,
  translate,
} from '../content/cards/card-context.ts';
import { LoadedImage } from '../content/cards/components/card-image.tsx';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { listOf, TypedCard, timestampLabel } from '../content/cards/typed/typed-card.tsx';
import { imageUrl, openImageViewer } from '../content/images/image-viewer.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { ImageFallback } from '../ui/files/image-fallback.tsx';
import styles from './capture-card.module.css';
import { resolveResourceId } from './capture-ids.ts';
import { CaptureQuote } from './capture-quote.tsx';

type CaptureKind = 'note' | 'highlight' | 'photo' | 'video' | 'recording' | 'file';

const KINDS: Readonly<Record<string, CaptureKind>> = {
  note: 'note',
  highlight: 'highlight',
  photo: 'photo',
  image: 'photo',
  screenshot: 'photo',
  video: 'video',
  recording: 'recording',
  audio: 'recording',
};

export interface CaptureCardData {
  readonly kind: CaptureKind;
  readonly processing: boolean;
  readonly headline: string;
  readonly captureId: string;
  readonly fileName: string;
  readonly fileType: string;
  readonly resourceId?: string | undefined;
  readonly excerpt?: string | undefined;
}

/** The words of a note or highlight: in runs, or as one text. */
export function excerptFrom(preview: JsonRecord): string | undefined {
  const spans = listOf(preview.spans).map((span) => asNonEmptyString(asRecord(span)?.text) ?? '');
  return spans.join('\n').trim() || cleanText(preview.text) || undefined;
}

export function parseCaptureCard({ payload }: LocalCard, props: JsonRecord, ctx: CardContext): CaptureCardData {
  const preview = payload?.components?.[0]?.props ?? {};
  const kind = lookUp(KINDS, firstText(props, ['capture_type', 'captureType']).toLowerCase()) ?? 'file';
  const isQuote = kind === 'note' || kind === 'highlight';
  return {
    kind,
    processing: props.status === 'processing',
    headline: cleanText(props.headline) || translate(ctx, 'chat.card.capture.headline'),
    captureId: firstText(props, ['capture_id', 'captureId']),
    fileName: cleanText(props.subline),
    fileType: firstText(props, ['file_type', 'fileType']),
    resourceId: isQuote ? undefined : resolveResourceId(preview, props),
    excerpt: isQuote ? excerptFrom(preview) : undefined,
  };
}

function targetOf({ captureId, resourceId }: CaptureCardData): CardNavigationTarget | undefined {
  if (resourceId) return { kind: 'resource', id: resourceId };
  return captureId ? { kind: 'capture', id: captureId } : undefined;
}

/** As if drawn over with a marker. */
export const HIGHLIGHTED: CardAppearance = { background: 'color-mix(in srgb, var(--zelu-color-yellow-500) 10%, var(--zelu-surface))' };

export function CaptureCardRenderer({ card, props, ctx, appearance }: CardRendererProps) {
  const capture = parseCaptureCard(card, props, ctx);
  const { kind, headline, fileName, resourceId, excerpt, processing } = capture;
  const title = fileName || headline;
  const target = targetOf(capture);
  const { onNavigate } = ctx;
  const onOpen =
    kind === 'photo' && resourceId
      ? () => openImageViewer({ resourceId, name: title })
      : target && onNavigate && (() => onNavigate(target));
  return (
    <TypedCard
      appearance={kind === 'highlight' ? { ...appearance, ...HIGHLIGHTED } : appearance}
      {...(onOpen && { onOpen, openLabel: title })}
    >
      {kind !== 'highlight' && <p className={styles.headline}>{headline}</p>}
      {kind === 'note' || kind === 'highlight' ? (
        <CaptureQuote
          variant={kind}
          label={fileName || translate(ctx, `chat.card.capture.${kind}`)}
          excerpt={excerpt}
          processing={processing}
          time={timestampLabel(ctx, props.timestamp)}
          copyLabel={translate(ctx, 'chat.card.capture.copy')}
        />
      ) : (
        <div className={styles.file}>
          <CaptureThumb capture={capture} />
          <span className={styles.title}>{title}</span>
          {onOpen && <ChevronRight {...iconStroke(16)} aria-hidden />}
        </div>
      )}
    </TypedCard>
  );
}

export function CaptureThumb({ capture: { kind, resourceId, fileType } }: { capture: CaptureCardData }) {
  return (
    <span className={styles.thumb} data-kind={kind}>
      {kind === 'photo' && <CaptureImageThumb resourceId={resourceId} />}
      {kind === 'video' && (
        <span className={styles.play}>
          <Play size={9} fill="currentColor" aria-hidden />
        </span>
      )}
      {kind === 'recording' && (
        <>
          <Music size={15} strokeWidth={1.4} aria-hidden />
          {fileType ? fileType.slice(0, 4).toUpperCase() : 'AUDIO'}
        </>
      )}
      {kind === 'file' && <FileText {...iconStroke(16)} aria-hidden />}
    </span>
  );
}

export const CaptureImageThumb = ({ resourceId, alt = '' }: { resourceId?: string | undefined; alt?: string }) =>
  resourceId ? <LoadedImage url={imageUrl({ resourceId })} alt={alt} draggable={false} thumbnail /> : <ImageFallback />;
