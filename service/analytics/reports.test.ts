import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../common/gateway.ts';
import { ServiceFrame } from '../frame.ts';
import { reports } from './reports.ts';

const ORIGIN = 'http://app.zelu.localhost';
let directory: string;
let frame: ServiceFrame;
let address: string;

beforeEach(async () => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-reports-'));
  frame = new ServiceFrame({ directory, secret: 'secret', origin: ORIGIN });
  reports(frame);
  await once(frame.api.http.listen(0, '127.0.0.1'), 'listening');
  address = `http://127.0.0.1:${(frame.api.http.address() as AddressInfo).port}/`;
});
afterEach(() => {
  frame.api.http.close();
  frame.close();
  rmSync(directory, { recursive: true });
});

const report = async (distinct_id: string, event: string, headers: Record<string, string> = { Origin: ORIGIN }) => {
  const body = JSON.stringify({ distinct_id, event, properties: { source: '<b>' }, time: 1 });
  return (await fetch(`${address}analytics/events`, { method: 'POST', headers, body })).status;
};
const names = () => frame.store.prepare<[], string>('SELECT event FROM report ORDER BY id DESC LIMIT 3').pluck().all();
const page = async (path: string) => (await fetch(`${address}control/${path}`, { headers: { [SECRET_HEADER]: 'secret' } })).text();

it('takes reports from the application alone, also while nobody is signed in', async () => {
  const statuses = [
    await report('anon_1', 'from_page'),
    await report('anon_1', 'from_main', { [SECRET_HEADER]: 'secret' }),
    await report('anon_1', 'from_site', { Origin: 'https://site.example' }),
    await report('anon_1', 'from_program', {}),
  ];
  expect([statuses, names()]).toEqual([
    [200, 200, 403, 403],
    ['from_main', 'from_page'],
  ]);
  expect(await page('mail')).toContain('source: &#60;b&#62;');
});

it('forgets what was reported of a deleted account, and takes no more of it', async () => {
  const { accounts } = frame.identity;
  const { account } = accounts.enter({ email: 'ada@example.com' }, 'email');
  const id = accounts.profile(account).analytics_user_id ?? '';
  await report('anon_1', 'before');
  await report(id, 'message_sent');
  expect(names()).toEqual(['message_sent', 'before']);
  await accounts.delete(account);
  await report(id, 'user_logged_out');
  expect(names()).toEqual(['before']);
});

it('keeps the newest 20,000, all of which can be read', async () => {
  frame.store.exec(`WITH RECURSIVE number (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < 20000)
    INSERT INTO report (distinct_id, event, properties, created_at) SELECT 'anon_1', 'event_' || n, '{}', n FROM number`);
  await report('anon_1', 'newest');
  const oldest = 'SELECT count(*) AS count, min(id) AS oldest FROM report';
  expect(frame.store.prepare(oldest).get()).toEqual({ count: 20_000, oldest: 2 });
  expect(await page('mail')).toContain('reports?before=19982&');
  expect(await page('reports?before=19982')).toContain('event_19981<');
});

it('tries nothing out with users unless the control interface says so', async () => {
  const flags = async () => (await fetch(`${address}analytics/flags`, { headers: { Origin: ORIGIN } })).json();
  expect(await flags()).toMatchObject({ data: { flags: {} } });
  const body = JSON.stringify({ featureFlags: { 'listening-proactive': 'treatment' } });
  await fetch(`${address}control/switch`, { method: 'POST', headers: { [SECRET_HEADER]: 'secret' }, body });
  expect(await flags()).toMatchObject({ data: { flags: { 'listening-proactive': 'treatment' } } });
});
