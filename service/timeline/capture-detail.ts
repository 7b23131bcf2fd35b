import { object } from 'valibot';
import type { CaptureRecord } from '../../common/server/api/capture.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { requiredText } from '../input.ts';

/** Hands out a single capture, whichever timeline it stands in. */
export function captureDetail({ agent, timelines }: ServiceContext): void {
  agent.on('POST /agent/capture-detail', object({ capture_id: requiredText }), ({ account, body }): CaptureRecord => {
    const capture = timelines.captures.find(account, body.capture_id);
    if (!capture) throw new ApiFailure(NOT_FOUND, 'there is no such capture');
    const { captureId, captureType, title, text, summary, status, createdAt, updatedAt, resourceId, chatId } = capture;
    return {
      capture_id: captureId,
      capture_type: captureType,
      title,
      text,
      summary,
      status,
      created_at: createdAt,
      updated_at: updatedAt,
      resource_id_str: resourceId,
      chat_id_str: chatId,
    };
  });
}
