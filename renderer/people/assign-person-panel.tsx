import Check from 'lucide-react/icons/check';
import Search from 'lucide-react/icons/search';
import UserRoundPlus from 'lucide-react/icons/user-round-plus';
import X from 'lucide-react/icons/x';
import { type KeyboardEvent, memo, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isVisibleText } from '../../common/visible-text.ts';
import { Button } from '../ui/controls/button.tsx';
import { BareInput } from '../ui/controls/field.tsx';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { Tag } from '../ui/controls/tag.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { isComposing } from '../ui/input-method.ts';
import { useLatest } from '../use-latest.ts';
import styles from './assign-person-panel.module.css';
import { MatchAvatar } from './match-avatar.tsx';
import { currentMatch, leadWithSelected } from './person-rows.ts';
import { type AssignMatch, assignTargetMatchId } from './speaker-targets.ts';
import { usePersonSearch } from './use-person-search.ts';

export interface AssignPersonPanelProps {
  readonly open: boolean;
  /** Keeps the panel as it is while its owner works. */
  readonly busy?: boolean;
  /** The panel never closes by itself. */
  readonly onClose: () => void;
  readonly onSearch: (query: string, signal: AbortSignal) => Promise<readonly AssignMatch[]>;
  /** Settles when the choice is dealt with. */
  readonly onSelect: (match: AssignMatch) => Promise<void> | void;
  /** Who the speaker is now: a row, a person, or only a name. */
  readonly selectedId?: string;
  readonly selectedLabelId?: string;
  readonly selectedName?: string;
  /** What is searched first. */
  readonly suggestedName?: string;
  readonly onUnassign?: () => Promise<void> | void;
}

/** Lets the user choose who a speaker is: somebody they know, or somebody new. */
export function AssignPersonPanel(props: AssignPersonPanelProps) {
  const { open, busy = false, onClose, suggestedName = '' } = props;
  const { t } = useTranslation();
  const [opening, setOpening] = useState({ open, suggestedName, count: 0 });
  if (opening.open !== open || (open && opening.suggestedName !== suggestedName))
    setOpening({ open, suggestedName, count: opening.count + Number(open) });
  /** The row whose choice is being dealt with, or "unassign". */
  const [running, setRunning] = useState<string>();
  const blocked = busy || running !== undefined;

  const runAlone = async (name: string, action: () => Promise<void> | void) => {
    if (blocked) return;
    setRunning(name);
    try {
      await action();
    } finally {
      setRunning(undefined);
    }
  };
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('listening.assignPerson.title')}
      size="sm"
      busy={blocked}
      className={styles.panel}
      aria-describedby={undefined}
    >
      <PersonPicker key={opening.count} {...props} blocked={blocked} running={running} runAlone={runAlone} />
    </DialogChrome>
  );
}

interface PersonPickerProps extends AssignPersonPanelProps {
  readonly blocked: boolean;
  readonly running: string | undefined;
  readonly runAlone: (name: string, action: () => Promise<void> | void) => Promise<void>;
}

