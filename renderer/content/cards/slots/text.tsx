/*
 * Renders the textual parts of a card: action buttons, key and value rows, excerpts, lists,
 * quotes, messages and differences between texts. These are plain functions from props to markup,
 * without state or hooks. Most rows are keyed by their place, which suits content that is replaced
 * as a whole. Only the action buttons react to presses, and they go through `alone` to keep the
 * card from opening.
 */
import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '../../../ui/class-names.ts';
import { CardButton } from '../frame/card-frame.tsx';
import { alone } from './choices.tsx';
import styles from './text.module.css';

/** Slots made of text. */

export interface SlotAction {
  /** Also tells it from the others of its row. */
  readonly label: string;
  /**
   * Only "primary" stands out; anything else, or nothing, gives the secondary look.
   */
  readonly kind?: string;
  readonly disabled?: boolean;
  readonly onClick?: () => void;
}

/**
 * The label is the React key, so two actions of one row must not share it.
 */
export const SlotActionRow = ({ actions }: { actions: readonly SlotAction[] }) => (
  <div className={styles.actions}>
    {actions.map(({ label, kind, disabled, onClick }) => (
      <CardButton
        key={label}
        variant={kind === 'primary' ? 'primary' : 'secondary'}
        className={styles.action}
        disabled={disabled ?? false}
        onClick={alone(onClick)}
      >
        {label}
      </CardButton>
    ))}
  </div>
);

/**
 * A label of nothing but spaces counts as empty. Such a row has no header cell and its value spans
 * both columns, so ["Total", "5"] fills two cells and [" ", "5"] one wide cell.
 */
