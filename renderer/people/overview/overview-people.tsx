import ArrowRight from 'lucide-react/icons/arrow-right';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { connectorBrandIcon } from '../../ui/brands/connector-icons.tsx';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { useHiddenEdges } from '../../ui/hidden-edges.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { SkeletonBlock, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { PeopleApp } from '../documents/people-apps.ts';
import type { PeopleDiscoveryNotice } from '../documents/people-discovery.ts';
import { PersonDocumentAvatar } from '../documents/person-avatar.tsx';
import type { PersonCardView } from '../documents/use-people.ts';
import styles from './overview-people.module.css';
import badge from './people-empty-badge.svg';
import { OverviewPeopleStatus } from './people-status.tsx';

/** The people on the first page of the memory. */

export type OverviewPeopleState =
  | (Extract<PeopleDiscoveryNotice, { kind: 'connect' }> & { readonly onConnect: () => void })
  | Exclude<PeopleDiscoveryNotice, { kind: 'connect' }>;

export interface OverviewPeople {
  readonly people: readonly PersonCardView[];
  readonly onOpen: (person: Pick<PersonCardView, 'id'>) => void;
  readonly state: OverviewPeopleState | null;
  /** A card in front of the people that asks who of them is the same. */
  readonly merge?: ReactNode;
}

export function OverviewPeopleBlock({ people, onOpen, state, merge, onOpenAll }: OverviewPeople & { onOpenAll: () => void }) {
  const { t } = useTranslation();
  if (people.length === 0 && !state && !merge) return null;
  const action = people.length > 0 ? { label: t('common.all'), onClick: onOpenAll } : undefined;
  return (
    <section>
      <SectionHeader size="md" title={t('memory.section.people')} action={action} />
      {!merge && (state?.kind === 'connect' || state?.kind === 'nobody') ? (
        <OverviewPeopleEmpty state={state} />
      ) : (
        <PeopleRow people={people} onOpen={onOpen} finding={state?.kind === 'finding'} merge={merge} />
      )}
      {(state?.kind === 'finding' || state?.kind === 'found') && (
        <div className={styles.status}>
          <OverviewPeopleStatus state={state} />
        </div>
      )}
    </section>
  );
}

interface PeopleRowProps extends Pick<OverviewPeople, 'people' | 'onOpen' | 'merge'> {
  /** More people may come. */
  finding: boolean;
}

function PeopleRow({ people, onOpen, finding, merge }: PeopleRowProps) {
  const { ref, edges, onScroll } = useHiddenEdges<HTMLDivElement>('x', people.length + (merge ? 1 : 0));
  return (
    <div
      ref={ref}
      className={styles.row}
      data-hidden-left={edges.start || undefined}
      data-hidden-right={edges.end || undefined}
      onScroll={onScroll}
    >
      {merge}
      {people.map((person) => (
        <PersonDocumentCard key={person.id} person={person} onOpen={onOpen} />
      ))}
      {finding && <OverviewPeopleFindingCards />}
    </div>
  );
}

type CardPerson = Pick<PersonCardView, 'id' | 'name' | 'relationship' | 'unseen'> & Partial<PersonCardView>;

const FACE_SIZE = 36;

function PersonDocumentCard({ person, onOpen }: { person: CardPerson; onOpen: OverviewPeople['onOpen'] }) {
  const { id, name, relationship, merging } = person;
  return (
    <Card
      as="button"
      border="none"
      interactive={!merging}
      background="var(--zelu-surface)"
      className={styles.card}
      disabled={merging}
      aria-busy={merging || undefined}
      data-person-card={id}
      onClick={() => onOpen(person)}
    >
      <PersonDocumentAvatar person={person} size={FACE_SIZE} />
      <strong>{name}</strong>
      {relationship && <small>{relationship}</small>}
    </Card>
  );
}

const FINDING_CARDS = ['a', 'b', 'c'];
const FINDING_LINES = [
  { width: '56%', height: 12 },
  { width: '82%', height: 10 },
];

const OverviewPeopleFindingCards = () =>
  FINDING_CARDS.map((key) => (
    <Card key={key} border="none" elevation="none" className={classNames(styles.card, styles.finding)} aria-hidden>
      <SkeletonBlock width={FACE_SIZE} height={FACE_SIZE} radius="full" />
      <SkeletonStack gap={6} lines={FINDING_LINES} />
    </Card>
  ));

// Nobody yet

const GHOSTS = ['a', 'b', 'c', 'd'];

function OverviewPeopleEmpty({ state }: { state: Extract<OverviewPeopleState, { kind: 'connect' | 'nobody' }> }) {
  const { t } = useTranslation();
  if (state.kind === 'nobody') {
    return (
      <div className={styles.nobody}>
        <svg aria-hidden>
          <rect x="0.5" y="0.5" rx="16" />
        </svg>
        <img src={badge} alt="" width={72} height={72} />
        <p>{t('memory.people.nobody.title')}</p>
      </div>
    );
  }
  return (
    <div className={styles.connect}>
      <div className={styles.ghosts} aria-hidden inert>
        {GHOSTS.map((key) => (
          <Card key={key} border="none" background="var(--zelu-surface)" className={styles.card}>
            <SkeletonBlock width={FACE_SIZE} height={FACE_SIZE} radius="full" />
          </Card>
        ))}
      </div>
      <div className={styles.invitation}>
        <div className={styles.logos}>
          {state.apps.map((app) => (
            <span key={app.key}>
              <AppLogo app={app} />
            </span>
          ))}
        </div>
        <p>{t('memory.people.connect.title')}</p>
        <Button variant="primary" size="compact" shape="pill" onClick={state.onConnect}>
          {t('memory.people.connect.action')}
          <ArrowRight {...iconStroke(14)} aria-hidden />
        </Button>
      </div>
    </div>
  );
}

function AppLogo({ app: { key, logoUrl } }: { app: PeopleApp }) {
  if (logoUrl) return <img src={logoUrl} alt="" draggable={false} />;
  const Glyph = connectorBrandIcon(key, key);
  return Glyph && <Glyph />;
}
