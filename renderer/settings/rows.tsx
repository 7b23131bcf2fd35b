import ArrowUpRight from 'lucide-react/icons/arrow-up-right';
import { Children, Fragment, isValidElement, type MouseEventHandler, type ReactNode } from 'react';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { Tag, type TagTone } from '../ui/controls/tag.tsx';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import styles from './rows.module.css';

/** What every section of the settings is made of. */

// Groups

export const SettingsDivider = () => <div className={styles.divider} aria-hidden />;

/** Groups under each other. Those that are missing leave no gap. */
export function GroupStack({ children }: { children: ReactNode }) {
  return Children.toArray(children)
    .filter(isValidElement)
    .map((group, index) => (
      // The key tells a group's place among all, so that it stays the same one when another appears before it.
      <Fragment key={group.key}>
        {index > 0 && <SettingsDivider />}
        {group}
      </Fragment>
    ));
}

/** The action concerns all of the group, and stands at the end of its title. */
export function ControlGroup({ title, action, children }: { title?: string; action?: ReactNode; children: ReactNode }) {
  return (
    <section className={styles.group}>
      {title !== undefined && (
        <header>
          <h4>{title}</h4>
          {action}
        </header>
      )}
      <div className={styles.card} data-surface>
        {children}
      </div>
    </section>
  );
}

/** For a section, or a group, without anything to show. */
export const SettingsEmptyNote = ({ text }: { text: string }) => <p className={styles.note}>{text}</p>;

// Rows

export interface ControlRowProps {
  label: string;
  help?: ReactNode;
  /** The control at the row's end. Its owner disables it. */
  children?: ReactNode;
  busy?: boolean;
  disabled?: boolean;
  onClick?: MouseEventHandler;
}

export function ControlRow({ label, help, children, busy = false, disabled = false, onClick }: ControlRowProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: a short cut, never the only way
    <div className={styles.row} data-busy={busy || undefined} data-disabled={disabled || undefined} onClick={onClick}>
      <div className={styles.text}>
        <span>{label}</span>
        {help && <span className={styles.help}>{help}</span>}
      </div>
      {children}
    </div>
  );
}

export interface LinkRowProps {
  label: string;
  /** Whether it leads out of Zelu. */
  destination: 'internal' | 'external';
  busy?: boolean;
  onClick(): void;
}

export function LinkRow({ label, destination, busy = false, onClick }: LinkRowProps) {
  return (
    <button type="button" className={styles.row} disabled={busy} aria-busy={busy || undefined} onClick={onClick}>
      <span className={styles.text}>{label}</span>
      {busy && <Spinner size={16} />}
      {!busy && destination === 'external' && <ArrowUpRight {...iconStroke(16)} aria-hidden />}
    </button>
  );
}

export interface ListRowProps {
  title: string;
  subtitle?: string;
  subtitleLines?: 1 | 2 | 'all';
  /** A short word behind the text; none when it is empty. */
  pill?: string;
  tone: TagTone;
  /** A logo or an avatar. */
  leading?: ReactNode;
  action?: ReactNode;
  /** Stands under the row, over its whole width. */
  footer?: ReactNode;
  /** Makes the row open its details. */
  onOpen?: () => void;
}

export function ListRow({ title, subtitle, subtitleLines = 1, pill, tone, leading, action, footer, onOpen }: ListRowProps) {
  return (
    <div className={styles.entry} data-clickable={onOpen !== undefined || undefined} data-leading={leading !== undefined || undefined}>
      {onOpen && <button type="button" className={styles.open} aria-label={title} onClick={onOpen} />}
      {leading}
      <div className={styles.text}>
        <span>{title}</span>
        {subtitle !== undefined && (
          <span className={styles.help} data-lines={subtitleLines}>
            {subtitle}
          </span>
        )}
      </div>
      <div className={styles.trailing}>
        {pill && (
          <Tag shape="pill" tone={tone}>
            {pill}
          </Tag>
        )}
        {action}
      </div>
      {footer && <div className={styles.footer}>{footer}</div>}
    </div>
  );
}

// In rows

/** What a row tells in place of a control. Only what needs the user has a colour. */
export function StatusValue({ tone = 'accent', text, selectable }: { tone?: StatusTone; text: string; selectable?: boolean }) {
  return (
    <span className={styles.status} data-tone={tone} data-text-selectable={selectable}>
      {text}
    </span>
  );
}

export type StatusTone = 'accent' | 'success' | 'warning' | 'danger' | 'neutral' | 'muted';

/** Says why a disabled control is disabled. The control stays the same one without a reason, and so keeps the focus. */
export function DisabledReason({ reason, children }: { reason?: string; children: ReactNode }) {
  return (
    <span className={`${styles.reason} zelu-tooltip`}>
      {children}
      {reason && <Tooltip label={reason} topLayer />}
    </span>
  );
}
