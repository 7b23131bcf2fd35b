import Flag from 'lucide-react/icons/flag';
import Trash from 'lucide-react/icons/trash-2';
import { type FormEvent, useState } from 'react';
import type { Todo, TodoStage } from '../../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { type QueryResponse, useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { todoListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { Checkbox } from '../../../renderer/ui/controls/checkbox.tsx';
import { Input } from '../../../renderer/ui/controls/field.tsx';
import { IconButton } from '../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../renderer/ui/controls/icon-stroke.ts';
import { Tag } from '../../../renderer/ui/controls/tag.tsx';
import { formatDateWithClock, toMilliseconds } from '../../../renderer/ui/dates.ts';
import { List } from './list.tsx';
import { useWrite } from './write.ts';

type TodoQuery = QueryResponse<readonly Todo[]>;

export function Todos() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(zeluServerSdk.tasks.listTodos, zeluQueryOptions({ enabled, revalidate: todoListRevalidation }));
  return (
    <List title="To-dos" empty="Nothing to do." query={query} items={query.data} actions={<AddTodo query={query} />}>
      {(todo) => <TodoRow query={query} {...todo} />}
    </List>
  );
}

function AddTodo({ query }: { query: TodoQuery }) {
  const [text, setText] = useState('');
  const { write, isWriting, error } = useWrite(zeluServerSdk.tasks.createTodo, query);
  const create = async (stage: TodoStage) => {
    // After a failure the text stays for another try.
    if (await write({ content: text, stage })) setText('');
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void create('formal');
  };
  return (
    <form onSubmit={submit}>
      <Input value={text} onChange={({ target }) => setText(target.value)} placeholder="What needs doing?" aria-label="New to-do" />
      <Button type="submit" variant="primary" tone={error ? 'danger' : undefined} pending={isWriting} disabled={!text.trim()}>
        Add
      </Button>
      <Button disabled={isWriting || !text.trim()} onClick={() => void create('suggestion')}>
        Suggest
      </Button>
    </form>
  );
}

function TodoRow({ query, id_str, content, stage, completed, flagged, deadline_at, overdue }: Todo & { query: TodoQuery }) {
  const update = useWrite(zeluServerSdk.tasks.updateTodo, query);
  const promote = useWrite(zeluServerSdk.tasks.promoteTodo, query);
  const remove = useWrite(zeluServerSdk.tasks.deleteTodo, query);
  return (
    <>
      <Checkbox
        checked={completed}
        pending={update.isWriting}
        label={content}
        onToggle={() => void update.write({ id_str, completed: !completed })}
      />
      <span className="data-text" data-done={completed}>
        {content}
      </span>
      {deadline_at !== null && (
        <small data-overdue={overdue}>
          {formatDateWithClock(new Date(toMilliseconds(deadline_at)), undefined, { month: 'short', day: 'numeric' })}
        </small>
      )}
      {stage === 'suggestion' && (
        <>
          <Tag>Suggested</Tag>
          <Button size="sm" pending={promote.isWriting} onClick={() => void promote.write(id_str)}>
            Accept
          </Button>
        </>
      )}
      <IconButton
        label={`Flag ${content}`}
        aria-pressed={flagged}
        variant="ghost"
        size="sm"
        onClick={() => void update.write({ id_str, flagged: !flagged })}
      >
        <Flag {...iconStroke(16)} fill={flagged ? 'currentColor' : 'none'} aria-hidden />
      </IconButton>
      <IconButton label={`Delete ${content}`} variant="ghost" size="sm" onClick={() => void remove.write(id_str)}>
        <Trash {...iconStroke(16)} aria-hidden />
      </IconButton>
    </>
  );
}
