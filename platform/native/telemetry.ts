import { TelemetryEvent, type TelemetryValue } from '../../common/services/telemetry.ts';

const MAX_WAITING = 256;

const toValue = (value: string | number): TelemetryValue => ({
  value: typeof value === 'string' ? { $case: 'token', token: value } : { $case: 'integer', integer: value },
});

/** What happens in the runtime, for the one who follows it. Addresses, names and tokens never become part of an event. */
export class Telemetry {
  /** Events from before the first subscription. */
  #waiting: TelemetryEvent[] | undefined = [];
  #emit: ((event: TelemetryEvent) => void) | undefined;

  record(name: string, properties: Readonly<Record<string, string | number>>): void {
    const event = TelemetryEvent.create({
      name,
      properties: new Map(Object.entries(properties).map(([key, value]) => [key, toValue(value)])),
    });
    if (!this.#waiting) return this.#emit?.(event);
    this.#waiting.push(event);
    if (this.#waiting.length > MAX_WAITING) this.#waiting.shift();
  }

  /** Takes the place of an earlier subscription. */
  subscribe(emit: (event: TelemetryEvent) => void): () => void {
    this.#emit = emit;
    const waiting = this.#waiting ?? [];
    this.#waiting = undefined;
    for (const event of waiting) emit(event);
    return () => {
      if (this.#emit === emit) this.#emit = undefined;
    };
  }
}
