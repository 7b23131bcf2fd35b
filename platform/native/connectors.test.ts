import { expect, it, vi } from 'vitest';
import type { CallResult } from '../../common/service.ts';
import { type Implementation, ServiceHost } from '../../common/service-host.ts';
import { Connector, ConnectorEntry, type ConnectorsSnapshot } from '../../common/services/connector.ts';
import { ConnectorCatalog } from './connectors.ts';

const entry = (name: string, longDescription = '') => ConnectorEntry.create({ name, longDescription, status: 1 });
const OK = { error: 1, message: '' };

const SERVICE: Implementation<typeof Connector, void> = {
  refreshConnectors: () => ({ ...OK, connectors: [entry('slack'), entry('mail')] }),
  getConnector: ({ name }) => ({ ...OK, connector: entry(name, ' in detail') }),
  startConnectorOAuth: () => ({ ...OK, url: '', probeUrl: '' }),
  startNativeAuthorization: () => ({ ...OK, alreadyActive: false, step: 'auth', verificationUrl: '' }),
  disconnectConnector: () => OK,
};

/** A session that can change, and a service of these methods. */
function setUp() {
  const session = { id: 'ana', accessToken: () => ({ error: session.id ? 1 : 2, accessToken: '', message: '' }), onChange: vi.fn() };
  const host = new ServiceHost(() => {}).add(Connector, SERVICE);
  const call = vi.fn((service: number, method: number, payload: Uint8Array): Promise<CallResult> => host.call(service, method, payload));
  const follow = vi.fn((_: () => void) => () => {});
  const { methods } = new ConnectorCatalog({ line: { call }, session, follow });
  const ask = methods as Record<string, (request: object) => Promise<{ error: number }>>;
  const snapshots: ConnectorsSnapshot[] = [];
  const signIn = (id: string) => {
    session.id = id;
    session.onChange.mock.calls[0]?.[0]();
  };
  signIn('ana');
  methods.subscribeConnectors?.(
    {},
    (snapshot) => snapshots.push(snapshot),
    undefined,
    () => {},
  );
  const told = () =>
    snapshots.map(({ connectors, fromServer }) => [fromServer, ...connectors.map((app) => app.name + app.longDescription)]);
  return { ask, call, follow, snapshots, told, signIn };
}

it('tells the whole list after each change, and keeps what was read about an app', async () => {
  const { ask, told, snapshots, call } = setUp();
  await ask.getConnector?.({ name: 'old' });
  await ask.refreshConnectors?.({});
  await ask.getConnector?.({ name: 'slack' });
  await ask.disconnectConnector?.({ name: 'slack' });
  expect(told()).toEqual([
    [false],
    [false, 'old in detail'],
    [true, 'slack', 'mail', 'old in detail'],
    [true, 'slack in detail', 'mail', 'old in detail'],
    [true, 'slack in detail', 'mail', 'old in detail'],
  ]);
  expect(snapshots.at(-1)?.connectors.map(({ status }) => status)).toEqual([2, 1, 1]);
  expect(call).toHaveBeenCalledTimes(4);
});

it('reads the list again when an app was connected elsewhere', async () => {
  const { ask, follow, told } = setUp();
  await ask.getConnector?.({ name: 'slack' });
  await ask.getConnector?.({ name: 'slack' });
  follow.mock.calls[0]?.[0]();
  await expect.poll(() => told().length).toBe(3);
  expect(follow).toHaveBeenCalledTimes(1);
});

it('begins anew with the next user, who learns nothing of what the former one had asked', async () => {
  const { ask, told, signIn } = setUp();
  const asked = [ask.refreshConnectors?.({}), ask.getConnector?.({ name: 'slack' })];
  await Promise.resolve();
  signIn('bob');
  await Promise.all(asked);
  expect(told()).toEqual([[false], [false]]);
});

it('asks no service without a name or a user, and says so when there is no service', async () => {
  const { ask, call, signIn } = setUp();
  const errors = async (methods: string[], name: string) =>
    Promise.all(methods.map(async (method) => (await ask[method]?.({ name, toolkit: name }))?.error));
  const [named, plain] = [
    ['getConnector', 'fetchConnectorCard', 'connectConnector'],
    ['refreshConnectors', 'listConnectorBundles'],
  ];
  expect(await errors(named, '')).toEqual([3, 3, 3]);
  signIn('');
  expect(await errors([...named, ...plain], 'slack')).toEqual([2, 2, 2, 2, 2]);
  expect(call).not.toHaveBeenCalled();
  signIn('ana');
  call.mockResolvedValue({ status: 4 });
  expect(await errors([...named, ...plain], 'slack')).toEqual([5, 5, 5, 4, 4]);
});

it('counts an authorisation without a page as refused', async () => {
  const { ask } = setUp();
  const answers = [await ask.startConnectorOAuth?.({ name: 'slack' }), await ask.startNativeAuthorization?.({ name: 'slack' })];
  expect(answers.map((answer) => answer?.error)).toEqual([4, 4]);
});
