// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ERROR_NOT_FOUND } from '../../../common/server/errors.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import type { TopicTab } from './topic-views.ts';
import { useTopicDetail } from './use-topic-detail.ts';
import { useTopicList } from './use-topic-list.ts';

/** Topics and moments, against a service whose pages have two of them. */

/** The newest first. */
let stored: string[];

function answer(path: string, { cursor, tab }: { cursor: string | null; tab?: string }): unknown {
  const start = cursor ? stored.indexOf(cursor) + 1 : 0;
  const items = stored.slice(start, start + 2);
  const next_cursor = start + 2 < stored.length ? items.at(-1) : null;
  if (path === 'topic-list') return { topics: items.map((id) => ({ topic_id: id, title: id })), next_cursor };
  const section = { items: items.map((id) => ({ id, task_id: id, title: id })), next_cursor };
  const header = { title: 'Lisbon' };
  return tab === 'task' ? { header, tasks: section } : { header, summary: { progress_recap: section } };
}

beforeEach(() => {
  stored = ['a', 'b', 'c', 'd', 'e'];
  configureZeluServerSdk({
    fetch: async (url, init) =>
      stored.length > 0
        ? Response.json({ code: 0, data: answer(String(url).split('/').at(-1) ?? '', JSON.parse(String(init?.body))) })
        : Response.json({ code: ERROR_NOT_FOUND, message: 'Gone' }, { status: 404 }),
  });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
});

it('loses no topic when a new one comes while further pages are there', async () => {
  const { result } = renderHook(() => useTopicList({ enabled: true, locale: 'en' }));
  const ids = () => result.current.view.topics.map(({ id }) => id).join('');
  await vi.waitFor(() => expect(ids()).toBe('ab'));
  act(() => result.current.loadMore());
  await vi.waitFor(() => expect(ids()).toBe('abcd'));
  stored = ['x', 'd', 'a', 'b', 'c', 'e'];
  await act(() => result.current.refresh());
  expect(ids()).toBe('xdabc');
  // On the page of the topic, which has a list of its own
  const { result: page } = renderHook(() => useTopicList({ enabled: true, locale: 'en' }));
  act(() => page.current.removeTopic('b'));
  act(() => page.current.renameTopic('c', 'Launch'));
  expect(result.current.view.topics.map(({ title }) => title)).toEqual(['x', 'd', 'a', 'Launch']);
});

it('keeps the heading of a topic while another tab loads, and begins its pages anew', async () => {
  const options = { enabled: true, locale: 'en', timezone: 'UTC', topicId: 't', fallbackTitle: '' };
  const { result, rerender } = renderHook((activeTab: TopicTab) => useTopicDetail({ ...options, activeTab }), { initialProps: 'task' });
  const tasks = () => {
    const content = result.current.view?.content;
    return content?.kind === 'task' ? content.tasks.map(({ id }) => id).join('') : content?.kind;
  };
  await vi.waitFor(() => expect(tasks()).toBe('ab'));
  act(() => result.current.loadMore());
  await vi.waitFor(() => expect(tasks()).toBe('abcd'));

  rerender('summary');
  expect(result.current.view).toMatchObject({ status: 'loading', header: { title: 'Lisbon' }, content: undefined });
  await vi.waitFor(() => expect(tasks()).toBe('summary'));
  rerender('task');
  expect(tasks()).toBe('ab');

  // Another device has forgotten the topic.
  stored = [];
  await act(() => result.current.refresh().catch(() => {}));
  expect(result.current.view).toMatchObject({ status: 'error', header: { title: 'Lisbon' }, content: undefined });
});
