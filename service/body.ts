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
  const chunks: Buffer[] = [];
  let size = Number(request.headers['content-length'] ?? 0);
  if (size <= maxBytes) {
    size = 0;
    // A request that is refused half-way must still get its answer.
    for await (const chunk of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size > maxBytes) break;
      chunks.push(chunk);
    }
  }
  if (size > maxBytes) {
    request.resume();
    throw new UnreadableBody('the request is too large', 413);
  }
  return Buffer.concat(chunks) as Buffer<ArrayBuffer>;
}
