import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { todoListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { LoadFailedState } from '../../../renderer/ui/messages/state-message.tsx';
import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';

/** A list of the service, which may refuse it. */
export function TodoList() {
  const { enabled } = useServerRoute();
  const { data, error, mutate } = useZeluQuery(
    zeluServerSdk.tasks.listTodos,
    zeluQueryOptions({ enabled, revalidate: todoListRevalidation }),
  );
  if (!data && error) return <LoadFailedState text="To-dos are missing." action={{ label: 'Retry', onClick: () => void mutate() }} />;
  return (
    <div className="workspace-page">
      <PageHeader title="To-dos" />
      <ul>
        {data?.map(({ id_str, content }) => (
          <li key={id_str}>{content}</li>
        ))}
      </ul>
    </div>
  );
}