/** Begins anew with each opening. While the panel leaves, it stays as it was. */
const PersonPicker = memo(
  function PersonPicker({
    onSearch,
    onSelect,
    onUnassign,
    suggestedName = '',
    blocked,
    running,
    runAlone,
    ...selected
  }: PersonPickerProps) {
    const { t } = useTranslation();
    const listId = useId();
    const field = useRef<HTMLInputElement>(null);
    const { text, setText, matches, isAnswered, hasFailed } = usePersonSearch(suggestedName.trim(), onSearch);
    const [marked, setMarked] = useState<string>();
    /** Enter came before the answer for the typed text. */
    const [isHasty, setHasty] = useState(false);

    const name = isVisibleText(text) ? text.trim() : '';
    const current = currentMatch(selected);
    const isSelected = ({ id, kind, labelId }: AssignMatch) =>
      kind === 'unlabeled' ||
      id === selected.selectedId ||
      (selected.selectedLabelId !== undefined && labelId === selected.selectedLabelId);
    const people = onUnassign && !name ? leadWithSelected(matches, isSelected, current) : matches;
    const create: AssignMatch[] = name
      ? [{ id: assignTargetMatchId({ kind: 'create', displayName: name }), displayName: name, kind: 'create' }]
      : [];
    const rows = hasFailed ? [] : [...create, ...people];
    const choices = rows.filter(({ kind }) => kind !== 'unlabeled');
    // Enter chooses somebody known before somebody new, but nobody who was found for another text, or instead of a speaker's own name.
    const isNamed = people[0]?.kind === 'unlabeled';
    const first = isAnswered && !isNamed ? (choices.find(({ kind }) => kind !== 'create') ?? choices[0]) : undefined;
    const markedRow = choices.find(({ id }) => id === marked) ?? first;

    // Any later, it could select the first letter that the user types, and the second would take its place.
    useLayoutEffect(() => field.current?.select(), []);
    useEffect(() => {
      if (!blocked) field.current?.focus({ preventScroll: true });
    }, [blocked]);

    const edit = (text: string) => {
      setText(text);
      setMarked(undefined);
      setHasty(false);
    };
    const pick = (match: AssignMatch) => runAlone(match.id, () => onSelect(match));
    const latestPick = useLatest(pick);
    const onlyNew = choices.every(({ kind }) => kind === 'create') ? choices[0] : undefined;
    useEffect(() => {
      if (!isHasty || !isAnswered) return;
      setHasty(false);
      // Where somebody known was found, the user looks first.
      if (onlyNew) void latestPick.current(onlyNew);
    }, [isHasty, isAnswered, onlyNew, latestPick]);
    const step = (by: number) => {
      const next = choices[(markedRow ? choices.indexOf(markedRow) : by > 0 ? -1 : choices.length) + by];
      if (!next) return;
      setMarked(next.id);
      document.getElementById(`${listId}-${next.id}`)?.scrollIntoView({ block: 'nearest' });
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (isComposing(event.nativeEvent)) return;
      // The key that has opened the panel may still be held.
      if (event.key === 'Enter' && event.repeat) return event.preventDefault();
      if (event.key === 'ArrowDown') step(1);
      else if (event.key === 'ArrowUp') step(-1);
      else if (event.key === 'Enter' && markedRow) void pick(markedRow);
      else if (event.key === 'Enter') setHasty(!isAnswered);
      else return;
      event.preventDefault();
    };

    return (
      <>
        <div className={styles.field} data-surface>
          <Search {...iconStroke(16)} aria-hidden />
          <BareInput
            ref={field}
            spellCheck={false}
            placeholder={t('listening.assignPerson.searchPlaceholder')}
            aria-label={t('listening.assignPerson.searchPlaceholder')}
            aria-controls={listId}
            aria-activedescendant={markedRow && `${listId}-${markedRow.id}`}
            disabled={blocked}
            value={text}
            onChange={(event) => edit(event.target.value)}
            onKeyDown={onKeyDown}
          />
          {name && (
            <IconButton
              variant="ghost"
              size="xs"
              label={t('listening.assignPerson.clearSearch')}
              disabled={blocked}
              onClick={() => {
                edit('');
                field.current?.focus();
              }}
            >
              <X {...iconStroke(14)} aria-hidden />
            </IconButton>
          )}
        </div>
        {hasFailed ? (
          <p role="alert" className={styles.line}>
            {t('listening.assignPerson.searchFailed')}
          </p>
        ) : rows.length === 0 ? (
          <p role="status" className={styles.line}>
            {!isAnswered && <Spinner size={16} />}
            {t(isAnswered ? 'listening.assignPerson.empty' : 'listening.assignPerson.loading')}
          </p>
        ) : (
          <div id={listId} role="listbox" aria-label={t('listening.assignPerson.title')} className={styles.list}>
            {rows.map((match) => (
              <PersonRow
                key={match.id}
                id={`${listId}-${match.id}`}
                match={match}
                selected={isSelected(match)}
                marked={match === markedRow}
                blocked={blocked}
                running={running}
                onMark={() => match !== markedRow && setMarked(match.id)}
                onPick={() => void pick(match)}
                onUnassign={onUnassign && (() => void runAlone('unassign', onUnassign))}
              />
            ))}
          </div>
        )}
      </>
    );
  },
  (_, next) => !next.open,
);

interface PersonRowProps {
  id: string;
  match: AssignMatch;
  /** This is who the speaker is now. */
  selected: boolean;
  /** The keys and the pointer stand here. */
  marked: boolean;
  blocked: boolean;
  running: string | undefined;
  onMark: () => void;
  onPick: () => void;
  onUnassign?: (() => void) | undefined;
}

function PersonRow({ id, match, selected, marked, blocked, running, onMark, onPick, onUnassign }: PersonRowProps) {
  const { t } = useTranslation();
  const { kind, displayName, badge } = match;
  const content = (
    <>
      {kind === 'create' ? (
        <span className={styles.newPerson}>
          <UserRoundPlus {...iconStroke(16)} aria-hidden />
        </span>
      ) : (
        <MatchAvatar size={28} match={match} />
      )}
      <span className={styles.name}>{kind === 'create' ? t('listening.assignPerson.create', { name: displayName }) : displayName}</span>
      {badge === 'me' && <Tag>{t('listening.peopleCard.badge.me')}</Tag>}
      {running === match.id ? <Spinner size={16} /> : selected && <Check {...iconStroke(16)} aria-hidden />}
    </>
  );
  const option = { id, role: 'option', 'aria-selected': selected, className: styles.option };
  return (
    <div role="none" className={styles.row} data-highlighted={marked || undefined}>
      {kind === 'unlabeled' ? (
        <div {...option} aria-disabled>
          {content}
        </div>
      ) : (
        <button type="button" tabIndex={-1} {...option} disabled={blocked} onPointerMove={onMark} onClick={onPick}>
          {content}
        </button>
      )}
      {selected && kind !== 'create' && onUnassign && (
        <Button size="sm" variant="ghost" disabled={blocked} pending={running === 'unassign'} onClick={onUnassign}>
          {t('listening.assignPerson.unassign')}
        </Button>
      )}
    </div>
  );
}
