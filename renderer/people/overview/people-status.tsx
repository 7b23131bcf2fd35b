import { useTranslation } from 'react-i18next';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { appList } from '../documents/people-apps.ts';
import type { PeopleDiscoveryNotice } from '../documents/people-discovery.ts';
import styles from './people-status.module.css';

export type PeopleSearchState = Extract<PeopleDiscoveryNotice, { kind: 'finding' | 'found' }>;

/** What the search for people in the user's apps is doing, or has found. */
export function OverviewPeopleStatus({ state }: { state: PeopleSearchState }) {
  const { t } = useTranslation();
  const apps = appList(state.apps);
  return (
    <p role="status" className={styles.status}>
      {state.kind === 'finding' && <Spinner size={12} />}
      {state.kind === 'finding' ? t('memory.people.finding', { apps }) : t('memory.people.found', { apps, count: state.count })}
    </p>
  );
}
