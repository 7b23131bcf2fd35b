import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { file, optionalText, requiredText } from '../input.ts';
import { escapeHtml } from '../site-page.ts';
import { migrate } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE support_report (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    request TEXT NOT NULL,
    category TEXT NOT NULL,
    description TEXT NOT NULL,
    screen_route TEXT NOT NULL,
    client_info TEXT NOT NULL,
    picture BLOB,
    picture_type TEXT,
    created_at INTEGER NOT NULL,
    UNIQUE (account, request)
  ) STRICT`,
];

const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
/** With a text and what a form puts around it. */
const MAX_REPORT_BYTES = MAX_PICTURE_BYTES + 64 * 1024;
const SHOWN = 20;

const Report = v.object({
  client_request_id: requiredText,
  category: v.picklist(['bug_or_crash', 'experience', 'others'], '"%s" is no category'),
  description: v.pipe(v.nullish(v.string(), ''), v.maxLength(5000, '"%s" is too long')),
  screen_route: optionalText,
  screenshot: v.optional(
    v.pipe(
      file,
      v.mimeType(['image/png', 'image/jpeg', 'image/webp'], '"%s" is no picture'),
      v.maxSize(MAX_PICTURE_BYTES, '"%s" is too large'),
    ),
  ),
});

interface ShownReport {
  readonly id: number;
  readonly category: string;
  readonly description: string;
  readonly client_info: string;
  readonly picture_type: string | null;
  readonly created_at: number;
}

/** What users report to support. The page with the sign-in codes shows it. */
export function supportReports({ store, api, control }: ServiceContext): void {
  migrate(store, 'support reports', MIGRATIONS);
  // A report that comes again, because its answer got lost, changes nothing.
  const add = store.prepare(
    `INSERT INTO support_report (account, request, category, description, screen_route, client_info, picture, picture_type, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (account, request) DO NOTHING`,
  );
  api.on(
    'POST /feedback/reports',
    Report,
    async ({ account, headers, body }) => {
      const { client_request_id, category, description, screen_route = '', screenshot } = body;
      const client = String(headers['zelu-client-info'] ?? '');
      const picture = screenshot && Buffer.from(await screenshot.arrayBuffer());
      const type = screenshot?.type ?? null;
      add.run(account, client_request_id, category, description, screen_route, client, picture ?? null, type, Date.now());
      return {};
    },
    MAX_REPORT_BYTES,
  );

  const newest = store.prepare<[], ShownReport>(
    `SELECT id, category, description, client_info, picture_type, created_at FROM support_report ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  control.showAlso((secret) =>
    newest
      .all()
      .map(({ id, category, description, client_info, picture_type, created_at }) => {
        const lines = [`${category} · ${new Date(created_at).toLocaleString('en')}`, description, client_info]
          .filter(Boolean)
          .map((line) => escapeHtml(line).replaceAll('\n', '<br>'));
        const address = escapeHtml(`report-picture?id=${id}&secret=${encodeURIComponent(secret)}`);
        const picture = picture_type ? `<img src="${address}" alt="Screenshot" style="max-width: 100%">` : '';
        return `<h1>Feedback</h1><p>${lines.join('<br>')}</p>${picture}`;
      })
      .join(''),
  );
  const findPicture = store.prepare<[number], { picture: Buffer; picture_type: string }>(
    'SELECT picture, picture_type FROM support_report WHERE id = ? AND picture IS NOT NULL',
  );
  api.onPrivate('GET /control/report-picture', ({ query }) => {
    const found = findPicture.get(Number(query.get('id')));
    if (!found) throw new ApiFailure(NOT_FOUND, 'there is no such picture');
    return { bytes: found.picture, type: found.picture_type };
  });
}
