import { buffer } from 'node:stream/consumers';
import { ZipFile } from 'yazl';

/** What apps hand out to their users. */

export interface Mail {
  readonly from: string;
  readonly text: string;
  readonly to?: string;
  readonly subject?: string;
  /** Such as "Content-Type". */
  readonly headers?: Readonly<Record<string, string>>;
}

/** A mailbox in one file. All mails are from the same moment. */
export const mailbox = (mails: readonly Mail[]): string =>
  mails
    .flatMap(({ from, to = 'ada@example.com', subject = '', headers = {}, text }, at) => [
      `From ${at}@xxx Mon May 04 10:00:00 +0000 2026`,
      ...[`Date: Mon, 4 May 2026 10:00:00 +0000`, `From: ${from}`, `To: ${to}`, `Subject: ${subject}`],
      ...Object.entries(headers).map(([name, value]) => `${name}: ${value}`),
      ...['', text, ''],
    ])
    .join('\r\n');

/** The export of a workspace: what it holds by the names of its files. */
export function workspaceExport(files: Readonly<Record<string, unknown>>): Promise<Buffer> {
  const zip = new ZipFile();
  for (const [name, content] of Object.entries(files)) zip.addBuffer(Buffer.from(JSON.stringify(content)), name);
  zip.end();
  return buffer(zip.outputStream);
}

export const ADA_AND_BEN = [
  { id: 'U1', name: 'ada', profile: { real_name: 'Ada Lovelace', email: 'ada@example.com' } },
  { id: 'U2', name: 'ben', profile: { real_name: 'Ben Ito', email: 'ben@example.com' } },
];
