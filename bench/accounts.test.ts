import { afterAll, beforeAll, it } from 'vitest';
import { openIdentity } from '../service/accounts/identity.ts';
import { openStore } from '../service/store.ts';
import { signIn, startClient } from '../tests/support/account.ts';
import { TestHome } from '../tests/support/application.ts';
import { TestService } from '../tests/support/service.ts';
import { median, perSecond, report } from './support.ts';

let home: TestHome;
let service: TestService;

beforeAll(async () => {
  home = new TestHome();
  service = await TestService.start(home);
});
afterAll(async () => {
  await service.stop();
  home.remove();
});

it('reads the access token as fast as any call', async () => {
  const { client, shutdown } = await startClient(service, home.userData);
  await signIn(client, service);
  const rates: number[] = [];
  const ratios: number[] = [];
  for (let round = 0; round < 5; round++) {
    const plain = await perSecond(() => client.core.setApplicationState({ state: 1 }), 400);
    const token = await perSecond(() => client.auth.getAccessToken({}), 400);
    rates.push(token);
    ratios.push(token / plain);
  }
  shutdown();
  report({ name: 'access token reads', value: median(rates), unit: 'per s' });
  report({ name: 'the same, against plain calls', value: median(ratios), unit: 'times', least: 0.8 });
});

it('keeps nothing that has expired', () => {
  const store = openStore(home.directory);
  let time = Date.now();
  const { accounts, codes, provider, sessions } = openIdentity(store, () => time);
  const { account } = accounts.enter({ email: 'ada@example.com' }, 'email');
  const one = (name: string) => {
    codes.create(`${name}@example.com`);
    provider.start('google');
    sessions.open(account, 'email', {});
  };
  store.transaction(() => {
    for (let each = 0; each < 10_000; each++) one(`user-${each}`);
  })();
  time += 91 * 86_400_000;
  one('last');
  const count = store.prepare<[], { count: number }>(
    'SELECT (SELECT count(*) FROM email_code) + (SELECT count(*) FROM identity_attempt) + (SELECT count(*) FROM session) AS count',
  );
  report({ name: 'expired codes, attempts and sessions that are left', value: (count.get()?.count ?? 0) - 3, unit: 'rows', most: 0 });
  store.close();
});
