import { useTranslation } from 'react-i18next';
import type { PreviewSlide } from '../../../common/documents/content.ts';
import { PreviewNotice } from './preview-notice.tsx';
import styles from './slides-content.module.css';

/** The texts of a slide deck, one slide below the other. */
export function FileSlidesContent({ slides, truncated }: { slides: readonly PreviewSlide[]; truncated: boolean }) {
  const { t } = useTranslation();
  if (slides.length === 0) return <PreviewNotice>{t('memory.files.preview.notReturned')}</PreviewNotice>;
  return (
    <>
      <ol className={styles.slides} data-text-selectable="true">
        {slides.map(({ index, title, lines }) => (
          <li key={index}>
            <span className={styles.label}>{t('memory.files.preview.slide', { index })}</span>
            {title && <h3>{title}</h3>}
            {lines.length > 0 && (
              <ul>
                {lines.map((line, place) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: The same line can stand there twice.
                  <li key={place}>{line}</li>
                ))}
              </ul>
            )}
          </li>
        ))}
      </ol>
      {truncated && <PreviewNotice>{t('memory.files.preview.slidesTruncated', { shown: slides.length })}</PreviewNotice>}
    </>
  );
}
