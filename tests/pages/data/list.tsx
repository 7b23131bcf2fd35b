import type { ReactNode } from 'react';
import type { QueryResponse } from '../../../renderer/server/query.ts';
import { SkeletonStack } from '../../../renderer/ui/surfaces/skeleton.tsx';

interface ListProps<T> {
  readonly title: string;
  readonly empty: string;
  readonly query: Pick<QueryResponse<unknown>, 'error' | 'isLoading'>;
  readonly items: readonly T[] | undefined;
  readonly children: (item: T) => ReactNode;
  readonly actions?: ReactNode;
}

/** One list in each of its states: loading, refused, empty, filled. */
export function List<T extends { readonly id?: string | number; readonly id_str?: string }>({
  title,
  empty,
  query,
  items,
  children,
  actions,
}: ListProps<T>) {
  const content = () => {
    if (items?.length) return items.map((item) => <li key={item.id ?? item.id_str}>{children(item)}</li>);
    if (query.error) return <li className="data-note">{String((query.error as Error).message)}</li>;
    if (query.isLoading) return <SkeletonStack lines={[70, 45, 60]} gap={18} className="data-note" />;
    return <li className="data-note">{empty}</li>;
  };
  const state = items ? 'ready' : query.error ? 'error' : query.isLoading ? 'loading' : 'idle';
  return (
    <section aria-label={title} data-state={state}>
      <h2>{title}</h2>
      {actions}
      <ul>{content()}</ul>
    </section>
  );
}
