import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openStore, type Store } from '../store.ts';
import { type Identity, openIdentity } from './identity.ts';

let directory: string;
let store: Store;
let time: number;
let identity: Identity;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-identity-'));
  store = openStore(directory);
  time = 1_800_000_000_000;
  identity = openIdentity(store, () => time);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const pass = (seconds: number) => {
  time += seconds * 1000;
};
const code = (run: () => unknown) => {
  try {
    run();
    return 0;
  } catch (failure) {
    return (failure as { code: number }).code;
  }
};

function signIn(email = 'ada@example.com') {
  const { account } = identity.accounts.enter({ email }, 'email');
  const { session, refreshToken } = identity.sessions.open(account, 'email', { device_name: 'laptop' });
  const accessToken = identity.sessions.accessToken(session, '');
  return { account, session, refreshToken, accessToken };
}

it('accepts a code for ten minutes and once, and makes the next one after a minute or a sign-in', () => {
  const { codes } = identity;
  const first = codes.create('ada@example.com');
  expect(code(() => codes.create('ada@example.com'))).toBe(10009);
  expect(code(() => codes.spend('grace@example.com', first))).toBe(10005);
  codes.spend('ada@example.com', first);
  expect(code(() => codes.spend('ada@example.com', first))).toBe(10005);
  codes.create('ada@example.com');
  pass(60);
  const second = codes.create('ada@example.com');
  pass(600);
  expect(code(() => codes.spend('ada@example.com', second))).toBe(10006);
});

it('accepts an access token for 15 minutes, and none of an ended session', () => {
  const { sessions } = identity;
  const { account, session, accessToken, refreshToken } = signIn();
  expect(sessions.check(accessToken)).toEqual({ account, session });
  const [header, claims] = accessToken.split('.');
  expect([`${header}.${claims}.x`, '', refreshToken].map((token) => code(() => sessions.check(token)))).toEqual([20001, 20001, 20001]);
  sessions.end(account + 1, session);
  sessions.check(accessToken);
  sessions.end(account, session);
  expect([code(() => sessions.check(accessToken)), code(() => sessions.use(refreshToken, {}))]).toEqual([20001, 10004]);
  const other = signIn();
  pass(15 * 60);
  expect(code(() => sessions.check(other.accessToken))).toBe(20001);
});

it('keeps a session for 90 days after its last use', () => {
  const { refreshToken } = signIn();
  for (let each = 0; each < 3; each++) {
    pass(89 * 86_400);
    identity.sessions.use(refreshToken, {});
  }
  pass(90 * 86_400);
  expect(code(() => identity.sessions.use(refreshToken, {}))).toBe(10004);
});

it('gives an identity once, to the provider it came from, for five minutes', () => {
  const { provider } = identity;
  const grant = () => {
    const { id, pollToken } = provider.start('google');
    provider.decide(id, { email: ' Ada@Example.com', name: 'Ada' });
    return provider.poll(id, pollToken) as { idToken: string; grantId: string };
  };
  const { idToken, grantId } = grant();
  expect([provider.redeem('apple', idToken), provider.redeem('google', idToken, 'other')]).toEqual([undefined, undefined]);
  expect(provider.redeem('google', idToken, grantId)).toEqual({ email: 'ada@example.com', name: 'Ada' });
  expect(provider.redeem('google', idToken)).toBeUndefined();
  const late = grant();
  pass(5 * 60);
  expect(provider.redeem('google', late.idToken)).toBeUndefined();
});

it('ends an attempt after ten minutes, and hears only who started it', () => {
  const { provider } = identity;
  const { id, pollToken } = provider.start('apple');
  expect(provider.poll(id, 'guessed')).toBeUndefined();
  pass(10 * 60);
  expect([provider.decide(id), provider.poll(id, pollToken)]).toEqual([false, { status: 'expired' }]);
});

it('removes an account with the rows that every feature keeps for it', () => {
  store.exec('CREATE TABLE note (account INTEGER, text TEXT)');
  const [ada, grace] = [signIn(), signIn('grace@example.com')];
  for (const { account } of [ada, grace]) store.prepare("INSERT INTO note VALUES (?, 'mine')").run(account);
  identity.accounts.delete(ada.account);
  expect(store.prepare('SELECT account FROM note').all()).toEqual([{ account: grace.account }]);
  expect(code(() => identity.sessions.check(ada.accessToken))).toBe(20001);
  expect(signIn().account).not.toBe(ada.account);
});

it('tells the devices of a deleted account, and no others, why their sessions have ended', () => {
  const { accounts, sessions } = identity;
  const [ada, grace] = [signIn(), signIn('grace@example.com')];
  sessions.noteDeletion(ada.account);
  accounts.delete(ada.account);
  sessions.end(grace.account, grace.session);
  expect([ada, grace].map(({ refreshToken }) => code(() => sessions.use(refreshToken, {})))).toEqual([10011, 10004]);
});

it('tells apart what an edit leaves out and what it takes back', () => {
  const { accounts } = identity;
  const { account } = signIn();
  const permissions = { notifications_enabled: false };
  expect(accounts.edit(account, { nickname: 'Countess', avatar: 'a.png', permissions })).toMatchObject({
    nickname: 'Countess',
    avatar: 'a.png',
    permissions: { notifications_enabled: false, listening_recap_notifications_enabled: true },
  });
  const after = accounts.edit(account, { nickname: null, permissions: null });
  expect(after).toMatchObject({ nickname: 'ada', avatar: 'a.png', permissions: { notifications_enabled: true } });
});
