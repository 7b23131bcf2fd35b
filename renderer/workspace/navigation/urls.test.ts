import { describe, expect, it } from 'vitest';
import { type RouteDetailTarget, WORKSPACE_TOP_ROUTE_IDS, type WorkspaceOpenTarget } from './targets.ts';
import { isWorkspaceOpenTarget, parseWorkspaceUrl, workspaceOpenTargetToUrl } from './urls.ts';

const DETAILS: Readonly<Record<string, RouteDetailTarget>> = {
  '/chat?chat_id=12&chat_type=main_chat': { routeId: 'chat', chatId: 12, chatType: 'main_chat' },
  '/task/a%2Fb%20%C3%A9%3F': { routeId: 'task', taskId: 'a/b é?' },
  '/my-todos/3': { routeId: 'my-todos', chatId: 3 },
  '/sidekick/s1': { routeId: 'sidekick', sidekickId: 's1' },
  '/sidekick?template=t%26%2B1': { routeId: 'sidekick-template', templateId: 't&+1' },
  '/sidekick?view=all': { routeId: 'sidekick-all' },
  '/resource/r1': { routeId: 'resource', resourceId: 'r1' },
  '/insight/i1': { routeId: 'insight', insightId: 'i1' },
  '/insight/i1?source=file': { routeId: 'insight', insightId: 'i1', source: 'file' },
  '/insight-list': { routeId: 'insight-list' },
  '/recap-list': { routeId: 'recap-list' },
  '/capture/c1': { routeId: 'capture', captureId: 'c1' },
  '/recap/42': { routeId: 'recap', listeningChatId: 42 },
  '/recap/42?tab=summary&recap_id=r+1&source=zelu_panel': {
    routeId: 'recap',
    listeningChatId: 42,
    initialTab: 'summary',
    recapId: 'r 1',
    source: 'zelu_panel',
  },
  '/memory/file/f1': { routeId: 'memory.file', fileId: 'f1' },
  '/memory/topic/t1': { routeId: 'memory.topic', topicId: 't1' },
  '/memory/people/p1': { routeId: 'memory.people', personId: 'p1' },
  '/memory/skill/s1': { routeId: 'memory.skill', skillId: 's1' },
  '/memory/about-you/a1': { routeId: 'memory.about-you', profileId: 'a1' },
};

it.each(Object.entries(DETAILS))('writes and reads %s', (url, target) => {
  expect(workspaceOpenTargetToUrl(target)).toBe(url);
  expect(parseWorkspaceUrl(url)).toMatchObject({ url, detailTarget: target });
});

it.each(WORKSPACE_TOP_ROUTE_IDS)('reads the URL of %s back', (routeId) => {
  const url = workspaceOpenTargetToUrl(routeId);
  expect(parseWorkspaceUrl(url)).toEqual({ url, routeId, detailTarget: null });
});

describe('parseWorkspaceUrl', () => {
  it.each([
    ['/for-you/?x=1#y', '/for-you'],
    ['/memory//file', '/memory/file'],
    ['/task', '/for-you'],
    ['/chat?x=1', '/chat'],
    ['/chat?chat_id=12&chat_id=13&chat_type=', '/chat?chat_id=12&chat_type=main_chat'],
    ['/sidekick?view=all&template=+t1+', '/sidekick?template=t1'],
    ['/sidekick?view=ALL&template=+', '/sidekick'],
    ['/insight/i1?source=chat', '/insight/i1'],
    ['/recap/42?source=somewhere&recap_id=+r1&tab=summary', '/recap/42?tab=summary&recap_id=r1'],
    ['/recap/42?tab=notes', '/recap/42'],
  ])('reads %s as %s', (written, url) => expect(parseWorkspaceUrl(written)?.url).toBe(url));

  it.each([
    ...['', '/', 'for-you', '//for-you', '/for-you/x', '/nowhere', '/constructor', 5, null],
    ...['/chat/12', '/chat?chat_id=0', '/chat?chat_id=-3', '/chat?chat_id=1.5', '/chat?chat_id=', '/chat?chat_id=x'],
    ...['/chat?chat_id=9007199254740992', '/my-todos', '/my-todos/x', '/my-todos/%31', '/recap/0', '/recap/x', '/recap', '/insight'],
    ...['/task/abc/def', '/task/%4', '/task/%FF', '/resource', '/capture/a/b', '/recap-list/x'],
    ...['/memory/listening-recap/abc', '/memory/weather', '/memory/topic/a/b'],
  ])('can’t read %s', (written) => expect(parseWorkspaceUrl(written)).toBeNull());

  it('shows the lists of routines on the page of routines', () => {
    expect([parseWorkspaceUrl('/sidekick?view=all')?.routeId, parseWorkspaceUrl('/sidekick?template=t1')?.routeId]).toEqual([
      'sidekick',
      'sidekick',
    ]);
  });
});

it('knows a target that another window hands over', () => {
  const targets: WorkspaceOpenTarget[] = [
    'memory',
    ...Object.values(DETAILS),
    { routeId: 'sidekick', sidekickId: 's1', openInOwnTab: true },
  ];
  expect(targets.filter((target) => !isWorkspaceOpenTarget(target))).toEqual([]);
  const others = [
    'task',
    null,
    5,
    {},
    { routeId: 'memory' },
    { routeId: 'task' },
    { routeId: 'task', taskId: 5 },
    { routeId: 'chat', chatId: '12' },
  ];
  expect(others.filter(isWorkspaceOpenTarget)).toEqual([]);
});

it('opens a page also for an id that is cut in the middle of a character', () => {
  expect(workspaceOpenTargetToUrl({ routeId: 'task', taskId: 'a\ud83d' })).toBe('/task/a%EF%BF%BD');
});
