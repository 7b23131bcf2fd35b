import type { ZeluApi } from '../bridge/api.ts';

declare global {
  interface Window {
    readonly zelu: ZeluApi;
  }
}
