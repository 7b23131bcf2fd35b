import type { ShareRequest } from '../../share-links.ts';
import { answer, area, post, request } from '../area.ts';

/** Public links, on the API server. */
export class ShareApi extends area({
  create: post('/share/create', request<ShareRequest>(), answer<{ readonly path?: string } | null>),
}) {}
