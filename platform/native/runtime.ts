import { join } from 'node:path';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { CallResult, Runtime, RuntimeCallback } from '../../common/service.ts';
import { ServiceHost } from '../../common/service-host.ts';
import { AppleCalendar } from '../../common/services/apple-calendar.ts';
import { Auth, GetAccessTokenError, RefreshAccessTokenError } from '../../common/services/auth.ts';
import { Connector } from '../../common/services/connector.ts';
import {
  Core,
  type NetworkFailure,
  SetClientInfoRequest,
  SetEnvironmentError,
  type SetEnvironmentRequest,
} from '../../common/services/core.ts';
import { Devices, ListDevicesResponse, UpdateDeviceResponse } from '../../common/services/devices.ts';
import { Dictation } from '../../common/services/dictation.ts';
import { Events } from '../../common/services/events/events.ts';
import { FileSync, FileSyncResponse } from '../../common/services/file-sync.ts';
import { Listening, type ListeningEffortStateEvent, ListeningTranscriptEvent } from '../../common/services/listening.ts';
import { Outcome } from '../../common/services/outcome.ts';
import { ExternalAgent } from '../../common/services/outside-agents/outside-agents.ts';
import { Resource } from '../../common/services/resource/resource.ts';
import { Telemetry as TelemetryService } from '../../common/services/telemetry.ts';
import { Timeline } from '../../common/services/timeline.ts';
import { User } from '../../common/services/user.ts';
import { privacySettings } from '../desktop/privacy-settings.ts';
import { platform } from '../desktop/system.ts';
import { environment } from '../environment.mjs';
import { AccountEvents } from './account-events.ts';
import { AccountStream } from './account-stream.ts';
import { ApiClient } from './api-client.ts';
import { authMethods } from './auth.ts';
import { DeviceCalendar } from './calendar/device-calendar.ts';
import { CalendarFolder } from './calendar/folder.ts';
import { CaptureHost } from './capture/host.ts';
import { soundWatch } from './capture/sound-watch.ts';
import type { NativeCallback, NativeCaptureEvent, NativeCapturePreferences } from './capture/types.ts';
import { ConnectorCatalog } from './connectors.ts';
import { CredentialFile } from './credentials.ts';
import { dictationMethods } from './dictation/dictation.ts';
import { downloadMethods } from './downloads.ts';
import { EventStreams } from './events.ts';
import { captureMethods, fileMethods } from './files.ts';
import { GatewayLine, type WebSocketFacility } from './gateway-line.ts';
import { ListeningPipeline, listeningMethods } from './listening/listening.ts';
import { outsideAgentMethods } from './outside-agents.ts';
import { Profile, userMethods } from './profile.ts';
import { RuntimeLog } from './runtime-log.ts';
import { Session } from './session.ts';
import { SignedInLine } from './signed-in-line.ts';
import { Telemetry } from './telemetry.ts';

const logger = createLogger('native');

/** What `NetworkFailure.code` says. */
const CONNECTION_FAILED = 1;

/**
 * The native service runtime. It serves what belongs to this device and forwards
 * all other calls and streams to the service's gateway.
 */
export class ZeluRuntime implements Runtime {
  readonly #networkFailures = new Listeners<[NetworkFailure]>((failure) => logger.error('A listener failed:', failure));
  readonly #local = new ServiceHost((failure) => logger.error('A method of the runtime failed:', failure));
  readonly #line: GatewayLine;
  readonly #signedInLine: SignedInLine;
  readonly #accountEvents: AccountEvents;
  readonly #events: EventStreams;
  readonly #api: readonly ApiClient[];
  readonly #listening: ListeningPipeline;
  readonly #calendar: DeviceCalendar;
  readonly #transcript: AccountStream<ListeningTranscriptEvent>;
  readonly #effort: AccountStream<ListeningEffortStateEvent>;
  #captureHost: CaptureHost | undefined;
  #unfollowDevices = () => {};
  readonly #log: RuntimeLog;
  #clientInfo = SetClientInfoRequest.create();
  #agentServer = '';

