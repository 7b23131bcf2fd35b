/** What a short recording for test has shown. */
export interface CaptureSelfTestResult {
  /** Milliseconds since 1970. */
  readonly ranAt: number;
  readonly durationMs: number;
  /** Such as "linux-x64". */
  readonly platformArch: string;
  readonly binaryPath: string | null;
  /** "none" without a capture helper. */
  readonly mode: 'apm' | 'none';
  readonly passed: boolean;
  readonly gates: readonly CaptureSelfTestGate[];
  /** The errors and states that the helper has told, in their order. */
  readonly helperLog: readonly string[];
}

export interface CaptureSelfTestGate {
  readonly id: string;
  readonly label: string;
  readonly pass: boolean;
  readonly detail: string;
}
