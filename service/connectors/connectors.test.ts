import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { findApp } from './apps.ts';
import { Connectors } from './connectors.ts';

let directory: string;
let store: Store;
let connectors: Connectors;
let ana: number;
let bob: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-connectors-'));
  store = openStore(directory);
  const accounts = new Accounts(store, Date.now);
  [ana = 0, bob = 0] = ['ana', 'bob'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account);
  connectors = new Connectors(store, new Broker(store, () => {}), accounts);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const app = (name: string) => findApp(name)!;
const connected = (account: number) => connectors.list(account).flatMap(({ name, status }) => (status === 1 ? [name] : []));

it('connects an app that the user allows, once and for that account alone', () => {
  expect(connectors.decide(connectors.begin(ana, 'slack').id, 0, false)).toBe(true);
  const { id } = connectors.begin(ana, 'outlook');
  expect(connected(ana)).toEqual([]);
  const decisions = [connectors.decide(id, 1, true), connectors.decide(id, 0, true), connectors.decide(id, 0, true)];
  expect([...decisions, connectors.decide('guessed', 0, true)]).toEqual([false, true, false, false]);
  expect([connected(ana), connected(bob)]).toEqual([['outlook'], []]);
});

it('leads through all steps, of which each is decided once', () => {
  const { id } = connectors.continue(ana, 'trialsteps');
  expect([connectors.decide(id, 0, true), connectors.decide(id, 0, true)]).toEqual([true, false]);
  expect(connectors.isConnected(ana, app('trialsteps'))).toBe(false);
  expect(connectors.continue(ana, 'trialsteps')).toMatchObject({ id, step: 1 });
  expect(connectors.decide(id, 1, true)).toBe(true);
  expect(connectors.isConnected(ana, app('trialsteps'))).toBe(true);
});

it('connects whoever sends the code, and forgets the sender with the connection', () => {
  const detail = () => connectors.detail(ana, app('trialmessages')).messaging;
  const request = detail()?.connect;
  // Whoever looks again finds the same code.
  expect(detail()?.connect).toEqual(request);
  expect(connectors.receive('+15550123', 'Connect Zelu ABCDEFGH')).toBe(false);
  const text = ` ${request?.message.toLowerCase()}!`;
  expect([connectors.receive('+15550123', text), connectors.receive('+15550124', text)]).toEqual([true, false]);
  expect(detail()).toMatchObject({ bindings: [{ senderHint: '… 0123' }] });
  expect(detail()?.connect).toBeUndefined();
  connectors.disconnect(ana, app('trialmessages'));
  expect(detail()).toMatchObject({ bindings: [], connect: {} });
});

it('connects the apps of a bundle together, and offers it only where that was wanted', () => {
  connectors.offer(ana, ['google', 'trialkey']);
  expect([connectors.bundles(ana), connectors.bundles(bob)].map(({ length }) => length)).toEqual([1, 0]);
  expect(connectors.find(bob, 'trialkey')).toBeUndefined();
  connectors.connect(ana, app('google'));
  expect(connected(ana)).toEqual(['gmail', 'googlecalendar']);
  expect(connectors.bundles(ana)).toMatchObject([{ status: 1, connectedApps: [{ name: 'gmail' }, { name: 'googlecalendar' }] }]);
  connectors.disconnect(ana, app('gmail'));
  expect(connectors.bundles(ana)).toMatchObject([{ status: 2 }]);
});
