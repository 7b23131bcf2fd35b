import type { IncomingMessage } from 'node:http';

/** Why a body can't be read, with the HTTP status that says so. */
export class UnreadableBody extends Error {
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

const FORM = /^(?:multipart\/form-data|application\/x-www-form-urlencoded)\b/i;

/** The fields of a body: a JSON object, or a form whose files are `File` values. Nothing sent is a body without fields. */
export async function readFields(request: IncomingMessage, maxBytes: number): Promise<Readonly<Record<string, unknown>>> {
  const bytes = await readBytes(request, maxBytes);
  if (bytes.length === 0) return {};
  const type = request.headers['content-type'] ?? '';
  if (FORM.test(type)) {
    const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData().catch(() => undefined);
    if (form) return Object.fromEntries(form);
    throw new UnreadableBody('the request is no form', 400);
  }
  try {
    const body: unknown = JSON.parse(bytes.toString('utf8'));
    if (typeof body === 'object' && body !== null) return body as Readonly<Record<string, unknown>>;
  } catch {}
  throw new UnreadableBody('the request is no JSON object', 400);
}

async function readBytes(request: IncomingMessage, maxBytes: number): Promise<Buffer<ArrayBuffer>> {
  // A request that is refused half-way must still get its answer.
  const content: AsyncIterable<Buffer> = request.iterator({ destroyOnReturn: false });
  try {
    if (Number(request.headers['content-length'] ?? 0) > maxBytes) throw tooLarge();
    return await collect(content, maxBytes);
  } catch (failure) {
    request.resume();
    throw failure;
  }
}

const tooLarge = () => new UnreadableBody('the request is too large', 413);

/** All that is sent, unless it is more than allowed. */
export async function collect(content: AsyncIterable<Buffer>, maxBytes: number): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of content) {
    size += chunk.length;
    if (size > maxBytes) throw tooLarge();
    chunks.push(chunk);
  }
  return Buffer.concat(chunks) as Buffer<ArrayBuffer>;
}
