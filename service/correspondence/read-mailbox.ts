import PostalMime, { type Email } from 'postal-mime';
import { type AppMessage, keptText, NoArchive } from './message.ts';

/** Reads a mailbox in one file (mbox), in which a line that begins with "From " stands before each mail. */

const BEGIN = 'From ';
const BORDER = Buffer.from(`\n${BEGIN}`);
/** How such a line goes on. Other lines that begin so belong to a text. */
const SENT = /^\S+ .*\d\d:\d\d(?::\d\d)?\b.*\d{4}/;
const LONGEST_BORDER = 250;

/** Texts stand at the beginning of a mail. The rest are files, of which nothing is kept. */
const MAIL_BYTES = 1024 * 1024;
const CUT = Buffer.from('…');

/** What the user has thrown away, or hasn't sent. */
const LEFT_OUT = /(?:^|,)\s*(?:Spam|Trash|Bin|Drafts?)\s*(?:,|$)/i;

/** Where the next mail begins; 0 where that can't be seen yet. */
function nextMail(bytes: Buffer, isWhole: boolean): number {
  for (let at = bytes.indexOf(BORDER); at >= 0 && (isWhole || at + LONGEST_BORDER < bytes.length); at = bytes.indexOf(BORDER, at + 1)) {
    const [line = ''] = bytes.toString('latin1', at + BORDER.length, at + LONGEST_BORDER).split('\n', 1);
    if (SENT.test(line)) return at + 1;
  }
  return 0;
}

async function* mailsOf(file: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  let rest: Buffer = Buffer.alloc(0);
  const cut = function* (isWhole = false) {
    for (let end = nextMail(rest, isWhole); end > 0; end = nextMail(rest, isWhole)) {
      yield rest.subarray(0, end);
      rest = rest.subarray(end);
    }
  };
  for await (const chunk of file) {
    rest = Buffer.concat([rest, chunk]);
    if (!rest.toString('latin1', 0, BEGIN.length).startsWith(BEGIN.slice(0, rest.length))) throw new NoArchive();
    yield* cut();
    if (rest.length > 2 * MAIL_BYTES) rest = Buffer.concat([rest.subarray(0, MAIL_BYTES), CUT, rest.subarray(-LONGEST_BORDER)]);
  }
  if (rest.length === 0) throw new NoArchive();
  yield* cut(true);
  yield rest;
}

/** Only mails that have a plain text have one for the reader, which writes one for each part beside such. */
async function textOf({ text, html }: Email): Promise<string> {
  if (text?.trim() || !html) return text ?? '';
  const parts = `Content-Type: multipart/mixed; boundary="-"\n\n---\n\n\n---\nContent-Type: text/html; charset=utf-8\n\n${html}\n-----\n`;
  return (await PostalMime.parse(parts)).text ?? '';
}

/** "On 5 May 2026 at 10:00, Marta Silva wrote:", in one line or two. */
const isLead = (lines: string) => lines.length < 300 && /:\s*$/.test(lines) && /\d/.test(lines);

/** Without the earlier mails that it quotes: they are found by themselves. */
function withoutQuotes(text: string): string {
  const kept: string[] = [];
  for (const line of text.split('\n')) {
    // A mailbox marks the lines that could be taken for the beginning of a mail.
    if (/^>+From /.test(line)) kept.push(line.slice(1));
    else if (!line.startsWith('>')) kept.push(line);
    else {
      while (kept.at(-1)?.trim() === '') kept.pop();
      const paragraph = kept.slice(kept.findLastIndex((each) => each.trim() === '') + 1);
      if (paragraph.length <= 2 && isLead(paragraph.join(' '))) kept.length -= paragraph.length;
    }
  }
  return kept.join('\n');
}

async function toMessage(mail: Buffer): Promise<AppMessage | undefined> {
  const email = await PostalMime.parse(mail.subarray(mail.indexOf('\n') + 1, mail.indexOf('\n') + 1 + MAIL_BYTES));
  const labels = email.headers.find(({ key }) => key === 'x-gmail-labels')?.value ?? '';
  const sentAt = Math.floor(Date.parse(email.date ?? '') / 1000);
  const { address: sender = '', name: senderName = '' } = email.from ?? {};
  if (Number.isNaN(sentAt) || !sender || LEFT_OUT.test(labels)) return undefined;
  const receivers = (email.to ?? []).flatMap((to) => to.group ?? [to]);
  return {
    ...{ sentAt, sender: sender.toLowerCase(), senderName },
    place: email.subject ?? '',
    text: keptText(withoutQuotes(await textOf(email))),
    answers: email.inReplyTo ? receivers.map(({ name, address = '' }) => ({ name, address: address.toLowerCase() })) : [],
    ...(email.deliveredTo && { receiver: email.deliveredTo.toLowerCase() }),
  };
}

/** The mails of the file, without what can't be read. Fails with `NoArchive` for another file. */
export async function* readMailbox(file: AsyncIterable<Buffer>): AsyncGenerator<AppMessage> {
  for await (const mail of mailsOf(file)) {
    const message = await toMessage(mail).catch(() => undefined);
    if (message) yield message;
  }
}