export const SlotKvRowGroup = ({ rows }: { rows: readonly (readonly [label: string, value: ReactNode])[] }) => (
  <table className={styles.table}>
    <tbody>
      {rows.map(([label, value], index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place
        <tr key={index}>
          {label.trim() && <th scope="row">{label}</th>}
          <td colSpan={label.trim() ? 1 : 2}>{value}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

/**
 * React writes the clamp as a bare number. It works only together with the box display and hidden
 * overflow that the class has to supply. Passing undefined gives 3 lines.
 */
export const SlotTextExcerpt = ({ clampLines = 3, children }: { clampLines?: number | undefined; children: ReactNode }) => (
  <div className={styles.excerpt} style={{ WebkitLineClamp: clampLines }}>
    {children}
  </div>
);

export interface SlotListItem {
  readonly text: ReactNode;
  /**
   * The depth of nesting, where 0 or nothing is the top level.
   */
  readonly indent?: number;
}

/**
 * Hands the depth to the stylesheet as a custom property, written without a unit, so that the CSS
 * decides how wide a step is. The cast is needed because `CSSProperties` doesn't know custom
 * names.
 */
const indentOf = (indent = 0) => ({ '--indent': indent }) as CSSProperties;

/** The role makes up for the missing markers, without which a list may not be read out as one. */
export function SlotBulletedList({ items }: { items: readonly SlotListItem[] }) {
  // An empty list would still be announced as one, so nothing is rendered.
  if (items.length === 0) return null;
  return (
    // biome-ignore lint/a11y/noRedundantRoles: see above
    <ul role="list" className={styles.list}>
      {items.map(({ text, indent }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an item is known by its place
        <li key={index} style={indentOf(indent)} data-nested={indent ? true : undefined}>
          <span className={styles.bullet} aria-hidden />
          <div className={styles.itemText}>{text}</div>
        </li>
      ))}
    </ul>
  );
}

/**
 * The markers are supplied by the caller and not counted here, so a list can begin at "3." or use
 * letters. The caller must keep them in order when it adds or removes items.
 */
export function SlotNumberedList({ items }: { items: readonly (SlotListItem & { readonly marker: string })[] }) {
  if (items.length === 0) return null;
  return (
    // biome-ignore lint/a11y/noRedundantRoles: see above
    <ol role="list" className={styles.list}>
      {items.map(({ text, indent, marker }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an item is known by its place
        <li key={index} style={indentOf(indent)}>
          <span className={styles.marker}>{marker}</span>
          <div className={styles.itemText}>{text}</div>
        </li>
      ))}
    </ol>
  );
}

export const SlotQuoteExcerpt = ({ quote, attribution }: { quote: ReactNode; attribution?: ReactNode }) => (
  <figure className={styles.quote}>
    <blockquote>{quote}</blockquote>
    {attribution !== undefined && <figcaption>{attribution}</figcaption>}
  </figure>
);

export interface ThreadMessage {
  readonly avatar?: ReactNode;
  readonly author: ReactNode;
  readonly time: ReactNode;
  readonly text: ReactNode;
  /** "out" for the user's own. */
  readonly side?: 'in' | 'out';
}

export interface SlotMessageThreadProps {
  source?: ReactNode;
  /**
   * Drawn only together with `source`; alone it is ignored.
   */
  sourceIcon?: ReactNode;
  messages: readonly ThreadMessage[];
}

/**
 * Messages appear in the order given, without sorting by time or joining those of one author.
 * Without a `side` the `data-side` attribute is missing, so the stylesheet's default applies.
 */
export const SlotMessageThread = ({ source, sourceIcon, messages }: SlotMessageThreadProps) => (
  <div className={styles.thread}>
    {source !== undefined && (
      <div className={styles.source}>
        {source}
        {sourceIcon !== undefined && <span className={styles.sourceIcon}>{sourceIcon}</span>}
      </div>
    )}
    {messages.map(({ avatar, author, time, text, side }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a message is known by its place
      <div key={index} className={styles.message} data-side={side}>
        {avatar !== undefined && <span className={styles.avatar}>{avatar}</span>}
        <div className={styles.messageMain}>
          <div className={styles.messageHead}>
            <span className={styles.author}>{author}</span>
            <span className={styles.time}>{time}</span>
          </div>
          <div className={styles.bubble}>{text}</div>
        </div>
      </div>
    ))}
  </div>
);

/**
 * One step of a comparison. Any part may be missing: `added` alone is an insertion, `removed`
 * alone a deletion.
 */
export interface DiffChange {
  readonly unchanged?: ReactNode;
  readonly removed?: ReactNode;
  readonly added?: ReactNode;
  /**
   * Puts an arrow between the old and the new part when both are there.
   */
  readonly inline?: boolean;
}

export interface DiffGroup {
  readonly label?: ReactNode;
  /** The changes read as one text. */
  readonly compact?: boolean;
  readonly changes: readonly DiffChange[];
}

/**
 * Groups and changes keep the order given; the difference itself is worked out by the caller.
 * `Change` is defined further down, which is fine because it is looked up only when this renders.
 */
export const SlotDiffHighlight = ({ groups }: { groups: readonly DiffGroup[] }) => (
  <div className={styles.diff}>
    {groups.map(({ label, compact, changes }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a group is known by its place
      <div key={index}>
        {label !== undefined && <p>{label}</p>}
        <div className={classNames(styles.changes, compact ? styles.compact : undefined)}>
          {changes.map((change, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a change is known by its place
            <Change key={index} {...change} />
          ))}
        </div>
      </div>
    ))}
  </div>
);

const ARROW = '→';

/**
 * The parts come in a fixed order: unchanged, removed, added. With `inline`, "Due", "Mon" and
 * "Tue" read as Due, Mon, arrow, Tue. The arrow is hidden from assistive technology because `del`
 * and `ins` already carry the meaning.
 */
const Change = ({ unchanged, removed, added, inline }: DiffChange) => (
  <span className={styles.change} data-inline={inline || undefined}>
    {unchanged !== undefined && <span className={styles.unchanged}>{unchanged}</span>}
    {removed !== undefined && <del>{removed}</del>}
    {inline && removed && added && <span aria-hidden>{ARROW}</span>}
    {added !== undefined && <ins>{added}</ins>}
  </span>
);
