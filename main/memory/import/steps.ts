import type { IncomingMessage } from 'node:http';
import * as v from 'valibot';
import { isRecord, type JsonRecord } from '../../../common/loose-values.ts';
import { MemoryImportApiError } from './request.ts';

/** The steps that an agent takes to hand over what it knows about the user, and what it may send with them. */

interface Step {
  readonly method: 'GET' | 'POST';
  /** Its address stands in the instructions of this one. */
  readonly next?: ImportStep;
}

export const STEPS = {
  start: { method: 'GET', next: 'manifest' },
  manifest: { method: 'POST', next: 'submit' },
  submit: { method: 'POST' },
} as const satisfies Record<string, Step>;
export type ImportStep = 'start' | 'manifest' | 'submit';

const PATH = '/import/';

export const pathOfStep = (step: ImportStep): string => PATH + step;

export function importStep(path: string): ImportStep | undefined {
  const word = path.startsWith(PATH) ? path.slice(PATH.length) : '';
  return Object.hasOwn(STEPS, word) ? (word as ImportStep) : undefined;
}

const MAX_BODY_BYTES = 1024 * 1024;

export async function readBody(request: IncomingMessage): Promise<JsonRecord> {
  const type = request.headers['content-type']?.split(';')[0]?.trim().toLowerCase();
  if (type !== 'application/json') throw new MemoryImportApiError(415, 'Send a JSON request body.');
  const body = parse(await readBytes(request));
  if (!isRecord(body)) throw new MemoryImportApiError(400, 'Send a JSON object.');
  return body;
}

async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  // A request that is refused half-way must still get its answer.
  for await (const chunk of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BODY_BYTES) {
      request.resume();
      throw new MemoryImportApiError(413, 'The import request is too large.');
    }
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function parse(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString('utf8'));
  } catch {
    throw new MemoryImportApiError(400, 'Invalid JSON request body.');
  }
}

const MANIFEST_KINDS = ['global_instructions', 'memory', 'sessions', 'project_instructions'] as const;
const Items = v.pipe(v.array(v.unknown()), v.maxLength(50));
const ManifestItems = v.array(
  v.object({ kind: v.picklist(MANIFEST_KINDS), count: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(100_000)) }),
);
const Submission = v.object({ content: v.string(), complete: v.exactOptional(v.boolean()) });

/** What an agent says it has. */
export function manifestItems({ items }: JsonRecord): v.InferOutput<typeof ManifestItems> {
  if (!v.is(Items, items)) throw new MemoryImportApiError(400, 'Send an items array with at most 50 entries.');
  const { success, output } = v.safeParse(ManifestItems, items);
  if (!success) throw new MemoryImportApiError(400, 'Each item must have a recognized kind and a count from 0 to 100000.');
  return output;
}

export function submission(body: JsonRecord): v.InferOutput<typeof Submission> {
  const { success, output } = v.safeParse(Submission, body);
  if (!success) throw new MemoryImportApiError(400, 'Send content as text and complete as a boolean.');
  return output;
}
