import { expect, it, vi } from 'vitest';
import { contentOf, type ModuleName } from '../../common/agent-events.ts';
import { AgentEvent } from '../../common/services/events/events.ts';
import { createZeluEventHub, type EventsBridge } from './event-hub.ts';
import * as changed from './invalidation.ts';
import { fileDetailRevalidation } from './revalidation-options.ts';

/** The event as it arrives: complete, as the tables of the messages have it. */
function event(module: ModuleName, $case: string, payload: object = {}, objectId = '') {
  const kind = { $case, [$case]: payload };
  const { module: selected } = AgentEvent.create({ module: { $case: module, [module]: { header: { objectId }, kind } } as never });
  return selected && contentOf(selected);
}
const summary = { snapshot: { chatId: '7' }, recapReady: true, recapKind: 'session_full' };

it.each<[ModuleName, string, object, string, string[]]>([
  ['task', 'created', {}, 'a', ['task:list', 'task:detail:a', 'task:card:a']],
  ['task', 'followUp', {}, 'a', ['task:detail:a']],
  ['task', 'cardUi', {}, 'a', ['task:card:a']],
  ['task', 'artifactAttached', {}, 'a', ['task:artifacts', 'task:detail:a', 'task:card:a']],
  ['task', 'read', {}, 'a', []],
  ['todo', 'updated', {}, 'b', ['todo:list', 'todo:card:b']],
  ['resource', 'updated', {}, 'r', ['file:list', 'listening-recap:list', 'resource:r']],
  ['editor', 'versionActivated', { resourceId: 'r' }, '', ['file:list', 'resource:r']],
  ['editor', 'draftSaved', { resourceId: 'r' }, '', []],
  ['capture', 'updated', { captureId: 'c' }, '', ['capture:c']],
  ['capture', 'updated', { captureId: '' }, '', []],
  ['insight', 'generated', {}, '', ['file:list']],
  ['card', 'emitted', { cardType: 'TopicCard' }, '', ['topic:list']],
  ['card', 'emitted', { cardType: 'TaskCard' }, '', []],
  ['sidekick', 'statusChanged', {}, 's', ['sidekick:list', 'sidekick:identity', 'sidekick:s']],
  [
    'listening',
    'summaryReady',
    { ...summary, recapId: 'x' },
    '',
    ['file:list', 'listening-recap:list', 'listening-chat:7:terminal', 'listening-recap:7:x', 'listening-summary:7:x'],
  ],
  [
    'listening',
    'summaryReady',
    { snapshot: { chatId: '7' } },
    '',
    ['file:list', 'listening-recap:list', 'listening-recap:7:session', 'listening-summary:7:session'],
  ],
  ['listening', 'statusChanged', { snapshot: { chatId: '7' } }, '', ['file:list', 'listening-recap:list', 'listening-chat:7:lifecycle']],
  ['listening', 'statusChanged', { snapshot: { chatId: '9007199254740993' } }, '', ['file:list', 'listening-recap:list']],
  ['listening', 'sweepContext', { chatId: '7' }, '', ['listening-recap:7:session']],
  ['listening', 'timelineItem', { chatId: '7' }, '', []],
  ['listening', 'recapItem', { chatId: '7' }, '', ['listening-recap:list']],
])('a %s event changes what it names (%#)', (module, $case, payload, id, keys) => {
  const invalidations = { ...changed }[`${module}Invalidations` as 'taskInvalidations'];
  expect([...invalidations(event(module, $case, payload, id) as never)]).toEqual(keys);
});

it('matches a file by either of its ids', () => {
  const { onInvalidation } = fileDetailRevalidation('file', 'resource');
  const context = { operationKey: '', args: [] };
  expect(['file', 'resource', 'other'].map((id) => onInvalidation?.(new Set([`resource:${id}`]), context))).toEqual([true, true, false]);
});

it('hands each event to all listeners, also past a failing one and one that leaves meanwhile', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const push = new Map<string, (value: never) => void>();
  const take = (name: string) => (listener: (value: never) => void) => {
    push.set(name, listener);
    return () => void push.delete(name);
  };
  const bridge = { onTodo: take('todo'), onSignal: take('signal') } as EventsBridge;
  const hub = createZeluEventHub(bridge);
  const log: string[] = [];
  hub.onTodo(() => {
    removeLast();
    throw new Error('no');
  });
  const last = () => void log.push('todo');
  hub.onTodo(last);
  const removeLast = hub.onTodo(last);
  hub.onDisconnect(() => log.push('disconnect'));
  hub.onReconnected(() => log.push('reconnected'));
  for (let round = 0; round < 2; round++) push.get('todo')?.(event('todo', 'created') as never);
  for (const signal of ['disconnect', 'reconnected']) push.get('signal')?.(signal as never);
  expect(log).toEqual(['todo', 'disconnect', 'reconnected']);
  expect(error).toHaveBeenCalledTimes(2);
  hub.dispose();
  expect(push.size).toBe(0);
});
