import Trash from 'lucide-react/icons/trash-2';
import { type FormEvent, useState } from 'react';
import type { Todo } from '../../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { useZeluMutation } from '../../../renderer/server/mutation.ts';
import { useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { todoListRevalidation } from '../../../renderer/server/revalidation-options.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { Checkbox } from '../../../renderer/ui/controls/checkbox.tsx';
import { Input } from '../../../renderer/ui/controls/field.tsx';
import { IconButton } from '../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../renderer/ui/controls/icon-stroke.ts';
import { formatDateWithClock, toMilliseconds } from '../../../renderer/ui/dates.ts';
import { List } from './list.tsx';

export function Todos() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(zeluServerSdk.tasks.listTodos, zeluQueryOptions({ enabled, revalidate: todoListRevalidation }));
  return (
    <List title="To-dos" empty="Nothing to do." query={query} items={query.data} actions={<AddTodo />}>
      {(todo) => <TodoRow {...todo} />}
    </List>
  );
}

function AddTodo() {
  const [text, setText] = useState('');
  const { trigger, isMutating, error } = useZeluMutation(zeluServerSdk.tasks.createTodo);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The button shows a failure by its tone, and the text stays for another try.
    trigger({ content: text }).then(
      () => setText(''),
      () => {},
    );
  };
  return (
    <form onSubmit={submit}>
      <Input value={text} onChange={({ target }) => setText(target.value)} placeholder="What needs doing?" aria-label="New to-do" />
      <Button type="submit" variant="primary" tone={error ? 'danger' : undefined} pending={isMutating} disabled={!text.trim()}>
        Add
      </Button>
    </form>
  );
}

function TodoRow({ id_str, content, completed, deadline_at, overdue }: Todo) {
  const update = useZeluMutation(zeluServerSdk.tasks.updateTodo);
  const remove = useZeluMutation(zeluServerSdk.tasks.deleteTodo);
  const toggle = () => void update.trigger({ id_str, completed: !completed }).catch(() => {});
  return (
    <>
      <Checkbox checked={completed} pending={update.isMutating} label={content} onToggle={toggle} />
      <span className="data-text" data-done={completed}>
        {content}
      </span>
      {deadline_at !== null && (
        <small data-overdue={overdue}>
          {formatDateWithClock(new Date(toMilliseconds(deadline_at)), undefined, { month: 'short', day: 'numeric' })}
        </small>
      )}
      <IconButton label={`Delete ${content}`} variant="ghost" size="sm" onClick={() => void remove.trigger(id_str).catch(() => {})}>
        <Trash {...iconStroke(16)} aria-hidden />
      </IconButton>
    </>
  );
}
