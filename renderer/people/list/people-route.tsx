import Merge from 'lucide-react/icons/merge';
import Search from 'lucide-react/icons/search';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MemorySection } from '../../memory/memory-section.tsx';
import { useServerRoute } from '../../server/auth-state.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { PageActionButton } from '../../ui/controls/page-action-button.tsx';
import { useMemoryBodyStatus } from '../../ui/transitions/body-status.ts';
import { type MemoryPageTarget, memoryTargetToWorkspaceTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { useWorkspaceShellActions } from '../../workspace/shell-actions.tsx';
import { usePeopleMerge } from '../documents/people-actions.ts';
import { usePeopleDiscovery } from '../documents/people-discovery.ts';
import { PersonDocument } from '../documents/person-page.tsx';
import { type PersonCardView, usePeopleDocuments, usePeopleListQuery } from '../documents/use-people.ts';
import { OverviewPeopleStatus } from '../overview/people-status.tsx';
import styles from './people-list.module.css';
import { PeopleDocumentList, PersonRowSkeletons } from './people-list.tsx';

type OnOpenRoute = (target: MemoryPageTarget) => void;

/** The people whom the user meets, or one of them. */
export function PeopleDocumentRoute({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  const personId = detailTarget?.routeId === 'memory.people' ? detailTarget.personId : undefined;
  const open: OnOpenRoute = (target) => onOpenRoute(memoryTargetToWorkspaceTarget(target));
  if (personId === undefined) return <PeopleList onOpenRoute={open} />;
  return (
    <MemorySection section="people" detailActive onOpenRoute={open} contentNode={<PersonDocument key={personId} personId={personId} />} />
  );
}

function PeopleList({ onOpenRoute }: { onOpenRoute: OnOpenRoute }) {
  const { t } = useTranslation();
  const { enabled } = useServerRoute();
  const people = usePeopleDocuments(enabled);
  const notice = usePeopleDiscovery(enabled);
  const merge = usePeopleMerge();
  /** In the order in which they were chosen; nothing while nobody is to be chosen. */
  const [chosen, setChosen] = useState<readonly string[]>();
  const chosenPeople = chosen?.flatMap((id) => people.find((person) => person.id === id) ?? []) ?? [];
  const selectedIds = chosenPeople.map(({ id }) => id);

  const selection = chosen && {
    selectedIds,
    onToggle({ id, merging }: PersonCardView) {
      if (!merging) setChosen(selectedIds.includes(id) ? selectedIds.filter((each) => each !== id) : [...selectedIds, id]);
    },
    async onMerge() {
      if (selectedIds.length >= 2 && (await merge(chosenPeople))) setChosen(undefined);
    },
  };
  const canMerge = people.filter(({ merging }) => !merging).length >= 2;
  const cancelLabel = t('common.cancel');
  const mergeLabel = (
    <span className={styles.mergeLabel}>
      <Merge {...iconStroke(16)} aria-hidden />
      {t('memory.people.merge.button')}
    </span>
  );
  return (
    <MemorySection
      section="people"
      detailActive={false}
      onOpenRoute={onOpenRoute}
      headerActions={
        <>
          <PeopleSearchButton />
          {(chosen || canMerge) && (
            <PageActionButton alternateLabel={chosen ? mergeLabel : cancelLabel} onClick={() => setChosen(chosen ? undefined : [])}>
              {chosen ? cancelLabel : mergeLabel}
            </PageActionButton>
          )}
        </>
      }
      contentNode={
        <ReadPeople enabled={enabled}>
          <PeopleDocumentList
            people={people}
            onOpen={({ id, merging }) => !merging && onOpenRoute({ section: 'people', personId: id })}
            selection={selection}
            status={(notice?.kind === 'finding' || notice?.kind === 'found') && <OverviewPeopleStatus state={notice} />}
            searching={notice?.kind === 'finding'}
          />
        </ReadPeople>
      }
    />
  );
}

/** Says that there is nobody only once that is known. */
function ReadPeople({ enabled, children }: { enabled: boolean; children: React.ReactNode }) {
  const { t } = useTranslation();
  const { data, error, mutate } = usePeopleListQuery(enabled);
  const hasFailed = data ? !data.available : error !== undefined;
  const status = useMemoryBodyStatus(hasFailed ? 'error' : data ? 'ready' : 'loading', data !== undefined);
  if (status === 'pending') return null;
  // The query itself tells of a failure.
  if (status === 'error') return <RouteState text={t('memory.people.loadFailed')} onRetry={() => void mutate().catch(() => {})} />;
  if (status !== 'loading') return children;
  return (
    <ul className={styles.people} aria-busy>
      <PersonRowSkeletons />
    </ul>
  );
}

function PeopleSearchButton() {
  const { t } = useTranslation();
  const search = useWorkspaceShellActions()?.openGlobalSearch;
  if (!search) return null;
  return (
    <IconButton variant="ghost" size="md" label={t('navigation.globalSearch.label')} data-people-search onClick={search}>
      <Search {...iconStroke(16)} aria-hidden />
    </IconButton>
  );
}
