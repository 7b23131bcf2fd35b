import type { Disposer } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import type { StreamEvent } from '../../common/service.ts';
import type { TelemetryEvent } from '../../common/services/telemetry.ts';
import type { ZeluClient } from '../native/client.ts';
import { captureSdkTelemetryEvent } from './analytics.ts';

interface RelayOptions {
  readonly client: Pick<ZeluClient, 'telemetry'>;
  readonly capture?: typeof captureSdkTelemetryEvent;
  readonly logger?: Pick<Console, 'info' | 'warn'>;
}

/** Passes on what the native runtime reports, under its own names. When its stream has ended, nothing more comes in this run. */
export class SdkTelemetryRelay {
  readonly #client: RelayOptions['client'];
  readonly #capture: typeof captureSdkTelemetryEvent;
  readonly #logger: Pick<Console, 'info' | 'warn'>;
  #disposeSubscription: Disposer | null = null;

  constructor({ client, capture = captureSdkTelemetryEvent, logger = console }: RelayOptions) {
    this.#client = client;
    this.#capture = capture;
    this.#logger = logger;
  }

  start(): void {
    if (this.#disposeSubscription) return;
    let isActive = true;
    const dispose = this.#client.telemetry.subscribeEvents({}, (event) => {
      if (isActive) this.handleSubscriptionEvent(event);
    });
    this.#disposeSubscription = () => {
      isActive = false;
      dispose();
    };
  }

  stop(): void {
    const dispose = this.#disposeSubscription;
    this.#disposeSubscription = null;
    dispose?.();
  }

  handleSubscriptionEvent(event: StreamEvent<TelemetryEvent>): void {
    if (event.type === 'message') return this.#capture(event.value.name, flattenSdkTelemetryProperties(event.value.properties));
    this.#disposeSubscription = null;
    if (event.type === 'completed') this.#logger.info('[sdk-telemetry] SDK subscription completed');
    else this.#logger.warn('[sdk-telemetry] SDK subscription failed', { error: describeError(event.error) });
  }
}

/** Each property as a plain value. One without any is left out. */
export function flattenSdkTelemetryProperties(properties: TelemetryEvent['properties']): Record<string, string | number | boolean> {
  const flat: Record<string, string | number | boolean> = {};
  for (const [name, { value }] of properties) {
    if (value?.$case === 'token') flat[name] = value.token;
    else if (value?.$case === 'flag') flat[name] = value.flag;
    else if (value?.$case === 'integer') flat[name] = value.integer;
    else if (value?.$case === 'number') flat[name] = value.number;
  }
  return flat;
}

export function registerSdkTelemetryRelay(client: RelayOptions['client']): { readonly dispose: Disposer } {
  const relay = new SdkTelemetryRelay({ client });
  relay.start();
  return { dispose: () => relay.stop() };
}
