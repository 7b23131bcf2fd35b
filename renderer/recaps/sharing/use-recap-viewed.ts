import { useEffect, useRef } from 'react';
import { asRecord } from '../../../common/loose-values.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { useLatest } from '../../use-latest.ts';
import type { RecapContentRef } from '../cards/recap-data.ts';

/** The server refuses a receipt for a text that has changed meanwhile, and names the version that there is now. */
const isOutdated = (failure: unknown) =>
  failure instanceof ZeluApiError && Object.hasOwn(asRecord(failure.data) ?? {}, 'current_content_version');

/** Tells the server that the user has seen the recap, once for each version of its text. `refresh` reads the recap again. */
export function useRecapViewed(content: RecapContentRef | null, refresh: () => void): void {
  const latest = useLatest({ content, refresh });
  const acknowledged = useRef(new Set<string>());
  const key = content && [content.listening_chat_id, content.recap_kind, content.recap_id ?? '', content.content_version].join(':');
  useEffect(() => {
    const { content } = latest.current;
    const { current: keys } = acknowledged;
    if (!key || !content || keys.has(key)) return;
    let isHere = true;
    // By then the text stands on the screen.
    const frame = requestAnimationFrame(async () => {
      keys.add(key);
      try {
        await zeluServerSdk.chat.listeningRecapViewed(content);
      } catch (failure) {
        keys.delete(key);
        if (!isHere) return;
        if (isOutdated(failure)) return latest.current.refresh();
        captureRendererException(failure, { reason: 'recap_viewed_failed', chat_id: content.listening_chat_id });
      }
    });
    return () => {
      isHere = false;
      cancelAnimationFrame(frame);
    };
  }, [key, latest]);
}
