import { useState } from 'react';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { todoListRevalidation } from '../../../renderer/server/revalidation-options.ts';

/** Mounts as many queries as the address asks for, each with a list of its own: `?queries=200`. */
export function ManyQueries() {
  const [count] = useState(() => Number(new URLSearchParams(location.search).get('queries') ?? 0));
  return Array.from({ length: count }, (_, index) => <OneQuery key={String(index)} offset={index + 1} />);
}

function OneQuery({ offset }: { offset: number }) {
  const { enabled } = useServerRoute();
  const { data } = useZeluQuery(zeluServerSdk.tasks.listTodos, { offset }, zeluQueryOptions({ enabled, revalidate: todoListRevalidation }));
  return <i hidden data-count={data?.length} />;
}
