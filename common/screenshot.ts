/** What a picture of a part of the screen, chosen by the user, comes to. */
export type ScreenshotResult =
  | { readonly ok: true; readonly png: Uint8Array<ArrayBuffer> }
  /** "busy": the user is choosing for an earlier request. "cancelled": the user wants no picture. */
  | { readonly ok: false; readonly reason: 'busy' | 'permission-denied' | 'failed' | 'cancelled' };
