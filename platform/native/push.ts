import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import { PushProject, RemoteNotification } from '../../common/push-project.ts';
import { writeOwnerOnlyFileAtomicSync } from '../owner-only-file.ts';
import { GatewayLine, type WebSocketFacility } from './gateway-line.ts';

export interface ZeluPushOptions {
  readonly WebSocket: WebSocketFacility;
  readonly agentBaseUrl: string;
  /** Keeps the push token over restarts. */
  readonly tokenFile: string;
  /** Shows a notification of the system. */
  readonly notify: (notification: { title: string; body: string; onClick: () => void }) => Promise<void>;
}

type Done<T extends unknown[]> = (failure: Error | null, ...result: T) => void;
const newToken = () => randomBytes(32).toString('hex');

/** Asks the system's push service for this device. It answers the device token. */
export const registerForApns = async (): Promise<string> => newToken();

/**
 * The native push component: it owns this device's token in the push-messaging project, receives
 * what is sent to it, and shows that as notifications of the system.
 */
export class ZeluPush {
  readonly #options: ZeluPushOptions;
  readonly #line: GatewayLine;
  readonly #retry = new Retry();
  #callback: (event: string) => void = () => {};
  #isConfigured = false;
  #apnsToken = '';
  #presentsInForeground = true;
  #stop: Disposer = () => {};

  constructor(options: ZeluPushOptions) {
    this.#options = options;
    this.#line = new GatewayLine({ WebSocket: options.WebSocket, clientInfo: () => '', onFailure: () => {} });
    this.#line.setServer(options.agentBaseUrl);
  }

  /** `callback` gets one JSON text for each event: "token" when the token may have changed, "open" for a clicked notification. */
  start(callback: (event: string) => void): void {
    this.#callback = callback;
  }

  configure(_googleAppId: string, _gcmSenderId: string, _apiKey: string, _projectId: string): void {
    this.#isConfigured = true;
  }

  setApnsToken(token: string, _sandbox: boolean): void {
    this.#apnsToken = token;
  }

  setForegroundPresentation(present: boolean): void {
    this.#presentsInForeground = present;
  }

  fetchToken(done: Done<[token: string]>): void {
    if (!this.#isConfigured || !this.#apnsToken) return done(new Error('The push component has no device token yet'), '');
    try {
      const token = this.#readToken() || this.#createToken();
      this.#receive(token);
      done(null, token);
    } catch (failure) {
      done(failure as Error, '');
    }
  }

  /** What is sent to the old token from now on reaches nobody. */
  deleteToken(done: Done<[]>): void {
    this.#retry.cancel();
    this.#stop();
    try {
      rmSync(this.#options.tokenFile, { force: true });
      done(null);
    } catch (failure) {
      done(failure as Error);
    }
  }

  #readToken(): string {
    try {
      return readFileSync(this.#options.tokenFile, 'utf8');
    } catch {
      return '';
    }
  }

  #createToken(): string {
    const token = newToken();
    mkdirSync(dirname(this.#options.tokenFile), { recursive: true });
    writeOwnerOnlyFileAtomicSync(this.#options.tokenFile, token);
    return token;
  }

  #receive(token: string): void {
    this.#stop();
    const { serviceId, methods } = PushProject;
    const request = methods.receive.request.encode({ token }).finish();
    this.#stop = this.#line.subscribe(serviceId, methods.receive.id, request, '', ({ event, payload }) => {
      if (event === 0 && payload) void this.#show(RemoteNotification.decode(payload));
      else if (event !== 0) this.#retry.plan(() => this.#receive(token));
    });
  }

  async #show({ title, body, deepLink, notificationId, messageId }: RemoteNotification): Promise<void> {
    if (!this.#presentsInForeground) return;
    const userInfo = { deep_link: deepLink, notif_id: notificationId, 'gcm.message_id': String(messageId) };
    const onClick = () => this.#callback(JSON.stringify({ type: 'open', userInfo }));
    await this.#options.notify({ title, body, onClick }).catch(() => {});
  }
}
