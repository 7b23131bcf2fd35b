import { useEffect } from 'react';
import { createLogger } from '../../../common/logger.ts';
import { currentUser } from '../../store.ts';
import { alertsAnswered } from '../../ui/dialogs/alert-queue.ts';
import { useLatest } from '../../use-latest.ts';
import { useDeepLink } from '../../workspace/links/deep-link-provider.tsx';
import { asksFirst, mayFollowOutsideLink } from './outside-link.tsx';

const logger = createLogger('os-deep-link');

type Receiver = (link: string) => void;

/** Links that were fetched while no workspace was mounted. The next workspace follows them. */
const waiting: string[] = [];
let receiver: Receiver | undefined;
let isFetching = false;
let isWanted = false;

/** Fetches the link that the main process holds. A push that comes during a fetch causes another fetch, so that no link is lost. */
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
    /** While the user is asked about a link, a web page can open more of them. Only the newest is kept, and asked about next. */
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
