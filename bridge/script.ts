import type { PagePort } from '../common/page-port.ts';
import { decodeZeluPreloadState } from '../common/preload-state.ts';
import { createZeluApi } from './api.ts';

/** What the desktop shell hands to the bridge script of a window. */
declare const pagePort: PagePort;
declare const processArguments: readonly string[];

const state = decodeZeluPreloadState(processArguments);
if (!state) throw new Error('[Zelu preload] failed to decode --zelu-preload-state argv');
Object.defineProperty(window, 'zelu', { value: createZeluApi(pagePort, state), enumerable: true });
