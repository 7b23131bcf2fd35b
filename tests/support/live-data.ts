import type { Page } from 'playwright-core';
import type { TasksApi } from '../../common/server/api/tasks.ts';
import { createZeluServerSdk } from '../../common/server/sdk.ts';
import { registerAgentEventHub } from '../../main/events/agent-event-hub.ts';
import { registerResourceSdkIpc, registerResourceUploadIpc } from '../../main/files/requests.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import { registerRoutineIpc } from '../../main/routines/requests.ts';
import { createDesktopClientInfoProvider } from '../../main/shell/client-info.ts';
import { resolveServerRuntimeConfig } from '../../main/shell/server-config.ts';
import { AuthManager } from '../../main/sign-in/manager.ts';
import { registerAuthIpc } from '../../main/sign-in/requests.ts';
import { createNetwork } from '../../platform/native/network.ts';
import type { AnsweredRequest } from '../../service/http.ts';
import { startSignedInClient } from './account.ts';
import type { Journey } from './journey.ts';
import { TestWindows } from './test-windows.ts';

/** The data page in real windows, for one signed-in user, with the service that it reads. */
export class LiveData {
  readonly client: ZeluClient;
  readonly auth: AuthManager;
  readonly windows: TestWindows;
  readonly #journey: Journey;

  /** Begins it until the end of a journey that has a service. */
  static async start(journey: Journey): Promise<LiveData> {
    const { home, service } = journey;
    const client = await startSignedInClient(journey, home.userData);
    const config = resolveServerRuntimeConfig(null, service.env);
    const auth = new AuthManager({
      userDataDirectory: home.userData,
      config,
      auth: client.auth,
      fetch: createNetwork(service).fetchWithSystemProxy,
      clientInfo: createDesktopClientInfoProvider('test'),
      openPage: async () => {},
    });
    return new LiveData(journey, client, auth, await TestWindows.prepare(journey, 'data', config));
  }

  private constructor(journey: Journey, client: ZeluClient, auth: AuthManager, windows: TestWindows) {
    this.#journey = journey;
    this.client = client;
    this.auth = auth;
    this.windows = windows;
    registerResourceUploadIpc(windows.requests, client);
    registerResourceSdkIpc(windows.requests, auth, client);
    registerRoutineIpc(windows.requests, client);
    registerAuthIpc(windows.requests, windows.shell, auth);
    registerAgentEventHub(windows.requests, { events: client.events, pages: windows.shell }).bindToAuth(auth);
  }

  /** Opens one more window with the data page. */
  open(query = ''): Promise<Page> {
    return this.windows.open(query);
  }

  /** Signs the user in on another device, and answers its client with its own road to the agent server. */
  async signInElsewhere(): Promise<{ client: ZeluClient; tasks: TasksApi }> {
    const { home, service } = this.#journey;
    const client = await startSignedInClient(this.#journey, `${home.userData}-other`);
    const { tasks } = createZeluServerSdk({
      baseUrl: service.agent,
      fetch: createNetwork(service).fetchWithSystemProxy,
      tokenProvider: { getAccessToken: async () => (await client.auth.getAccessToken({})).accessToken },
    });
    return { client, tasks };
  }

  /** Answers a look at what the service has answered since, as "route status". */
  async watchRequests(): Promise<() => Promise<string[]>> {
    const answered = async () =>
      (await this.#journey.service.control<AnsweredRequest[]>('requests')).map(({ route, status }) => `${route} ${status}`);
    const before = (await answered()).length;
    return async () => (await answered()).slice(before);
  }
}
