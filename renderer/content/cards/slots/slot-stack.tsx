import { Children, Fragment, isValidElement, type ReactNode } from 'react';
import styles from './slot-stack.module.css';

/** The pieces of a card below its header. */

export interface CardSlot {
  /** Unique within the card; the slot's identity when the card is drawn again. */
  readonly key: string;
  /** "contained" slots bring a surface of their own and stand alone. */
  readonly shape: 'contained' | 'bare';
  readonly node: ReactNode;
}

export type SlotRun =
  { readonly kind: 'single'; readonly slot: CardSlot } | { readonly kind: 'group'; readonly slots: readonly CardSlot[] };

/** Neighbours without a surface share one. */
export function groupSlots(slots: readonly CardSlot[]): SlotRun[] {
  const runs: SlotRun[] = [];
  let group: CardSlot[] | undefined;
  for (const slot of slots) {
    if (slot.shape === 'contained') {
      group = undefined;
      runs.push({ kind: 'single', slot });
    } else if (group) {
      group.push(slot);
    } else {
      group = [slot];
      runs.push({ kind: 'group', slots: group });
    }
  }
  return runs;
}

// biome-ignore lint/a11y/useSemanticElements: a line between blocks of a card, drawn as the other lines are
export const SlotDivider = () => <div className={styles.divider} role="separator" />;

/** Puts a line between its children. Flush, the surface around it is the group's own. */
export function SlotGroup({ flush = false, children }: { flush?: boolean; children: ReactNode }) {
  return (
    <div className={styles.group} data-flush={flush || undefined}>
      {Children.toArray(children).map((child, index) => (
        <Fragment key={isValidElement(child) ? child.key : index}>
          {index > 0 && <SlotDivider />}
          {child}
        </Fragment>
      ))}
    </div>
  );
}

export function SlotRuns({ slots, flush = false }: { slots: readonly CardSlot[]; flush?: boolean }) {
  return groupSlots(slots).map((run) =>
    run.kind === 'single' ? (
      <Fragment key={run.slot.key}>{run.slot.node}</Fragment>
    ) : (
      <SlotGroup key={`group:${run.slots[0]?.key}`} flush={flush}>
        {run.slots.map(({ key, node }) => (
          <Fragment key={key}>{node}</Fragment>
        ))}
      </SlotGroup>
    ),
  );
}

export interface SlotStackProps {
  slots: readonly CardSlot[];
  /** The card has no header above the slots. */
  headless?: boolean;
  /** What follows the slots, such as the card's buttons. */
  children?: ReactNode;
}

export function SlotStack({ slots, headless = false, children }: SlotStackProps) {
  const trailing = Children.toArray(children);
  if (slots.length === 0 && trailing.length === 0) return null;
  const isWholeCard = headless && trailing.length === 0 && groupSlots(slots).length === 1;
  return (
    <div className={styles.stack} data-headless={headless || undefined}>
      <SlotRuns slots={slots} flush={isWholeCard} />
      {trailing}
    </div>
  );
}
