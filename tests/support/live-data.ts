import type { Page } from 'playwright-core';
import type { TasksApi } from '../../common/server/api/tasks.ts';
import { createZeluServerSdk } from '../../common/server/sdk.ts';
import { registerAgentEventHub } from '../../main/events/agent-event-hub.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import { registerRoutineIpc } from '../../main/routines/requests.ts';
import { createDesktopClientInfoProvider } from '../../main/shell/client-info.ts';
import { resolveServerRuntimeConfig } from '../../main/shell/server-config.ts';
import { AuthManager } from '../../main/sign-in/manager.ts';
import { registerAuthIpc } from '../../main/sign-in/requests.ts';
import { createNetwork } from '../../platform/native/network.ts';
import type { AnsweredRequest } from '../../service/http.ts';
import { signIn, startClient } from './account.ts';
import { TestHome } from './application.ts';
import { startDesktop, type TestDesktop } from './desktop.ts';
import { TestService } from './service.ts';
import { TestWindows } from './test-windows.ts';

/** The data page in real windows, for one signed-in user, with the service that it reads. */
export class LiveData {
  readonly client: ZeluClient;
  readonly auth: AuthManager;
  readonly windows: TestWindows;
  service: TestService;
  readonly #desktop: TestDesktop;
  readonly #home: TestHome;
  readonly #shutdown: () => void;

  static async start(): Promise<LiveData> {
    const desktop = await startDesktop();
    const home = new TestHome();
    const service = await TestService.start(home);
    const { client, shutdown } = await startClient(service, home.userData);
    await client.auth.restoreSession({});
    await signIn(client, service);
    const config = resolveServerRuntimeConfig(null, service.env);
    const auth = new AuthManager({
      userDataDirectory: home.userData,
      config,
      auth: client.auth,
      fetch: createNetwork(service.secret).fetchWithSystemProxy,
      clientInfo: createDesktopClientInfoProvider('test'),
      openPage: async () => {},
    });
    const windows = await TestWindows.prepare({ desktop, home, page: 'data', config });
    return new LiveData(desktop, home, service, client, shutdown, auth, windows);
  }

  private constructor(
    desktop: TestDesktop,
    home: TestHome,
    service: TestService,
    client: ZeluClient,
    shutdown: () => void,
    auth: AuthManager,
    windows: TestWindows,
  ) {
    this.#desktop = desktop;
    this.#home = home;
    this.service = service;
    this.client = client;
    this.#shutdown = shutdown;
    this.auth = auth;
    this.windows = windows;
    registerRoutineIpc(windows.requests, client);
    registerAuthIpc(windows.requests, windows.shell, auth);
    registerAgentEventHub(windows.requests, { events: client.events, pages: windows.shell }).bindToAuth(auth);
  }

  /** Opens one more window with the data page. */
  open(query = ''): Promise<Page> {
    return this.windows.open(query);
  }

  /** Signs the user in on another device, and answers its client with its own road to the agent server. */
  async signInElsewhere(): Promise<{ client: ZeluClient; tasks: TasksApi; shutdown: () => void }> {
    const { client, shutdown } = await startClient(this.service, `${this.#home.userData}-other`);
    await client.auth.restoreSession({});
    await signIn(client, this.service);
    const { tasks } = createZeluServerSdk({
      baseUrl: this.service.agent,
      fetch: createNetwork(this.service.secret).fetchWithSystemProxy,
      tokenProvider: { getAccessToken: async () => (await client.auth.getAccessToken({})).accessToken },
    });
    return { client, tasks, shutdown };
  }

  async restartService(): Promise<void> {
    this.service = await TestService.start(this.#home, this.service.secret);
  }

  /** Answers a look at what the service has answered since, as "route status". */
  async watchRequests(): Promise<() => Promise<string[]>> {
    const answered = async () =>
      (await this.service.control<AnsweredRequest[]>('requests')).map(({ route, status }) => `${route} ${status}`);
    const before = (await answered()).length;
    return async () => (await answered()).slice(before);
  }

  async close(): Promise<void> {
    await this.windows.close();
    this.#shutdown();
    await this.service.stop();
    await this.#desktop.close();
    this.#home.remove();
  }
}
