import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { HomeDeliveryDialog } from './delivery-dialog.tsx';
import { ForYouFeedPage } from './page/feed-page.tsx';
import type { HomeFeedPageState } from './records.ts';
import { useHomeFeedViewModel } from './use-home-feed.ts';

/** The home page, with what opens above it. */
export function HomeFeedRoute({ onOpenRoute, onAskZelu }: WorkspacePageProps) {
  const { state, pagination, perform, disabled, delivery } = useHomeFeedViewModel({ onOpenRoute, onAskZelu });
  return (
    <>
      <ForYouFeedPage state={disabled ? withoutFeed(state) : state} onAction={perform} pagination={disabled ? undefined : pagination} />
      <HomeDeliveryDialog {...delivery} />
    </>
  );
}

const withoutFeed = (state: HomeFeedPageState): HomeFeedPageState => ({
  ...state,
  ...{ status: { kind: 'loading' }, rows: [], pinned: null, newContentTitle: null, endTitle: null },
});
