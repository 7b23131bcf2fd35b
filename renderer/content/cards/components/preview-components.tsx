import Play from 'lucide-react/icons/play';
import type { JsonRecord } from '../../../../common/loose-values.ts';
import { ImageFallback } from '../../../ui/files/image-fallback.tsx';
import { isZeluDeepLink } from '../../../ui/links/deep-link.ts';
import { type CardContext, translate } from '../card-context.ts';
import { SlotEmailPreview } from '../slots/email-preview.tsx';
import {
  SlotAudioPlayer,
  SlotImageOneUp,
  SlotImagePreview,
  SlotLinkPreview,
  SlotMapPin,
  SlotSlidePreview,
  SlotStorePin,
} from '../slots/previews.tsx';
import { GenericImage, Thumb } from './card-image.tsx';
import styles from './components.module.css';
import { actionablePreview, type Draw, maxItems, opening } from './drawing.tsx';
import { FileArtifactCard, fileNameWithType, resourceIdFromReferenceUrl } from './files.tsx';
import { asNumber, displayText, emailSenderName, firstGiven, formatDurationMs, itemTexts, linkHost, recordsOf } from './values.ts';

/** Components that show a glimpse of something else, and lead there. */

const LINK_GLYPH = '🔗';

const joined = (...parts: readonly string[]) => parts.filter(Boolean).join(' · ');

export const drawLink: Draw = ({ component, props, componentAction }) => {
  const named = recordsOf(props.links);
  const links = (named.length > 0 ? named : [props]).flatMap((link) => {
    const url = displayText(link.url);
    const title = displayText(link.title) || url || component.fallbackText;
    const source = firstGiven(link, ['source', 'snippet']) || (isZeluDeepLink(url) ? '' : linkHost(url));
    return title ? { url, title, source, thumb: firstGiven(link, ['thumbUrl', 'imageUrl']) } : [];
  });
  return (
    links.length > 0 && (
      <div className={styles.stack}>
        {links.map(({ url, title, source, thumb }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same link can come twice
          <div key={index}>
            {actionablePreview(
              <SlotLinkPreview thumb={<Thumb url={thumb} glyph={LINK_GLYPH} />} title={title} source={source || undefined} />,
              opening(url, componentAction),
              title,
            )}
          </div>
        ))}
      </div>
    )
  );
};

const TITLE_KEYS = ['title', 'name', 'subject'];

export const drawReferenceItem: Draw = ({ component, props, componentAction }) => {
  const url = displayText(props.url);
  const title = firstGiven(props, TITLE_KEYS) || component.fallbackText;
  const source = firstGiven(props, ['source', 'subtitle', 'snippet']) || (isZeluDeepLink(url) ? '' : url);
  const thumb = <Thumb url={firstGiven(props, ['thumbUrl', 'imageUrl', 'preview'])} glyph={LINK_GLYPH} />;
  return actionablePreview(
    <SlotLinkPreview thumb={thumb} title={title} source={source || undefined} />,
    opening(url, componentAction),
    title || source || component.type,
  );
};

export const drawFile: Draw = ({ component: { type, fallbackText }, props, componentAction, severalFiles }) => {
  const url = displayText(props.url);
  return (
    <FileArtifactCard
      type={type}
      title={fileNameWithType(type, firstGiven(props, TITLE_KEYS) || fallbackText, props)}
      resourceId={resourceIdFromReferenceUrl(url)}
      presentation={type === 'Doc' && props.kind === 'presentation'}
      listed={severalFiles}
      onOpen={opening(url, componentAction)}
    />
  );
};

export const drawSlide: Draw = ({ component, props, componentAction }) => {
  const [index, total] = [displayText(props.index), displayText(props.total)];
  const caption = index && total ? `${index}/${total}` : undefined;
  const slide = <Thumb url={firstGiven(props, ['imageUrl', 'thumbUrl'])} glyph="▧" />;
  return actionablePreview(
    <SlotSlidePreview caption={caption}>
      <div className={styles.slide}>{slide}</div>
    </SlotSlidePreview>,
    componentAction,
    component.fallbackText || caption || component.type,
  );
};

export interface GenericEmailPreviewProps {
  props: JsonRecord;
  ctx: CardContext;
  onOpen?: (() => void) | undefined;
}

