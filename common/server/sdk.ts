import { AsrApi } from './api/asr.ts';
import { AuthApi } from './api/auth.ts';
import { PushApi } from './api/push.ts';
import { TasksApi } from './api/tasks.ts';
import { UserApi } from './api/user.ts';
import { type Fetch, HttpClient, type HttpClientOptions } from './http-client.ts';
import { defineZeluQueryOperation, type Operation } from './operations.ts';

export type ServerSdkOptions = Omit<HttpClientOptions, 'fetch'> & { readonly fetch?: Fetch };

/** The typed operations of one server, by area, all on one client. */
export class ZeluServerSdk {
  readonly http: HttpClient;
  readonly auth: AuthApi;
  readonly user: UserApi;
  readonly asr: AsrApi;
  readonly tasks: TasksApi;
  readonly push: PushApi;

  constructor({ fetch = platformFetch, ...options }: ServerSdkOptions) {
    this.http = new HttpClient({ ...options, fetch });
    this.auth = new AuthApi(this.http);
    this.user = new UserApi(this.http);
    this.asr = new AsrApi(this.http);
    this.tasks = new TasksApi(this.http);
    this.push = new PushApi(this.http);
  }
}

const platformFetch: Fetch = async (url, init) => {
  if (typeof globalThis.fetch !== 'function') throw new Error('Zelu SDK requires a fetch implementation');
  return globalThis.fetch(url, init);
};

export const createZeluServerSdk = (options: ServerSdkOptions): ZeluServerSdk => new ZeluServerSdk(options);

/** A client of one server whose methods can be taken off their areas and handed to the pages' data layer. */
export function createZeluServerSdkClient(options: ServerSdkOptions): ZeluServerSdk {
  return bindZeluServerSdkQueryOperations(createZeluServerSdk(options));
}

export function bindZeluServerSdkQueryOperations(sdk: ZeluServerSdk): ZeluServerSdk {
  for (const [namespace, api] of Object.entries(sdk)) {
    if (namespace !== 'http' && typeof api === 'object' && api !== null) bindApiNamespace(namespace, api);
  }
  return sdk;
}

/** Makes every method of an area an operation that keeps its area and has a key of its own. */
export function bindApiNamespace(namespace: string, api: object): void {
  const methods = api as Record<string, unknown>;
  const names = new Set([...Object.getOwnPropertyNames(Object.getPrototypeOf(api)), ...Object.keys(api)]);
  names.delete('constructor');
  for (const name of names) {
    const method = methods[name];
    if (typeof method === 'function')
      methods[name] = defineZeluQueryOperation(`server.${namespace}.${name}`, (method as Operation).bind(api));
  }
}
