import { ERR_TOKEN_INVALID, isUnauthorizedError, ZeluApiError } from './errors.ts';

/** How the answers of the servers are read: mostly JSON of the form {code, message, data}, where code 0 is success. */

/** What a response came to. The outcome of a refused token is only taken when the request isn't repeated. */
export interface Reading<T> {
  readonly refusal?: ZeluApiError;
  readonly outcome: () => T;
}

interface Envelope {
  readonly code: number;
  readonly message?: unknown;
  readonly data?: unknown;
}

/** Lists are none. */
export const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isEnvelope = (body: unknown): body is Envelope =>
  isRecord(body) && Number.isInteger(body.code) && ('message' in body || 'data' in body);

const isJson = (response: Response) => /\bjson\b/i.test(response.headers.get('Content-Type') ?? '');

const codeOf = (body: unknown) => (isRecord(body) && typeof body.code === 'number' ? body.code : undefined);

const defaultMessage = (status: number) => `The server answered with status ${status}.`;

function messageOf(body: unknown, { ok, status, statusText }: Response): string {
  const message = isRecord(body) && typeof body.message === 'string' ? body.message : '';
  return message || (ok ? '' : statusText) || defaultMessage(status);
}

async function readBody(response: Response): Promise<unknown> {
  try {
    return isJson(response) ? await response.json() : await response.text();
  } catch (failure) {
    if (response.status !== 401) throw failure;
    throw new ZeluApiError({ code: ERR_TOKEN_INVALID, message: defaultMessage(401), status: 401 });
  }
}

/** The failure that a body names, if it names one. */
function failureIn(body: unknown, response: Response): ZeluApiError | undefined {
  const { ok, status } = response;
  if (ok && !(isEnvelope(body) && body.code !== 0)) return undefined;
  return new ZeluApiError({
    code: codeOf(body) ?? (status === 401 ? ERR_TOKEN_INVALID : -1),
    message: messageOf(body, response),
    status,
    data: ok ? (body as Envelope).data : body,
    retryAfter: response.headers.get('Retry-After') ?? undefined,
  });
}

async function readData(response: Response): Promise<unknown> {
  const body = await readBody(response);
  const failure = failureIn(body, response);
  if (failure) throw failure;
  return isEnvelope(body) ? body.data : body;
}

/** Answers the data of an envelope. A body of another form is the answer as it is. */
export async function readEnvelope<T>(response: Response): Promise<Reading<T>> {
  try {
    const data = (await readData(response)) as T;
    return { outcome: () => data };
  } catch (failure) {
    const outcome = () => {
      throw failure;
    };
    return isUnauthorizedError(failure) ? { refusal: failure as ZeluApiError, outcome } : { outcome };
  }
}

/** Answers the response itself, its body unread. */
export async function readRaw(response: Response): Promise<Reading<Response>> {
  return { refusal: await findRefusal(response), outcome: () => response };
}

/** Looks for a refused token in a copy of the body, also behind a success status. */
async function findRefusal(response: Response): Promise<ZeluApiError | undefined> {
  const { status } = response;
  if (status !== 401 && !isJson(response)) return undefined;
  const body = await readBody(response.clone()).catch(() => undefined);
  const refusal = new ZeluApiError({
    code: codeOf(body) ?? (status === 401 ? ERR_TOKEN_INVALID : -1),
    message: messageOf(body, response),
    status,
    data: isEnvelope(body) ? body.data : body,
  });
  return isUnauthorizedError(refusal) ? refusal : undefined;
}

/** Answers the bytes of a file. JSON in its place is the server's failure. */
export async function readBinary(response: Response): Promise<Blob> {
  if (response.ok && !isJson(response)) return response.blob();
  const body = await readBody(response);
  throw failureIn(body, response) ?? notBinary(response.status, body);
}

const notBinary = (status: number, data: unknown) => new ZeluApiError({ code: -1, message: 'Expected a binary response', status, data });

/** Any other file in the place of a picture fails like JSON. */
export function requireImage(file: Blob): Blob {
  if (!file.type.startsWith('image/')) throw notBinary(200, file);
  return file;
}
