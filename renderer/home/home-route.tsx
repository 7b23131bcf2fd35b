import { followExternalUrl } from '../ui/links/external-links.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { HomeDeliveryDialog } from './delivery-dialog.tsx';
import { useForYouLocalTime } from './local-time.ts';
import { IOS_APP_STORE_URL, MobileAppDownloadDialog } from './mobile/mobile-app-download-dialog.tsx';
import { ForYouFeedPage } from './page/feed-page.tsx';
import type { HomeFeedPageState } from './records.ts';
import { useSkyLastSeen } from './sky/sky-last-seen.ts';
import { HomeRoutineConfirmationDialog } from './suggestions/confirmation-dialog.tsx';
import { useHomeFeedViewModel } from './use-home-feed.ts';

/** The home page, with what opens above it. */
export function HomeFeedRoute({ onOpenRoute, onAskZelu }: WorkspacePageProps) {
  const { state, pagination, perform, disabled, suggestion, delivery, guide } = useHomeFeedViewModel({ onOpenRoute, onAskZelu });
  const time = useForYouLocalTime();
  const sky = { time, from: useSkyLastSeen(time) };
  return (
    <>
      <ForYouFeedPage
        state={disabled ? withoutFeed(state) : state}
        onAction={perform}
        pagination={disabled ? undefined : pagination}
        sky={sky}
      />
      <HomeDeliveryDialog {...delivery} />
      {suggestion.store && <HomeRoutineConfirmationDialog {...suggestion} store={suggestion.store} />}
      <MobileAppDownloadDialog {...guide} appStoreUrl={IOS_APP_STORE_URL} onOpenAppStore={followExternalUrl} />
    </>
  );
}

const withoutFeed = (state: HomeFeedPageState): HomeFeedPageState => ({
  ...state,
  ...{ status: { kind: 'loading' }, rows: [], pinned: null, newContentTitle: null, endTitle: null },
});
