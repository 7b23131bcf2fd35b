import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import type { SidekickTemplate } from '../models.ts';
import { SidekickIcon } from '../sidekick-icon.tsx';
import type { SheetFact, SheetSample } from './directory-views.ts';
import styles from './routine-sheet.module.css';

export interface RoutineSheetBodyProps extends Pick<SidekickTemplate, 'name' | 'icon' | 'iconUrl'> {
  tagline?: string;
  facts: readonly SheetFact[];
  samples: readonly SheetSample[];
  /** The one thing to do here. It stays in sight at the bottom. */
  action?: ReactNode;
  /** Says where the examples come from. */
  note?: string;
}

/** A routine's card grown large, with what it would bring. */
export function RoutineSheetBody({ name, tagline, icon, iconUrl, facts, samples, action, note }: RoutineSheetBodyProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.sheet}>
      <header>
        <SidekickIcon icon={icon} iconUrl={iconUrl} large />
        <h2>{name}</h2>
        {tagline && <p>{tagline}</p>}
      </header>
      {facts.length > 0 && (
        <dl className={styles.facts}>
          {facts.map(({ label, value }) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {samples.length > 0 && (
        <section className={styles.samples}>
          <h3>{t('sidekick.library.samplesTitle')}</h3>
          {samples.map(({ caption, markdown, imageUrl }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name, and keep their order
            <figure key={place}>
              <figcaption>{caption}</figcaption>
              <div className={styles.sample}>
                {imageUrl && <ResourceImage url={imageUrl} alt="" />}
                <Markdown text={markdown} appear={false} />
              </div>
            </figure>
          ))}
          <p className={styles.note}>{note ?? t('sidekick.library.samplesNote')}</p>
        </section>
      )}
      {action && <RoutineSheetAction>{action}</RoutineSheetAction>}
    </div>
  );
}

export const RoutineSheetAction = ({ children }: { children: ReactNode }) => <div className={styles.action}>{children}</div>;
