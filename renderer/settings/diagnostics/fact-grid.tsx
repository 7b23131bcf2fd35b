import { formatDiagnosticValue } from './diagnostics-values.ts';
import styles from './fact-grid.module.css';

export interface Fact {
  readonly label: string;
  readonly value: string | number | null | undefined;
  readonly onClick?: () => void;
}

/** Values that can be selected and copied, two beside each other. */
export function FactGrid({ facts }: { facts: readonly Fact[] }) {
  return (
    <dl className={styles.facts}>
      {facts.map(({ label, value = null, onClick }) => (
        // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: a way for those who know it, and no control
        <div key={label} onClick={onClick}>
          <dt>{label}</dt>
          <dd data-text-selectable>{formatDiagnosticValue(value)}</dd>
        </div>
      ))}
    </dl>
  );
}
