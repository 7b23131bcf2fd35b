import Search from 'lucide-react/icons/search';
import { Dialog, VisuallyHidden } from 'radix-ui';
import { type KeyboardEvent, type PointerEvent, useEffect, useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { BareInput } from '../../ui/controls/field.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Modal } from '../../ui/dialogs/modal.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { workspaceRouteIcons } from '../../workspace/navigation/primary-navigation.ts';
import type { WorkspaceOpenTarget, WorkspaceRouteId } from '../../workspace/navigation/targets.ts';
import styles from './command-palette.module.css';
import { PALETTE_CONFIG, type PaletteItem, paletteHighlightParts } from './results.ts';
import { usePaletteSearch, usePaletteSelection } from './use-palette-search.ts';

export interface GlobalCommandPaletteProps {
  open: boolean;
  activeRouteId: WorkspaceRouteId;
  onClose: () => void;
  onOpenTarget: (target: WorkspaceOpenTarget) => void;
}

/** Finds files and places from anywhere in the workspace. Each opening begins anew. */
export function GlobalCommandPalette({ open, ...palette }: GlobalCommandPaletteProps) {
  return open ? <CommandPalette {...palette} /> : null;
}

function CommandPalette({ activeRouteId, onClose, onOpenTarget }: Omit<GlobalCommandPaletteProps, 'open'>) {
  const { t } = useTranslation();
  const listId = useId();
  const list = useRef<HTMLDivElement>(null);
  const { query, setQuery, results, searching, queriesFailed } = usePaletteSearch();
  const { selectedIndex, selectItemAt } = usePaletteSelection(query, results);
  const hasMoved = usePointerMoves();
  const optionId = (index: number) => `${listId}-${index}`;

  const selectedKey = results[selectedIndex]?.key;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text or first row begins the list anew
  useEffect(() => {
    if (selectedIndex === 0) list.current?.scrollTo({ top: 0 });
  }, [selectedIndex, selectedKey, query]);

  const run = ({ target }: PaletteItem) => {
    onOpenTarget(target);
    onClose();
  };
  const step = (by: number) => {
    const next = Math.min(Math.max(selectedIndex + by, 0), Math.max(results.length - 1, 0));
    selectItemAt(next);
    list.current?.children[next]?.scrollIntoView({ block: 'nearest' });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const selected = results[selectedIndex];
    if (isComposing(event.nativeEvent)) return;
    if (event.key === 'ArrowDown') step(1);
    else if (event.key === 'ArrowUp') step(-1);
    else if (event.key === 'Enter' && selected) run(selected);
    else return;
    event.preventDefault();
  };
  const onPointerMove = (event: PointerEvent) => {
    if (!hasMoved(event) || !(event.target instanceof Element)) return;
    const index = event.target.closest('[data-result-index]')?.getAttribute('data-result-index');
    if (index && Number(index) !== selectedIndex) selectItemAt(Number(index));
  };

  return (
    <Modal
      open
      dismissible
      onClose={onClose}
      onPointerMove={onPointerMove}
      className={styles.palette}
      aria-describedby={undefined}
      data-shell-part="command-palette"
    >
      <VisuallyHidden.Root asChild>
        <Dialog.Title>{t('navigation.globalSearch.dialogLabel')}</Dialog.Title>
      </VisuallyHidden.Root>
      <div className={styles.field}>
        <Search {...iconStroke(20)} aria-hidden />
        <BareInput
          type="search"
          spellCheck={false}
          aria-label={t('navigation.globalSearch.inputLabel')}
          aria-controls={listId}
          aria-activedescendant={selectedKey === undefined ? undefined : optionId(selectedIndex)}
          placeholder={t('navigation.globalSearch.placeholder')}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={onKeyDown}
        />
      </div>
      <div ref={list} id={listId} role="listbox" aria-label={t('navigation.globalSearch.dialogLabel')} className={styles.list}>
        {results.map((item, index) => (
          <PaletteRow
            key={item.key}
            id={optionId(index)}
            item={item}
            index={index}
            query={query}
            selected={index === selectedIndex}
            active={item.kind === 'command' && item.route === activeRouteId}
            onRun={() => run(item)}
          />
        ))}
        {results.length === 0 && searching && <SkeletonRows />}
        {results.length === 0 && !searching && (
          <p className={styles.line}>{t(queriesFailed ? 'navigation.globalSearch.error' : 'navigation.globalSearch.empty')}</p>
        )}
      </div>
    </Modal>
  );
}

/** Tells whether the pointer has really moved. When the list moves below a resting pointer, the browser sends the same events. */
function usePointerMoves() {
  const last = useRef<{ readonly x: number; readonly y: number }>(undefined);
  return ({ clientX: x, clientY: y }: PointerEvent): boolean => {
    const before = last.current;
    last.current = { x, y };
    return before !== undefined && (before.x !== x || before.y !== y);
  };
}

interface PaletteRowProps {
  id: string;
  item: PaletteItem;
  index: number;
  query: string;
  selected: boolean;
  active: boolean;
  onRun: () => void;
}

function PaletteRow({ id, item: { route, title, description }, index, query, selected, active, onRun }: PaletteRowProps) {
  const Icon = workspaceRouteIcons[route];
  const searching = query.trim() !== '';
  return (
    <button
      type="button"
      role="option"
      id={id}
      tabIndex={-1}
      aria-selected={selected}
      className={styles.row}
      data-selected={selected}
      data-searching={searching}
      data-result-index={index}
      data-active={active}
      onClick={onRun}
    >
      <Icon {...iconStroke(16)} aria-hidden />
      <span className={styles.texts}>
        <span className={styles.title}>
          <HighlightedText text={title} query={query} />
        </span>
        {searching && description && (
          <span className={styles.description}>
            <HighlightedText text={description} query={query} />
          </span>
        )}
      </span>
    </button>
  );
}

function HighlightedText({ text, query }: { text: string; query: string }) {
  return paletteHighlightParts(text, query).map(({ text, matched }, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: The parts have no other name.
    matched ? <b key={index}>{text}</b> : text,
  );
}

const SkeletonRows = () =>
  Array.from({ length: PALETTE_CONFIG.recentSkeletonRows }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: All are alike.
    <div key={index} className={styles.skeleton} aria-hidden>
      <SkeletonLine width={16} height={16} radius="sm" />
      <SkeletonLine width={`${60 - index * 7}%`} height={20} />
    </div>
  ));
