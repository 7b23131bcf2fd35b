import { useEffect } from 'react';
import { createLogger } from '../../../common/logger.ts';
import { currentUser } from '../../store.ts';
import { alertsAnswered } from '../../ui/dialogs/alert-queue.ts';
import { useLatest } from '../../use-latest.ts';
import { useDeepLink } from '../../workspace/links/deep-link-provider.tsx';
import { asksFirst, mayFollowOutsideLink } from './outside-link.tsx';

const logger = createLogger('os-deep-link');

type Receiver = (link: string) => void;

/** Fetched when the workspace had just gone. The next one follows them. */
const waiting: string[] = [];
let receiver: Receiver | undefined;
let isFetching = false;
let isWanted = false;

/** Fetches the link that the main process holds. A notice during a fetch costs one more, so none is lost. */
async function fetchLinks(): Promise<void> {
  isWanted = true;
  if (isFetching) return;
  isFetching = true;
  try {
    while (isWanted) {
      isWanted = false;
      const link = await window.zelu?.deepLink?.consumePending();
      if (link) waiting.push(link);
      handOver();
    }
  } catch (failure) {
    logger.error('failed to consume a pending OS deep link', failure);
  } finally {
    isFetching = false;
  }
  if (isWanted) void fetchLinks();
}

function handOver(): void {
  while (receiver && waiting.length > 0) receiver(waiting.shift() as string);
}

/** Follows the links that other programs open, as long as the workspace shows. A message that names no chat goes to the given one. */
export function OsDeepLinkBridge({ resumedChatId }: { resumedChatId: number | undefined }): null {
  const latestChatId = useLatest(resumedChatId);
  const handleDeepLink = useDeepLink();
  useEffect(() => {
    const bridge = window.zelu?.deepLink;
    if (!bridge) return;
    let unasked: { readonly link: string; readonly isSameUser: () => boolean } | undefined;
    let isAsking = false;
    /** A web page can open one link after the other. Only the newest waits until the user has answered what is asked already. */
    const askFirst = async (link: string) => {
      unasked = { link, isSameUser: currentUser() };
      if (isAsking) return;
      isAsking = true;
      while (unasked) {
        await alertsAnswered();
        const { link, isSameUser } = unasked;
        unasked = undefined;
        const isCurrent = () => receiver === own && isSameUser();
        if (isCurrent() && (await mayFollowOutsideLink(link, () => latestChatId.current, isCurrent)) && isCurrent()) handleDeepLink(link);
      }
      isAsking = false;
    };
    const own: Receiver = (link) => (asksFirst(link) ? void askFirst(link) : handleDeepLink(link));
    receiver = own;
    handOver();
    const stop = bridge.onOpen(() => void fetchLinks());
    void fetchLinks();
    return () => {
      stop();
      if (receiver === own) receiver = undefined;
    };
  }, [handleDeepLink, latestChatId]);
  return null;
}
