import { type ClientInfo, toAsciiSafeClientInfoHeader } from '../../common/client-info.ts';
import { recordOf } from '../../common/loose-values.ts';
import { modelAddress } from '../../common/model-address.ts';
import { urlOf } from '../../common/server/url.ts';
import { abortable } from '../../common/time.ts';
import { withDeadline } from '../../platform/deadline.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { ModelCredential } from './messages.ts';
import { debugGateway } from './process.ts';

const CREDENTIAL_TIMEOUT_MS = 30_000;
const MAX_ATTEMPTS = 2;

const cancelled = () => new Error('agent_credential_cancelled');

export interface AgentCredentialBrokerOptions {
  readonly auth: Pick<AuthManager, 'getState' | 'getAccessToken' | 'refreshAccessToken'>;
  readonly apiBaseUrl: string;
  readonly fetch: typeof fetch;
  readonly clientInfo?: () => ClientInfo | undefined;
}

/** Gets short-lived credentials for language models, on behalf of the signed-in user. It keeps none. */
export class AgentCredentialBroker {
  readonly #options: AgentCredentialBrokerOptions;
  #requests = new AbortController();

  constructor(options: AgentCredentialBrokerOptions) {
    this.#options = options;
  }

  /** Answers nothing when nobody is signed in, or somebody else by now. */
  async request(caller: AbortSignal): Promise<ModelCredential | undefined> {
    const { auth } = this.#options;
    const current = this.#requests.signal;
    const signal = withDeadline(AbortSignal.any([current, caller]), CREDENTIAL_TIMEOUT_MS);
    signal.throwIfAborted();
    const userId = auth.getState().userinfo?.id;
    if (userId === undefined) return undefined;
    const isCurrent = () => auth.getState().userinfo?.id === userId;
    let token = await abortable(auth.getAccessToken(), signal, cancelled);
    for (let attempt = 1; token && attempt <= MAX_ATTEMPTS; attempt++) {
      signal.throwIfAborted();
      if (!isCurrent()) return undefined;
      const response = await this.#post(token, attempt, signal);
      if (response.ok) {
        const credential = parseCredential(await response.json(), userId);
        signal.throwIfAborted();
        return isCurrent() ? credential : undefined;
      }
      await response.body?.cancel();
      if (response.status !== 401) throw new Error('agent_credential_unavailable');
      if (attempt < MAX_ATTEMPTS) token = await abortable(auth.refreshAccessToken(token), signal, cancelled);
    }
    return undefined;
  }

  /** Cancels what is under way. */
  reset(): void {
    this.#requests.abort(cancelled());
    this.#requests = new AbortController();
  }

  async #post(token: string, attempt: number, signal: AbortSignal): Promise<Response> {
    const { apiBaseUrl, fetch, clientInfo } = this.#options;
    const info = clientInfo?.();
    const begun = performance.now();
    const response = await fetch(urlOf(apiBaseUrl, 'llm/desktop_credential'), {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${token}`,
        Accept: 'application/json',
        'Cache-Control': 'no-cache',
        ...(info && { 'Zelu-Client-Info': toAsciiSafeClientInfoHeader(info) }),
      },
      // The token is for this server alone.
      redirect: 'error',
      signal,
    });
    const cost = Math.round(performance.now() - begun);
    debugGateway('Credential endpoint responded', { attempt, status: response.status, cost_time_ms: cost });
    return response;
  }
}

/** Checks the server's answer. */
export function parseCredential(value: unknown, userId: number, now = Date.now()): ModelCredential {
  const { code, data } = recordOf(value);
  const { api_key: apiKey, base_url: baseUrl, expires_at: expiresAt, refresh_after: refreshAfter } = recordOf(data);
  const isValid =
    code === 0 &&
    typeof apiKey === 'string' &&
    apiKey !== '' &&
    typeof baseUrl === 'string' &&
    isTime(expiresAt) &&
    expiresAt > now / 1000 &&
    isTime(refreshAfter) &&
    refreshAfter > 0 &&
    refreshAfter <= expiresAt;
  if (!isValid) throw new Error('agent_credential_invalid');
  const address = modelAddress(baseUrl);
  if (!address) throw new Error('agent_credential_base_url_invalid');
  return { apiKey, baseUrl: address, userId, expiresAt, refreshAfter };
}

const isTime = (value: unknown): value is number => Number.isSafeInteger(value);
