import CheckCheck from 'lucide-react/icons/check-check';
import { asList, asRecord, cleanText } from '../../common/loose-values.ts';
import { type CardRendererProps, translate } from '../content/cards/card-context.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Card } from '../ui/surfaces/card.tsx';
import styles from './todo-card.module.css';
import { TodoList, withTitle } from './todo-list.tsx';

/** To-dos of the user, or such as the assistant proposes. */
export function TodoCardRenderer({ props, ctx, busy, appearance }: CardRendererProps) {
  const todos = withTitle(asList(props.todos, asRecord) ?? []);
  const stage = cleanText(props.stage) || (todos.some((todo) => todo.stage === 'suggestion') ? 'suggestion' : 'formal');
  const headline =
    cleanText(props.headline) || translate(ctx, stage === 'suggestion' ? 'chat.card.todo.suggested' : 'task.create.modeTodo');
  return (
    <Card as="article" {...appearance} className={styles.card}>
      <TodoHeader headline={headline} />
      <TodoList todos={todos} ctx={ctx} busy={busy} />
    </Card>
  );
}

export const TodoHeader = ({ headline }: { headline: string }) => (
  <header className={styles.header}>
    <CheckCheck {...iconStroke(16)} aria-hidden />
    {headline}
  </header>
);
