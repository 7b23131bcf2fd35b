import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { todoListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';
import { resolveLoadStatus } from '../../../renderer/workspace/page-state/load-status.ts';
import { RouteState } from '../../../renderer/workspace/page-state/route-state.tsx';

/** A list of the service, which may refuse it. */
export function TodoList() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(zeluServerSdk.tasks.listTodos, zeluQueryOptions({ enabled, revalidate: todoListRevalidation }));
  const status = resolveLoadStatus(enabled, query);
  if (status === 'loading') return <RouteState busy text="Loading to-dos" />;
  if (status === 'error') return <RouteState text="To-dos are missing." onRetry={() => void query.mutate()} />;
  return (
    <div className="workspace-page">
      <PageHeader title="To-dos" />
      <ul>
        {query.data?.map(({ id_str, content }) => (
          <li key={id_str}>{content}</li>
        ))}
      </ul>
    </div>
  );
}
