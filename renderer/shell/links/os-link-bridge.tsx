import { useEffect } from 'react';
import { Generation } from '../../../common/generation.ts';
import { createLogger } from '../../../common/logger.ts';
import { useLatest } from '../../server/query-state.ts';
import { onAccountChange } from '../../store.ts';
import { alertsAnswered } from '../../ui/dialogs/alert-queue.ts';
import { useDeepLink } from './deep-link-provider.tsx';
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
    const users = new Generation();
    let isSameUser = users.next();
    let unasked: string | undefined;
    let isAsking = false;
    const stopAsking = onAccountChange(() => {
      isSameUser = users.next();
      unasked = undefined;
    });
    /** A web page can open one link after the other. Only the newest waits until the user has answered what is asked already. */
    const askFirst = async (link: string) => {
      unasked = link;
      if (isAsking) return;
      isAsking = true;
      while (unasked !== undefined) {
        await alertsAnswered();
        const next = unasked;
        unasked = undefined;
        const isHere = isSameUser;
        const isCurrent = () => receiver === own && isHere();
        if (next === undefined || !isCurrent()) continue;
        if ((await mayFollowOutsideLink(next, () => latestChatId.current, isCurrent)) && isCurrent()) handleDeepLink(next);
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
      stopAsking();
      if (receiver === own) receiver = undefined;
    };
  }, [handleDeepLink, latestChatId]);
  return null;
}
