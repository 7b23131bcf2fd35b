/*
 * Checks how whole lists are read page by page, against a fake server that records each request
 * and answers with the pages a test has queued. Tasks are read anew when an id comes twice, while
 * to-dos take the later copy and read on.
 */
import { beforeEach, expect, it } from 'vitest';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import { listAllTasks, myTodosData } from './whole-lists.ts';

let requests: object[];
/** The ids of each page that the server answers, one after another. */
let pages: number[][];

beforeEach(() => {
  requests = [];
  configureZeluServerSdk({
    fetch: async (_, init) => {
      requests.push(JSON.parse(String(init?.body)));
      // An exhausted queue answers with an empty page. The content tells the request, counted from
      // 1, and the place in its page, from 0.
      const list = (pages.shift() ?? []).map((id, index) => ({ id_str: String(id), content: `${id} on ${requests.length}.${index}` }));
      // Carries the list under both names, so one fake serves tasks and to-dos.
      return Response.json({ code: 0, data: { task_list: list, todo_list: list } });
    },
  });
});

/**
 * `to` is left out: `range(0, 3)` gives 0, 1, 2.
 */
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index);
/**
 * The second page repeats 99, so 102 rows hold only 101 ids.
 */
const shifted = [range(0, 100), [99, 100]];

it.each([
  ['one page', [range(0, 3)], 3],
  ['several pages', [range(0, 100), range(100, 200), []], 200],
  ['a list that shifts once', [...shifted, range(0, 100), [100]], 101],
])('reads all tasks of %s', async (_, answers, count) => {
  pages = answers;
  const tasks = await listAllTasks({ status: 'done' });
  expect(tasks.map(({ id_str }) => Number(id_str))).toEqual(range(0, count));
  expect(requests[0]).toEqual({ status: 'done', include_archived: true, offset: 0, limit: 100 });
});

it('gives up on a list that never rests', async () => {
  // One shifted pair for each of the three attempts.
  pages = [...shifted, ...shifted, ...shifted];
  await expect(listAllTasks()).rejects.toThrow('Task list changed repeatedly during pagination');
});

it('reads all to-dos, each once and as it was last', async () => {
  pages = [range(0, 100), [99, 100]];
  const todos = await myTodosData();
  expect(todos.map(({ id_str }) => Number(id_str))).toEqual(range(0, 101));
  // The copy from the second request won, yet it keeps the place of the first.
  expect(todos[99]?.content).toBe('99 on 2.0');
  expect(requests[1]).toEqual({ stage: 'formal', sort: 'created', offset: 100, limit: 100 });
});
