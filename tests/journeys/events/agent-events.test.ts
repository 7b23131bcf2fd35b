import { setTimeout as sleep } from 'node:timers/promises';
import { beforeAll, expect, it } from 'vitest';
import { AuthPhase } from '../../../common/services/auth.ts';
import { AgentEventModule, AgentEventsConnectionPhase, type AgentEventsConnectionState } from '../../../common/services/events/events.ts';
import type { TodoEvent } from '../../../common/services/events/todo.ts';
import { AgentEventHub } from '../../../main/events/agent-event-hub.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { askAs } from '../../support/service.ts';
import { until } from '../../support/wait.ts';

/** The events of the native runtime, without the application. */

const journey = prepareJourneys({ withDesktop: false, withService: true, isContinued: true });
let client: ZeluClient;

beforeAll(async () => {
  client = await startSignedInClient(journey, journey.home.userData);
});

async function createTodo(content: string): Promise<string> {
  const { service } = journey;
  return (await askAs<{ id_str: string }>(service, client, `${service.agent}agent/todo-create`, { content })).data.id_str;
}

it('streams events through lost, slow and ended connections', async () => {
  const { AGENT_EVENT_MODULE_TODO: TODO, AGENT_EVENT_MODULE_TASK: TASK } = AgentEventModule;
  const { AGENT_EVENTS_CONNECTION_PHASE_CONNECTED: CONNECTED, AGENT_EVENTS_CONNECTION_PHASE_DISCONNECTED: DISCONNECTED } =
    AgentEventsConnectionPhase;
  const events: unknown[] = [];
  const others: unknown[] = [];
  const alone: unknown[] = [];
  const states: AgentEventsConnectionState[] = [];
  const isState = (phase: number, connectionGeneration: number) =>
    until(() => states.at(-1)?.phase === phase && states.at(-1)?.connectionGeneration === connectionGeneration, `phase ${phase}`);

  client.events.subscribeEvents({ modules: [TODO] }, (event) => events.push(event));
  client.events.subscribeEvents({ modules: [TASK] }, (event) => others.push(event));
  client.events.subscribeTodo({ modules: [] }, (event) => alone.push(event));
  client.events.subscribeConnectionState({ modules: [] }, (event) => event.type === 'message' && states.push(event.value));
  await isState(CONNECTED, 1);

  const id = await createTodo('Buy milk');
  await until(() => events.length > 0 && alone.length > 0, 'the event');
  // Those of what a new account is given came before.
  const { seq } = (alone[0] as { value: TodoEvent }).value.header ?? { seq: 0 };
  const todo = { header: { objectId: id, seq }, kind: { $case: 'created', created: { fields: { content: 'Buy milk' } } } };
  expect(events).toMatchObject([{ type: 'message', value: { module: { $case: 'todo', todo } } }]);
  expect(alone).toMatchObject([{ type: 'message', value: todo }]);
  expect(others).toEqual([]);

  await journey.service.control('line', { isCut: true });
  await isState(DISCONNECTED, 1);
  await createTodo('Missed');
  await journey.service.control('line', {});
  await isState(CONNECTED, 2);
  expect(states.at(-1)?.lastSeq).toBe(seq);
  await createTodo('Buy bread');
  await until(() => events.length === 2, 'the next event');
  expect(events[1]).toMatchObject({ value: { module: { todo: { header: { seq: seq + 2 } } } } });

  await journey.service.control('line', { delay: 2500 });
  await until(() => states.at(-1)?.weakNetwork, 'a weak network');
  await journey.service.control('line', {});
  await until(() => states.at(-1)?.weakNetwork === false, 'a good network');
});

it('signs out when another device ends the session', async () => {
  const other = await startSignedInClient(journey, `${journey.home.userData}-other`);
  const phases: number[] = [];
  client.auth.authState({}, (event) => event.type === 'message' && phases.push(event.value.phase));
  const { sessions } = await other.user.listDeviceSessions({});
  const ended = sessions.find(({ isCurrent }) => !isCurrent);
  await other.user.signOutDevice({ sessionId: ended?.sessionId ?? '' });
  await until(() => phases.at(-1) === AuthPhase.AUTH_PHASE_SIGNED_OUT, 'the end of the session');
});

it('tells the pages that they have missed something when the first connection comes late', async () => {
  const { service, home } = journey;
  await service.control('line', { isCut: true });
  const signals: unknown[] = [];
  const late = await startSignedInClient(journey, `${home.userData}-late`);
  const hub = new AgentEventHub({
    events: late.events,
    pages: { broadcast: (channel, value) => channel === 'events.onSignal' && signals.push(value) },
  });
  hub.start();
  await sleep(1100);
  expect(signals).toEqual([]);
  await service.control('line', {});
  await until(() => signals.length > 0, 'the signal');
  expect(signals).toEqual(['reconnected']);
  hub.stop();
});
