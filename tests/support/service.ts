import { once } from 'node:events';
import { SECRET_HEADER } from '../../common/gateway.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import type { Environment } from '../../platform/environment.mjs';
import { buildDirectory } from '../../scripts/build.mjs';
import { type RunningService, startService } from '../../scripts/service.mjs';
import type { TestHome } from './application.ts';

/** A line that is kept is closed after some seconds without a question, at times just as a busy machine asks the next one. */
const ONCE = { Connection: 'close' };

/** The local service alone, as the launcher starts it. */
export class TestService {
  readonly #running: RunningService;

  /** A service that is to take the place of a stopped one needs its secret. */
  static async start(home: TestHome, secret?: string, switches: object = {}): Promise<TestService> {
    const service = new TestService(await startService(buildDirectory, home.serviceData, secret));
    // Journeys sign in as somebody new. Those who want to be greeted switch this off.
    await service.control('switch', { onboarded: true, ...switches });
    return service;
  }

  private constructor(running: RunningService) {
    this.#running = running;
  }

  get pid(): number | undefined {
    return this.#running.process.pid;
  }

  get secret(): string {
    return this.#running.secret;
  }

  get api(): string {
    return this.#running.api;
  }

  get agent(): string {
    return this.#running.agent;
  }

  get addresses(): readonly string[] {
    return [this.api, this.agent];
  }

  /** The web site that the service plays. */
  get site(): string {
    return this.api.replace('127.0.0.1', 'www.zelu.localhost');
  }

  /** Makes an application use this service instead of starting one of its own. */
  get env(): Environment {
    const { api, agent, site, secret } = this;
    return { ZELU_API_BASE_URL: api, ZELU_AGENT_API_BASE_URL: agent, ZELU_WEB_BASE_URL: site, ZELU_SERVICE_SECRET: secret };
  }

  stop(): Promise<void> {
    return this.#running.stop();
  }

  /** Ends the service as a crash would. */
  async kill(): Promise<void> {
    this.#running.process.kill('SIGKILL');
    await once(this.#running.process, 'exit');
  }

  control<T>(path: string, body?: unknown): Promise<T> {
    return askControl(this.api, this.secret, path, body);
  }
}

/** Asks an address of the service as another program of the client's user does. */
export async function askAs<T>(
  { secret }: Pick<TestService, 'secret'>,
  { auth }: Pick<ZeluClient, 'auth'>,
  address: string,
  body: object,
): Promise<{ code: number; data: T }> {
  const { accessToken } = await auth.getAccessToken({});
  const headers = { [SECRET_HEADER]: secret, Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json', ...ONCE };
  const answer = await fetch(address, { method: 'POST', headers, body: JSON.stringify(body) });
  return answer.json() as Promise<{ code: number; data: T }>;
}

/** Asks the control interface of a local service. */
export async function askControl<T>(api: string, secret: string, path: string, body?: unknown): Promise<T> {
  const response = await fetch(`${api}control/${path}`, {
    method: body === undefined ? 'GET' : 'POST',
    headers: { [SECRET_HEADER]: secret, ...ONCE },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  return ((await response.json()) as { data: T }).data;
}
