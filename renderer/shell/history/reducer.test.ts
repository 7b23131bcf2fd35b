import { describe, expect, it } from 'vitest';
import type { ChatSession } from '../../workspace/chat-records.ts';
import type { RouteDetailTarget, WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import type { RemovableTarget } from '../../workspace/record-removal.tsx';
import { initialWorkspaceHistory, type WorkspaceHistoryAction, type WorkspaceHistoryState, workspaceHistoryReducer } from './reducer.ts';

const open = (target: WorkspaceOpenTarget): WorkspaceHistoryAction => ({ type: 'open-route', target });
const push = (target: WorkspaceOpenTarget): WorkspaceHistoryAction => ({ type: 'push-target', target });
const external = (target: WorkspaceOpenTarget): WorkspaceHistoryAction => ({ type: 'open-external', target });
const output = (target: WorkspaceOpenTarget, chat: ChatSession): WorkspaceHistoryAction => ({ type: 'open-output', target, chat });
const remove = (target: RemovableTarget): WorkspaceHistoryAction => ({ type: 'remove-record', target });
const bind = (key: number, url: string): WorkspaceHistoryAction => ({ type: 'bind-chat', key, url });
const [back, resume, reset, clear] = (['back', 'resume-chat', 'reset-to-for-you', 'clear-transition'] as const).map((type) => ({ type }));

const task = (taskId: string) => ({ routeId: 'task', taskId }) as const;
const file = (fileId: string) => ({ routeId: 'memory.file', fileId }) as const;
const chat = (chatId: number): RouteDetailTarget => ({ routeId: 'chat', chatId, chatType: 'main_chat' });
const routine: RouteDetailTarget = { routeId: 'sidekick', sidekickId: 's1' };
const routineInOwnTab: RouteDetailTarget = { ...routine, openInOwnTab: true };
const session = { chatId: 1, chatType: 'main_chat' };

const perform = (actions: readonly (WorkspaceHistoryAction | undefined)[], state = initialWorkspaceHistory()) =>
  actions.reduce<WorkspaceHistoryState>((last, action) => (action ? workspaceHistoryReducer(last, action) : last), state);

/** Every tab with its pages and their keys, the active tab first, then how the change looks. */
function show({ paths, recentTabs, transition }: WorkspaceHistoryState): string {
  const tabs = recentTabs.map((tab) =>
    paths
      .get(tab)
      ?.map(({ url, key }) => `${url}#${key}`)
      .join(' '),
  );
  return `${tabs.join(' | ')} (${transition})`;
}

it('begins each account with the home page', () => {
  expect(show(perform([push(task('a')), reset]))).toBe('/for-you#2 (none)');
});

describe('workspaceHistoryReducer', () => {
  it.each<[name: string, actions: (WorkspaceHistoryAction | undefined)[], history: string]>([
    ['opens a tab', [open('memory')], '/memory#1 | /for-you#0 (none)'],
    [
      'keeps the pages of a tab that is left',
      [push(task('a')), open('memory'), open('for-you')],
      '/for-you#0 /task/a#1 | /memory#2 (none)',
    ],
    ['leads the active tab back to its root', [push(task('a')), open('for-you')], '/for-you#0 (none)'],
    ['opens a detail of the sidebar below its list', [open(file('f'))], '/memory/file#1 /memory/file/f#2 | /for-you#0 (push)'],
    ['begins a new chat each time', [open('chat'), open('chat')], '/chat#2 | /for-you#0 (none)'],
    [
      'shows a chat alone in its tab, and one that is open as it is',
      [open(chat(1)), open(chat(2)), open('for-you'), open(chat(2))],
      '/chat?chat_id=2&chat_type=main_chat#2 | /for-you#0 (none)',
    ],

    ['stacks what a page opens', [push(task('a')), push(file('f'))], '/for-you#0 /task/a#1 /memory/file/f#2 (push)'],
    ['stays where the target already shows', [push(task('a')), push(task('a'))], '/for-you#0 /task/a#1 (none)'],
    ['lands on a route that a page opens', [push('memory.file')], '/memory/file#1 | /for-you#0 (push)'],
    [
      'stacks the document about the user on the overview',
      [open('memory'), push('memory.about-you')],
      '/memory#1 /memory/about-you#2 | /for-you#0 (push)',
    ],
    ['lands on the document about the user from elsewhere', [push('memory.about-you')], '/memory/about-you#1 | /for-you#0 (push)'],
    ['shows a chat that a page opens', [push(chat(1))], '/chat?chat_id=1&chat_type=main_chat#1 | /for-you#0 (none)'],
    ['opens a routine in its own tab', [push(routineInOwnTab)], '/sidekick#1 /sidekick/s1#2 | /for-you#0 (push)'],
    [
      'leaves another tab for a routine that shows there',
      [push(routine), push(routineInOwnTab)],
      '/sidekick#2 /sidekick/s1#3 | /for-you#0 /sidekick/s1#1 (push)',
    ],

    ['lands on a route from outside', [push(task('a')), external('for-you')], '/for-you#0 (none)'],
    ['begins a new chat from outside', [open('chat'), external('chat')], '/chat#2 | /for-you#0 (none)'],
    ['opens a detail from outside in its own tab', [open('memory'), external(task('a'))], '/for-you#0 /task/a#2 | /memory#1 (push)'],
    [
      'returns to a detail that shows in its tab',
      [external(file('f')), open('for-you'), external(file('f'))],
      '/memory/file#1 /memory/file/f#2 | /for-you#0 (none)',
    ],
    [
      'keeps only the list below a detail that shows deeper in its tab',
      [open(file('f')), push(task('a')), push(file('g')), external(file('g'))],
      '/memory/file#1 /memory/file/g#4 | /for-you#0 (push)',
    ],
    [
      'keeps an open chat below its to-dos',
      [open(chat(1)), external({ routeId: 'my-todos', chatId: 1 })],
      '/chat?chat_id=1&chat_type=main_chat#1 /my-todos/1#2 | /for-you#0 (push)',
    ],

    ['returns to the last chat', [open(chat(1)), open('for-you'), resume], '/chat?chat_id=1&chat_type=main_chat#1 | /for-you#0 (none)'],
    [
      'leaves what was opened from that chat',
      [open(chat(1)), push(task('a')), resume],
      '/chat?chat_id=1&chat_type=main_chat#1 | /for-you#0 (none)',
    ],
    ['begins a chat where there was none', [resume], '/chat#1 | /for-you#0 (none)'],
    ['gives a new chat its session', [open('chat'), bind(1, '/chat?chat_id=7')], '/chat?chat_id=7#1 | /for-you#0 (none)'],
    ['binds no chat that has been left', [open('chat'), open('chat'), bind(1, '/chat?chat_id=7')], '/chat#2 | /for-you#0 (none)'],

    ['goes back', [push(task('a')), back], '/for-you#0 (pop)'],
    ['never goes back to another tab', [open('memory'), back], '/memory#1 | /for-you#0 (none)'],
    [
      'removes a record from every tab',
      [open(file('f')), push(task('a')), open('for-you'), push(task('a')), remove(task('a'))],
      '/for-you#0 | /memory/file#1 /memory/file/f#2 (pop)',
    ],
    [
      'removes a record behind the current page without a move',
      [push(task('a')), push(task('b')), remove(task('a'))],
      '/for-you#0 /task/b#2 (none)',
    ],
    ['removes nothing that isn’t there', [push(task('a')), remove(task('b'))], '/for-you#0 /task/a#1 (push)'],
    ['starts over with new keys', [push(task('a')), open('memory'), reset, open('memory')], '/memory#4 | /for-you#3 (none)'],
    ['has shown its change', [push(task('a')), clear], '/for-you#0 /task/a#1 (none)'],
  ])('%s', (_, actions, history) => expect(show(perform(actions))).toBe(history));

  it('gives a tab its root back when its only page was the record', () => {
    const state = perform([open('memory.file')]);
    const paths = new Map(state.paths).set('memory.file', [{ key: 1, url: '/memory/file/f' }]);
    expect(show(perform([remove(file('f'))], { ...state, paths }))).toBe('/memory/file#2 | /for-you#0 (pop)');
  });

  it('drops the oldest pages of a full stack, but not its root', () => {
    const state = perform(Array.from({ length: 50 }, (_, index) => push(task(String(index)))));
    const keys = state.paths.get('for-you')?.map(({ key }) => key);
    expect([keys?.length, keys?.slice(0, 3), keys?.at(-1)]).toEqual([50, [0, 2, 3], 50]);
  });

  it('remembers the chat whose output a page shows, until the page is opened from elsewhere', () => {
    const chats = [output(task('a'), session), output(task('a'), { ...session, chatId: 2 }), push(task('a'))];
    const seen = chats.map(
      (_, index) =>
        perform(chats.slice(0, index + 1))
          .paths.get('for-you')
          ?.at(-1)?.outputChat?.chatId,
    );
    expect(seen).toEqual([1, 2, undefined]);
  });

  it('counts how often a live page was asked for again', () => {
    const again = perform([push(task('a')), push(task('a')), external('memory'), external('memory')]);
    expect([...again.reactivations]).toEqual([
      [1, 1],
      [2, 1],
    ]);
    expect([...perform([back, open('for-you'), back], perform([open('for-you')], again)).reactivations]).toEqual([[2, 1]]);
  });
});

describe('live pages', () => {
  const details = [push(task('a')), push(task('b')), push(task('c'))];

  it.each<[name: string, actions: (WorkspaceHistoryAction | undefined)[], liveKeys: number[]]>([
    ['are the three nearest the top', details, [1, 2, 3]],
    ['return only as the current page', [...details, back, back, back], [0]],
    ['are the top pages of two other tabs', [...details, open('memory'), open('sidekick'), open('memory.file')], [4, 5, 6]],
    ['are fewer where a tab was left behind', [...details, open('memory'), open('for-you')], [3, 4]],
  ])('%s', (_, actions, liveKeys) => expect(perform(actions).liveKeys).toEqual(liveKeys));

  it('are all pages with unsaved edits that are live already', () => {
    const editing = { ...perform([push(task('a'))]), unsavedKeys: new Set([1, 2]) };
    const away = perform([push(task('b')), push(task('c')), push(task('d')), open('memory'), open('sidekick'), open('chat')], editing);
    expect(away.liveKeys).toEqual([1, 2, 5, 6, 7]);
  });
});
