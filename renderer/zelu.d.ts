import type { ZeluApi } from '../bridge/api.ts';

declare global {
  interface Window {
    /** A page may run without it; its features then count as unavailable. */
    readonly zelu?: ZeluApi;
  }
}
