import type { Desktop } from '../../platform/desktop/api.ts';

/** Where the main process registers the handlers of its pages' requests. */
export type RequestRegistry = Pick<Desktop, 'handle'>;
