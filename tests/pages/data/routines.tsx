import { useRef } from 'react';
import type { RoutineStatusChange } from '../../../common/routine-records.ts';
import type { SidekickEntry, SidekickTemplate } from '../../../renderer/routines/models.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { useZeluMutation } from '../../../renderer/server/mutation.ts';
import { useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { sidekickListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { enableRoutineTemplate, sidekickListData, updateSidekickStatus } from '../../../renderer/server/routines.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { Tag } from '../../../renderer/ui/controls/tag.tsx';
import { List } from './list.tsx';

export function Routines() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(sidekickListData, zeluQueryOptions({ enabled, revalidate: sidekickListRevalidation }));
  return (
    <>
      <List title="Routines" empty="No routine yet." query={query} items={query.data?.sidekicks}>
        {(routine) => <RoutineRow {...routine} />}
      </List>
      <List title="Templates" empty="No templates." query={query} items={query.data?.templates}>
        {(template) => <TemplateRow {...template} />}
      </List>
    </>
  );
}

function RoutineRow({ id, name, status, triggerText }: SidekickEntry) {
  const { trigger, isMutating } = useZeluMutation(updateSidekickStatus);
  const set = (status: RoutineStatusChange) => () => void trigger(id, status).catch(() => {});
  return (
    <>
      <span className="data-text">{name}</span>
      <small>{triggerText || 'While you listen'}</small>
      <Tag tone={status === 'active' ? 'success' : 'neutral'}>{status}</Tag>
      <Button size="sm" pending={isMutating} onClick={set(status === 'active' ? 'paused' : 'active')}>
        {status === 'active' ? 'Pause' : 'Resume'}
      </Button>
      <Button size="sm" tone="danger" disabled={isMutating} onClick={set('closed')}>
        Delete
      </Button>
    </>
  );
}

function TemplateRow({ id, name, tagline }: SidekickTemplate) {
  const { trigger, isMutating } = useZeluMutation(enableRoutineTemplate);
  const requestId = useRef<string>(undefined);
  const enable = () => {
    requestId.current ??= crypto.randomUUID();
    trigger(id, requestId.current).then(
      () => {
        requestId.current = undefined;
      },
      () => {},
    );
  };
  return (
    <>
      <span className="data-text">{name}</span>
      <small>{tagline}</small>
      <Button size="sm" pending={isMutating} onClick={enable}>
        Enable
      </Button>
    </>
  );
}
