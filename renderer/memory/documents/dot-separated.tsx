import { Fragment } from 'react';

/** Parts of a text that middle dots separate. */
export function DotSeparated({ text }: { text: string }) {
  const parts = text.split(/\s*·\s*/).filter(Boolean);
  return parts.map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: Parts have no state, and two can be the same.
    <Fragment key={index}>
      {index > 0 && <span aria-hidden> · </span>}
      <span>{part}</span>
    </Fragment>
  ));
}
