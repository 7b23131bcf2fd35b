/*
 * Lays out thumbnails, images, slides, a map and an audio bar from nodes that the caller has
 * already built. None of these components keeps state; progress, times and handlers come in as
 * props. Optional captions and details are checked against undefined, so an empty element is left
 * out only when the prop is missing. The store pin and the audio player have buttons of their own,
 * which keep their clicks from the card through `alone`.
 */
import Play from 'lucide-react/icons/play';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../../ui/controls/icon-stroke.ts';
import { alone } from './choices.tsx';
import styles from './previews.module.css';

/** Slots that show a glimpse of something else. The component that places one also makes it a button or a link. */

export const SlotLinkPreview = ({ thumb, title, source }: { thumb: ReactNode; title: ReactNode; source?: ReactNode }) => (
  <div className={styles.link}>
    <span className={styles.linkThumb}>{thumb}</span>
    <span className={styles.linkBody}>
      <span className={styles.linkTitle}>{title}</span>
      {source !== undefined && <span className={styles.small}>{source}</span>}
    </span>
  </div>
);

export const SlotImageOneUp = ({ image }: { image: ReactNode }) => <div className={styles.oneUp}>{image}</div>;

/** In degrees, used in turn. */
export const ROW_ROTATIONS = [-7, 0, 7.71, -4.67, 10.58];

export interface SlotImagePreviewProps {
  /** "row" lays them on each other like photographs on a table. */
  layout?: 'grid' | 'row';
  /**
   * Their order matters in a row, where it sets both the tilt and which image lies on top.
   */
  images: readonly ReactNode[];
  caption?: ReactNode;
}

/**
 * In a row the rotations repeat once they run out: the sixth image, index 5, takes entry 5 % 5 = 0
 * and tilts by -7 degrees like the first. The rising `zIndex` puts each image above the one before
 * it. A grid gets no inline style, so its images stay straight.
 */
export const SlotImagePreview = ({ layout = 'grid', images, caption }: SlotImagePreviewProps) => (
  <figure className={styles.images}>
    <div className={styles.imageSet} data-layout={layout}>
      {images.map((image, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: an image is known by its place
          key={index}
          className={styles.image}
          style={layout === 'row' ? { rotate: `${ROW_ROTATIONS[index % ROW_ROTATIONS.length]}deg`, zIndex: index } : undefined}
        >
          {image}
        </div>
      ))}
    </div>
    {caption !== undefined && <figcaption className={styles.muted}>{caption}</figcaption>}
  </figure>
);

/**
 * `behind` comes before the slide in the markup and is left out entirely when not given, so a
 * single slide has no empty sheet at its back.
 */
export const SlotSlidePreview = ({ behind, caption, children }: { behind?: ReactNode; caption?: ReactNode; children: ReactNode }) => (
  <figure className={styles.slides}>
    <div className={styles.slideStack}>
      {behind !== undefined && <div className={styles.slideBehind}>{behind}</div>}
      <div className={styles.slide}>{children}</div>
    </div>
    {caption !== undefined && <figcaption className={styles.muted}>{caption}</figcaption>}
  </figure>
);

export const SlotMapPin = ({ map, label }: { map: ReactNode; label: ReactNode }) => (
  <div className={styles.map}>
    {map}
    <span className={styles.mapLabel}>{label}</span>
  </div>
);

export interface SlotStorePinProps {
  thumb: ReactNode;
  name: ReactNode;
  meta?: ReactNode;
  /**
   * May be missing. The pin is then still a button that swallows its press, but nothing opens.
   */
  onOpen?: (() => void) | undefined;
}

/**
 * Already a button, so `thumb`, `name` and `meta` must not contain buttons or links, and the pin
 * itself must not be placed inside one.
 */
export const SlotStorePin = ({ thumb, name, meta, onOpen }: SlotStorePinProps) => (
  <button type="button" className={styles.store} onClick={alone(onOpen)}>
    <span className={styles.storeThumb}>{thumb}</span>
    <span className={styles.storeBody}>
      <span className={styles.storeName}>{name}</span>
      {meta !== undefined && <span className={styles.small}>{meta}</span>}
    </span>
  </button>
);

export interface SlotAudioPlayerProps {
  /** The part that was played, from 0 to 1. */
  progress?: number;
  /**
   * Shown as given, like `duration`. Neither is computed from `progress`, so the caller has to
   * keep them in step.
   */
  currentTime: ReactNode;
  duration: ReactNode;
  onToggle?: (() => void) | undefined;
}

/**
 * Only draws the state of playback and plays nothing itself. The width of the track is clamped:
 * 0.35 gives 35%, -0.2 gives 0% and 1.7 gives 100%, so a position slightly past the end can't
 * spill out of the bar.
 */
export function SlotAudioPlayer({ progress = 0, currentTime, duration, onToggle }: SlotAudioPlayerProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.audio}>
      <button type="button" className={styles.play} aria-label={t('common.play')} onClick={alone(onToggle)}>
        <Play {...iconStroke(16)} fill="currentColor" aria-hidden />
      </button>
      <div className={styles.audioBody}>
        <div className={styles.audioTrack}>
          <div style={{ width: `${Math.min(1, Math.max(0, progress)) * 100}%` } as CSSProperties} />
        </div>
        <div className={styles.audioTimes}>
          <span>{currentTime}</span>
          <span>{duration}</span>
        </div>
      </div>
    </div>
  );
}
