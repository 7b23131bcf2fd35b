import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { addTodo, openMyTodos } from '../tests/support/todos.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** Ticks the first to-do, and waits in the page until it has left the list. */
async function tickFirst(): Promise<void> {
  const box = document.querySelector<HTMLElement>('main [role="group"] [role="checkbox"]');
  box?.click();
  while (box?.isConnected) await new Promise((resolve) => setTimeout(resolve, 20));
  // The answer to the service's own event comes later.
  await new Promise((resolve) => setTimeout(resolve, 3000));
}

it('ticks one of 2,000 to-dos', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  for (let each = 0; each < 2000; each += 20)
    await Promise.all(Array.from({ length: 20 }, (_, index) => addTodo(page, { content: `To-do ${each + index}` })));
  await openMyTodos(page);
  await page.getByText('To-do 1999').waitFor();
  await page.waitForTimeout(3000);

  let reads = 0;
  page.on('request', (request) => {
    if (request.url().endsWith('/agent/todo-list') && request.postDataJSON().offset === 0) reads++;
  });
  const fixedWork = await timeOfFixedWork(page);
  const value = await longestTaskWhile(page, () => page.evaluate(tickFirst), 'tdur');
  report({ name: 'longest task while one of 2,000 to-dos is ticked', value, unit: 'ms', most: 50, fixedWork });
  report({ name: 'readings of 2,000 to-dos for one tick', value: reads, unit: '', most: 2 });
});
