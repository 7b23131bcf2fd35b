/** The server's code for an access token that is no longer valid, and for a refresh token that was revoked. */
export const ERR_TOKEN_INVALID = 10004;
/** The server's code for a refresh token that ended with its account. */
export const ERR_ACCOUNT_DELETED = 10011;
/** The server's code for a request whose access token it doesn't accept. */
export const ERROR_UNAUTHORIZED = 20001;

/** The server's code for a request about something that doesn't exist. */
export const ERROR_NOT_FOUND = 20003;
/** The server's code for changing a document that has changed meanwhile. */
export const ERROR_STALE_REVISION = 20005;

/** The server's code for a request with a field that it can't use. */
export const ERROR_INVALID_FIELD = 40001;

/** The server's code for naming a speaker whose question was answered meanwhile, or who is gone. */
export const ERROR_SPEAKER_CHANGED = 40911;
/** The server's code for removing the name of a speaker who has none. */
export const ERROR_SPEAKER_UNNAMED = 40912;

/** The server's code for a link to something that was changed since it was prepared for sharing. */
export const ERR_SHARE_TARGET_INVALID = 40921;
/** The server's code for a link that was stopped, has expired or never was. */
export const ERROR_SHARE_GONE = 41001;

export interface ZeluApiErrorFields {
  readonly code: number;
  readonly message: string;
  readonly status: number;
  readonly data?: unknown;
  readonly retryAfter?: string;
}

/** A refusal that the server has answered. A request that got no answer fails with the transport's own failure instead. */
export class ZeluApiError extends Error {
  readonly code: number;
  readonly status: number;
  readonly data: unknown;
  /** The header "Retry-After" as it came: a delay in seconds or a date. */
  readonly retryAfter: string | undefined;

  constructor({ code, message, status, data, retryAfter }: ZeluApiErrorFields) {
    super(message);
    this.name = 'ZeluApiError';
    this.code = code;
    this.status = status;
    this.data = data;
    this.retryAfter = retryAfter;
  }
}

/** Whether the server says that what was asked for doesn't exist. What a page still has of it must not go on showing. */
export const isGoneError = (error: unknown): boolean => error instanceof ZeluApiError && error.code === ERROR_NOT_FOUND;

type Fields = Readonly<Record<string, unknown>>;

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/** What the server says along with a refusal. One with an HTTP status of its own has the whole answer as its data. */
export function refusalData(error: unknown): Fields {
  const data = isFields(error) ? error.data : undefined;
  if (!isFields(data)) return {};
  return 'code' in data && isFields(data.data) ? data.data : data;
}

/** Whether a server answered with this failure. A cancelled or timed-out request counts as a network failure. */
export function isApiError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  const { name, code, status } = error as Fields;
  if (name === 'AbortError' || name === 'TimeoutError') return false;
  return name === 'ZeluApiError' || typeof code === 'number' || typeof status === 'number';
}

/** Whether the server refused the access token of a request. */
export function isUnauthorizedError(error: unknown): boolean {
  if (!isApiError(error)) return false;
  const { code, status } = error as Fields;
  return status === 401 || code === ERROR_UNAUTHORIZED || code === ERR_TOKEN_INVALID;
}
