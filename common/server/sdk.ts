import { AppVersionApi } from './api/app-version.ts';
import { AsrApi } from './api/asr.ts';
import { AuthApi } from './api/auth.ts';
import { CaptureApi } from './api/capture.ts';
import { CardApi } from './api/card.ts';
import { ChatApi } from './api/chat.ts';
import { ConnectorsApi } from './api/connectors.ts';
import { DictionaryApi } from './api/dictionary.ts';
import { EventsApi } from './api/events.ts';
import { FeedbackApi } from './api/feedback.ts';
import { ForYouApi } from './api/for-you.ts';
import { MemoryApi } from './api/memory.ts';
import { OnboardingApi } from './api/onboarding.ts';
import { PreviewApi } from './api/preview.ts';
import { PushApi } from './api/push.ts';
import { ResourceApi } from './api/resource.ts';
import { SettingsApi } from './api/settings.ts';
import { ShareApi } from './api/share.ts';
import { SidekickApi } from './api/sidekick.ts';
import { SidekickSquareApi } from './api/sidekick-square.ts';
import { TasksApi } from './api/tasks.ts';
import { TopicApi } from './api/topic.ts';
import { UploadApi } from './api/upload.ts';
import { UserApi } from './api/user.ts';
import { type Fetch, HttpClient, type HttpClientOptions } from './http-client.ts';
import { defineZeluQueryOperation, type Operation } from './operations.ts';

export type ServerSdkOptions = Omit<HttpClientOptions, 'fetch'> & { readonly fetch?: Fetch };

/** What all areas of one server share. */
class Connection {
  readonly http: HttpClient;

  constructor({ fetch = platformFetch, ...options }: ServerSdkOptions) {
    this.http = new HttpClient({ ...options, fetch });
  }
}

/** The typed operations of one server, by area, all on one client. */
export class ZeluServerSdk extends Connection {
  readonly auth = new AuthApi(this.http);
  readonly user = new UserApi(this.http);
  readonly asr = new AsrApi(this.http);
  readonly upload = new UploadApi(this.http);
  readonly preview = new PreviewApi(this.http);
  readonly chat = new ChatApi(this.http);
  readonly events = new EventsApi(this.http);
  readonly feedback = new FeedbackApi(this.http);
  readonly tasks = new TasksApi(this.http);
  readonly forYou = new ForYouApi(this.http);
  readonly connectors = new ConnectorsApi(this.http);
  readonly resource = new ResourceApi(this.http);
  readonly memory = new MemoryApi(this.http);
  readonly onboarding = new OnboardingApi(this.http);
  readonly topic = new TopicApi(this.http);
  readonly capture = new CaptureApi(this.http);
  readonly card = new CardApi(this.http);
  readonly push = new PushApi(this.http);
  readonly settings = new SettingsApi(this.http);
  readonly share = new ShareApi(this.http);
  readonly sidekick = new SidekickApi(this.http);
  readonly sidekickSquare = new SidekickSquareApi(this.http);
  readonly appVersion = new AppVersionApi(this.http);
  readonly dictionary = new DictionaryApi(this.http);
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
