import { loadMarkdownRenderer } from '../content/markdown/markdown.tsx';
import { followExternalUrl } from '../ui/links/external-links.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { onDemand } from '../workspace/page-state/on-demand.tsx';
import { HomeDeliveryDialog } from './delivery-dialog.tsx';
import { useForYouLocalTime } from './local-time.ts';
import { IOS_APP_STORE_URL, MobileAppDownloadDialog } from './mobile/mobile-app-download-dialog.tsx';
import { ForYouFeedPage } from './page/feed-page.tsx';
import { useSkyLastSeen } from './sky/sky-last-seen.ts';
import { HomeRoutineConfirmationDialog } from './suggestions/confirmation-dialog.tsx';
import { useHomeFeedViewModel } from './use-home-feed.ts';

/** The home page, with what opens above it. */
export function HomeFeedRoute({ onOpenRoute, onAskZelu }: WorkspacePageProps) {
  const { state, pagination, perform, disabled, suggestion, delivery, guide } = useHomeFeedViewModel({ onOpenRoute, onAskZelu });
  const time = useForYouLocalTime();
  const sky = { time, from: useSkyLastSeen(time) };
  if (disabled) return <OlderHome onOpenRoute={onOpenRoute} />;
  return (
    <>
      <ForYouFeedPage state={state} onAction={perform} pagination={pagination} sky={sky} />
      <HomeDeliveryDialog {...delivery} />
      {suggestion.store && <HomeRoutineConfirmationDialog {...suggestion} store={suggestion.store} />}
      <MobileAppDownloadDialog {...guide} appStoreUrl={IOS_APP_STORE_URL} onOpenAppStore={followExternalUrl} />
    </>
  );
}

/** Few accounts need it. */
const OlderHome = onDemand<Pick<WorkspacePageProps, 'onOpenRoute'>>(
  async () => (await Promise.all([import('./older/older-home-route.tsx'), loadMarkdownRenderer()]))[0].LegacyForYouRoute,
);
