import { area, post, request } from '../area.ts';

/** Public links, on the API server. */
export class ShareApi extends area({
  create: post('/share/create', request<{ readonly type: string }>()),
}) {}
