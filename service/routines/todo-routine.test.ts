import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { describeTimes } from '../assistant/orders/ask-routine.ts';
import { ServiceContext } from '../context.ts';
import { todoRoutine } from './todo-routine.ts';

function start(): ServiceContext {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-todo-routine-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  onTestFinished(() => {
    context.close();
    rmSync(directory, { recursive: true });
  });
  return context;
}

it('belongs to everybody, and shows what is due in its chat with no second banner', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T10:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const context = start();
  const { broker, chats, identity, routines, todos } = context;
  const enter = (name: string) => identity.accounts.enter({ email: `${name}@example.com` }, 'email').account;
  const ada = enter('ada');
  todoRoutine(context);
  for (const account of [ada, enter('ada'), enter('ben')]) {
    expect(routines.list(account)).toMatchObject([
      {
        name: 'To-dos',
        isBuiltin: true,
        triggerText: 'When a to-do is due',
        capabilities: { builtin: 'todo', canPause: true, canDelete: false },
      },
    ]);
  }
  const { id, chatId } = routines.forTodos(ada);
  expect(routines.setStatus(ada, id, 'closed')).toBeUndefined();

  const banners: unknown[] = [];
  broker.subscribe(ada, ({ module, payload }) => module === 'push' && banners.push(payload));
  const remind = (content: string, late = 0) => {
    const { id_str } = todos.create(ada, { content, deadline_at: Date.now() / 1000 + 60 });
    vi.setSystemTime(Date.now() + 60_000 + late);
    todos.remind();
    return id_str;
  };
  const todo = remind('Call Anna');
  const last = () => chats.messages.recent({ id: chatId }, 1)[0]?.text;
  expect(last()).toBe('This is due now.');
  const cards = () => chats.messages.recent({ id: chatId }, 9).flatMap(({ cardsJson }) => cardsJson.map((card) => JSON.parse(card)));
  expect(cards()).toMatchObject([{ type: 'TodoCard', dataSource: { todo_id_strs: [todo] } }]);
  expect(banners).toMatchObject([{ body: 'Call Anna', deepLink: `zelu://sidekick?id=${id}` }]);

  expect(describeTimes(routines.forTodos(ada))).toBe('runs when a to-do is due');

  remind('Call Tom', 3_600_000);
  expect(last()).toBe('This was due today, Wednesday, December 30, at 10:02 am.');

  routines.setStatus(ada, id, 'paused');
  remind('Call Ben');
  expect(cards()).toHaveLength(2);
  expect(banners.at(-1)).toMatchObject({ body: 'Call Ben', deepLink: '' });
  routines.settings.change(ada, id, { is_silent: 1 });
  remind('Call Eve');
  expect(banners).toHaveLength(3);
});
