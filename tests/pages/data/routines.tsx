import { useRef } from 'react';
import type { RoutineStatusChange } from '../../../common/routine-records.ts';
import type { SidekickEntry, SidekickList, SidekickTemplate } from '../../../renderer/routines/models.ts';
import { enableRoutineTemplate, sidekickListData, updateSidekickStatus } from '../../../renderer/routines/routine-data.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { type QueryResponse, useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { sidekickListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { Tag } from '../../../renderer/ui/controls/tag.tsx';
import { List } from './list.tsx';
import { useWrite } from './write.ts';

interface Props {
  readonly query: QueryResponse<SidekickList>;
}

export function Routines() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(sidekickListData, zeluQueryOptions({ enabled, revalidate: sidekickListRevalidation }));
  return (
    <>
      <List title="Routines" empty="No routine yet." query={query} items={query.data?.sidekicks}>
        {(routine) => <RoutineRow query={query} {...routine} />}
      </List>
      <List title="Templates" empty="No templates." query={query} items={query.data?.templates}>
        {(template) => <TemplateRow query={query} {...template} />}
      </List>
    </>
  );
}

function RoutineRow({ query, id, name, status, triggerText }: SidekickEntry & Props) {
  const { write, isWriting } = useWrite(updateSidekickStatus, query);
  const set = (status: RoutineStatusChange) => () => void write(id, status);
  return (
    <>
      <span className="data-text">{name}</span>
      <small>{triggerText || 'While you listen'}</small>
      <Tag tone={status === 'active' ? 'success' : 'neutral'}>{status}</Tag>
      <Button size="sm" pending={isWriting} onClick={set(status === 'active' ? 'paused' : 'active')}>
        {status === 'active' ? 'Pause' : 'Resume'}
      </Button>
      <Button size="sm" tone="danger" disabled={isWriting} onClick={set('closed')}>
        Delete
      </Button>
    </>
  );
}

function TemplateRow({ query, id, name, tagline }: SidekickTemplate & Props) {
  const { write, isWriting } = useWrite(enableRoutineTemplate, query);
  const requestId = useRef<string>(undefined);
  const enable = async () => {
    requestId.current ??= crypto.randomUUID();
    if (await write(id, requestId.current)) requestId.current = undefined;
  };
  return (
    <>
      <span className="data-text">{name}</span>
      <small>{tagline}</small>
      <Button size="sm" pending={isWriting} onClick={() => void enable()}>
        Enable
      </Button>
    </>
  );
}
