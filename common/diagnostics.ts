import type { BridgeResult } from './bridge-result.ts';

/** What the application runs on, as it tells people who look into a fault. */
export interface EnvironmentInfo {
  readonly app: { readonly name: string; readonly version: string; readonly packaged: boolean };
  readonly system: { readonly platform: string; readonly arch: string; readonly osVersion: string };
  /** Versions. */
  readonly runtime: { readonly shell: string; readonly browserEngine: string; readonly scriptRuntime: string };
}

export type LogExportAnswer = BridgeResult<{ readonly path: string }>;