  /** The directories hold the session, caches and the runtime's own log files; the last two arguments are all the network it uses. */
  constructor(
    storageDirectory: string,
    _cacheDirectory: string,
    diagnosticsDirectory: string,
    logLevel: number,
    WebSocket: WebSocketFacility,
    fetch: typeof globalThis.fetch,
  ) {
    this.#log = new RuntimeLog(diagnosticsDirectory, logLevel);
    this.#line = new GatewayLine({
      WebSocket,
      clientInfo: () => JSON.stringify(this.#clientInfo),
      onOpen: () => this.#log.write('info', 'Connected to the service'),
      onFailure: (description) => {
        this.#log.write('warn', description);
        this.#networkFailures.emit({ code: CONNECTION_FAILED, description });
      },
    });

    const telemetry = new Telemetry();
    const options = {
      fetch,
      clientInfo: () => headerRecord(this.#clientInfo),
      onFailure: (kind: string) => telemetry.record('native_request_failed', { kind }),
    };
    const anonymousApi = new ApiClient(options);
    const session = new Session(anonymousApi, new CredentialFile(join(storageDirectory, 'credentials.json')));
    const api = new ApiClient({
      ...options,
      tokenProvider: {
        async getAccessToken() {
          const { error, accessToken } = await session.accessToken();
          return error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT ? null : accessToken;
        },
        async refreshAccessToken(refusedToken = '') {
          const { error, accessToken } = await session.refresh(refusedToken);
          // The request then fails like the renewal, instead of as one that the server has refused.
          if (error === RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE)
            throw new Error('the access token could not be renewed');
          return accessToken;
        },
      },
    });
    this.#api = [anonymousApi, api];
    this.#signedInLine = new SignedInLine(this.#line, session);
    this.#accountEvents = new AccountEvents(this.#signedInLine, session);
    this.#events = new EventStreams(this.#accountEvents, session);
    this.#listening = new ListeningPipeline({
      line: this.#signedInLine,
      session,
      directory: join(storageDirectory, 'listening'),
      deviceId: () => this.#clientInfo.deviceId,
      captureHost: () => this.#captureHost,
    });
    session.onChange(({ deletedAccount }) => deletedAccount && this.#listening.forget(deletedAccount));
    this.#transcript = new AccountStream({
      line: this.#signedInLine,
      session,
      service: Listening,
      method: Listening.methods.subscribeTranscript,
      // The next connection begins with the sentence that is being spoken.
      lost: () => ListeningTranscriptEvent.create(),
    });
    this.#effort = new AccountStream({
      line: this.#signedInLine,
      session,
      service: Listening,
      method: Listening.methods.subscribeEffort,
      lost: (last) => ({ ...last, unavailable: true, lastCause: 'line lost' }),
    });

    const { ZELU_CALENDARS: folder } = environment;
    this.#calendar = new DeviceCalendar({
      line: this.#signedInLine,
      session,
      deviceId: () => this.#clientInfo.deviceId,
      calendars: new CalendarFolder(folder),
      folder,
      access: () => privacySettings.status('calendars'),
      requestAccess: () => privacySettings.ask('calendars'),
    });
    const connectors = new ConnectorCatalog({
      line: this.#signedInLine,
      session,
      follow: (listener) => this.#events.followConnectors(listener),
    });

    this.#local
      .add(Core, {
        setEnvironment: (environment) => this.#setEnvironment(environment),
        setClientInfo: (clientInfo) => {
          this.#clientInfo = clientInfo;
          return {};
        },
        setApplicationState: () => ({}),
        subscribeNetworkFailures: (_, emit) => this.#networkFailures.add(emit),
      })
      .add(Auth, authMethods(session, anonymousApi, this.#line, telemetry))
      .add(User, userMethods(new Profile(session, api, (account) => this.#listening.forget(account))))
      .add(Listening, listeningMethods(this.#listening, this.#transcript, this.#effort))
      .add(Dictation, dictationMethods({ line: this.#signedInLine, session, captureHost: () => this.#captureHost }))
      .add(Resource, {
        ...fileMethods(this.#signedInLine),
        ...downloadMethods({ fetch, session, agentServer: () => this.#agentServer }),
      })
      .add(Timeline, captureMethods(this.#signedInLine))
      .add(Connector, connectors.methods)
      .add(ExternalAgent, outsideAgentMethods(this.#signedInLine, session))
      .add(TelemetryService, { subscribeEvents: (_, emit) => telemetry.subscribe(emit) })
      .add(FileSync, {
        start: () => FileSyncResponse.create({ error: Outcome.OUTCOME_NOT_IMPLEMENTED }),
        // No engine ever runs, so there is none to stop.
        stop: () => FileSyncResponse.create({ error: Outcome.OUTCOME_OK }),
      })
      .add(Devices, {
        listDevices: () => ListDevicesResponse.create({ error: Outcome.OUTCOME_NOT_IMPLEMENTED }),
        updateDevice: () => UpdateDeviceResponse.create({ error: Outcome.OUTCOME_NOT_IMPLEMENTED }),
      });
    // No other system has calendars of its own.
    if (platform() === 'darwin') this.#local.add(AppleCalendar, this.#calendar.methods);
  }

  call(serviceId: number, methodId: number, payload: Uint8Array): Promise<CallResult> {
    const server = this.#local.serves(serviceId, methodId) ? this.#local : this.#signedInLine;
    return this.#log.call(serviceId, methodId, () => server.call(serviceId, methodId, payload));
  }

  subscribe(serviceId: number, methodId: number, payload: Uint8Array, callback: RuntimeCallback): () => void {
    return this.#log.stream(
      serviceId,
      methodId,
      (event) => callback(null, event),
      (emit) => {
        if (serviceId === Events.serviceId) return this.#events.subscribe(methodId, payload, emit);
        return this.#local.serves(serviceId, methodId)
          ? this.#local.subscribe(serviceId, methodId, payload, undefined, emit)
          : this.#signedInLine.subscribe(serviceId, methodId, payload, emit);
      },
    );
  }

  cancel(handle: () => void): void {
    handle();
  }

  /** From then on listening can record. The host lasts as long as the runtime. */
  initializeCapture(helperPath: string, preferences: NativeCapturePreferences, callback: NativeCallback<NativeCaptureEvent>): CaptureHost {
    this.#captureHost = new CaptureHost(helperPath, preferences, callback);
    this.#unfollowDevices();
    this.#unfollowDevices = soundWatch.follow((now, before) => {
      for (const direction of ['input', 'output'] as const)
        if (now[direction]?.uid !== before[direction]?.uid) callback(null, { kind: 'defaultAudioDeviceChanged', state: direction });
    });
    return this.#captureHost;
  }

  shutdown(): void {
    this.#listening.close();
    this.#calendar.close();
    this.#unfollowDevices();
    this.#transcript.close();
    this.#effort.close();
    this.#networkFailures.clear();
    this.#accountEvents.close();
    this.#line.close();
  }

  #setEnvironment({ mainBaseUrl, agentBaseUrl, webBaseUrl }: SetEnvironmentRequest) {
    const invalid = [mainBaseUrl, agentBaseUrl, webBaseUrl].find((url) => !URL.canParse(url));
    if (invalid !== undefined)
      return { error: SetEnvironmentError.SET_ENVIRONMENT_ERROR_INVALID_URL, message: `"${invalid}" is not a URL` };
    this.#agentServer = agentBaseUrl;
    this.#line.setServer(agentBaseUrl);
    for (const api of this.#api) api.setServer(mainBaseUrl);
    return { error: SetEnvironmentError.SET_ENVIRONMENT_ERROR_OK, message: '' };
  }
}

/** What the API server learns about this installation with each request. */
const headerRecord = (info: SetClientInfoRequest) => ({
  device_id: info.deviceId,
  device_type: info.deviceType,
  device_name: info.deviceName,
  device_model: info.deviceModel,
  os_version: info.osVersion,
  app_version: info.appVersion,
  language: info.language,
  timestamp: Date.now(),
});
