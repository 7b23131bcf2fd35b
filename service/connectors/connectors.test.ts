import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { openStore } from '../store.ts';
import { Connectors } from './connectors.ts';

it('connects an app that the user allows, once and for that account alone', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-connectors-'));
  const store = openStore(directory);
  const accounts = new Accounts(store, Date.now);
  const [ana, bob] = ['ana', 'bob'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account) as [number, number];
  const connectors = new Connectors(store, new Broker(store, () => {}), accounts);
  const changed = vi.fn();
  connectors.onChange(changed);
  const connected = (account: number) => connectors.list(account).flatMap(({ name, accountEmail }) => (accountEmail ? [name] : []));

  expect(connectors.begin(ana, 'unknown')).toBeUndefined();
  expect(connectors.decide(connectors.begin(ana, 'slack')!, false)).toBe(true);
  const attempt = connectors.begin(ana, 'outlook')!;
  expect(connected(ana)).toEqual([]);
  expect([connectors.decide(attempt, true), connectors.decide(attempt, true), connectors.decide('guessed', true)]).toEqual([
    true,
    false,
    false,
  ]);
  expect([connected(ana), connected(bob)]).toEqual([['outlook'], []]);
  expect(changed).toHaveBeenCalledExactlyOnceWith(ana);
  store.close();
  rmSync(directory, { recursive: true });
});
