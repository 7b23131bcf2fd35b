import { type MouseEvent, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import styles from './conflict-card.module.css';

/** A line of the user, and what Zelu has found instead. */
export interface DocumentConflict {
  readonly id: string;
  readonly sectionTitle: string;
  readonly current: string;
  readonly proposed: string;
  readonly source: string;
  /** The user's choice is on its way. */
  readonly resolving: boolean;
}

export interface AboutYouConflictCardProps {
  conflict: DocumentConflict;
  onResolve: (id: string, accept: boolean) => void;
}

/** An answered card leaves its place to the next one, which would take the second click of a double click. */
function keepFromSecondClick(event: MouseEvent): void {
  if (event.detail > 1) event.stopPropagation();
}

export function AboutYouConflictCard({ conflict, onResolve }: AboutYouConflictCardProps) {
  const { id, sectionTitle, current, proposed, source, resolving } = conflict;
  const { t } = useTranslation();
  const titleId = useId();
  const lines = [
    { label: t('memory.aboutYou.conflictCard.current'), text: current, other: proposed },
    {
      label: source ? t('memory.aboutYou.conflictCard.proposedFrom', { source }) : t('memory.aboutYou.conflictCard.proposed'),
      text: proposed,
      other: current,
    },
  ];
  return (
    <Card
      as="section"
      radius="2-5xl"
      background="var(--zelu-surface)"
      className={styles.card}
      aria-labelledby={titleId}
      aria-busy={resolving}
    >
      <h3 id={titleId}>
        {sectionTitle
          ? t('memory.aboutYou.conflictCard.titleInSection', { section: sectionTitle })
          : t('memory.aboutYou.conflictCard.title')}
      </h3>
      <dl>
        {lines.map(({ label, text, other }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              <Difference text={text} other={other} />
            </dd>
          </div>
        ))}
      </dl>
      <div className={styles.answers} onClickCapture={keepFromSecondClick}>
        <Button size="compact" variant="primary" disabled={resolving} onClick={() => onResolve(id, true)}>
          {t('memory.aboutYou.conflictCard.accept')}
        </Button>
        <Button size="compact" disabled={resolving} onClick={() => onResolve(id, false)}>
          {t('memory.aboutYou.conflictCard.keep')}
        </Button>
      </div>
    </Card>
  );
}

/** Only the words that the other text hasn't are strong. */
function Difference({ text, other }: { text: string; other: string }) {
  const [words, others] = [text, other].map((text) => text.split(/(?<=\s)/)) as [string[], string[]];
  const most = Math.min(words.length, others.length);
  let start = 0;
  while (start < most && words[start] === others[start]) start++;
  let same = 0;
  while (same < most - start && words.at(-1 - same) === others.at(-1 - same)) same++;
  const end = words.length - same;
  return (
    <>
      {words.slice(0, start)}
      <strong>{words.slice(start, end)}</strong>
      {words.slice(end)}
    </>
  );
}
