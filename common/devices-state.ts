/** A computer or a cloud worker that takes tasks for the user. */
export interface DistributedDevice {
  readonly uid: string;
  readonly type: 'pc' | 'cloud';
  readonly name: string;
  readonly os: string;
  readonly platform: string;
  readonly agentVersion: string;
  readonly runningJobs: number;
  readonly indexedFiles: number;
  readonly capabilities: readonly string[];
  readonly roots: readonly string[];
  readonly lastSeenAt: number;
  readonly state: string;
  readonly online: boolean;
  readonly enabled: boolean;
}

/** What the settings show of the user's devices. */
export interface DevicesState {
  readonly available: boolean;
  /** Whether the local agent can run on this computer. */
  readonly localSupported: boolean;
  readonly localUid: string | null;
  readonly runtimePhase: string;
  readonly devices: readonly DistributedDevice[];
  readonly loading: boolean;
  readonly saving: boolean;
  readonly error: string | null;
}
