import { area, fields, post, request } from '../area.ts';

/** Quick notes beside a chat, on the agent server. */
export class CaptureApi extends area({
  create: post('/agent/capture-create', request()),
  list: post('/agent/capture-list', fields<[chatId: number]>('chat_id')),
  detail: post('/agent/capture-detail', fields<[captureId: string | number]>('capture_id')),
}) {}
