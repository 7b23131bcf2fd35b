import { expect, it, vi } from 'vitest';
import type { ModuleEvent } from '../../common/agent-events.ts';
import { createZeluEventHub, type EventsBridge } from './event-hub.ts';
import * as changed from './invalidation.ts';
import { fileDetailRevalidation } from './revalidation-options.ts';

const event = ($case: string, payload: object = {}, objectId = ''): ModuleEvent => ({
  header: { objectId },
  kind: { $case, [$case]: payload },
});
const summary = { snapshot: { chatId: '7' }, recapReady: true, recapKind: 'session_full' };

it.each<[string, ModuleEvent, string[]]>([
  ['task', event('created', {}, 'a'), ['task:list', 'task:detail:a', 'task:card:a']],
  ['task', event('followUp', {}, 'a'), ['task:detail:a']],
  ['task', event('cardUi', {}, 'a'), ['task:card:a']],
  ['task', event('artifactAttached', {}, 'a'), ['task:artifacts', 'task:detail:a', 'task:card:a']],
  ['task', event('read', {}, 'a'), []],
  ['todo', event('updated', {}, 'b'), ['todo:list', 'todo:card:b']],
  ['resource', event('updated', {}, 'r'), ['file:list', 'listening-recap:list', 'resource:r']],
  ['editor', event('versionActivated', { resourceId: 'r' }), ['file:list', 'resource:r']],
  ['editor', event('draftSaved', { resourceId: 'r' }), []],
  ['capture', event('updated', { captureId: 'c' }), ['capture:c']],
  ['capture', event('updated', { captureId: '' }), []],
  ['insight', event('generated'), ['file:list']],
  ['card', event('emitted', { cardType: 'TopicCard' }), ['topic:list']],
  ['card', event('emitted', { cardType: 'TaskCard' }), []],
  ['sidekick', event('statusChanged', {}, 's'), ['sidekick:list', 'sidekick:identity', 'sidekick:s']],
  [
    'listening',
    event('summaryReady', { ...summary, recapId: 'x' }),
    ['file:list', 'listening-recap:list', 'listening-chat:7:terminal', 'listening-recap:7:x', 'listening-summary:7:x'],
  ],
  [
    'listening',
    event('summaryReady', { snapshot: { chatId: '7' } }),
    ['file:list', 'listening-recap:list', 'listening-recap:7:session', 'listening-summary:7:session'],
  ],
  ['listening', event('statusChanged', { snapshot: { chatId: '7' } }), ['file:list', 'listening-recap:list', 'listening-chat:7:lifecycle']],
  ['listening', event('statusChanged', { snapshot: { chatId: '9007199254740993' } }), ['file:list', 'listening-recap:list']],
  ['listening', event('sweepContext', { chatId: '7' }), ['listening-recap:7:session']],
  ['listening', event('timelineItem', { chatId: '7' }), []],
  ['listening', event('recapItem', { chatId: '7' }), ['listening-recap:list']],
])('a %s event changes what it names (%#)', (module, event, keys) => {
  const invalidations = { ...changed }[`${module}Invalidations` as 'taskInvalidations'];
  expect([...invalidations(event)]).toEqual(keys);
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
  for (let round = 0; round < 2; round++) push.get('todo')?.(event('created') as never);
  for (const signal of ['disconnect', 'reconnected']) push.get('signal')?.(signal as never);
  expect(log).toEqual(['todo', 'disconnect', 'reconnected']);
  expect(error).toHaveBeenCalledTimes(2);
  hub.dispose();
  expect(push.size).toBe(0);
});
