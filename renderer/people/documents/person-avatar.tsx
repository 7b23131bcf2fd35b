import { useTranslation } from 'react-i18next';
import { Avatar } from '../../ui/avatars/avatar.tsx';
import { personIdentity } from '../../ui/avatars/identity.ts';
import styles from './person-avatar.module.css';
import type { PersonCardView } from './use-people.ts';

export type PersonFace = Pick<PersonCardView, 'id' | 'name' | 'unseen'> & { readonly avatarUrl?: string | null };

/** Somebody's face, with a dot when there is news about them. */
export function PersonDocumentAvatar({ person, size }: { person: PersonFace; size: number }) {
  const { t } = useTranslation();
  const { id, name, avatarUrl, unseen } = person;
  const label = t('memory.aboutYou.updatedBadge');
  return (
    <span className={styles.avatar}>
      <Avatar size={size} name={name} seedKey={personIdentity(id)} imageUrl={avatarUrl ?? undefined} />
      {unseen && <span role="img" className={styles.dot} aria-label={label} data-tooltip={label} data-unseen-person />}
    </span>
  );
}
