/**
 * A chat feed that keeps drawing itself anew is given up by React at some point. That failure doesn't say what went on,
 * so feeds note their last steps here, and its report takes them along.
 */

const MAX_SAMPLES = 60;
const MAX_SAMPLE_AGE_MS = 5000;
const UPDATE_DEPTH_FAILURE = /#185\b|Maximum update depth exceeded/;

type Metrics = Readonly<Record<string, unknown>>;

interface Sample {
  readonly time: number;
  readonly instanceId: number;
  readonly phase: string;
  readonly renderCount: number;
  readonly metrics: Metrics;
}

const samples: Sample[] = [];
let lastInstanceId = 0;

export class UpdateDepthDiagnostics {
  readonly instanceId = ++lastInstanceId;
  renderCount = 0;

  markRender(): void {
    this.renderCount++;
  }

  /** `metrics` are flags and numbers, never words. */
  record(phase: string, metrics: Metrics): void {
    samples.push({ time: performance.now(), instanceId: this.instanceId, phase, renderCount: this.renderCount, metrics });
    if (samples.length > MAX_SAMPLES) samples.shift();
  }
}

const isPlain = (value: unknown) => typeof value === 'boolean' || Number.isFinite(value);

/** The last steps, where the failure is that one. */
export function readUpdateDepthDiagnostics(error: unknown): object | undefined {
  if (!(error instanceof Error) || !UPDATE_DEPTH_FAILURE.test(error.message)) return undefined;
  const now = performance.now();
  const recent = samples
    .filter(({ time }) => now - time <= MAX_SAMPLE_AGE_MS)
    .map(({ time, instanceId, phase, renderCount, metrics }) => ({
      source: 'chat-feed-focus',
      instance_id: instanceId,
      phase,
      render_count: renderCount,
      age_ms: Math.round(now - time),
      metrics: Object.fromEntries(Object.entries(metrics).filter(([, value]) => isPlain(value))),
    }));
  return recent.length > 0 ? { schema_version: 1, samples: recent } : undefined;
}
