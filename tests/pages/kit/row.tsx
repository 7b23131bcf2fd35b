import type { ReactNode } from 'react';

/** One line of samples with what they show. */
export function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="kit-row">
      <span className="kit-label">{label}</span>
      <div className="kit-samples">{children}</div>
    </div>
  );
}