export function GenericEmailPreview({ props, ctx, onOpen }: GenericEmailPreviewProps) {
  const label = translate(ctx, 'chat.card.generic.email');
  const subject = displayText(props.subject);
  const recipients = itemTexts(props.to).join(', ') || displayText(props.to);
  return (
    <SlotEmailPreview
      label={label}
      lines={[emailSenderName(displayText(props.sender)), recipients, subject].filter(Boolean)}
      body={displayText(props.snippet) || undefined}
      onOpen={onOpen}
      openLabel={subject || label}
      expandLabels={{ more: translate(ctx, 'chat.card.generic.email.expand'), less: translate(ctx, 'common.showLess') }}
      collapsible={!ctx.emailAlwaysExpanded}
    />
  );
}

export const drawEmail: Draw = ({ props, ctx, componentAction }) => (
  <GenericEmailPreview props={props} ctx={ctx} onOpen={componentAction} />
);

// Pictures

export const drawImageOneUp: Draw = ({ props, ctx }) => {
  const [image] = recordsOf(props.images);
  if (!image) return null;
  const url = displayText(image.url);
  const name = firstGiven(image, ['caption', 'alt']) || translate(ctx, 'memory.files.kind.image');
  return <SlotImageOneUp image={url ? <GenericImage url={url} alt={name} /> : <ImageFallback variant="preview" />} />;
};

function pictureOf(image: JsonRecord) {
  const url = displayText(image.url);
  return url ? <GenericImage url={url} alt={firstGiven(image, ['alt', 'caption'])} thumbnail /> : <ImageFallback />;
}

const drawImageSet =
  (layout: 'row' | 'grid'): Draw =>
  ({ component, props }) => {
    const images = recordsOf(props.images).slice(0, maxItems(component, 4));
    const caption = images.map((image) => firstGiven(image, ['caption', 'alt'])).find(Boolean);
    return images.length > 0 && <SlotImagePreview layout={layout} images={images.map(pictureOf)} caption={caption} />;
  };

export const drawImageRow = drawImageSet('row');
export const drawImageGrid = drawImageSet('grid');

// Places, media and things to buy

export const drawMapPin: Draw = ({ props }) => {
  const label = displayText(props.address) || displayText(props.title);
  return label && <SlotMapPin map={<div className={styles.map} aria-hidden />} label={`📍 ${label}`} />;
};

export const drawStorePin: Draw = ({ component, props, componentAction }) => {
  const name = displayText(props.name) || component.fallbackText;
  const rating = displayText(props.rating);
  return (
    name && (
      <SlotStorePin
        thumb={<Thumb url={displayText(props.thumbUrl)} glyph="🏬" />}
        name={name}
        meta={joined(rating && `⭐ ${rating}`, displayText(props.distance), displayText(props.address)) || undefined}
        onOpen={opening(displayText(props.mapUrl), componentAction)}
      />
    )
  );
};

export const drawAudioPlayer: Draw = ({ props, componentAction }) => (
  <SlotAudioPlayer
    progress={0}
    currentTime="00:00"
    duration={formatDurationMs(asNumber(props.durationMs, 0))}
    onToggle={opening(displayText(props.url), componentAction)}
  />
);

export const drawVideo: Draw = ({ component, props }) => {
  const [url, title, source, thumb] = [props.url, props.title, props.source, props.thumbUrl].map((value) => displayText(value));
  const duration = asNumber(props.durationMs, 0);
  if (!url) return null;
  return actionablePreview(
    <div className={styles.video}>
      <div className={styles.stage}>
        {thumb && <Thumb url={thumb} glyph="" />}
        <Play size={18} fill="currentColor" aria-hidden />
        {duration > 0 && <span className={styles.badge}>{formatDurationMs(duration)}</span>}
      </div>
      {firstGiven(props, ['title', 'source']) && (
        <div className={styles.information}>
          {title && <span className={styles.title}>{title}</span>}
          {source && <span className={styles.muted}>{source}</span>}
        </div>
      )}
    </div>,
    opening(url),
    title || component.fallbackText || url,
  );
};

export const drawProduct: Draw = ({ component, props, componentAction }) => {
  const name = displayText(props.name) || component.fallbackText;
  const [price, description] = [joined(displayText(props.price), displayText(props.condition)), displayText(props.description)];
  if (!name) return null;
  return actionablePreview(
    <div className={styles.product}>
      <div className={styles.productImage}>
        <Thumb url={displayText(props.imageUrl)} glyph="◇" />
      </div>
      <div className={styles.information}>
        <span className={styles.title}>{name}</span>
        {price && <span>{price}</span>}
        {description && <span className={styles.muted}>{description}</span>}
      </div>
    </div>,
    opening(displayText(props.url), componentAction),
    name,
  );
};
