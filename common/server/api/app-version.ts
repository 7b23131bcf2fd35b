import { area } from '../area.ts';

/** Versions of the application, on the API server. Nothing asks for them yet. */
export class AppVersionApi extends area({}) {}
