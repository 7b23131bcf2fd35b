import BookOpen from 'lucide-react/icons/book-open';
import Check from 'lucide-react/icons/check';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { type MouseEvent, memo, type ReactNode, useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { useMemorySection } from '../../memory/section-context.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import { SkeletonBlock, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { useGrowingCount } from '../../ui/use-growing-count.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { PersonDocumentAvatar } from '../documents/person-avatar.tsx';
import type { PersonCardView } from '../documents/use-people.ts';
import styles from './people-list.module.css';

type OnPerson = (person: PersonCardView) => void;

/** The user is choosing who becomes one. */
export interface PeopleSelection {
  /** The one who was chosen first remains. */
  readonly selectedIds: readonly string[];
  readonly onToggle: OnPerson;
  readonly onMerge: () => void;
}

export interface PeopleDocumentListProps {
  people: readonly PersonCardView[];
  onOpen: OnPerson;
  selection?: PeopleSelection | undefined;
  /** Stands above the rows. */
  status?: ReactNode;
  /** More people may come. */
  searching?: boolean;
}

const FACE_SIZE = 36;
const FIRST_ROWS = 50;

/** Everybody who has a document. */
export function PeopleDocumentList({ people, onOpen, selection, status, searching = false }: PeopleDocumentListProps) {
  const { t } = useTranslation();
  const { setNav, openMenu } = useMemorySection();
  useLayoutEffect(() => setNav({ level: 'list' }), [setNav]);
  const shownCount = useGrowingCount(people.length, FIRST_ROWS);
  const handlers = useSteadyRecord({
    onPress: (person: PersonCardView) => (selection?.onToggle ?? onOpen)(person),
    onContextMenu(event: MouseEvent, person: PersonCardView) {
      event.preventDefault();
      if (!selection && !person.merging)
        openMenu(
          event,
          standardMemoryMenu(() => onOpen(person)),
        );
    },
  });
  if (people.length === 0 && !searching) return <p className={styles.empty}>{t('memory.people.document.empty')}</p>;
  const selectedIds = new Set(selection?.selectedIds);
  return (
    <div className={styles.people} data-selecting={selection ? true : undefined}>
      {status}
      <ul>
        {people.slice(0, shownCount).map((person) => (
          <PersonRow key={person.id} person={person} selected={selection && selectedIds.has(person.id)} {...handlers} />
        ))}
        {searching && <PersonRowSkeletons />}
      </ul>
      {selection && (
        <div className={styles.mergeBar} data-page-end>
          <Button variant="primary" disabled={selectedIds.size < 2} onClick={selection.onMerge}>
            {t('memory.people.merge.action', { number: selectedIds.size })}
          </Button>
        </div>
      )}
    </div>
  );
}

export const standardMemoryMenu = (onOpen: (() => void) | undefined): ContextMenuItem[] =>
  onOpen ? [{ label: i18n.t('memory.action.open'), icon: BookOpen, onClick: onOpen }] : [];

interface PersonRowProps {
  person: PersonCardView;
  /** Undefined while nobody can be chosen. */
  selected: boolean | undefined;
  onPress: OnPerson;
  onContextMenu: (event: MouseEvent, person: PersonCardView) => void;
}

/** There can be thousands, of which a change concerns one. */
const PersonRow = memo(({ person, selected, onPress, onContextMenu }: PersonRowProps) => {
  const { t } = useTranslation();
  const { name, relationship, merging } = person;
  const isSelecting = selected !== undefined;
  return (
    <li onContextMenu={(event) => onContextMenu(event, person)}>
      <button
        type="button"
        className={styles.row}
        {...(isSelecting && { role: 'checkbox', 'aria-checked': selected })}
        disabled={merging}
        aria-busy={merging || undefined}
        data-person={person.id}
        onClick={() => onPress(person)}
      >
        <PersonDocumentAvatar person={person} size={FACE_SIZE} />
        <span className={styles.words}>
          <strong>
            <span className={styles.text}>{name || t('memory.people.unknownPerson')}</span>
          </strong>
          {merging ? (
            <small>
              <Spinner size={12} />
              {t('memory.people.merge.merging')}
            </small>
          ) : (
            relationship && (
              <small>
                <span className={styles.text}>{relationship}</span>
              </small>
            )
          )}
        </span>
        {isSelecting ? (
          <span className={styles.check}>{selected && <Check size={12} strokeWidth={3} aria-hidden />}</span>
        ) : (
          <ChevronRight {...iconStroke(16)} className={styles.chevron} aria-hidden />
        )}
      </button>
    </li>
  );
}, isEqual);

const PLACEHOLDER_ROWS = ['a', 'b', 'c'];
const PLACEHOLDER_LINES = [
  { width: '40%', height: 12 },
  { width: '64%', height: 10 },
];

/** Stand for people who may come. */
export const PersonRowSkeletons = () =>
  PLACEHOLDER_ROWS.map((key) => (
    <li key={key} className={styles.row} aria-hidden>
      <SkeletonBlock width={FACE_SIZE} height={FACE_SIZE} radius="full" />
      <SkeletonStack gap={6} lines={PLACEHOLDER_LINES} className={styles.lines} />
    </li>
  ));
