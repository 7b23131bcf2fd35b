import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, requiredText } from '../input.ts';
import { escapeHtml, sitePage } from '../site-page.ts';
import { migrate, writeIfRoom, writeLightly } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE report (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER,
    distinct_id TEXT NOT NULL,
    event TEXT NOT NULL,
    properties TEXT NOT NULL,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX report_account ON report (account)`,
];

const KEPT = 20_000;
const SHOWN_FIRST = 20;
const SHOWN_AT_ONCE = 200;

const Report = v.object({
  distinct_id: requiredText,
  event: requiredText,
  properties: v.record(v.string(), v.unknown(), '"%s" is no record'),
  time: integer,
});

interface Row {
  readonly id: number;
  readonly distinct_id: string;
  readonly event: string;
  readonly properties: string;
  readonly created_at: number;
}

/** What Zelu reports of its use. Nobody gets it but the user, on the page with the sign-in codes. */
export function reports({ store, api, control, identity }: Pick<ServiceContext, 'store' | 'api' | 'control' | 'identity'>): void {
  migrate(store, 'reports', MIGRATIONS);
  const insert = store.prepare('INSERT INTO report (account, distinct_id, event, properties, created_at) VALUES (?, ?, ?, ?, ?)');
  const forget = store.prepare('DELETE FROM report WHERE id <= ?');
  const add = store.transaction((...report: unknown[]) => forget.run(Number(insert.run(...report).lastInsertRowid) - KEPT));

  api.onApplication('POST /analytics/events', Report, ({ body: { distinct_id, event, properties, time } }) => {
    const isUser = distinct_id.startsWith('au_');
    const account = isUser ? identity.accounts.findByAnalyticsId(distinct_id) : undefined;
    // The last reports of a deleted account come after its end.
    if (isUser && account === undefined) return;
    writeIfRoom(() => writeLightly(store, () => add(account ?? null, distinct_id, event, JSON.stringify(properties), time)));
  });
  api.onApplication('GET /analytics/flags', () => ({ flags: control.get('featureFlags') ?? {} }));

  const newestBefore = store.prepare<[number, number], Row>('SELECT * FROM report WHERE id < ? ORDER BY id DESC LIMIT ?');
  const list = (before: number, count: number, secret: string) => {
    const rows = newestBefore.all(before, count);
    const last = rows.length === count ? rows.at(-1) : undefined;
    const address = escapeHtml(`reports?before=${last?.id}&secret=${encodeURIComponent(secret)}`);
    return rows.map(describeReport).join('') + (last ? `<p><a href="${address}">Older reports</a></p>` : '');
  };
  control.showAlso((secret) => {
    const shown = list(Number.MAX_SAFE_INTEGER, SHOWN_FIRST, secret);
    return shown && `<h1>What Zelu reports</h1><p>It stays on this computer.</p>${shown}`;
  });
  api.onPrivate('GET /control/reports', ({ query }) => {
    const before = Number(query.get('before')) || Number.MAX_SAFE_INTEGER;
    return sitePage('Reports', `<h1>What Zelu reports</h1>${list(before, SHOWN_AT_ONCE, query.get('secret') ?? '')}`);
  });
}

function describeReport({ distinct_id, event, properties, created_at }: Row): string {
  const facts = Object.entries(JSON.parse(properties) as Record<string, unknown>).map(
    ([name, value]) => `${name}: ${typeof value === 'string' ? value : JSON.stringify(value)}`,
  );
  const time = new Date(created_at).toLocaleString('en', { dateStyle: 'short', timeStyle: 'short' });
  return `<details><summary><strong>${escapeHtml(event)}</strong> · ${time}<br><small>${escapeHtml(distinct_id)}</small></summary>
    <p>${facts.map(escapeHtml).join('<br>')}</p></details>`;
}
