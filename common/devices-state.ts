/** What the settings show of the user's devices. */
export interface DevicesState {
  readonly available: boolean;
  /** Whether the local agent can run on this computer. */
  readonly localSupported: boolean;
  readonly localUid: string | null;
  readonly runtimePhase: string;
  readonly devices: readonly unknown[];
  readonly loading: boolean;
  readonly saving: boolean;
  readonly error: string | null;
}
