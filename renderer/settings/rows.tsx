import type { ReactNode } from 'react';
import styles from './rows.module.css';

/** What every section of the settings is made of. */

export function ControlGroup({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <section className={styles.group}>
      {title !== undefined && <h4>{title}</h4>}
      <div className={styles.card} data-surface>
        {children}
      </div>
    </section>
  );
}

export interface ControlRowProps {
  label: string;
  help?: ReactNode;
  /** The control at the row's end. */
  children?: ReactNode;
}

export function ControlRow({ label, help, children }: ControlRowProps) {
  return (
    <div className={styles.row}>
      <div className={styles.text}>
        <span>{label}</span>
        {help && <span className={styles.help}>{help}</span>}
      </div>
      {children}
    </div>
  );
}

/** What a row tells in place of a control. Only what needs the user has a colour. */
export function StatusValue({ tone, text }: { tone: 'muted' | 'warning' | 'danger'; text: string }) {
  return (
    <span className={styles.status} data-tone={tone}>
      {text}
    </span>
  );
}
