import { area, args, post, request } from '../area.ts';

/** Quick notes beside a chat, on the agent server. */
export class CaptureApi extends area({
  create: post('/agent/capture-create', request()),
  list: post(
    '/agent/capture-list',
    args(1, (chat_id: number) => ({ chat_id })),
  ),
  detail: post(
    '/agent/capture-detail',
    args(1, (capture_id: string | number) => ({ capture_id })),
  ),
}) {}
